#pragma once

#include <QFileSystemWatcher>
#include <QObject>

/// Has the log level read again whenever its file changes.
class FileSystemWatcher : public QObject
{
    Q_OBJECT
public:
    static void addWatchPath(const QString& path);

public slots:
    void filechanged();

private:
    explicit FileSystemWatcher(QObject* parent);
    void onFileChanged(const QString& path);

    QFileSystemWatcher m_oWatcher;
};
