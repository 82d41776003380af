#include "CDevManager.h"

#include "CDeviceTransaction.h"
#include "CProManager.h"
#include "DbResult.h"
#include "DeviceRow.h"
#include "IConnection.h"
#include "IRecordSet.h"
#include "IStatement.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "model/Records.h"

#include <algorithm>
#include <memory>

namespace
{

CDevManager* s_pInstance = nullptr;
std::mutex s_mutexInstance;

long connectionFailed(long result, const char* operation)
{
    LOG_ERROR(QString("GetConnection faild in CDevManager::%1").arg(operation));
    return result;
}

void logFailure(const char* operation)
{
    LOG_ERROR(QString("ExecuteUpdate failed in CDevManager::%1").arg(operation));
}

void logSuccess(const char* operation, const CUIDeviceBean& dev)
{
    LOG_DEBUG(QString("CDevManager::%1(DevId:%2 name:%3 DevIp:%4) succeed")
                  .arg(operation, QString::number(dev.m_lDevId), dev.m_strDevName, dev.m_strIp));
}

void logProject(const char* operation, const CUIDeviceBean& dev, qint64 projectId, const char* outcome)
{
    LOG_DEBUG(
        QString("CDevManager::%1(DevId:%2 DevIp:%3 ProId:%4) %5 succeed")
            .arg(operation, QString::number(dev.m_lDevId), dev.m_strIp, QString::number(projectId), outcome));
}

void logMissing(const CUIDeviceBean& dev)
{
    LOG_ERROR(QString("Checked Not Exist DevIp:%1").arg(dev.m_strIp));
}

void appendCopy(std::list<CUIDeviceBean>& devices, const CUIDeviceBean& dev)
{
    CUIDeviceBean& copy = devices.emplace_back(dev);
    unescapeSpaces(copy.m_strModel, copy.m_strDevName);
}

} // namespace

CDevManager* CDevManager::instance()
{
    const std::lock_guard<std::mutex> lock(s_mutexInstance);
    if (!s_pInstance)
        s_pInstance = new CDevManager;
    s_pInstance->load();
    return s_pInstance;
}

void CDevManager::release()
{
    const std::lock_guard<std::mutex> lock(s_mutexInstance);
    delete s_pInstance;
    s_pInstance = nullptr;
}

/// Another program may hold the file at the start. The first access after a successful initDatabase() reads
/// it then.
void CDevManager::load()
{
    if (m_bLoaded || IsOutOfReach())
        return;
    std::map<qint64, CUIDeviceBean> devices;
    // Rows mostly come in the order of their ids.
    const auto place = [&devices](qint64 id) { return &devices.try_emplace(devices.end(), id)->second; };
    if (readTable(place) != DB_OK) {
        SetOutOfReach();
        return;
    }
    const std::unique_lock<std::shared_mutex> lock(m_lockDevice);
    m_mapDevice.swap(devices);
    m_bLoaded = true;
    LOG_DEBUG("devmanager initialized");
}

/// Reads every row into the record that place() gives for its id.
template <typename Place>
long CDevManager::readTable(Place place)
{
    LOG_DEBUG("call CDevManager::QueryElement");
    const std::unique_ptr<IStatement> statement(GetConnection()->OpenStatement("SELECT * FROM tbl_device"));
    const std::unique_ptr<IRecordSet> rows(statement->ExecuteQuery());
    if (rows) {
        DeviceRowReader reader(*rows);
        while (rows->Next())
            reader.read(*place(reader.id()));
    }
    if (!rows || rows->Result() != DB_OK) {
        LOG_ERROR("ExecuteQuery faild in CDevManager::QueryElement");
        return DB_SQL_FAILED;
    }
    return DB_OK;
}

long CDevManager::QueryElement(std::list<CUIDeviceBean>& devices)
{
    devices.clear();
    return readTable([&devices](qint64) { return &devices.emplace_back(); });
}

long CDevManager::GetAllElements(std::list<CUIDeviceBean>& devices) const
{
    const std::shared_lock<std::shared_mutex> lock(m_lockDevice);
    for (const auto& [id, dev] : m_mapDevice)
        appendCopy(devices, dev);
    return DB_OK;
}

