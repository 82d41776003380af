#include "CDbCompatibleBase.h"

#include "CDbCompatible.h"
#include "CDbTransaction.h"
#include "DbResult.h"
#include "IConnection.h"
#include "IStatement.h"
#include "base/CVTLogThread.h"

#include <memory>

namespace
{

const char* const CreateTables[] = {
    "CREATE TABLE IF NOT EXISTS tbl_version("
    "fl_db_version          VARCHAR(64),"
    "fl_compat_version      VARCHAR(64) DEFAULT NULL);",

    "CREATE TABLE IF NOT EXISTS tbl_device("
    "fl_dev_uuid            BIGINT PRIMARY KEY,"
    "fl_dev_type            INTEGER,"
    "fl_dev_name            VARCHAR(64) NOT NULL,"
    "fl_dev_ip              VARCHAR(64) NOT NULL,"
    "fl_dev_port            INTEGER,"
    "fl_dev_code            VARCHAR(64),"
    "fl_dev_pid             BIGINT,"
    "fl_dev_loginuser       VARCHAR(64),"
    "fl_dev_loginpswd       VARCHAR(64),"
    "fl_dev_model           VARCHAR(64),"
    "fl_dev_serialnum       VARCHAR(64),"
    "fl_dev_version         VARCHAR(64),"
    "fl_dev_mac             VARCHAR(64));",

    "CREATE TABLE IF NOT EXISTS tbl_project("
    "fl_pro_id              INTEGER PRIMARY KEY,"
    "fl_pro_name            VARCHAR(64) NOT NULL,"
    "fl_pro_createtime      TIMESTAMP,"
    "fl_pro_modifytime      TIMESTAMP,"
    "fl_pro_remarks         VARCHAR(256));",
};

} // namespace

int CDbCompatibleBase::Do()
{
    IConnection* connection = GetConnection();
    CDbTransaction transaction(connection);
    if (transaction.Opened() != DB_OK) {
        LOG_ERROR("GetConnection failed");
        return int(transaction.Opened());
    }
    for (const char* sql : CreateTables) {
        const std::unique_ptr<IStatement> statement(connection->OpenStatement(sql));
        if (transaction.Execute(*statement) != DB_OK)
            return DB_SQL_FAILED;
    }
    if (transaction.Commit() != DB_OK)
        return DB_SQL_FAILED;
    LOG_DEBUG(QString("database created(version:%1)").arg(CDbCompatible::Version));
    return DB_OK;
}
