#include "CSqlite3Connection.h"

#include "CSqlite3Statement.h"
#include "DatabaseFile.h"
#include "DbResult.h"
#include "SalvagedRows.h"
#include "SqliteGuard.h"
#include "base/CVTLogThread.h"

CSqlite3Connection::~CSqlite3Connection()
{
    Close();
}

long CSqlite3Connection::Open(const QString& path)
{
    createPrivateFile(path);
    if (sqlite3_open(path.toUtf8().constData(), &m_pDb) != SQLITE_OK) {
        LOG_ERROR(QString("sqlite3_open failed: %1").arg(sqlite3_errmsg(m_pDb)));
        Close();
        return DB_NO_DATABASE;
    }
    m_strPath = path;
    makeDurable();
    sqlite3_busy_timeout(m_pDb, BusyTimeout);
    return DB_OK;
}

/// A change that was reported stored must outlive a power cut. The default rollback journal gives that only
/// when the deletion of the journal is written out as well: a journal that comes back undoes the change.
void CSqlite3Connection::makeDurable()
{
    // A long list that spilled into the file early would wait for a reader again at every row.
    sqlite3_exec(m_pDb, "PRAGMA cache_spill = OFF", nullptr, nullptr, nullptr);
    // Fails while another program holds the file; asked again before the next transaction.
    m_bDurable = sqlite3_exec(m_pDb, "PRAGMA synchronous = EXTRA", nullptr, nullptr, nullptr) == SQLITE_OK;
}

long CSqlite3Connection::Exec(const char* sql)
{
    char* error = nullptr;
    if (m_pDb && sqlite3_exec(m_pDb, sql, nullptr, nullptr, &error) == SQLITE_OK)
        return DB_OK;
    LOG_ERROR(QString("sqlite3_exec failed: %1").arg(error ? error : "no database"));
    sqlite3_free(error);
    return DB_SQL_FAILED;
}

void CSqlite3Connection::Close()
{
    // The handle itself lives on until the last open statement is gone.
    sqlite3_close_v2(m_pDb);
    m_pDb = nullptr;
}

void CSqlite3Connection::SetAutoCommit(bool on)
{
    if (on == m_bAutoCommit)
        return;
    m_bAutoCommit = on;
    if (!on) {
        if (m_pDb && !m_bDurable) {
            makeDurable();
            if (LastObstacle() == HeldByOther)
                return;
        }
        // Takes the write lock now: a deferred start would wait for another program's lock again and again,
        // at every change of a long list.
        Exec("BEGIN IMMEDIATE;");
    } else if (InTransaction() && Exec("COMMIT;") != DB_OK && InTransaction()) {
        // Left open, it would swallow every later change.
        Exec("ROLLBACK;");
    }
}

long CSqlite3Connection::Commit()
{
    if (m_bAutoCommit)
        return DB_NO_TRANSACTION;
    const long result = Exec("COMMIT;");
    if (!InTransaction())
        Exec("BEGIN DEFERRED;");
    return result;
}

long CSqlite3Connection::Rollback()
{
    if (m_bAutoCommit)
        return DB_NO_TRANSACTION;
    // SQLite may have rolled back by itself already.
    if (InTransaction())
        Exec("ROLLBACK;");
    Exec("BEGIN DEFERRED;");
    return DB_OK;
}

IStatement* CSqlite3Connection::OpenStatement(const std::string& sql)
{
    return new CSqlite3Statement(m_pDb, sql);
}

void CSqlite3Connection::CloseStatement(IStatement* statement)
{
    delete statement;
}

long CSqlite3Connection::Backup()
{
    return m_pDb ? copyDatabase(m_pDb, m_strPath + ".backup") : long(DB_NO_DATABASE);
}

long CSqlite3Connection::Restore()
{
    if (m_strPath.isEmpty())
        return DB_NO_DATABASE;
    Close();
    const long replaced = replaceDatabase(m_strPath, m_strPath + ".backup", m_damagedPath);
    const long opened = Open(m_strPath);
    if (opened == DB_OK && !m_bAutoCommit)
        Exec("BEGIN DEFERRED;");
    return replaced != DB_OK ? replaced : opened;
}

long CSqlite3Connection::BeginAnew()
{
    if (m_strPath.isEmpty())
        return DB_NO_DATABASE;
    Close();
    const long replaced = emptyDatabase(m_strPath, m_damagedPath);
    const long opened = Open(m_strPath);
    return replaced != DB_OK ? replaced : opened;
}

void CSqlite3Connection::Salvage()
{
    if (m_pDb)
        salvageRows(m_damagedPath, m_pDb);
}

void CSqlite3Connection::SetBusyTimeout(int milliseconds)
{
    if (m_pDb)
        sqlite3_busy_timeout(m_pDb, milliseconds);
}

IConnection::Obstacle CSqlite3Connection::LastObstacle()
{
    switch (m_pDb ? sqlite3_errcode(m_pDb) & 0xff : SQLITE_CANTOPEN) {
    case SQLITE_BUSY:
    case SQLITE_LOCKED:
    case SQLITE_PROTOCOL:
        return HeldByOther;
    case SQLITE_CANTOPEN:
    case SQLITE_PERM:
    case SQLITE_READONLY:
    case SQLITE_IOERR:
    case SQLITE_FULL:
        return NoAccess;
    default:
        return NoObstacle;
    }
}

long CSqlite3Connection::LastErrorState()
{
    if (!m_pDb)
        return DB_NO_DATABASE;
    switch (sqlite3_errcode(m_pDb) & 0xff) {
    case SQLITE_OK:
    case SQLITE_ROW:
    case SQLITE_DONE:
        return DB_OK;
    case SQLITE_CORRUPT:
    case SQLITE_INTERNAL:
    case SQLITE_NOTADB:
        return DB_DAMAGED;
    default:
        return DB_STATEMENT_FAILED;
    }
}

long CSqlite3Connection::IntegrityCheck()
{
    return m_pDb ? checkDatabase(m_pDb) : long(DB_NO_DATABASE);
}

bool CSqlite3Connection::InTransaction() const
{
    return m_pDb && !sqlite3_get_autocommit(m_pDb);
}