long CDevManager::GetElementsByProject(int projectId, std::list<CUIDeviceBean>& devices) const
{
    const std::shared_lock<std::shared_mutex> lock(m_lockDevice);
    for (const auto& [id, dev] : m_mapDevice) {
        if (dev.m_setProjectId.contains(ULONG(projectId)))
            appendCopy(devices, dev);
    }
    return DB_OK;
}

std::map<qint64, int> CDevManager::GetDeviceCounts() const
{
    const std::shared_lock<std::shared_mutex> lock(m_lockDevice);
    std::map<qint64, int> counts;
    for (const auto& [id, dev] : m_mapDevice) {
        for (ULONG projectId : dev.m_setProjectId)
            ++counts[qint64(projectId)];
    }
    return counts;
}

qint64 CDevManager::GetMaxDevId()
{
    LOG_DEBUG("call CDevManager::GetMaxDevId");
    const std::unique_ptr<IStatement> statement(
        GetConnection()->OpenStatement("SELECT MAX(fl_dev_uuid) FROM tbl_device"));
    const std::unique_ptr<IRecordSet> rows(statement->ExecuteQuery());
    if (rows && rows->Next())
        return rows->GetInt32(0);

    LOG_ERROR("ExecuteQuery faild in CDevManager::QueryElement");
    const std::shared_lock<std::shared_mutex> lock(m_lockDevice);
    return m_mapDevice.empty() ? 0 : m_mapDevice.rbegin()->first;
}

long CDevManager::CheckExist(const CUIDeviceBean& dev) const
{
    const std::shared_lock<std::shared_mutex> lock(m_lockDevice);
    return m_mapDevice.count(dev.m_lDevId) ? DB_DEVICE_EXISTS : DB_OK;
}

long CDevManager::AddElement(const CUIDeviceBean& dev)
{
    LOG_DEBUG(
        QString("call CDevManager::AddElement[devname:%1, DevIp:%2]").arg(dev.m_strDevName, dev.m_strIp));
    return add({dev}, "ModifyElement");
}

long CDevManager::AddElements(const std::list<CUIDeviceBean>& devices)
{
    LOG_INFO("AddElements Begin");
    const long result = add(devices, "AddElements");
    LOG_INFO("AddElements End");
    return result;
}

long CDevManager::add(const std::list<CUIDeviceBean>& devices, const char* updateName)
{
    CDeviceTransaction transaction(m_mapDevice, m_lockDevice);
    if (transaction.Opened() != DB_OK)
        return connectionFailed(transaction.Opened(), updateName);
    for (const CUIDeviceBean& given : devices) {
        if (const CUIDeviceBean* stored = transaction.find(given.m_lDevId)) {
            CUIDeviceBean dev = completed(given, *stored);
            dev.m_setProjectId.unite(stored->m_setProjectId);
            if (transaction.write(UpdateDevice, dev)) {
                logSuccess(updateName, dev);
                LOG_INFO(QString("Checked Exist DevIp:%1").arg(dev.m_strIp));
            } else {
                logFailure(updateName);
            }
        } else if (transaction.write(InsertDevice, given)) {
            LOG_DEBUG(QString("add device(DevId:%1 DevName:%2 DevIp:%3) succeed")
                          .arg(QString::number(given.m_lDevId), given.m_strDevName, given.m_strIp));
        } else {
            logFailure("AddElement");
        }
    }
    return finish(transaction);
}

long CDevManager::finish(CDeviceTransaction& transaction)
{
    const long result = transaction.finish();
    if (transaction.isCommitted())
        ++m_commits;
    return result;
}

long CDevManager::ModifyElement(const CUIDeviceBean& dev)
{
    LOG_DEBUG(QString("call CDevManager::ModifyElement[DevId:%1]").arg(dev.m_lDevId));
    if (CheckExist(dev) != DB_DEVICE_EXISTS) {
        logMissing(dev);
        return DB_OK;
    }
    return modify({dev}, UpdateDevice, "ModifyElement");
}

