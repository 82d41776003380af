#include "CSqlite3Statement.h"

#include "CSqlite3RecordSet.h"
#include "DbResult.h"
#include "SqliteGuard.h"
#include "base/CVTLogThread.h"

CSqlite3Statement::CSqlite3Statement(sqlite3* db, const std::string& sql) : m_pDb(db)
{
    if (!db) {
        LOG_ERROR("invalid param");
        return;
    }
    // The older form of this call would hide a damaged file behind a general error.
    const SqliteGuard guard(db);
    if (sqlite3_prepare_v2(db, sql.c_str(), -1, &m_pStatement, nullptr) != SQLITE_OK)
        LOG_ERROR(QString("sqlite3_prepare failed: %1").arg(sqlite3_errmsg(db)));
    m_vecText.resize(sqlite3_bind_parameter_count(m_pStatement));
}

CSqlite3Statement::~CSqlite3Statement()
{
    sqlite3_finalize(m_pStatement);
}

long CSqlite3Statement::ExecuteUpdate()
{
    if (!m_pStatement) {
        LOG_ERROR("db statment not ready");
        return DB_STATEMENT_FAILED;
    }
    const SqliteGuard guard(m_pDb);
    if (sqlite3_step(m_pStatement) == SQLITE_DONE) {
        sqlite3_reset(m_pStatement);
        return DB_OK;
    }
    LOG_ERROR(QString("sqlite3_step failed : %1").arg(sqlite3_errmsg(m_pDb)));
    return DB_STATEMENT_FAILED;
}

IRecordSet* CSqlite3Statement::ExecuteQuery()
{
    if (!m_pStatement) {
        LOG_ERROR("db statment not ready");
        return nullptr;
    }
    return new CSqlite3RecordSet(m_pDb, m_pStatement);
}

void CSqlite3Statement::CloseRecordSet(IRecordSet* rows)
{
    delete rows;
}

int CSqlite3Statement::BindInt(int index, int value)
{
    return sqlite3_bind_int(m_pStatement, index, value);
}

int CSqlite3Statement::BindDouble(int index, double value)
{
    return sqlite3_bind_double(m_pStatement, index, value);
}

int CSqlite3Statement::BindInt64(int index, qint64 value)
{
    return sqlite3_bind_int64(m_pStatement, index, value);
}

int CSqlite3Statement::BindText(int index, const std::string& text)
{
    if (index < 1 || index > int(m_vecText.size()))
        return SQLITE_RANGE;
    m_vecText[index - 1] = text;
    return bindKeptText(index);
}

int CSqlite3Statement::BindQString(int index, const QString& text)
{
    if (index < 1 || index > int(m_vecText.size()))
        return SQLITE_RANGE;
    // Most texts are plain ASCII, and a long list of devices has a hundred thousand of them.
    std::string& bytes = m_vecText[index - 1];
    bytes.resize(text.size());
    const auto* const characters = reinterpret_cast<const char16_t*>(text.constData());
    char* const out = &bytes[0];
    char16_t all = 0;
    for (int i = 0, length = text.size(); i < length; ++i) {
        all |= characters[i];
        out[i] = char(characters[i]);
    }
    if (all > 127)
        bytes = text.toStdString();
    return bindKeptText(index);
}

int CSqlite3Statement::bindKeptText(int index)
{
    return sqlite3_bind_text(m_pStatement, index, m_vecText[index - 1].c_str(), -1, SQLITE_STATIC);
}

int CSqlite3Statement::ChangedRows()
{
    return m_pDb ? sqlite3_changes(m_pDb) : 0;
}

qint64 CSqlite3Statement::LastInsertId()
{
    return m_pDb ? sqlite3_last_insert_rowid(m_pDb) : 0;
}
