#include "configure/CWorkerLogins.h"

#include "KavrixSDK.h"

#include <utility>

static thread_local CWorkerLogins* running = nullptr;

void CWorkerLogins::run(const std::function<void()>& work)
{
    running = this;
    work();
    running = nullptr;
}

CWorkerLogins* CWorkerLogins::current()
{
    return running;
}

void CWorkerLogins::abort()
{
    std::unique_lock<std::mutex> lock(m_mutex);
    m_aborted = true;
    const QSet<void*> open = std::exchange(m_open, {});
    lock.unlock();
    for (void* login : open)
        KAVRIX_Logout(login);
}

bool CWorkerLogins::isAborted() const
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    return m_aborted;
}

bool CWorkerLogins::add(void* login)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    if (!m_aborted)
        m_open.insert(login);
    return !m_aborted;
}

bool CWorkerLogins::remove(void* login)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    return m_open.remove(login);
}
