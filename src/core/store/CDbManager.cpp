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

#include <QElapsedTimer>
#include <QFileInfo>

#include <atomic>
#include <memory>
#include <set>

namespace
{

CSqlite3DriverManager s_oDriver;
IConnection* s_pConnection = nullptr;
std::mutex s_oConnectionLock;
std::atomic<bool> s_outOfReach{false};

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
    if (transaction.Opened() != DB_OK) {
        LOG_ERROR(QString("GetConnection failed(err:%1)").arg(transaction.Opened()));
        return int(transaction.Opened());
    }
    const std::unique_ptr<IStatement> statement(connection->OpenStatement(sql));
    bind(*statement);
    const long result = transaction.Execute(*statement);
    return int(result != DB_OK ? result : transaction.Commit());
}

/// -1 when the rows can't be counted.
int countRows(const std::string& table, const char* condition = nullptr)
{
    int count = 0;
    return CDbManager::GetTableCount(table, &count, condition) == DB_OK ? count : -1;
}

bool hasColumns(const std::string& table, const QByteArray& columns)
{
    const QByteArray condition = "name IN('" + QByteArray(columns).replace(' ', "','") + "')";
    return countRows("pragma_table_info('" + table + "')", condition.constData()) == columns.count(' ') + 1;
}

/// SQLite finds nothing wrong with a file that was emptied, nor with a changed letter in a column's name.
bool hasItsTables()
{
    if (countRows("sqlite_master", "name='tbl_device'") == 0)
        return QFileInfo(CDbManager::GetPath() + ".backup").size() == 0;
    if (!hasColumns("tbl_device", "fl_dev_uuid fl_dev_type fl_dev_name fl_dev_ip fl_dev_port fl_dev_code "
                                  "fl_dev_loginuser fl_dev_loginpswd fl_dev_model fl_dev_serialnum "
                                  "fl_dev_version fl_dev_mac"))
        return false;
    if (countRows("sqlite_master", "name='tbl_version'") > 0 && !hasColumns("tbl_version", "fl_db_version"))
        return false;
    const bool hasProjects =
        hasColumns("tbl_project", "fl_pro_id fl_pro_name fl_pro_createtime fl_pro_modifytime fl_pro_remarks");
    if (hasColumns("tbl_device", "fl_dev_pjtid"))
        return hasProjects;
    // The default project comes together with that column.
    return !hasProjects || countRows("tbl_project", "fl_pro_id=1 AND fl_pro_name='Default Project'") == 0;
}

bool isWritable()
{
    const QFileInfo file(CDbManager::GetPath());
    return file.isWritable() && QFileInfo(file.absolutePath()).isWritable();
}

enum Finding { Sound, Damaged, Held, NoAccess };

Finding examine()
{
    IConnection* connection = CDbManager::GetConnection();
    if (connection->IntegrityCheck() == DB_OK && hasItsTables())
        return Sound;
    // A file that can't be opened, or that another program holds, is not damaged.
    const IConnection::Obstacle obstacle = connection->LastObstacle();
    return obstacle == IConnection::HeldByOther ? Held
           : obstacle == IConnection::NoAccess  ? NoAccess
                                                : Damaged;
}

/// Mends what can be mended within the file.
Finding rebuild()
{
    const int devices = countRows("tbl_device");
    if (devices < 0 || !hasItsTables())
        return Damaged;
    // Vacuum copies an index as it is, with the rows that are missing from it.
    if (change("REINDEX", [](IStatement&) {}) == DB_OK)
        CDbManager::Vacuum();
    LOG_INFO("Run Vacuum.");
    const Finding finding = examine();
    // The first count came from the old index, which may have known rows that the table has lost.
    return finding == Sound && countRows("tbl_device") < devices ? Damaged : finding;
}

/// Puts the backup, or else an empty file, in the place of the damaged one.
DatabaseState::Repair replace()
{
    LOG_INFO(QString("Run Recovery,lRet = %1 .").arg(int(DB_DAMAGED)));
    if (CDbManager::Restore() == DB_OK)
        return DatabaseState::Restored;
    return CDbManager::GetConnection()->BeginAnew() == DB_OK ? DatabaseState::BegunAnew : DatabaseState::None;
}

void salvage()
{
    IConnection* connection = CDbManager::GetConnection();
    CDbTransaction transaction(connection);
    connection->Salvage();
    transaction.Commit();
}

