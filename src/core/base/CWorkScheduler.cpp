#include "CWorkScheduler.h"

#include <QThreadPool>

#include <chrono>

CWorkScheduler::CWorkScheduler() = default;

CWorkScheduler::CWorkScheduler(int limit) : m_ownPool(std::make_unique<QThreadPool>())
{
    setLimit(limit);
}

CWorkScheduler::~CWorkScheduler()
{
    stop();
}

void CWorkScheduler::setLimit(int limit)
{
    std::lock_guard<std::mutex> lock(m_mutex);
    m_limit = limit;
    if (m_ownPool)
        m_ownPool->setMaxThreadCount(limit);
}

void CWorkScheduler::add(Entry entry)
{
    auto task = std::make_shared<Task>();
    task->entry = std::move(entry);
    {
        std::lock_guard<std::mutex> lock(m_mutex);
        Group& group = m_groups[task->entry.group];
        ++group.open;
        ++m_open;
        if (!m_stopping) {
            if (mayStart(task->entry.rule)) {
                start(task);
            } else {
                ++group.waiting;
                m_waiting[task->entry.rule].push_back(task);
            }
            return;
        }
    }
    end(task, false);
}

bool CWorkScheduler::isWaiting(int group) const
{
    std::lock_guard<std::mutex> lock(m_mutex);
    const auto found = m_groups.find(group);
    return found != m_groups.end() && found->second.waiting > 0;
}

int CWorkScheduler::running() const
{
    std::lock_guard<std::mutex> lock(m_mutex);
    return m_running;
}

std::vector<CWorkScheduler::Entry> CWorkScheduler::takeBack(int group)
{
    std::vector<Entry> taken;
    std::lock_guard<std::mutex> lock(m_mutex);
    for (std::deque<TaskPtr>& queue : m_waiting) {
        std::deque<TaskPtr> kept;
        for (TaskPtr& task : queue) {
            if (task->entry.group != group) {
                kept.push_back(std::move(task));
                continue;
            }
            taken.push_back(std::move(task->entry));
            --m_groups[group].waiting;
            --m_groups[group].open;
            --m_open;
        }
        queue.swap(kept);
    }
    return taken;
}

void CWorkScheduler::stop(int patienceMs)
{
    std::vector<TaskPtr> dropped;
    {
        std::lock_guard<std::mutex> lock(m_mutex);
        m_stopping = true;
        // The pool may be busy with others for long: what it has not begun is not waited for.
        for (const TaskPtr& task : m_started) {
            if (!task->claimed.exchange(true))
                dropped.push_back(task);
        }
        for (std::deque<TaskPtr>& queue : m_waiting) {
            dropped.insert(dropped.end(), queue.begin(), queue.end());
            queue.clear();
        }
        for (auto& group : m_groups)
            group.second.waiting = 0;
        m_changed.notify_all();
    }
    for (const TaskPtr& task : dropped)
        end(task, false);

    const auto allReported = [this] { return m_open == 0; };
    std::unique_lock<std::mutex> lock(m_mutex);
    if (m_changed.wait_for(lock, std::chrono::milliseconds(patienceMs), allReported))
        return;
    const std::vector<TaskPtr> lasting(m_started.begin(), m_started.end());
    lock.unlock();
    for (const TaskPtr& task : lasting) {
        if (task->entry.abort)
            task->entry.abort();
    }
    lock.lock();
    m_changed.wait(lock, allReported);
}

bool CWorkScheduler::pause(int milliseconds)
{
    std::unique_lock<std::mutex> lock(m_mutex);
    return !m_changed.wait_for(lock, std::chrono::milliseconds(milliseconds),
                               [this] { return m_stopping.load(); });
}

bool CWorkScheduler::mayStart(Rule rule) const
{
    switch (rule) {
    case Shared:
        return m_running < m_limit;
    case ChannelCopy:
        return m_running < m_limit + 1;
    case Alone:
        return m_running == 0;
    case AtOnce:
    case Aside:
        break;
    }
    return true;
}

void CWorkScheduler::start(const TaskPtr& task)
{
    if (task->entry.rule != Aside)
        ++m_running;
    m_started.insert(task);
    QThreadPool* const pool = m_ownPool ? m_ownPool.get() : QThreadPool::globalInstance();
    pool->start([this, task] {
        // Once stop() has claimed the task, the scheduler may be gone.
        if (task->claimed.exchange(true))
            return;
        task->entry.work();
        end(task, true);
    });
}

void CWorkScheduler::startWaiting()
{
    for (const Rule rule : {Shared, ChannelCopy, Alone}) {
        std::deque<TaskPtr>& queue = m_waiting[rule];
        while (!queue.empty() && mayStart(rule)) {
            const TaskPtr task = queue.front();
            queue.pop_front();
            --m_groups[task->entry.group].waiting;
            start(task);
        }
    }
}

void CWorkScheduler::end(const TaskPtr& task, bool worked)
{
    const int group = task->entry.group;
    Ending ending;
    ending.worked = worked;
    {
        std::lock_guard<std::mutex> lock(m_mutex);
        if (m_started.erase(task) && task->entry.rule != Aside)
            --m_running;
        ending.othersWait = m_groups[group].waiting > 0;
        if (!m_stopping)
            startWaiting();
    }
    task->entry.report(ending);

    bool last = false;
    {
        std::lock_guard<std::mutex> lock(m_mutex);
        last = --m_groups[group].open == 0;
    }
    if (last && task->entry.groupEnd)
        task->entry.groupEnd();

    std::lock_guard<std::mutex> lock(m_mutex);
    --m_open;
    m_changed.notify_all();
}
