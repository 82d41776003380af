#pragma once

#include "configure/DeviceCalls.h"

/// The reads that one action of the user makes of a logged-in device. Once one has timed out the others fail
/// without being tried, so a silent device costs one time-out.
class CDeviceReads
{
public:
    explicit CDeviceReads(const CUIDeviceBean& dev) : m_dev(dev) {}

    const CUIDeviceBean& device() const { return m_dev; }

    bool hasTimedOut() const { return m_timedOut; }
    /// The thread's last call to the device has failed.
    void noteFailure() { m_timedOut = KAVRIX_GetLastError() == KAVRIX_ERROR_TIMEOUT; }

    /// Makes a call that returns the SDK's result, and logs its failure like checked().
    template <class Call>
    bool read(Call call, const char* failurePattern, const char* file = __builtin_FILE(),
              int line = __builtin_LINE())
    {
        if (m_timedOut)
            return false;
        const int32_t result = call();
        if (!result)
            noteFailure();
        return checked(m_dev, result, failurePattern, file, line);
    }

    /// Reads a record of the device's channel. After a failure the record holds zeros.
    template <class Record>
    bool config(KAVRIX_COMMAND_E command, Record& record, const char* failurePattern,
                const char* file = __builtin_FILE(), int line = __builtin_LINE())
    {
        record = Record{};
        return read([&] { return readConfig(m_dev, m_dev.m_lChannelId, command, record); }, failurePattern,
                    file, line);
    }

private:
    const CUIDeviceBean m_dev;
    bool m_timedOut = false;
};
