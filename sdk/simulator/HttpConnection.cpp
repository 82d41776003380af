/*
 * Carries the bytes of one HTTP connection, over TLS once startTls() has been called and over the
 * plain socket otherwise. Receiving and sending choose between the two by whether there is a TLS
 * object, so callers use them alike. Both block and report the end of the connection and errors
 * alike as false.
 */
#include "HttpConnection.h"

#include "Certificates.h"

#include <QSslConfiguration>

#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <sys/socket.h>

#include <csignal>

/// The context is never freed: connections may outlive main().
static SSL_CTX* makeContext(const char* pem)
{
    // Both reads go through the same buffer, so the key has to stand before the certificate in the
    // text: looking for the key would skip a certificate ahead of it.
    BIO* const text = BIO_new_mem_buf(pem, -1);
    EVP_PKEY* const key = PEM_read_bio_PrivateKey(text, nullptr, nullptr, nullptr);
    X509* const certificate = PEM_read_bio_X509(text, nullptr, nullptr, nullptr);
    SSL_CTX* const context = SSL_CTX_new(TLS_server_method());
    SSL_CTX_set_min_proto_version(context, TLS1_2_VERSION);
    SSL_CTX_use_certificate(context, certificate);
    SSL_CTX_use_PrivateKey(context, key);
    // The context holds references of its own to the certificate and key.
    X509_free(certificate);
    EVP_PKEY_free(key);
    BIO_free(text);
    return context;
}

void HttpConnection::trustCertificate()
{
    // OpenSSL must not clean up at the exit while a connection still uses it.
    OPENSSL_init_ssl(OPENSSL_INIT_NO_ATEXIT, nullptr);
    QSslConfiguration configuration = QSslConfiguration::defaultConfiguration();
    configuration.addCaCertificate(QSslCertificate(trustedPem));
    QSslConfiguration::setDefaultConfiguration(configuration);
}

HttpConnection::~HttpConnection()
{
    // OpenSSL doesn't allow a shutdown during an unfinished handshake; SSL_free() accepts null.
    if (m_tls && SSL_is_init_finished(m_tls))
        SSL_shutdown(m_tls);
    SSL_free(m_tls);
}

bool HttpConnection::startTls(Certificate certificate)
{
    // OpenSSL writes without MSG_NOSIGNAL, and a client that has gone must not end the process.
    sigset_t brokenPipe;
    // The mask holds for the calling thread alone, so the thread that starts TLS should also do
    // the writing.
    sigemptyset(&brokenPipe);
    sigaddset(&brokenPipe, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);

    static SSL_CTX* const trusted = makeContext(trustedPem);
    static SSL_CTX* const unknown = makeContext(unknownPem);
    m_tls = SSL_new(certificate == Trusted ? trusted : unknown);
    return m_tls && SSL_set_fd(m_tls, m_socket) == 1 && SSL_accept(m_tls) == 1;
}

bool HttpConnection::receive(QByteArray& data)
{
    char buffer[4096];
    const ssize_t count =
        m_tls ? SSL_read(m_tls, buffer, sizeof buffer) : ::recv(m_socket, buffer, sizeof buffer, 0);
    if (count <= 0)
        return false;
    data.append(buffer, int(count));
    return true;
}

bool HttpConnection::send(const QByteArray& data)
{
    // A write may take only part: of 1000 bytes with 600 taken, the next round offers the
    // remaining 400. Empty data succeeds without a write.
    for (int sent = 0; sent < data.size();) {
        const char* const rest = data.constData() + sent;
        const int size = data.size() - sent;
        const ssize_t count =
            m_tls ? SSL_write(m_tls, rest, size) : ::send(m_socket, rest, size_t(size), MSG_NOSIGNAL);
        if (count <= 0)
            return false;
        sent += int(count);
    }
    return true;
}
