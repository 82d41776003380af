#include "HttpServer.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <optional>
#include <utility>

quint16 HttpServer::start(Handler handler, CertificateChoice certificateFor)
{
    m_certificateFor = std::move(certificateFor);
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
        // The small messages of a TLS handshake must not wait for each other's acknowledgement.
        const int on = 1;
        ::setsockopt(connection, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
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

/// Keeps the connection open until the other end has gone.
static void linger(HttpConnection& connection)
{
    for (QByteArray ignored; connection.receive(ignored);)
        ignored.clear();
}

/// Sends the first bytes of the body and its filling, at the reply's pace.
static void sendBody(HttpConnection& connection, const HttpReply& reply, qint64 size)
{
    using namespace std::chrono;
    const auto start = steady_clock::now();
    const int blockSize = reply.takes > 0 ? int(qBound<qint64>(1, size / 50, 1 << 16)) : 1 << 18;
    const QByteArray filling(blockSize, '#');
    for (qint64 sent = 0; sent < size;) {
        const int count = int(qMin<qint64>(blockSize, size - sent));
        const QByteArray block =
            sent < reply.body.size() ? reply.body.mid(int(sent), count) : filling.left(count);
        sent += block.size();
        const duration<double> due(reply.takes * double(sent) / double(size));
        const auto pause = duration_cast<milliseconds>(due - (steady_clock::now() - start)).count();
        pollfd hangUp{connection.socket(), POLLRDHUP, 0};
        if ((pause > 0 && ::poll(&hangUp, 1, int(pause)) > 0) || !connection.send(block))
            return;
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

/// Empty when the other end goes before its request is whole. The target is read behind the origin.
static std::optional<HttpRequest> readRequest(HttpConnection& connection, const QByteArray& origin)
{
    QByteArray data;
    int end;
    while ((end = data.indexOf("\r\n\r\n")) < 0) {
        if (!connection.receive(data))
            return {};
    }
    const QByteArray head = data.left(end);
    const int length = contentLength(head);
    while (data.size() < end + 4 + length) {
        if (!connection.receive(data))
            return {};
    }
    const QList<QByteArray> words = head.left(head.indexOf("\r\n")).split(' ');
    const QByteArray method = words.value(0);
    const QByteArray url = (method == "CONNECT" ? "https://" : origin) + words.value(1);
    return HttpRequest{method, QUrl::fromEncoded(url), data.mid(end + 4, length)};
}

void HttpServer::serve(int socket)
{
    HttpConnection connection(socket);
    std::optional<HttpRequest> request = readRequest(connection, {});
    if (request && request->method == "CONNECT") {
        const QString host = request->url.host();
        if (!connection.send("HTTP/1.1 200 Connection established\r\n\r\n") ||
            !connection.startTls(m_certificateFor(host)))
            return;
        request = readRequest(connection, "https://" + host.toUtf8());
    }
    if (!request)
        return;

    const HttpReply reply = m_handler(*request);
    if (reply.silent)
        return linger(connection);
    const qint64 size = reply.body.size() + reply.filling;
    QByteArray answer = "HTTP/1.1 " + QByteArray::number(reply.status) +
                        " \r\nConnection: close\r\nContent-Length: " + QByteArray::number(size) + "\r\n";
    if (!reply.location.isEmpty())
        answer += "Location: " + reply.location + "\r\n";
    connection.send(answer + "\r\n");
    sendBody(connection, reply, reply.breaksOff || reply.stalls ? size / 2 : size);
    if (reply.stalls)
        linger(connection);
}
