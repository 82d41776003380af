#pragma once

#include <QObject>
#include <QUrl>

#include <memory>

class QThread;

/// Fetches one http or https address into a file, on a thread of its own.
///
/// The data is streamed into "<file>downloading", which replaces the file only after a whole answer with
/// status 200 is on the disk. After any other end the file is as it was before, and the temporary one is
/// gone. Of two downloads into one file at the same time, the second fails.
class CFileDownload : public QObject
{
    Q_OBJECT

public:
    /// The file's folder has to exist.
    CFileDownload(const QUrl& url, const QString& path, QObject* parent = nullptr);
    /// Aborts the download, without a signal.
    ~CFileDownload() override;

    /// The download fails when nothing arrives for so long: 30 s unless this is called before start().
    void setStallLimit(int milliseconds) { m_stallLimit = milliseconds; }
    /// An answer that tells neither its length nor its end, as one in chunks does, may have been cut off.
    /// From now on it only counts as whole when it has this size.
    void setKnownSize(qint64 bytes) { m_knownSize = bytes; }
    /// Call it once. sigFinished follows once, through the event loop.
    void start();

    QString path() const { return m_path; }
    /// Why it failed, for the log: a QNetworkReply::NetworkError, or 0 when the network was not to blame.
    int networkError() const { return m_networkError; }

signals:
    /// A slot may delete the download.
    void sigFinished(bool whole);

private:
    const QUrl m_url;
    const QString m_path;
    int m_stallLimit = 30000;
    qint64 m_knownSize = -1; ///< below 0 when any size will do
    int m_networkError = 0;
    std::unique_ptr<QThread> m_thread;
};

/// Whether a text from a device or the cloud may become one part of a path: it leads into no other folder,
/// also where a backslash separates folders.
bool isSafePathPart(const QString& text);