/// A project that has lost its row in a damaged file would lose its devices to the next one that is made.
void restoreProjects()
{
    constexpr int HighestLikelyId = 1 << 24;
    std::set<int> lost;
    {
        const std::unique_ptr<IStatement> query(
            CDbManager::GetConnection()->OpenStatement("SELECT DISTINCT fl_dev_pjtid FROM tbl_device"));
        const std::unique_ptr<IRecordSet> rows(query->ExecuteQuery());
        while (rows && rows->Next()) {
            for (const QByteArray& project : QByteArray(rows->GetString(0)).split(',')) {
                const int id = project.toInt();
                if (id > 1 && id <= HighestLikelyId)
                    lost.insert(id);
            }
        }
    }
    for (const int id : lost) {
        const std::string number = std::to_string(id);
        if (countRows("tbl_project", ("fl_pro_id=" + number).c_str()) == 0)
            change("INSERT INTO tbl_project VALUES(" + number + ",'Project " + number +
                       "',DATETIME('NOW'),DATETIME('NOW'),'')",
                   [](IStatement&) {});
    }
}

} // namespace

int CDbManager::initDatabase(DatabaseState* told)
{
    DatabaseState untold;
    DatabaseState& state = told ? *told : untold;
    state = {};
    s_outOfReach = true;

    Finding finding = examine();
    if (finding == Damaged)
        finding = rebuild();
    if (finding == Damaged && (state.repair = replace()) != DatabaseState::None) {
        state.damagedPath = GetConnection()->DamagedPath();
        finding = Sound;
    }
    if (finding != Sound) {
        state.condition = finding == Held ? DatabaseState::Held : DatabaseState::Unwritable;
        return finding == Damaged ? DB_DAMAGED : int(GetConnection()->LastErrorState());
    }

    CDbCompatible compatible;
    QElapsedTimer writing;
    writing.start();
    int result = compatible.CheckVersion();
    s_outOfReach = result != DB_OK;
    if (result == DB_OK)
        result = compatible.UpdateVersion();
    if (result != DB_OK || !isWritable()) {
        // The rollback has cleared SQLite's error, but only a held file lets a change wait.
        const bool waited = writing.elapsed() >= IConnection::BusyTimeout / 2;
        state.condition = isWritable() && waited ? DatabaseState::Held : DatabaseState::Unwritable;
        return result;
    }
    if (state.repair != DatabaseState::None)
        salvage();
    restoreProjects();
    // Only a clean exit lets an empty list take the place of the last good copy.
    if (countRows("tbl_device") > 0)
        Backup();
    return DB_OK;
}

bool CDbManager::IsOutOfReach()
{
    return s_outOfReach;
}

void CDbManager::SetOutOfReach()
{
    s_outOfReach = true;
}

bool CDbManager::IsHeld()
{
    const std::lock_guard<std::mutex> changes(GetTransactionLock());
    IConnection* connection = GetConnection();
    connection->SetBusyTimeout(0);
    const std::unique_ptr<IStatement> begin(connection->OpenStatement("BEGIN EXCLUSIVE"));
    const bool held = begin->ExecuteUpdate() != DB_OK;
    if (!held)
        std::unique_ptr<IStatement>(connection->OpenStatement("ROLLBACK"))->ExecuteUpdate();
    connection->SetBusyTimeout(IConnection::BusyTimeout);
    return held;
}

void CDbManager::BackupAtExit()
{
    if (IsOutOfReach())
        return;
    GetConnection()->SetBusyTimeout(0);
    if (examine() == Sound && countRows("tbl_device") >= 0)
        Backup();
    GetConnection()->SetBusyTimeout(IConnection::BusyTimeout);
}

QString CDbManager::GetPath()
{
    return getAppDir() + "vttv3.db";
}

IConnection* CDbManager::GetConnection()
{
    const std::lock_guard<std::mutex> lock(s_oConnectionLock);
    if (!s_pConnection)
        s_pConnection = s_oDriver.OpenConnection(GetPath());
    return s_pConnection;
}

void CDbManager::CloseConnection()
{
    const std::lock_guard<std::mutex> changes(GetTransactionLock());
    const std::lock_guard<std::mutex> lock(s_oConnectionLock);
    s_oDriver.ReleaseConnection(s_pConnection);
    s_pConnection = nullptr;
    s_outOfReach = false;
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

long CDbManager::DeleteProjectRow(CDbTransaction& transaction, qint64 projectId)
{
    const std::string id = std::to_string(projectId);
    int highest = 0;
    queryNumber("SELECT MAX(user_version, " + id + ") FROM pragma_user_version", highest);
    const auto execute = [&transaction](const std::string& sql) {
        const std::unique_ptr<IStatement> statement(GetConnection()->OpenStatement(sql));
        return transaction.Execute(*statement);
    };
    execute("PRAGMA user_version=" + std::to_string(highest));
    return execute("DELETE FROM tbl_project WHERE fl_pro_id=" + id);
}

int CDbManager::DeleteBelow(const std::string& table, const std::string& column, quint32 time)
{
    const std::string limit = formatUtcTime(time).toStdString();
    if (change("DELETE FROM " + table + " WHERE " + column + " < $1",
               [&limit](IStatement& statement) { statement.BindText(1, limit); }) != DB_OK)
        LOG_ERROR("ExecuteUpdate failed");
    return Vacuum();
}
