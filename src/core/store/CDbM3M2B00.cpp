#include "CDbM3M2B00.h"

#include "CDbTransaction.h"
#include "DbResult.h"
#include "IConnection.h"
#include "IRecordSet.h"
#include "IStatement.h"
#include "base/CVTLogThread.h"
#include "model/Records.h"

#include <memory>
#include <vector>

namespace
{

struct Columns {
    bool projects = false;
    bool status = false;
};

Columns deviceColumns()
{
    Columns columns;
    const std::unique_ptr<IStatement> statement(
        CDbManager::GetConnection()->OpenStatement("PRAGMA table_info(tbl_device)"));
    const std::unique_ptr<IRecordSet> rows(statement->ExecuteQuery());
    while (rows && rows->Next()) {
        const std::string name = rows->GetString("name");
        columns.projects |= name == "fl_dev_pjtid";
        columns.status |= name == "fl_dev_status";
    }
    return columns;
}

bool readRowIds(std::vector<qint64>& ids)
{
    const std::unique_ptr<IStatement> statement(
        CDbManager::GetConnection()->OpenStatement("SELECT rowid FROM tbl_device ORDER BY rowid"));
    const std::unique_ptr<IRecordSet> rows(statement->ExecuteQuery());
    while (rows && rows->Next())
        ids.push_back(rows->GetInt64(0));
    return rows && rows->Result() == DB_OK;
}

} // namespace

bool CDbM3M2B00::IsDone()
{
    const Columns columns = deviceColumns();
    return columns.projects && columns.status;
}

int CDbM3M2B00::Do()
{
    LOG_DEBUG("call CDbM3M2B00::Do");
    const int created = CDbCompatibleBase::Do();
    return created != DB_OK ? created : InnerDo();
}

int CDbM3M2B00::UnDo()
{
    LOG_DEBUG("call CDbM3M2B00::UnDo");
    return DB_OK;
}

int CDbM3M2B00::InnerDo()
{
    IConnection* connection = GetConnection();
    CDbTransaction transaction(connection);
    if (transaction.Opened() != DB_OK) {
        LOG_ERROR("GetConnection failed");
        return int(transaction.Opened());
    }
    const auto execute = [&](const char* action, IStatement& statement) {
        const long result = transaction.Execute(statement);
        if (result != DB_OK)
            LOG_ERROR(QString("%1 TABLE ExecuteUpdate failed(err:%2)").arg(action).arg(result));
        return result == DB_OK;
    };
    const auto run = [&](const char* action, const char* sql) {
        const std::unique_ptr<IStatement> statement(connection->OpenStatement(sql));
        return execute(action, *statement);
    };
    const auto insertProject = [&](qint64 id, const char* name) {
        const std::unique_ptr<IStatement> statement(connection->OpenStatement(
            "INSERT INTO tbl_project(fl_pro_id, fl_pro_name, fl_pro_createtime, fl_pro_modifytime, "
            "fl_pro_remarks) VALUES($1, $2, DATETIME('NOW'), DATETIME('NOW'), '')"));
        statement->BindInt64(1, id);
        statement->BindText(2, name);
        return execute("INSERT", *statement);
    };

    const Columns present = deviceColumns();
    if (!present.projects) {
        std::vector<qint64> devices;
        if (!readRowIds(devices)) {
            LOG_ERROR("SELECT TABLE ExecuteQuery faild");
            return DB_SQL_FAILED;
        }
        // Projects that were added while this step kept failing make room for the two with fixed numbers.
        if (!run("ALTER",
                 "ALTER TABLE tbl_device ADD COLUMN fl_dev_pjtid VARCHAR(512) NOT NULL DEFAULT('');") ||
            !run("UPDATE", "UPDATE tbl_project SET fl_pro_id=-fl_pro_id") ||
            !run("UPDATE", "UPDATE tbl_project SET fl_pro_id=2-fl_pro_id") ||
            !insertProject(CProjectBean::DefaultProject, "Default Project"))
            return DB_SQL_FAILED;

        if (!devices.empty()) {
            // Below every number in use first, or a new number could meet an old one on the way.
            if (!insertProject(CProjectBean::HistoricalProject, "Historical Project") ||
                !run("UPDATE", "UPDATE tbl_device SET fl_dev_uuid="
                               "(SELECT MIN(0, MIN(fl_dev_uuid)) FROM tbl_device)-rowid"))
                return DB_SQL_FAILED;

            const std::unique_ptr<IStatement> statement(connection->OpenStatement(
                "UPDATE tbl_device SET fl_dev_uuid=$1, fl_dev_pjtid=$2 WHERE rowid=$3"));
            qint64 number = 0;
            for (const qint64 device : devices) {
                statement->BindInt64(1, ++number);
                statement->BindInt64(2, CProjectBean::HistoricalProject);
                statement->BindInt64(3, device);
                if (!execute("UPDATE", *statement))
                    return DB_SQL_FAILED;
            }
        }
    }

    if (!present.status &&
        !run("ALTER", "ALTER TABLE tbl_device ADD COLUMN fl_dev_status INTEGER NOT NULL DEFAULT 2;"))
        return DB_SQL_FAILED;

    if (transaction.Commit() != DB_OK)
        return DB_SQL_FAILED;
    LOG_DEBUG("database upgrade to v3.1.0 succeed");
    return DB_OK;
}
