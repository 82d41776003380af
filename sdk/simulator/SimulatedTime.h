#pragma once

#include <chrono>

/// Seconds of the site's life. Tests let them run faster than the computer's.
/// Every delay and time-out of a device is measured here; its calendar (DeviceClock) is not.
class SimulatedTime
{
public:
    double now() const;
    double scale() const { return m_scale; }
    void setScale(double scale);
    /// The moment on the computer's clock, at most a year away.
    std::chrono::steady_clock::time_point when(double seconds) const;

private:
    std::chrono::steady_clock::time_point m_origin = std::chrono::steady_clock::now();
    double m_start = 0;
    double m_scale = 1;
};
