#include "CFileDownload.h"

#include <QEventLoop>
#include <QFile>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QThread>
#include <QTimer>

#include <cstdio>

namespace
{

/// How much may wait in memory for a slow disk.
constexpr qint64 MostBuffered = 2 << 20;

struct Outcome {
    bool whole = false;
    int networkError = 0;
};

/// Writes the answer into the open file. Returns early when the thread is told to quit.
Outcome receive(const QUrl& url, QFile& file, int stallLimit)
{
    QNetworkAccessManager network;
    const std::unique_ptr<QNetworkReply> reply(network.get(QNetworkRequest(url)));
    reply->setReadBufferSize(MostBuffered);

    QEventLoop loop;
    QTimer stall;
    bool sound = true;
    const auto store = [&] {
        stall.start(stallLimit);
        sound = sound && reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt() == 200;
        if (sound) {
            const QByteArray data = reply->readAll();
            sound = file.write(data) == data.size();
        }
        if (!sound || reply->isFinished())
            loop.quit();
    };
    QObject::connect(reply.get(), &QNetworkReply::readyRead, &loop, store);
    QObject::connect(reply.get(), &QNetworkReply::finished, &loop, store);
    QObject::connect(&stall, &QTimer::timeout, reply.get(), &QNetworkReply::abort);
    stall.start(stallLimit);
    loop.exec();

    const QVariant announced = reply->header(QNetworkRequest::ContentLengthHeader);
    const bool ended = sound && reply->isFinished() && reply->error() == QNetworkReply::NoError;
    const bool complete = file.pos() > 0 && (!announced.isValid() || announced.toLongLong() == file.pos());
    return {ended && complete, reply->error()};
}

Outcome download(const QUrl& url, const QString& path, int stallLimit)
{
    if (url.scheme() != "http" && url.scheme() != "https")
        return {false, QNetworkReply::ProtocolUnknownError};
    // Unbuffered, so that each write tells of a full disk.
    QFile file(CFileDownload::temporaryPath(path));
    if (!file.open(QIODevice::WriteOnly | QIODevice::Unbuffered))
        return {};
    Outcome outcome = receive(url, file, stallLimit);
    file.close();
    outcome.whole = outcome.whole && file.error() == QFile::NoError && CFileDownload::publish(path);
    if (!outcome.whole)
        file.remove();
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
    m_thread.reset(QThread::create([this, stallLimit = m_stallLimit] {
        const Outcome outcome = download(m_url, m_path, stallLimit);
        QMetaObject::invokeMethod(this, [this, outcome] {
            m_networkError = outcome.networkError;
            emit sigFinished(outcome.whole);
        });
    }));
    m_thread->start();
}

bool CFileDownload::publish(const QString& path)
{
    return std::rename(QFile::encodeName(temporaryPath(path)), QFile::encodeName(path)) == 0;
}

bool isSafePathPart(const QString& text)
{
    return text != ".." && !text.contains('/') && !text.contains(QChar::Null);
}

#include "moc_CFileDownload.cpp"
