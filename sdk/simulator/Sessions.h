#pragma once

#include <QByteArray>

#include <memory>
#include <unordered_map>

struct Device;

/// One login.
struct Session {
    void* handle = nullptr;
    std::shared_ptr<Device> device;
    int start = 0; ///< which start of the device it belongs to
    QByteArray fileKey;
};

/// Logins by handle. Handles are numbers that are never given out twice and never pointed at.
class Sessions
{
public:
    /// A number for a login, a stream or an enumeration.
    static void* newHandle();

    std::shared_ptr<Session> open(const std::shared_ptr<Device>& device);
    /// Null for a handle that is unknown or closed.
    std::shared_ptr<Session> find(void* handle) const;
    void close(void* handle);
    void clear();
    int count() const { return int(m_sessions.size()); }

private:
    std::unordered_map<void*, std::shared_ptr<Session>> m_sessions;
};
