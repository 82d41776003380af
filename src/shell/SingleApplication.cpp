#include "SingleApplication.h"

#include <QDeadlineTimer>
#include <QFileInfo>
#include <QLocalServer>
#include <QLocalSocket>
#include <QStandardPaths>
#include <QThread>

#include <cerrno>
#include <sys/file.h>

/// A folder in which no other user can take the name.
static QString privateFolder()
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
    return folder.isEmpty() ? QCoreApplication::applicationDirPath() : folder;
}

SingleApplication::SingleApplication(int& argc, char** argv)
    : QApplication(argc, argv),
      m_serverName(privateFolder() + '/' + QFileInfo(applicationFilePath()).fileName()),
      m_lockFile(m_serverName + ".lock")
{
    m_lockFile.open(QIODevice::Append);
    // Whoever holds the lock may be about to listen, or about to end.
    const QDeadlineTimer patience(5000);
    while (!takeLock()) {
        QLocalSocket socket;
        socket.connectToServer(m_serverName);
        m_running = socket.waitForConnected(500) || patience.hasExpired();
        if (m_running)
            return;
        QThread::msleep(20);
    }
    listen();
}

/// The system releases the lock however the program ends. Where nothing can be locked, the program runs.
bool SingleApplication::takeLock()
{
    return ::flock(m_lockFile.handle(), LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

SingleApplication::~SingleApplication()
{
    // The server removes its name, which belongs to the next instance as soon as the lock is free.
    delete m_server;
}

void SingleApplication::listen()
{
    m_server = new QLocalServer(this);
    connect(m_server, &QLocalServer::newConnection, this, &SingleApplication::newLocalConnection);
    QLocalServer::removeServer(m_serverName); // a crash leaves the name behind
    m_server->listen(m_serverName);
}

void SingleApplication::newLocalConnection()
{
    // The connection itself is the message.
    delete m_server->nextPendingConnection();
    if (!m_pMainWindow)
        return;
    // Desktops let a window come to the front when it returns from the taskbar.
    const Qt::WindowStates maximised = m_pMainWindow->windowState() & Qt::WindowMaximized;
    m_pMainWindow->setWindowState(Qt::WindowMinimized | maximised);
    m_pMainWindow->setWindowState(maximised | Qt::WindowActive);
    m_pMainWindow->activateWindow();
    m_pMainWindow->raise();
}

#include "moc_SingleApplication.cpp"
