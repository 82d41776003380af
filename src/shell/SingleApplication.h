#pragma once

#include <QApplication>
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

    /// True when another instance was there first.
    bool isRunning() const { return m_running; }

    QPointer<QWidget> m_pMainWindow;

private slots:
    void newLocalConnection();

private:
    void listen();

    bool m_running = false;
    QString m_serverName; ///< the executable's file name
    QLocalServer* m_server = nullptr;
};