long CDevManager::ModifyElements(const std::list<CUIDeviceBean>& devices)
{
    LOG_INFO("ModifyElements Begin");
    const long result = modify(devices, UpdateDevice, "ModifyElement");
    LOG_INFO("ModifyElements End");
    return result;
}

long CDevManager::ModifyUserInfos(const std::list<CUIDeviceBean>& devices)
{
    LOG_INFO("ModifyUserInfos Begin");
    const long result = modify(devices, UpdateDeviceUser, "ModifyElement");
    LOG_INFO("ModifyUserInfos End");
    return result;
}

long CDevManager::ModifyDevIp(const std::list<CUIDeviceBean>& devices)
{
    LOG_INFO("ModifyDevIp Begin");
    const long result = modify(devices, UpdateDeviceAddress, "ModifyDevIp");
    LOG_INFO("ModifyDevIp End");
    return result;
}

/// The stored devices take the given records, except for their projects.
long CDevManager::modify(const std::list<CUIDeviceBean>& devices, const DeviceChange& change,
                         const char* name)
{
    CDeviceTransaction transaction(m_mapDevice, m_lockDevice);
    if (transaction.Opened() != DB_OK)
        return connectionFailed(transaction.Opened(), name);
    for (const CUIDeviceBean& given : devices) {
        const CUIDeviceBean* stored = transaction.find(given.m_lDevId);
        if (!stored) {
            logMissing(given);
            continue;
        }
        CUIDeviceBean dev = given;
        dev.m_setProjectId = stored->m_setProjectId;
        if (transaction.write(change, dev))
            logSuccess(name, dev);
        else
            logFailure(name);
    }
    return finish(transaction);
}

long CDevManager::DelElement(const CUIDeviceBean& dev)
{
    LOG_DEBUG(QString("call CDevManager::DelElement[DevId:%1]").arg(dev.m_lDevId));
    if (CheckExist(dev) != DB_DEVICE_EXISTS) {
        logMissing(dev);
        return DB_OK;
    }
    CDeviceTransaction transaction(m_mapDevice, m_lockDevice);
    if (transaction.Opened() != DB_OK)
        return connectionFailed(transaction.Opened(), "DelElement");
    if (transaction.remove(dev))
        logSuccess("DelElement", dev);
    else
        logFailure("DelElement");
    return finish(transaction);
}

long CDevManager::SaveToProject(qint64 projectId, const std::list<CUIDeviceBean>& devices)
{
    LOG_INFO("SaveToProject Begin");
    CDeviceTransaction transaction(m_mapDevice, m_lockDevice);
    if (transaction.Opened() != DB_OK)
        return connectionFailed(transaction.Opened(), "SaveToProject");
    for (const CUIDeviceBean& given : devices) {
        const CUIDeviceBean* stored = transaction.find(given.m_lDevId);
        const bool isNew = !stored;
        if (!isNew && stored->m_setProjectId.contains(ULONG(projectId)))
            continue;
        CUIDeviceBean dev = isNew ? given : completed(given, *stored);
        if (!isNew)
            dev.m_setProjectId = stored->m_setProjectId;
        dev.m_setProjectId.insert(ULONG(projectId));
        // The whole row: a password typed since the device was last stored is saved with it.
        if (transaction.write(isNew ? InsertDevice : UpdateDevice, dev))
            logProject("SaveToProject", dev, projectId, isNew ? "add" : "update");
        else
            logFailure("SaveToProject");
    }
    const long result = finish(transaction);
    LOG_INFO("SaveToProject End");
    return result;
}

