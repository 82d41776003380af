#include "configure/CListFile.h"

#include "base/Csv.h"

bool CListFile::open(const QStringList& header, bool holdsSecrets)
{
    if (!m_file.open(QIODevice::WriteOnly))
        return false;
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
    if (!m_whole || !m_file.flush())
        m_file.cancelWriting();
    return m_file.commit();
}
