#include "CSqlTaskQueue.h"

#include "base/CVTLogThread.h"
#include "store/CDevManager.h"
#include "store/DbResult.h"

#include <QHash>

namespace
{

bool needsDevices(int kind)
{
    return kind != stSqlTask::SaveToProject && kind != stSqlTask::DeleteProjects &&
           kind != stSqlTask::ClearDevices;
}

/// The stored devices at their new addresses. The store takes records over whole, but of these only the
/// address is news: the rest may be unknown or out of date.
std::list<CUIDeviceBean> atNewAddresses(const QList<CUIDeviceBean>& moved)
{
    QHash<qint64, CUIDeviceBean> movedById;
    for (const CUIDeviceBean& dev : moved)
        movedById.insert(dev.m_lDevId, dev);
    std::list<CUIDeviceBean> devices;
    CDevManager::instance()->GetAllElements(devices);
    devices.remove_if([&](const CUIDeviceBean& dev) { return !movedById.contains(dev.m_lDevId); });
    for (CUIDeviceBean& dev : devices) {
        const CUIDeviceBean& now = movedById[dev.m_lDevId];
        dev.m_strIp = now.m_strIp;
        dev.m_nPort = now.m_nPort;
        dev.m_strSubnetMask = now.m_strSubnetMask;
        dev.m_strGateway = now.m_strGateway;
        dev.m_strDevKey = dev.identityKey();
    }
    return devices;
}

long runSqlTask(const stSqlTask& task)
{
    CDevManager* const manager = CDevManager::instance();
    const std::list<CUIDeviceBean> devices(task.m_lstDev.cbegin(), task.m_lstDev.cend());
    switch (task.m_nKind) {
    case stSqlTask::AddDevices:
        return manager->AddElements(devices);
    case stSqlTask::ModifyDevices:
    case stSqlTask::ModifyFoundDevices:
        return manager->ModifyElements(devices);
    case stSqlTask::DeleteFromProject:
        return manager->DelElements(task.m_lProjectId, devices);
    case stSqlTask::ModifyLogins:
        return manager->ModifyUserInfos(devices);
    case stSqlTask::SaveToProject:
        return manager->SaveToProject(task.m_lProjectId, devices);
    case stSqlTask::DeleteProjects:
        return manager->DeleteProjects({task.m_lstProject.cbegin(), task.m_lstProject.cend()});
    case stSqlTask::ClearDevices:
        return manager->ClearDevice();
    case stSqlTask::ModifyAddresses:
        return manager->ModifyDevIp(atNewAddresses(task.m_lstDev));
    default:
        return DB_OK;
    }
}

} // namespace

CSqlTaskQueue::CSqlTaskQueue()
{
    // One thread: nothing overtakes, and the database has one writer.
    m_pool.setMaxThreadCount(1);
}

CSqlTaskQueue::~CSqlTaskQueue()
{
    waitForDone();
}

void CSqlTaskQueue::add(const stSqlTask& task)
{
    if (task.m_nKind < stSqlTask::AddDevices || task.m_nKind > stSqlTask::ModifyAddresses)
        return;
    if (needsDevices(task.m_nKind) && task.m_lstDev.isEmpty()) {
        LOG_INFO("addSqlTask::list is empty");
        return;
    }
    m_pool.start([this, task] { run(task); });
}

void CSqlTaskQueue::run(stSqlTask task)
{
    task.m_bSucceeded = runSqlTask(task) == DB_OK;
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_finished.push_back(std::move(task));
    }
    QMetaObject::invokeMethod(this, &CSqlTaskQueue::sigFinished, Qt::QueuedConnection);
}

stSqlTask CSqlTaskQueue::takeFinished()
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    stSqlTask task = std::move(m_finished.front());
    m_finished.pop_front();
    return task;
}

#include "moc_CSqlTaskQueue.cpp"