long CDevManager::DelElements(qint64 projectId, const std::list<CUIDeviceBean>& devices)
{
    const auto logCount = [&](const char* pattern) {
        LOG_DEBUG(QString(pattern).arg(projectId).arg(devices.size()));
    };
    LOG_INFO("DelElements Begin");
    logCount("CDevManager::DelElements[projectid:%1, count:%2]");
    CDeviceTransaction transaction(m_mapDevice, m_lockDevice);
    if (transaction.Opened() != DB_OK)
        return connectionFailed(transaction.Opened(), "DelElement");
    for (const CUIDeviceBean& given : devices) {
        const CUIDeviceBean* stored = transaction.find(given.m_lDevId);
        if (!stored) {
            logMissing(given);
            continue;
        }
        if (!stored->m_setProjectId.contains(ULONG(projectId))) {
            LOG_ERROR(
                QString("DevIp:%1 Not Exist Projectid:%2").arg(given.m_strIp, QString::number(projectId)));
            continue;
        }
        CUIDeviceBean dev = completed(given, *stored);
        dev.m_setProjectId = stored->m_setProjectId;
        dev.m_setProjectId.remove(ULONG(projectId));
        const bool last = dev.m_setProjectId.isEmpty();
        if (!(last ? transaction.remove(dev) : transaction.write(UpdateDeviceProjects, dev)))
            logFailure("DelElements");
        else if (last)
            logProject("DelElement", dev, projectId, "delete");
        else
            logProject("DelElements", dev, projectId, "update");
    }
    const long result = finish(transaction);
    if (result == DB_OK)
        logCount("CDevManager::DelElements(projectid:%1, count:%2) succeed");
    LOG_INFO("DelElements End");
    return result;
}

long CDevManager::DeleteProjects(const std::list<CProjectBean>& projects)
{
    LOG_INFO("CDevManager::DeleteProjects Begin");
    CDeviceTransaction transaction(m_mapDevice, m_lockDevice);
    if (transaction.Opened() != DB_OK)
        return connectionFailed(transaction.Opened(), "DeleteProjects");
    std::list<CProjectBean> removed;
    for (const CProjectBean& project : projects) {
        for (const auto& entry : m_mapDevice) {
            const CUIDeviceBean* stored = transaction.find(entry.first);
            if (!stored || !stored->m_setProjectId.contains(ULONG(project.m_lProId)))
                continue;
            CUIDeviceBean dev = *stored;
            dev.m_setProjectId.remove(ULONG(project.m_lProId));
            const bool last = dev.m_setProjectId.isEmpty();
            if (last ? transaction.remove(dev) : transaction.write(UpdateDeviceProjects, dev))
                logProject("DeleteProjects", dev, project.m_lProId, last ? "delete" : "update");
            else
                logFailure("DeleteProjects");
        }
        if (transaction.removeProject(project.m_lProId))
            removed.push_back(project);
    }
    const long result = finish(transaction);
    if (transaction.isCommitted())
        CProManager::instance()->Forget(removed);
    LOG_INFO("CDevManager::DeleteProjects End");
    return result;
}

long CDevManager::ClearElements()
{
    LOG_INFO("ClearElements Begin");
    const long result = clear("ClearElements", {});
    LOG_INFO("ClearElements End");
    return result;
}

long CDevManager::ClearDevice(const std::list<CProjectBean>& projects)
{
    LOG_INFO("CDevManager::ClearDevice Begin");
    const long result = clear("ClearDevice", projects);
    LOG_INFO("CDevManager::ClearDevice End");
    return result;
}

long CDevManager::clear(const char* name, const std::list<CProjectBean>& projects)
{
    CDbTransaction transaction(GetConnection());
    if (transaction.Opened() != DB_OK)
        return connectionFailed(transaction.Opened(), name);
    const std::unique_ptr<IStatement> statement(GetConnection()->OpenStatement("DELETE FROM tbl_device;"));
    const bool cleared = transaction.Execute(*statement) == DB_OK &&
                         std::all_of(projects.cbegin(), projects.cend(), [&](const CProjectBean& project) {
                             return DeleteProjectRow(transaction, project.m_lProId) == DB_OK;
                         });
    if (!cleared || transaction.Commit() != DB_OK) {
        logFailure(name);
        return DB_SQL_FAILED;
    }
    CProManager::instance()->Forget(projects);
    const std::unique_lock<std::shared_mutex> lock(m_lockDevice);
    m_mapDevice.clear();
    return DB_OK;
}
