#pragma once

#include <QSaveFile>
#include <QStringList>

#include <optional>

/// Writes a table for people: CSV in UTF-8 with a byte-order mark. The file appears as a whole or not at all.
/// read() takes it back, also after a spreadsheet has saved it.
class CListFile
{
public:
    explicit CListFile(const QString& path) : m_file(path) {}

    /// Writes a file in one call; the first line is the header. False when it could not be written
    /// completely.
    static bool write(const QString& path, const QList<QStringList>& lines, bool holdsSecrets);
    /// The lines of a file in UTF-8 or GBK that hold something; nothing when it can't be opened.
    static std::optional<QList<QStringList>> read(const QString& path);

    /// Begins the file with its header. A file that holds secrets is readable by its owner only.
    bool open(const QStringList& header, bool holdsSecrets);
    bool writeLine(const QStringList& values);
    /// Gives the file its name. False when it could not be written completely; an older file then stays.
    bool finish();

private:
    QSaveFile m_file;
    bool m_whole = true;
};
