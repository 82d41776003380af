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

    /// Writes a whole file, whose first line is the header. False when it is not whole.
    static bool write(const QString& path, const QList<QStringList>& lines, bool holdsSecrets);
    /// The lines of a file in UTF-8 or GBK that hold something; nothing when it can't be opened.
    static std::optional<QList<QStringList>> read(const QString& path);

    /// With secrets inside, only the owner can read the file.
    bool open(const QStringList& header, bool holdsSecrets);
    bool writeLine(const QStringList& values);
    /// False when the file is not whole; an older one is left in its place.
    bool finish();

private:
    QSaveFile m_file;
    bool m_whole = true;
};
