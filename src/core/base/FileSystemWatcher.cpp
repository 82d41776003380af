#include "FileSystemWatcher.h"

#include "CVTLogThread.h"

#include <QCoreApplication>
#include <QMutex>
#include <QPointer>
#include <QTimer>

FileSystemWatcher::FileSystemWatcher(QObject* parent) : QObject(parent)
{
    connect(&m_oWatcher, &QFileSystemWatcher::fileChanged, this, &FileSystemWatcher::onFileChanged);
}

void FileSystemWatcher::addWatchPath(const QString& path)
{
    static QMutex mutex;
    static QPointer<FileSystemWatcher> watcher;
    const QMutexLocker lock(&mutex);
    if (!watcher)
        watcher = new FileSystemWatcher(QCoreApplication::instance());
    watcher->m_oWatcher.addPath(path);
}

void FileSystemWatcher::onFileChanged(const QString& path)
{
    // Editors that write a new file and rename it over the old one end the watching of that path, and
    // some leave it without a file for a moment.
    if (!m_oWatcher.files().contains(path) && !m_oWatcher.addPath(path))
        QTimer::singleShot(500, this, [this, path] { onFileChanged(path); });
    filechanged();
}

void FileSystemWatcher::filechanged()
{
    CVTLogThread::instance()->reloadLogLevel();
}

#include "moc_FileSystemWatcher.cpp"
