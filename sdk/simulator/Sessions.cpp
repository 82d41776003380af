#include "Sessions.h"

#include "Device.h"

#include <atomic>

void* Sessions::newHandle()
{
    // Callers use 0xffff as a mark of their own, and it does come back as a handle to log out.
    static std::atomic<uintptr_t> last{0xffff};
    return reinterpret_cast<void*>(++last);
}

std::shared_ptr<Session> Sessions::open(const std::shared_ptr<Device>& device)
{
    auto session = std::make_shared<Session>();
    session->handle = newHandle();
    session->device = device;
    session->start = device->starts;
    ++device->openSessions;
    m_sessions.emplace(session->handle, session);
    return session;
}

std::shared_ptr<Session> Sessions::find(void* handle) const
{
    const auto found = m_sessions.find(handle);
    return found == m_sessions.end() ? nullptr : found->second;
}

void Sessions::close(void* handle)
{
    if (const std::shared_ptr<Session> session = find(handle)) {
        --session->device->openSessions;
        m_sessions.erase(handle);
    }
}

void Sessions::clear()
{
    for (const auto& [handle, session] : m_sessions)
        --session->device->openSessions;
    m_sessions.clear();
}
