#include "HttpServer.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <utility>

quint16 HttpServer::start(Handler handler)
{
    m_handler = std::move(handler);
    m_stopping = false;
    m_listener = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    auto* const generic = reinterpret_cast<sockaddr*>(&address);
    if (::bind(m_listener, generic, size) || ::listen(m_listener, 64) ||
        ::getsockname(m_listener, generic, &size)) {
        ::close(m_listener);
        return 0;
    }
    m_thread = std::thread([this] { accept(); });
    return ntohs(address.sin_port);
}

void HttpServer::stop()
{
    if (!m_thread.joinable())
        return;
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_stopping = true;
        // Whoever waits at one of them wakes up.
        ::shutdown(m_listener, SHUT_RDWR);
        for (int connection : m_connections)
            ::shutdown(connection, SHUT_RDWR);
    }
    m_thread.join();
    ::close(m_listener);
    std::unique_lock<std::mutex> lock(m_mutex);
    m_idle.wait(lock, [this] { return m_connections.empty(); });
}

void HttpServer::accept()
{
    for (;;) {
        const int connection = ::accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC);
        std::unique_lock<std::mutex> lock(m_mutex);
        if (m_stopping) {
            if (connection >= 0)
                ::close(connection);
            return;
        }
        if (connection < 0) {
            // Out of files, most likely: the open connections will give some back.
            m_idle.wait_for(lock, std::chrono::milliseconds(100));
            continue;
        }
        m_connections.insert(connection);
        std::thread([this, connection] {
            serve(connection);
            const std::lock_guard<std::mutex> ending(m_mutex);
            ::close(connection);
            m_connections.erase(connection);
            m_idle.notify_all();
        }).detach();
    }
}

/// Appends what arrives; false when the other end has gone.
static bool receive(int connection, QByteArray& data)
{
    char buffer[4096];
    const ssize_t count = ::recv(connection, buffer, sizeof buffer, 0);
    if (count <= 0)
        return false;
    data.append(buffer, int(count));
    return true;
}

static void send(int connection, const QByteArray& data)
{
    for (int sent = 0; sent < data.size();) {
        const ssize_t count =
            ::send(connection, data.constData() + sent, size_t(data.size() - sent), MSG_NOSIGNAL);
        if (count <= 0)
            return;
        sent += int(count);
    }
}

static int contentLength(const QByteArray& head)
{
    for (const QByteArray& line : head.split('\n')) {
        if (line.toLower().startsWith("content-length:"))
            return line.mid(15).trimmed().toInt();
    }
    return 0;
}

void HttpServer::serve(int connection)
{
    QByteArray data;
    int end;
    while ((end = data.indexOf("\r\n\r\n")) < 0) {
        if (!receive(connection, data))
            return;
    }
    const QByteArray head = data.left(end);
    const int length = contentLength(head);
    while (data.size() < end + 4 + length) {
        if (!receive(connection, data))
            return;
    }

    const QList<QByteArray> words = head.left(head.indexOf("\r\n")).split(' ');
    const HttpReply reply =
        m_handler({words.value(0), QUrl::fromEncoded(words.value(1)), data.mid(end + 4, length)});
    if (reply.silent) {
        while (receive(connection, data)) {
        }
        return;
    }
    QByteArray answer = "HTTP/1.1 " + QByteArray::number(reply.status) +
                        " \r\nConnection: close\r\nContent-Length: " + QByteArray::number(reply.body.size()) +
                        "\r\n";
    if (!reply.location.isEmpty())
        answer += "Location: " + reply.location + "\r\n";
    send(connection,
         answer + "\r\n" + (reply.breaksOff ? reply.body.left(reply.body.size() / 2) : reply.body));
}
