#include "CListFile.h"

#include "Csv.h"
#include "LocalText.h"
#include "WriteFailure.h"

bool CListFile::write(const QString& path, const QList<QStringList>& lines, bool holdsSecrets)
{
    CListFile file(path);
    if (!file.open(lines.value(0), holdsSecrets))
        return false;
    for (int line = 1; line < lines.size(); ++line)
        file.writeLine(lines[line]);
    return file.finish();
}

std::optional<QList<QStringList>> CListFile::read(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return std::nullopt;
    return readCsv(fromTableBytes(file.readAll()));
}

bool CListFile::open(const QStringList& header, bool holdsSecrets)
{
    // A folder may allow changing a file but not creating one beside it.
    m_file.setDirectWriteFallback(true);
    if (!m_file.open(QIODevice::WriteOnly))
        return logNotWritten(m_file);
    // Memory sticks know no permissions: no reason to refuse them.
    if (holdsSecrets)
        m_file.setPermissions(QFileDevice::ReadOwner | QFileDevice::WriteOwner);
    m_file.write("\xEF\xBB\xBF");
    return writeLine(header);
}

bool CListFile::writeLine(const QStringList& values)
{
    const QByteArray line = toCsvLine(values).toUtf8() + '\n';
    m_whole &= m_file.write(line) == line.size();
    return m_whole;
}

bool CListFile::finish()
{
    // QSaveFile takes half a buffer on a full disk for success: only flush() tells.
    if (m_whole && m_file.flush())
        return m_file.commit() || logNotWritten(m_file);
    logNotWritten(m_file);
    m_file.cancelWriting();
    m_file.commit(); // removes the unfinished file
    return false;
}
