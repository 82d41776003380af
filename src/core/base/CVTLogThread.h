#pragma once

#include <QString>
#include <QThread>

#include <atomic>
#include <memory>

class QFile;
class QTextStream;

/// The one log of the program: callers format and queue, a thread writes log/client.log once a second.
/// Never give it a password, access code or token: see maskSecrets() for bodies that may hold one.
class CVTLogThread : public QThread
{
public:
    enum Level { Debug = 1, Info = 2, Warning = 3, Error = 4, Fatal = 5 };

    static CVTLogThread* instance();
    ~CVTLogThread() override;

    static void writeLog(int level, const QString& message, const char* sourceFile, int line);

    /// Opens the file, starts the thread, reads the level and watches logconfig.ini.
    void init();
    /// Writes what is still queued and ends the thread.
    void stop();
    void reloadLogLevel();

protected:
    void run() override;

private:
    CVTLogThread();
    struct Private;
    std::unique_ptr<Private> d;
};

#define LOG_DEBUG(message) CVTLogThread::writeLog(CVTLogThread::Debug, message, __FILE__, __LINE__)
#define LOG_INFO(message) CVTLogThread::writeLog(CVTLogThread::Info, message, __FILE__, __LINE__)
#define LOG_WARNING(message) CVTLogThread::writeLog(CVTLogThread::Warning, message, __FILE__, __LINE__)
#define LOG_ERROR(message) CVTLogThread::writeLog(CVTLogThread::Error, message, __FILE__, __LINE__)
#define LOG_FATAL(message) CVTLogThread::writeLog(CVTLogThread::Fatal, message, __FILE__, __LINE__)
