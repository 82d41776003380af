#pragma once

#include <QString>
#include <QThread>

#include <memory>

/// The one log of the program: callers format and queue, a thread writes log/client.log once a second.
/// Never give it a password, access code or token: see maskSecrets() for bodies that may hold one.
class CVTLogThread : public QThread
{
public:
    enum Level { Debug = 1, Info = 2, Warning = 3, Error = 4, Fatal = 5 };

    static CVTLogThread* instance();
    ~CVTLogThread() override;

    static bool isLogged(int level);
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

/// Builds the message only when the level is logged.
#define LOG_AT(level, message)                                                                               \
    (CVTLogThread::isLogged(level) ? CVTLogThread::writeLog(level, message, __FILE__, __LINE__) : void())

#define LOG_DEBUG(message) LOG_AT(CVTLogThread::Debug, message)
#define LOG_INFO(message) LOG_AT(CVTLogThread::Info, message)
#define LOG_WARNING(message) LOG_AT(CVTLogThread::Warning, message)
#define LOG_ERROR(message) LOG_AT(CVTLogThread::Error, message)
#define LOG_FATAL(message) LOG_AT(CVTLogThread::Fatal, message)
