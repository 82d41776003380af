#include "SingleApplication.h"

#include <QFileInfo>
#include <QLocalServer>
#include <QLocalSocket>

SingleApplication::SingleApplication(int& argc, char** argv)
    : QApplication(argc, argv), m_serverName(QFileInfo(applicationFilePath()).fileName())
{
    QLocalSocket socket;
    socket.connectToServer(m_serverName);
    m_running = socket.waitForConnected(500);
    if (!m_running)
        listen();
}

void SingleApplication::listen()
{
    m_server = new QLocalServer(this);
    connect(m_server, &QLocalServer::newConnection, this, &SingleApplication::newLocalConnection);
    if (!m_server->listen(m_serverName) && m_server->serverError() == QAbstractSocket::AddressInUseError) {
        // Nobody answers there: a crash has left the name behind.
        QLocalServer::removeServer(m_serverName);
        m_server->listen(m_serverName);
    }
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
