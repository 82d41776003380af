#pragma once

#include <QFileSystemWatcher>
#include <QObject>

/// Makes the log read its level again whenever logconfig.ini changes.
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
