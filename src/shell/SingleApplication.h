#pragma once

#include <QApplication>
#include <QFile>
#include <QPointer>
#include <QWidget>

class QLocalServer;

/// The application object of a program that runs once: a second start ends at once and brings the window of
/// the first to the front.
class SingleApplication : public QApplication
{
    Q_OBJECT

public:
    SingleApplication(int& argc, char** argv);
    ~SingleApplication() override;

    /// True when another instance was there first.
    bool isRunning() const { return m_running; }

    QPointer<QWidget> m_pMainWindow;

private slots:
    void newLocalConnection();

private:
    bool takeLock();
    void listen();

    bool m_running = false;
    QString m_serverName; ///< the executable's file name, in the user's runtime folder
    QFile m_lockFile;
    QLocalServer* m_server = nullptr;
};
