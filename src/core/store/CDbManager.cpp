#include "CDbManager.h"

#include "CDbCompatible.h"
#include "CDbTransaction.h"
#include "CSqlite3DriverManager.h"
#include "DbResult.h"
#include "IConnection.h"
#include "IRecordSet.h"
#include "IStatement.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"

#include <memory>

namespace
{

CSqlite3DriverManager s_oDriver;
IConnection* s_pConnection = nullptr;
std::mutex s_oConnectionLock;

/// Reads the first column of the first row. DB_NO_ROW when there is none.
int queryNumber(const std::string& sql, int& number)
{
    const std::unique_ptr<IStatement> statement(CDbManager::GetConnection()->OpenStatement(sql));
    const std::unique_ptr<IRecordSet> rows(statement->ExecuteQuery());
    if (!rows) {
        LOG_ERROR("ExecuteQuery failed");
        return DB_SQL_FAILED;
    }
    if (!rows->Next())
        return rows->Result() == DB_OK ? DB_NO_ROW : DB_SQL_FAILED;
    number = rows->GetInt(0);
    return DB_OK;
}

/// Makes one change with its parameter bound by the caller.
template <typename Bind>
int change(const std::string& sql, Bind bind)
{
    IConnection* connection = CDbManager::GetConnection();
    CDbTransaction transaction(connection);
    if (transaction.Opened() != DB_OK)
        return int(transaction.Opened());
    const std::unique_ptr<IStatement> statement(connection->OpenStatement(sql));
    bind(*statement);
    const long result = transaction.Execute(*statement);
    return int(result != DB_OK ? result : transaction.Commit());
}

} // namespace

int CDbManager::initDatabase()
{
    IConnection* connection = GetConnection();
    long sound = connection->IntegrityCheck();
    int result = DB_OK;
    if (sound != DB_OK) {
        const long state = connection->LastErrorState();
        // A file that can't be opened, or that another program holds, is not damaged: leave it alone.
        if (state == DB_NO_DATABASE || state == DB_STATEMENT_FAILED)
            return int(state);
        // Vacuum copies an index as it is, with the rows that are missing from it.
        change("REINDEX", [](IStatement&) {});
        Vacuum();
        LOG_INFO("Run Vacuum.");
        if (connection->LastErrorState() == DB_DAMAGED) {
            LOG_INFO(QString("Run Recovery,lRet = %1 .").arg(int(DB_DAMAGED)));
            result = int(Restore());
        }
        sound = connection->IntegrityCheck();
    }

    CDbCompatible compatible;
    int version = compatible.CheckVersion();
    if (version == DB_OK)
        version = compatible.UpdateVersion();

    // An empty list must not take the place of the last good copy.
    int devices = 0;
    if (sound == DB_OK && GetTableCount("tbl_device", &devices) == DB_OK && devices > 0)
        Backup();
    return result != DB_OK ? result : version;
}

IConnection* CDbManager::GetConnection()
{
    const std::lock_guard<std::mutex> lock(s_oConnectionLock);
    if (!s_pConnection)
        s_pConnection = s_oDriver.OpenConnection(getAppDir() + "vttv3.db");
    return s_pConnection;
}

void CDbManager::CloseConnection()
{
    const std::lock_guard<std::mutex> changes(GetTransactionLock());
    const std::lock_guard<std::mutex> lock(s_oConnectionLock);
    s_oDriver.ReleaseConnection(s_pConnection);
    s_pConnection = nullptr;
}

std::mutex& CDbManager::GetTransactionLock()
{
    static std::mutex lock;
    return lock;
}

QMutex* CDbManager::GetDbMutex()
{
    static QMutex mutex;
    return &mutex;
}

int CDbManager::Vacuum()
{
    // Can't run inside a transaction.
    const std::lock_guard<std::mutex> changes(GetTransactionLock());
    QMutexLocker lock(GetDbMutex());
    const std::unique_ptr<IStatement> statement(GetConnection()->OpenStatement("vacuum"));
    const int result = int(statement->ExecuteUpdate());
    if (result != DB_OK)
        LOG_ERROR("vacuum ExecuteUpdate failed");
    return result;
}

long CDbManager::Backup()
{
    const std::lock_guard<std::mutex> changes(GetTransactionLock());
    return GetConnection()->Backup();
}

long CDbManager::Restore()
{
    const std::lock_guard<std::mutex> changes(GetTransactionLock());
    return GetConnection()->Restore();
}

int CDbManager::CheckAndRecover()
{
    const long state = GetConnection()->LastErrorState();
    if (state != DB_DAMAGED)
        return int(state);
    // An error inside SQLite reads like damage, but takes nothing from the file.
    if (GetConnection()->IntegrityCheck() == DB_OK)
        return DB_OK;
    LOG_WARNING("database is corrupted, recovery required");
    return int(Restore());
}

int CDbManager::GetTableCount(const std::string& table, int* count, const char* condition)
{
    std::string sql = "SELECT COUNT(*) FROM " + table;
    if (condition)
        sql += std::string(" WHERE ") + condition;
    return queryNumber(sql, *count);
}

int CDbManager::GetMaxRowId(const std::string& table)
{
    int id = 0;
    const int result = queryNumber("SELECT MAX(ROWID) FROM " + table, id);
    if (result == DB_NO_ROW)
        return -1;
    return result == DB_OK ? id : result;
}

int CDbManager::DeleteFromTable(const std::string& table, const std::string& column, int id)
{
    const int result = change("DELETE FROM " + table + " WHERE " + column + "=$1",
                              [id](IStatement& statement) { statement.BindInt(1, id); });
    if (result != DB_OK)
        LOG_ERROR("ExecuteUpdate failed in DeleteFromTable");
    return result;
}

int CDbManager::DeleteFromTableByIds(const std::string& table, const std::string& column,
                                     const std::list<int>& ids)
{
    constexpr int IdsAtOnce = 50;

    if (ids.empty())
        LOG_WARNING("DeleteFormTable id's count is 0");
    if (ids.size() == 1)
        return DeleteFromTable(table, column, ids.front());

    for (auto id = ids.begin(); id != ids.end();) {
        std::string list;
        for (int i = 0; i < IdsAtOnce && id != ids.end(); ++i, ++id)
            list += (list.empty() ? "" : ",") + std::to_string(*id);
        const int result =
            change("DELETE FROM " + table + " WHERE " + column + " IN(" + list + ")", [](IStatement&) {});
        if (result != DB_OK) {
            LOG_ERROR("ExecuteUpdate failed");
            return result;
        }
    }
    return DB_OK;
}

int CDbManager::DeleteBelow(const std::string& table, const std::string& column, quint32 time)
{
    const std::string limit = formatUtcTime(time).toStdString();
    if (change("DELETE FROM " + table + " WHERE " + column + " < $1",
               [&limit](IStatement& statement) { statement.BindText(1, limit); }) != DB_OK)
        LOG_ERROR("ExecuteUpdate failed");
    return Vacuum();
}
