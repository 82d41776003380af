#include "CFileDownload.h"

#include "CStagedFile.h"
#include "InputLimits.h"

#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QThread>
#include <QTimer>

namespace
{

/// How much may wait in memory for a slow disk.
constexpr qint64 MostBuffered = 2 << 20;
/// The end of an https answer is read without that limit. It is more than all of Qt's buffers hold together.
constexpr qint64 UnlimitedEnd = 8 * MostBuffered;

struct Outcome {
    bool whole = false;
    int networkError = 0;
};

bool bringsTheFile(const QNetworkReply& reply)
{
    const QByteArray encoding = reply.rawHeader("Content-Encoding").toLower();
    const bool packed = encoding.contains("gzip") || encoding == "deflate" || encoding == "br";
    return reply.error() == QNetworkReply::NoError &&
           reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt() == 200 && !packed;
}

/// With a limit, Qt now and then never delivers the last bytes of a TLS connection that the server has
/// closed. An https answer is therefore limited only while its end is known to be far away.
void limitBuffer(QNetworkReply& reply, qint64 received)
{
    const qint64 rest = reply.header(QNetworkRequest::ContentLengthHeader).toLongLong() - received;
    const qint64 limit = reply.url().scheme() == "http" || rest > UnlimitedEnd ? MostBuffered : 0;
    if (limit != reply.readBufferSize())
        reply.setReadBufferSize(limit);
}

/// Writes the answer into the open file. Returns early when the thread is told to quit.
Outcome receive(const QUrl& url, CStagedFile& file, int stallLimit, qint64 knownSize)
{
    QNetworkAccessManager network;
    const std::unique_ptr<QNetworkReply> reply(network.get(httpRequest(url)));
    limitBuffer(*reply, 0);

    QEventLoop loop;
    QTimer stall;
    bool sound = true;
    const auto store = [&] {
        // The limit is set before the write, which may wait for the disk.
        limitBuffer(*reply, file.size() + reply->bytesAvailable());
        sound = sound && bringsTheFile(*reply) && file.write(reply->readAll());
        stall.start(stallLimit);
        if (!sound || reply->isFinished())
            loop.quit();
    };
    QObject::connect(reply.get(), &QNetworkReply::readyRead, &loop, store);
    QObject::connect(reply.get(), &QNetworkReply::finished, &loop, store);
    QObject::connect(&stall, &QTimer::timeout, reply.get(), &QNetworkReply::abort);
    stall.start(stallLimit);
    loop.exec();

    const QVariant announced = reply->header(QNetworkRequest::ContentLengthHeader);
    const bool ended = sound && reply->isFinished() && bringsTheFile(*reply);
    const bool tellsItsEnd = reply->rawHeader("Transfer-Encoding").toLower().contains("chunked");
    const qint64 size = announced.isValid() ? announced.toLongLong() : tellsItsEnd ? -1 : knownSize;
    const bool complete = file.size() > 0 && (size < 0 || size == file.size());
    return {ended && complete, reply->error()};
}

Outcome download(const QUrl& url, const QString& path, int stallLimit, qint64 knownSize)
{
    if (url.scheme() != "http" && url.scheme() != "https")
        return {false, QNetworkReply::ProtocolUnknownError};
    CStagedFile file(path);
    if (!file.open())
        return {};
    Outcome outcome = receive(url, file, stallLimit, knownSize);
    outcome.whole = outcome.whole && file.publish();
    return outcome;
}

} // namespace

CFileDownload::CFileDownload(const QUrl& url, const QString& path, QObject* parent)
    : QObject(parent), m_url(url), m_path(path)
{
}

CFileDownload::~CFileDownload()
{
    if (!m_thread)
        return;
    // This also ends an event loop that the thread has not entered yet.
    m_thread->quit();
    m_thread->wait();
}

void CFileDownload::start()
{
    Q_ASSERT(!m_thread);
    m_thread.reset(QThread::create([this, stallLimit = m_stallLimit, knownSize = m_knownSize] {
        const Outcome outcome = download(m_url, m_path, stallLimit, knownSize);
        QMetaObject::invokeMethod(this, [this, outcome] {
            m_networkError = outcome.networkError;
            emit sigFinished(outcome.whole);
        });
    }));
    m_thread->start();
}

bool isSafePathPart(const QString& text)
{
    return text != ".." && !text.contains('/') && !text.contains('\\') && !text.contains(QChar::Null);
}

#include "moc_CFileDownload.cpp"
