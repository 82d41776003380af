#include "FileSystemWatcher.h"

#include "CVTLogThread.h"

#include <QCoreApplication>
#include <QMutex>
#include <QPointer>
#include <QTimer>

FileSystemWatcher::FileSystemWatcher(QObject* parent) : QObject(parent)
{
    connect(&m_oWatcher, &QFileSystemWatcher::fileChanged, this, &FileSystemWatcher::filechanged);
}

void FileSystemWatcher::addWatchPath(const QString& path)
{
    static QMutex mutex;
    static QPointer<FileSystemWatcher> watcher;
    const QMutexLocker lock(&mutex);
    if (!watcher)
        watcher = new FileSystemWatcher(QCoreApplication::instance());
    watcher->m_lstPath.append(path);
    watcher->m_oWatcher.addPath(path);
}

void FileSystemWatcher::filechanged()
{
    // Editors that write a new file and rename it over the old one end the watching of that path.
    bool missing = false;
    for (const QString& path : qAsConst(m_lstPath)) {
        if (!m_oWatcher.files().contains(path) && !m_oWatcher.addPath(path))
            missing = true;
    }
    if (missing)
        QTimer::singleShot(1000, this, &FileSystemWatcher::filechanged);
    CVTLogThread::instance()->reloadLogLevel();
}

#include "moc_FileSystemWatcher.cpp"
