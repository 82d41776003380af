#include "CVTLogThread.h"

#include "Common.h"
#include "FileSystemWatcher.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QFile>
#include <QSettings>

#include <atomic>
#include <condition_variable>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <vector>

namespace
{

constexpr qint64 FileLimit = 24117248;
/// Bytes that may wait for the writer. It is woken early when half of them do.
constexpr qint64 QueueLimit = 16 * 1024 * 1024;
const char LevelKey[] = "LogLevelConfig/LogLevel";

QByteArray formatLine(int level, const QString& message, const char* sourceFile, int line)
{
    static const char* const words[] = {"DEBUG: ", "INFO: ", "WARNING: ", "ERROR: ", "FATAL: "};
    if (level < CVTLogThread::Debug || level > CVTLogThread::Fatal)
        return message.toUtf8();
    // A build beside the sources names them from there.
    while (sourceFile && std::strncmp(sourceFile, "../", 3) == 0)
        sourceFile += 3;
    return words[level - CVTLogThread::Debug] + QByteArray(" ") + message.toUtf8() + " (" + sourceFile + ':' +
           QByteArray::number(line) + ')';
}

void stopLog()
{
    CVTLogThread::instance()->stop();
}

} // namespace

struct CVTLogThread::Private {
    std::atomic<int> level{Info};
    QString levelFile;
    QFile file; ///< the writer's own while it runs

    std::mutex mutex; ///< guards all below
    std::condition_variable wake;
    std::vector<QByteArray> queue;
    qint64 queuedBytes = 0;
    qint64 lostLines = 0;
    bool stop = false;

    void write(const std::vector<QByteArray>& lines, qint64 lost);
    void keepFileUsable();
};

CVTLogThread::CVTLogThread() : d(std::make_unique<Private>())
{
}

CVTLogThread::~CVTLogThread()
{
    stop();
}

CVTLogThread* CVTLogThread::instance()
{
    // Never destroyed: other threads may log until the very end of the process.
    static auto* const log = new CVTLogThread;
    return log;
}

bool CVTLogThread::isLogged(int level)
{
    return unsigned(level) >= unsigned(instance()->d->level);
}

void CVTLogThread::writeLog(int level, const QString& message, const char* sourceFile, int line)
{
    if (!isLogged(level))
        return;
    QByteArray text = formatLine(level, message, sourceFile, line);

    Private& log = *instance()->d;
    const std::lock_guard<std::mutex> lock(log.mutex);
    if (log.queuedBytes + text.size() > QueueLimit) {
        ++log.lostLines;
        return;
    }
    log.queuedBytes += text.size();
    log.queue.push_back(std::move(text));
    if (log.queuedBytes > QueueLimit / 2)
        log.wake.notify_one();
}

void CVTLogThread::init()
{
    stop();
    ensureDirExists(getAppDir() + "log");
    d->file.setFileName(getAppDir() + "log/client.log");
    if (d->file.open(QIODevice::ReadWrite | QIODevice::Append)) {
        d->stop = false;
        start();
        // The thread has to end before the process takes apart what it uses, on both ways out.
        // Qt's calendar, made at the first date text, is taken apart later only if it exists by now.
        static const bool endsInTime = [] {
            QDateTime::currentDateTime().toString(Qt::TextDate);
            qAddPostRoutine(stopLog);
            return std::atexit(stopLog) == 0;
        }();
        Q_UNUSED(endsInTime)
    }

    d->levelFile = getAppDir() + "logconfig.ini";
    {
        QSettings settings(d->levelFile, QSettings::IniFormat);
        if (settings.value(LevelKey).toString().isEmpty())
            settings.setValue(LevelKey, int(Info));
        d->level = settings.value(LevelKey).toInt();
    }
    FileSystemWatcher::addWatchPath(d->levelFile);
}

void CVTLogThread::stop()
{
    {
        const std::lock_guard<std::mutex> lock(d->mutex);
        d->stop = true;
        d->wake.notify_one();
    }
    wait();
    d->file.close();
}

void CVTLogThread::reloadLogLevel()
{
    // Some editors remove the file for a moment.
    if (QFile::exists(d->levelFile))
        d->level = QSettings(d->levelFile, QSettings::IniFormat).value(LevelKey).toInt();
}

void CVTLogThread::run()
{
    std::unique_lock<std::mutex> lock(d->mutex);
    for (bool last = false; !last;) {
        last = d->stop;
        std::vector<QByteArray> lines;
        lines.swap(d->queue);
        d->queuedBytes = 0;
        const qint64 lost = std::exchange(d->lostLines, 0);
        lock.unlock();

        d->write(lines, lost);
        d->keepFileUsable();

        lock.lock();
        if (!last) {
            d->wake.wait_for(lock, std::chrono::seconds(1),
                             [this] { return d->stop || d->queuedBytes > QueueLimit / 2; });
        }
    }
}

void CVTLogThread::Private::write(const std::vector<QByteArray>& lines, qint64 lost)
{
    if (lines.empty())
        return;
    const QByteArray time = QDateTime::currentDateTime().toString(Qt::TextDate).toUtf8() + '\t';
    for (const QByteArray& line : lines)
        file.write(time + line + '\n');
    if (lost > 0)
        file.write(time + "WARNING:  " + QByteArray::number(lost) + " lines came too fast to be kept\n");
    file.flush();
}

/// Starts a new file when this one has reached its limit, or was taken away.
void CVTLogThread::Private::keepFileUsable()
{
    if (file.isOpen() && file.size() < FileLimit && file.exists())
        return;
    file.close();
    file.remove();
    file.open(QIODevice::ReadWrite | QIODevice::Append);
}
