#include "CProManager.h"

#include "CDbTransaction.h"
#include "DbResult.h"
#include "IConnection.h"
#include "IRecordSet.h"
#include "IStatement.h"
#include "base/CVTLogThread.h"

#include <QDateTime>

#include <algorithm>
#include <memory>
#include <vector>

namespace
{

CProManager* s_pInstance = nullptr;
std::mutex s_mutexInstance;

int connectionFailed(long result, const char* operation)
{
    LOG_ERROR(QString("GetConnection faild in CProManager::%1").arg(operation));
    return int(result);
}

void logFailure(const char* operation)
{
    LOG_ERROR(QString("ExecuteUpdate failed in CProManager::%1").arg(operation));
}

/// Times are stored in UTC and shown in local time.
QString toLocalTime(const char* stored)
{
    const QDateTime time = QDateTime::fromString(QLatin1String(stored) + 'Z', Qt::ISODate);
    return time.toLocalTime().toString("yyyy-MM-dd HH:mm:ss");
}

} // namespace

CProManager* CProManager::instance()
{
    const std::lock_guard<std::mutex> lock(s_mutexInstance);
    if (!s_pInstance)
        s_pInstance = new CProManager;
    s_pInstance->load();
    return s_pInstance;
}

void CProManager::release()
{
    const std::lock_guard<std::mutex> lock(s_mutexInstance);
    delete s_pInstance;
    s_pInstance = nullptr;
}

/// When another program holds the file, the first access after a successful initDatabase() reads it.
void CProManager::load()
{
    if (m_bLoaded || IsOutOfReach())
        return;
    std::list<CProjectBean> projects;
    m_bLoaded = QueryProElement(&projects) == DB_OK;
    if (!m_bLoaded) {
        SetOutOfReach();
        return;
    }
    const std::unique_lock<std::shared_mutex> lock(m_lockPro);
    for (const CProjectBean& project : projects)
        m_mapPro.emplace(project.m_lProId, project);
    LOG_DEBUG("promanager initialized");
}

int CProManager::QueryProElement(std::list<CProjectBean>* projects)
{
    LOG_DEBUG("call CProManager::QueryProElement");
    if (projects)
        projects->clear();
    const std::unique_ptr<IStatement> statement(GetConnection()->OpenStatement("SELECT * FROM tbl_project"));
    const std::unique_ptr<IRecordSet> rows(statement->ExecuteQuery());
    while (rows && rows->Next()) {
        CProjectBean project;
        project.m_lProId = rows->GetInt64("fl_pro_id");
        project.m_strProName = QString::fromUtf8(rows->GetString("fl_pro_name"));
        project.m_strRemarks = QString::fromUtf8(rows->GetString("fl_pro_remarks"));
        project.m_strCreateTime = toLocalTime(rows->GetString("fl_pro_createtime"));
        project.m_strModifyTime = toLocalTime(rows->GetString("fl_pro_modifytime"));
        if (projects)
            projects->push_back(project);
    }
    if (!rows || rows->Result() != DB_OK) {
        LOG_ERROR("ExecuteQuery faild in CProManager::QueryProElement");
        return DB_SQL_FAILED;
    }
    return DB_OK;
}

int CProManager::GetAllProElements(std::list<CProjectBean>& projects) const
{
    projects.clear();
    const std::shared_lock<std::shared_mutex> lock(m_lockPro);
    for (const auto& [id, project] : m_mapPro)
        projects.push_back(project);
    return DB_OK;
}

int CProManager::GetProElement(qint64 projectId, CProjectBean& project) const
{
    const std::shared_lock<std::shared_mutex> lock(m_lockPro);
    const auto stored = m_mapPro.find(projectId);
    if (stored != m_mapPro.end())
        project = stored->second;
    return DB_OK;
}

int CProManager::IsProNameExist(const CProjectBean& project) const
{
    const std::shared_lock<std::shared_mutex> lock(m_lockPro);
    for (const auto& [id, stored] : m_mapPro) {
        if (stored.m_strProName == project.m_strProName)
            return DB_PROJECT_NAME_EXISTS;
    }
    return DB_OK;
}

int CProManager::AddProElement(CProjectBean& project)
{
    LOG_DEBUG(QString("call CProManager::AddProElement[ProName:%1]").arg(project.m_strProName));
    CDbTransaction transaction(GetConnection());
    if (const int taken = IsProNameExist(project))
        return taken;
    if (transaction.Opened() != DB_OK)
        return connectionFailed(transaction.Opened(), "AddProElement");

    CProjectBean added = project;
    const std::unique_ptr<IStatement> statement(GetConnection()->OpenStatement(
        "INSERT INTO tbl_project(fl_pro_id, fl_pro_name, fl_pro_createtime, fl_pro_modifytime, "
        "fl_pro_remarks) SELECT 1 + MAX(user_version, (SELECT IFNULL(MAX(fl_pro_id), 0) FROM tbl_project)), "
        "$1, DATETIME('NOW'), DATETIME('NOW'), $2 FROM pragma_user_version"));
    statement->BindQString(1, added.m_strProName);
    statement->BindQString(2, added.m_strRemarks);
    if (const long result = transaction.Execute(*statement)) {
        logFailure("AddProElement");
        return int(result);
    }
    added.m_lProId = statement->LastInsertId();
    if (!readTimes(added)) {
        LOG_ERROR("ExecuteQuery faild in CProManager::AddProElement");
        return DB_SQL_FAILED;
    }
    if (const long result = transaction.Commit())
        return int(result);

    project = added;
    const std::unique_lock<std::shared_mutex> lock(m_lockPro);
    m_mapPro[added.m_lProId] = added;
    LOG_DEBUG(QString("add project(ProName:%1) succeed").arg(added.m_strProName));
    return DB_OK;
}

