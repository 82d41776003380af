#include "CSqlite3RecordSet.h"

#include "DbResult.h"
#include "SqliteGuard.h"
#include "base/CVTLogThread.h"

/// SQLite only learns that a row was the last one by stepping past it, so this driver has no answer.
bool CSqlite3RecordSet::IsLastRow() const
{
    LOG_ERROR(QStringLiteral("function not yet implemented for SQLite3"));
    return false;
}

bool CSqlite3RecordSet::Next()
{
    // SQLite would start again at the first row.
    if (m_bEnd)
        return false;
    const SqliteGuard guard(m_pDb);
    const int step = sqlite3_step(m_pStatement);
    if (step == SQLITE_ROW) {
        ++m_nRow;
        return true;
    }
    m_bEnd = true;
    if (step != SQLITE_DONE) {
        LOG_ERROR(QString("sqlite3_step failed : %1").arg(sqlite3_errmsg(m_pDb)));
        m_lResult = DB_STATEMENT_FAILED;
    }
    return false;
}

int CSqlite3RecordSet::GetInt(int column)
{
    return sqlite3_column_int(m_pStatement, column);
}

double CSqlite3RecordSet::GetDouble(int column)
{
    return sqlite3_column_double(m_pStatement, column);
}

qint64 CSqlite3RecordSet::GetInt64(int column)
{
    return sqlite3_column_int64(m_pStatement, column);
}

const char* CSqlite3RecordSet::GetString(int column)
{
    const unsigned char* text = sqlite3_column_text(m_pStatement, column);
    return text ? reinterpret_cast<const char*>(text) : "";
}

int CSqlite3RecordSet::GetColumnIndex(const std::string& column) const
{
    const int count = sqlite3_column_count(m_pStatement);
    for (int i = 0; i < count; ++i) {
        if (column == sqlite3_column_name(m_pStatement, i))
            return i;
    }
    return -1;
}
