#pragma once

#include <QByteArray>
#include <QUrl>

#include <condition_variable>
#include <functional>
#include <mutex>
#include <set>
#include <thread>

struct HttpRequest {
    QByteArray method;
    QUrl url;
    QByteArray body;
};

struct HttpReply {
    int status = 200;
    QByteArray body;
    QByteArray location = {}; ///< of a redirection
    bool silent = false;      ///< the connection stays open without an answer
    bool breaksOff = false;   ///< the connection ends after half the body
    bool stalls = false;      ///< the connection stays open after half the body
    qint64 filling = 0;       ///< so many meaningless bytes follow the body, without being held in memory
    double takes = 0;         ///< seconds over which the body is spread
};

/// A proxy for plain HTTP on a free port of this computer: whatever is asked of it, the handler answers.
/// It needs no event loop and may be stopped after main().
class HttpServer
{
public:
    /// Runs on the connections' threads, one request for each connection.
    using Handler = std::function<HttpReply(const HttpRequest&)>;

    /// The port, 0 when there is none.
    quint16 start(Handler handler);
    /// Ends all connections; no handler runs any more afterwards.
    void stop();

private:
    void accept();
    void serve(int connection);

    Handler m_handler;
    int m_listener = -1;
    std::thread m_thread;
    std::mutex m_mutex;
    std::condition_variable m_idle;
    std::set<int> m_connections;
    bool m_stopping = false;
};
