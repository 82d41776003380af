/*
 * Carries one call through the simulated site while holding the site's lock. onDevice strings the
 * steps together: enter finds the session, meets the faults and checks the device, then the work
 * runs and finish turns the error into the caller's result. Waiting releases the lock, so the end
 * of the call, the session and the device are looked at again afterwards.
 */
#include "Call.h"

#include "Device.h"

#include <algorithm>
#include <random>

static thread_local int32_t lastError = KAVRIX_ERROR_NONE;

int32_t KAVRIX_GetLastError(void)
{
    return lastError;
}

void setLastError(int32_t error)
{
    lastError = error;
}

// A longest that isn't above shortest means a fixed value: (2, 0) gives 2. The shared generator
// has no lock of its own and relies on the site's, which meetFaults holds.
static double randomBetween(double shortest, double longest)
{
    static std::minstd_rand generator;
    return shortest < longest ? std::uniform_real_distribution<double>(shortest, longest)(generator)
                              : shortest;
}

Call::Call(const Request& request) : site(Site::instance()), m_lock(site.lock()), m_request(request)
{
    site.runningCalls.push_back(this);
    site.peakOfCalls = std::max(site.peakOfCalls, int(site.runningCalls.size()));
    // On a closed site the call starts out ended, so its waits return at once.
    m_ended = site.closed;
}

Call::~Call()
{
    site.runningCalls.erase(std::find(site.runningCalls.begin(), site.runningCalls.end(), this));
}

int32_t Call::enter(void* login)
{
    session = site.sessions.find(login);
    return session ? reach(session->device) : KAVRIX_ERROR_HANDLE;
}

int32_t Call::leave(void* login)
{
    session = site.sessions.find(login);
    if (!session)
        return KAVRIX_ERROR_HANDLE;
    device = session->device;
    // Only faults can stop a logout; the device's presence isn't checked, so it also works on one
    // that has vanished.
    if (const int32_t error = meetFaults())
        return error;
    session = nullptr;
    site.sessions.close(login);
    site.endCalls(login);
    return KAVRIX_ERROR_NONE;
}

int32_t Call::reach(const std::shared_ptr<Device>& wanted)
{
    device = wanted;
    const int32_t error = meetFaults();
    return error ? error : checkDevice();
}

int32_t Call::meetFaults()
{
    site.calls.add(m_request.function, m_request.command, m_request.channel);
    if (device)
        device->calls.add(m_request.function, m_request.command, m_request.channel);

    faults = site.faults.meet(device.get(), m_request);
    // Delays add up from fault to fault until one of them ends the call with an error.
    for (const Fault& fault : faults) {
        if (fault.drops && device)
            site.drop(*device, fault.offline);
        if (fault.delay > 0 && !wait(randomBetween(fault.delay, fault.longestDelay)))
            return KAVRIX_ERROR_HANDLE;
        if (fault.silent)
            return timeOut();
        if (fault.code)
            return fault.code;
    }
    return KAVRIX_ERROR_NONE;
}

int32_t Call::take(double seconds, double limit)
{
    // 8 seconds with a limit of 5 wait 5 and time out; 3 seconds wait 3 and then check the device.
    if (!wait(std::min(seconds, limit)))
        return KAVRIX_ERROR_HANDLE;
    return seconds > limit ? KAVRIX_ERROR_TIMEOUT : checkDevice();
}

int32_t Call::checkDevice()
{
    if (m_ended)
        return KAVRIX_ERROR_HANDLE;
    // Checked before presence, so a device that is present again still refuses a session from an
    // earlier start.
    if (session && session->start != device->starts)
        return KAVRIX_ERROR_SESSION_LOST;
    if (device && device->presence == Device::Present)
        return KAVRIX_ERROR_NONE;
    // A restarting device refuses at once; where nobody answers, the caller waits in vain.
    if (device && device->presence == Device::Restarting)
        return KAVRIX_ERROR_TIMEOUT;
    return timeOut();
}

int32_t Call::timeOut()
{
    return wait(site.callTimeOut) ? KAVRIX_ERROR_TIMEOUT : KAVRIX_ERROR_HANDLE;
}

bool Call::wait(double seconds)
{
    const double end = site.time.now() + seconds;
    // The end is fixed beforehand, so an early wake-up waits only for the rest.
    while (!m_ended && site.time.now() < end)
        m_wake.wait_until(m_lock, site.time.when(end));
    site.catchUp();
    return !m_ended;
}

int32_t Call::finish(int32_t error)
{
    if (error) {
        setLastError(error);
        return 0;
    }
    // Runs after the work, since it changes the answer that the work has filled in.
    for (const Fault& fault : faults) {
        if (fault.alter && m_request.answer)
            fault.alter(m_request.answer, m_request.size);
    }
    return 1;
}

int32_t onDevice(void* login, const Request& request, const std::function<int32_t(Call&)>& work)
{
    Call call(request);
    int32_t error = call.enter(login);
    // Comes after enter, so a bad login or a fault is reported before a missing record.
    if (!error && request.size && !request.answer)
        error = KAVRIX_ERROR_PARAMETER;
    return call.finish(error ? error : work(call));
}
