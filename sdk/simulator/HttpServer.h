#pragma once

#include "HttpConnection.h"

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

/// A proxy on a free port of this computer: whatever is asked of it, the handler answers. After a CONNECT it
/// plays the HTTPS server itself.
/// It needs no event loop and may be stopped after main().
class HttpServer
{
public:
    /// Runs on the connections' threads, one request for each connection.
    using Handler = std::function<HttpReply(const HttpRequest&)>;
    using CertificateChoice = std::function<HttpConnection::Certificate(const QString& host)>;

    /// The port, 0 when there is none.
    quint16 start(Handler handler, CertificateChoice certificateFor);
    /// Ends all connections; no handler runs any more afterwards.
    void stop();

private:
    void accept();
    void serve(int socket);

    Handler m_handler;
    CertificateChoice m_certificateFor;
    int m_listener = -1;
    std::thread m_thread;
    std::mutex m_mutex;
    std::condition_variable m_idle;
    std::set<int> m_connections;
    bool m_stopping = false;
};
