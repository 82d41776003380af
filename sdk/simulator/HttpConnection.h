#pragma once

#include <QByteArray>

struct ssl_st;

/// The server's end of one connection: plain at first, and TLS once startTls() has succeeded. Calls block.
class HttpConnection
{
public:
    enum Certificate { Trusted, Unknown };

    /// Makes Qt trust the simulated cloud's certificate in this process, in place of the system's
    /// authorities.
    static void trustCertificate();

    /// The socket stays its owner's.
    explicit HttpConnection(int socket) : m_socket(socket) {}
    ~HttpConnection();
    HttpConnection(const HttpConnection&) = delete;

    int socket() const { return m_socket; }
    /// False when the other end refuses the certificate, or offers nothing newer than TLS 1.1.
    bool startTls(Certificate certificate);
    /// Appends what arrives; false when the other end has gone.
    bool receive(QByteArray& data);
    bool send(const QByteArray& data);

private:
    const int m_socket;
    ssl_st* m_tls = nullptr;
};
