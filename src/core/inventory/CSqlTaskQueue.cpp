#include "CSqlTaskQueue.h"

#include "base/CVTLogThread.h"
#include "store/CDevManager.h"
#include "store/DbResult.h"

#include <chrono>
#include <utility>

namespace
{

constexpr std::chrono::seconds PauseAfterFailure(1);

bool needsDevices(int kind)
{
    return kind != stSqlTask::SaveToProject && kind != stSqlTask::DeleteProjects &&
           kind != stSqlTask::ClearDevices;
}

/// Changes that come in while the file is being written share the next transaction.
bool canJoin(const stSqlTask& waiting, const stSqlTask& task)
{
    return needsDevices(task.m_nKind) && waiting.m_nKind == task.m_nKind &&
           waiting.m_lProjectId == task.m_lProjectId;
}

long runSqlTask(const stSqlTask& task)
{
    CDevManager* const manager = CDevManager::instance();
    const std::list<CUIDeviceBean> devices(task.m_lstDev.cbegin(), task.m_lstDev.cend());
    const std::list<CProjectBean> projects(task.m_lstProject.cbegin(), task.m_lstProject.cend());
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
        return manager->DeleteProjects(projects);
    case stSqlTask::ClearDevices:
        return manager->ClearDevice(projects);
    case stSqlTask::ModifyAddresses:
        return manager->ModifyDevIp(devices);
    default:
        return DB_OK;
    }
}

} // namespace

CSqlTaskQueue::CSqlTaskQueue() : m_thread([this] { work(); })
{
}

CSqlTaskQueue::~CSqlTaskQueue()
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_ending = true;
    }
    m_wake.notify_one();
    m_thread.join();
}

void CSqlTaskQueue::add(const stSqlTask& task)
{
    if (task.m_nKind < stSqlTask::AddDevices || task.m_nKind > stSqlTask::ModifyAddresses)
        return;
    if (needsDevices(task.m_nKind) && task.m_lstDev.isEmpty()) {
        LOG_INFO("addSqlTask::list is empty");
        return;
    }
    const std::lock_guard<std::mutex> lock(m_mutex);
    ++m_added;
    if (!m_waiting.empty() && canJoin(m_waiting.back().task, task)) {
        m_waiting.back().task.m_lstDev += task.m_lstDev;
        m_waiting.back().number = m_added;
        return;
    }
    m_waiting.push_back({task, m_added});
    m_wake.notify_one();
}

void CSqlTaskQueue::whenStored(const QObject* context, std::function<void()> next)
{
    if (m_waiters.empty() && m_answered == m_added)
        next();
    else
        m_waiters.push_back({m_added, context, std::move(next)});
}

void CSqlTaskQueue::work()
{
    std::unique_lock<std::mutex> lock(m_mutex);
    for (;;) {
        m_wake.wait(lock, [this] { return m_ending || !m_waiting.empty(); });
        if (m_waiting.empty())
            return;
        Entry entry = std::move(m_waiting.front());
        m_waiting.pop_front();
        lock.unlock();
        const quint64 commits = CDevManager::instance()->GetCommitCount();
        entry.task.m_bSucceeded = runSqlTask(entry.task) == DB_OK;
        // Rows that a working file refuses would hold up all later changes for ever.
        const bool kept = !entry.task.m_bSucceeded && CDevManager::instance()->GetCommitCount() == commits;
        lock.lock();

        // The tasks behind a kept one are answered as failed too, and stay queued for its next try.
        const quint64 answered = kept ? m_added.load() : entry.number;
        QMetaObject::invokeMethod(
            this, [this, task = entry.task, kept, answered] { report(task, kept, answered); },
            Qt::QueuedConnection);
        if (!kept)
            continue;
        if (m_ending) {
            LOG_ERROR(QStringLiteral("%1 database task(s) could not be stored").arg(m_waiting.size() + 1));
            return;
        }
        m_waiting.push_front(std::move(entry));
        m_wake.wait_for(lock, PauseAfterFailure, [this] { return m_ending; });
    }
}

void CSqlTaskQueue::report(const stSqlTask& task, bool kept, quint64 answered)
{
    const bool isNews = answered > m_answered;
    m_answered = qMax(m_answered, answered);
    m_failing = kept;
    m_anyRefused |= !kept && !task.m_bSucceeded;
    if (task.m_bSucceeded)
        m_failureTold = false;
    else if (isNews && !std::exchange(m_failureTold, true))
        emit sigUnableToSave();
    if (!kept)
        emit sigFinished(task);

    while (!m_waiters.empty() && m_waiters.front().number <= m_answered) {
        const Waiter waiter = std::move(m_waiters.front());
        m_waiters.pop_front();
        if (waiter.context)
            waiter.next();
    }
}

#include "moc_CSqlTaskQueue.cpp"
