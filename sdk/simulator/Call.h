#pragma once

#include "KavrixSDK.h"
#include "Site.h"

#include <condition_variable>
#include <functional>

/// One call of the SDK on its way to a device and back. It holds the site's lock but while it waits.
/// Errors are KAVRIX_ERROR_E, 0 for success.
class Call
{
public:
    explicit Call(const Request& request);
    ~Call();
    Call(const Call&) = delete;

    /// Finds the session and reaches its device.
    int32_t enter(void* login);
    /// Ends the session and the calls that still run on it.
    int32_t leave(void* login);
    /// Counts the call, meets the faults that wait for it and makes sure that the device answers.
    /// A null device is an address where nobody is: that takes the time-out.
    int32_t reach(const std::shared_ptr<Device>& device);
    /// Only counts the call and meets its faults, where it doesn't matter whether the device answers.
    int32_t meetFaults();
    /// The device is busy for so long. Fails when it vanishes, the caller logs out or the limit passes first.
    int32_t take(double seconds, double limit = 1e9);
    /// Nobody answers.
    int32_t timeOut();
    /// Does something that needs no device, such as reading a file, without holding up the others.
    template <class Work>
    auto outside(Work work)
    {
        struct Relock {
            std::unique_lock<std::mutex>& lock;
            explicit Relock(std::unique_lock<std::mutex>& held) : lock(held) { lock.unlock(); }
            ~Relock() { lock.lock(); }
        } relock(m_lock);
        return work();
    }
    /// Keeps the error for KAVRIX_GetLastError(); 1 or 0 for the caller.
    int32_t finish(int32_t error);

    Site& site;
    std::shared_ptr<Device> device;
    std::shared_ptr<Session> session;
    std::vector<Fault> faults; ///< those that this call has met

private:
    friend class Site;
    int32_t checkDevice();
    bool wait(double seconds);

    std::unique_lock<std::mutex> m_lock;
    Request m_request;
    std::condition_variable m_wake;
    bool m_ended = false;
};

/// A request whose answer goes into the caller's record.
template <class Record>
Request answerIn(const char* function, Record* record, int command = 0, int channel = -1)
{
    return {function, command, channel, {}, record, int(sizeof *record)};
}

/// A whole call on a logged-in device. The work runs with the site locked and returns an error; it is not
/// done when the caller has given no record for the answer.
int32_t onDevice(void* login, const Request& request, const std::function<int32_t(Call&)>& work);

void setLastError(int32_t error);