int CProManager::ModifyProElement(CProjectBean& project)
{
    LOG_DEBUG(QString("call CProManager::ModifyProElement[ProID:%1]").arg(project.m_lProId));
    CDbTransaction transaction(GetConnection());
    if (transaction.Opened() != DB_OK)
        return connectionFailed(transaction.Opened(), "ModifyProElement");

    CProjectBean modified = project;
    const std::unique_ptr<IStatement> statement(GetConnection()->OpenStatement(
        "UPDATE tbl_project SET fl_pro_name=$1, fl_pro_modifytime=DATETIME('NOW'), fl_pro_remarks=$2 "
        "WHERE fl_pro_id=$3"));
    statement->BindQString(1, modified.m_strProName);
    statement->BindQString(2, modified.m_strRemarks);
    statement->BindInt64(3, modified.m_lProId);
    if (const long result = transaction.Execute(*statement)) {
        logFailure("ModifyProElement");
        return int(result);
    }
    if (statement->ChangedRows() == 0)
        return DB_OK;
    if (!readTimes(modified)) {
        LOG_ERROR("ExecuteQuery faild in CProManager::ModifyProElement query");
        return DB_SQL_FAILED;
    }
    if (const long result = transaction.Commit())
        return int(result);

    project = modified;
    const std::unique_lock<std::shared_mutex> lock(m_lockPro);
    const auto stored = m_mapPro.find(modified.m_lProId);
    if (stored != m_mapPro.end())
        stored->second = modified;
    LOG_DEBUG(QString("CProManager::ModifyProElement(ProID:%1) succeed").arg(modified.m_lProId));
    return DB_OK;
}

/// Times as SQLite wrote them. False when they can't be read.
bool CProManager::readTimes(CProjectBean& project)
{
    const std::unique_ptr<IStatement> statement(GetConnection()->OpenStatement(
        "SELECT fl_pro_createtime, fl_pro_modifytime FROM tbl_project WHERE fl_pro_id=$1"));
    statement->BindInt64(1, project.m_lProId);
    const std::unique_ptr<IRecordSet> rows(statement->ExecuteQuery());
    if (!rows || !rows->Next())
        return false;
    project.m_strCreateTime = toLocalTime(rows->GetString(0));
    project.m_strModifyTime = toLocalTime(rows->GetString(1));
    return true;
}

int CProManager::DelProElement(qint64 projectId)
{
    LOG_DEBUG(QString("call CProManager::DelProElement[ProId:%1]").arg(projectId));
    return remove({projectId}, "DelProElement");
}

int CProManager::DelProElements(const std::list<CProjectBean>& projects)
{
    LOG_DEBUG(QString("CProManager::DelProElements[count:%1]").arg(projects.size()));
    LOG_INFO("DelProElements Begin");
    std::vector<qint64> ids;
    for (const CProjectBean& project : projects)
        ids.push_back(project.m_lProId);
    const int result = remove(ids, "DelProElements");
    if (result == DB_OK)
        LOG_DEBUG(QString("CProManager::DelProElements(count:%1) succeed").arg(projects.size()));
    LOG_INFO("DelProElements End");
    return result;
}

void CProManager::Forget(const std::list<CProjectBean>& projects)
{
    const std::unique_lock<std::shared_mutex> lock(m_lockPro);
    for (const CProjectBean& project : projects)
        m_mapPro.erase(project.m_lProId);
}

int CProManager::remove(const std::vector<qint64>& ids, const char* name)
{
    {
        // What has gone already needs no file, which another program may hold.
        const std::shared_lock<std::shared_mutex> lock(m_lockPro);
        if (std::none_of(ids.cbegin(), ids.cend(), [this](qint64 id) { return m_mapPro.count(id) > 0; }))
            return DB_OK;
    }
    CDbTransaction transaction(GetConnection());
    if (transaction.Opened() != DB_OK)
        return connectionFailed(transaction.Opened(), name);

    long result = DB_OK;
    std::vector<qint64> removed;
    for (const qint64 id : ids) {
        const long deleted = DeleteProjectRow(transaction, id);
        if (deleted == DB_OK)
            removed.push_back(id);
        else
            logFailure("DelProElement");
        if (result == DB_OK)
            result = deleted;
    }
    if (const long committed = transaction.Commit())
        return int(result != DB_OK ? result : committed);

    const std::unique_lock<std::shared_mutex> lock(m_lockPro);
    for (const qint64 id : removed) {
        m_mapPro.erase(id);
        LOG_DEBUG(QString("CProManager::DelProElement(ProID:%1) succeed").arg(id));
    }
    return int(result);
}
