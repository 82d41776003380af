#pragma once

#include <QFile>

/// A large file that must never be found incomplete under its name, not even after a power cut. It is
/// written as "<file>downloading" and renamed when all of it is on the disk.
class CStagedFile
{
public:
    explicit CStagedFile(const QString& path);
    /// Removes what was written but not published.
    ~CStagedFile();

    /// Replaces what a killed run has left. False while somebody else writes the same file.
    bool open();
    bool write(const QByteArray& data);
    qint64 size() const { return m_file.pos(); }
    /// Gives the file its name in one step, also when an older file has it.
    bool publish();

private:
    bool hasTemporaryName() const;

    const QString m_path;
    QFile m_file;
    qint64 m_sentToDisk = 0;
};
