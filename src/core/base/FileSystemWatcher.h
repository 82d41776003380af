#pragma once

#include <QFileSystemWatcher>
#include <QObject>
#include <QStringList>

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

    QFileSystemWatcher m_oWatcher;
    QStringList m_lstPath;
};
