/*
 * Scales the steady clock around a fixed point, m_start seconds at m_origin; now() and when()
 * convert in opposite directions from there.
 */
#include "SimulatedTime.h"

#include <algorithm>

using std::chrono::steady_clock;

double SimulatedTime::now() const
{
    return m_start + std::chrono::duration<double>(steady_clock::now() - m_origin).count() * m_scale;
}

void SimulatedTime::setScale(double scale)
{
    // now() still needs the old origin and scale, so this comes first and the seconds don't jump.
    m_start = now();
    m_origin = steady_clock::now();
    m_scale = std::max(scale, 0.001);
}

steady_clock::time_point SimulatedTime::when(double seconds) const
{
    const double distance = std::clamp((seconds - m_start) / m_scale, 0.0, 86400.0 * 365);
    return m_origin +
           std::chrono::duration_cast<steady_clock::duration>(std::chrono::duration<double>(distance));
}
