#include "CBatchRunner.h"

#include "device/CDevLoginMgr.h"
#include "device/LoginHelpers.h"

#include <QThreadPool>

#include <algorithm>
#include <deque>
#include <mutex>
#include <vector>

namespace
{

/// Logouts at one time: nobody waits for them.
constexpr size_t MostUnwanted = 400;

/// The configuration centre hears of the same logins and goes on with these itself.
bool isCentreTask(int task)
{
    switch (task) {
    case DEV_TASK_ADVANCED_BATCH:
    case DEV_TASK_BASIC_BATCH:
    case DEV_TASK_SETTINGS_FILE:
    case DEV_TASK_CENTRE_LOGIN:
    case DEV_TASK_EXPORT_INTELLIGENT_SERVER:
    case DEV_TASK_EXPORT_MANAGER_SERVER:
    case DEV_TASK_IMPORT_INTELLIGENT_SERVER:
    case DEV_TASK_IMPORT_MANAGER_SERVER:
    case DEV_TASK_BUILDING:
        return true;
    default:
        return false;
    }
}

bool isPlatform(const CUIDeviceBean& dev)
{
    return dev.m_lDevType == DT_RPX_861;
}

void logOutAside(const CUIDeviceBean& dev)
{
    QThreadPool::globalInstance()->start([dev = CUIDeviceBean(dev)]() mutable { logoutDevice(dev); });
}

} // namespace

/// Hears of every login on the thread that made it and keeps it for the runner. When the runner has gone, it
/// logs out what still comes back and goes with the last.
class CBatchRunner::Inbox final : public IObserver<CUIDeviceBean>
{
public:
    Inbox() { CDevLoginMgr::instance()->m_oSubject.attach(this); }

    void update(CUIDeviceBean& dev) override
    {
        if (isCentreTask(dev.m_enDevTask))
            return;
        {
            const std::lock_guard<std::mutex> lock(mutex);
            if (!m_orphaned) {
                logins.push_back(dev);
                return;
            }
            const auto expected = m_expected.find(keyOf(dev));
            if (expected == m_expected.end())
                return;
            m_expected.erase(expected);
            logOutAside(dev);
            if (!m_expected.isEmpty())
                return;
        }
        leave();
    }

    /// The runner goes and leaves these logins behind.
    void orphan(const QMultiHash<Key, BatchPtr>& loggingIn)
    {
        {
            const std::lock_guard<std::mutex> lock(mutex);
            m_orphaned = true;
            for (auto login = loggingIn.cbegin(); login != loggingIn.cend(); ++login)
                m_expected.insert(login.key(), true);
            for (const CUIDeviceBean& dev : logins) {
                const auto expected = m_expected.find(keyOf(dev));
                if (expected == m_expected.end())
                    continue;
                m_expected.erase(expected);
                logOutAside(dev);
            }
            logins.clear();
            if (!m_expected.isEmpty())
                return;
        }
        leave();
    }

    std::mutex mutex; ///< guards all
    std::deque<CUIDeviceBean> logins;

private:
    ~Inbox() = default;
    void leave()
    {
        CDevLoginMgr::instance()->m_oSubject.detach(this);
        delete this;
    }

    bool m_orphaned = false;
    QMultiHash<Key, bool> m_expected;
};

CBatchRunner::CBatchRunner() : m_inbox(new Inbox)
{
}

CBatchRunner::~CBatchRunner()
{
    for (const BatchPtr& batch : openBatches())
        abandon(batch);
    for (const Work& work : qAsConst(m_inProgress)) {
        if (work.dev.m_lpUserID)
            logOutAside(work.dev);
    }
    m_inbox->orphan(m_loggingIn);
}

void CBatchRunner::start(const BatchPtr& batch, const QList<CUIDeviceBean>& devices)
{
    QList<CUIDeviceBean> platforms;
    for (const CUIDeviceBean& dev : devices) {
        m_loggingIn.insert(keyOf(dev), batch);
        if (isPlatform(dev))
            platforms.append(dev);
    }
    QList<CUIDeviceBean> others = devices;
    if (!platforms.isEmpty())
        others.erase(std::remove_if(others.begin(), others.end(), isPlatform), others.end());
    batch->open += devices.size();
    batch->total += devices.size();
    if (!others.isEmpty())
        CDevLoginMgr::instance()->startLogin(others, batch.get());
    if (!platforms.isEmpty())
        emit sigRpxLogin(platforms);
}

void CBatchRunner::takeLogin(CUIDeviceBean& dev)
{
    m_inbox->update(dev);
}

bool CBatchRunner::hasLogins() const
{
    const std::lock_guard<std::mutex> lock(m_inbox->mutex);
    return !m_inbox->logins.empty();
}

int CBatchRunner::handleLogins()
{
    std::vector<Work> taken;
    std::vector<Work> unwanted;
    {
        const std::lock_guard<std::mutex> lock(m_inbox->mutex);
        std::deque<CUIDeviceBean>& logins = m_inbox->logins;
        while (!logins.empty() && unwanted.size() < MostUnwanted &&
               m_inProgress.size() + int(taken.size()) < MostInProgress) {
            CUIDeviceBean dev = std::move(logins.front());
            logins.pop_front();
            const auto entry = m_loggingIn.find(keyOf(dev));
            // Other pages have devices logged in as well.
            if (entry == m_loggingIn.end())
                continue;
            const BatchPtr batch = *entry;
            if (batch->held) {
                batch->heldLogins.append(dev);
                continue;
            }
            m_loggingIn.erase(entry);
            (batch->abandoned ? unwanted : taken).push_back({batch, std::move(dev)});
        }
    }
    for (Work& work : unwanted) {
        logOut(work.dev);
        leave(work.batch);
    }
    for (const Work& work : taken)
        m_inProgress.insert(keyOf(work.dev), work);
    for (Work& work : taken) {
        // A step can hold or end the batches of those that follow.
        if (work.batch->abandoned)
            finish(work.dev);
        else if (work.batch->held)
            putBack(work);
        else
            work.batch->onLogin(*work.batch, work.dev);
    }
    return int(taken.size());
}

/// The login of a held batch waits with the others.
void CBatchRunner::putBack(const Work& work)
{
    const Key key = keyOf(work.dev);
    m_inProgress.erase(m_inProgress.find(key));
    m_loggingIn.insert(key, work.batch);
    work.batch->heldLogins.append(work.dev);
}

void CBatchRunner::hold(DeviceBatch& batch, bool held)
{
    batch.held = held;
    if (held)
        return;
    const std::lock_guard<std::mutex> lock(m_inbox->mutex);
    m_inbox->logins.insert(m_inbox->logins.begin(), batch.heldLogins.cbegin(), batch.heldLogins.cend());
    batch.heldLogins.clear();
}

void CBatchRunner::finish(CUIDeviceBean& dev, Ending ending)
{
    const auto entry = m_inProgress.find(keyOf(dev));
    const BatchPtr batch = entry == m_inProgress.end() ? nullptr : entry->batch;
    if (batch)
        m_inProgress.erase(entry);
    if (ending == LogOut)
        logOut(dev);
    if (batch)
        leave(batch);
}

void CBatchRunner::cancel(const BatchPtr& batch)
{
    batch->cancelled = true;
    batch->showsProgress = false;
    takeBack(batch);
}

void CBatchRunner::abandonAll()
{
    for (const BatchPtr& batch : openBatches()) {
        if (!batch->forOtherPage)
            abandon(batch);
    }
}

void CBatchRunner::abandon(const BatchPtr& batch)
{
    batch->abandoned = true;
    hold(*batch, false);
    takeBack(batch);
}

/// The logins of the batch that have not begun are not made.
void CBatchRunner::takeBack(const BatchPtr& batch)
{
    for (const CUIDeviceBean& dev : CDevLoginMgr::instance()->stopTask(batch.get())) {
        auto entry = m_loggingIn.find(keyOf(dev), batch);
        // The login of another batch has been taken for this one's. Now that one has none to wait for.
        if (entry == m_loggingIn.end())
            entry = m_loggingIn.find(keyOf(dev));
        const BatchPtr waiting = *entry;
        m_loggingIn.erase(entry);
        leave(waiting);
    }
}

void CBatchRunner::leave(const BatchPtr& batch)
{
    --batch->open;
    ++batch->done;
    if (batch->abandoned)
        return;
    if (batch->showsProgress && batch->total > 0)
        emit sigProgress(batch->done * 100 / batch->total);
    if (batch->open > 0)
        return;
    emit sigEnded(batch.get());
    if (batch->onEnd)
        batch->onEnd(*batch);
}

void CBatchRunner::logOut(CUIDeviceBean& dev)
{
    if (!dev.m_lpUserID)
        return;
    emit sigLogout(dev);
    dev.m_lpUserID = nullptr;
}

std::set<BatchPtr> CBatchRunner::openBatches() const
{
    std::set<BatchPtr> batches;
    for (const BatchPtr& batch : m_loggingIn)
        batches.insert(batch);
    for (const Work& work : m_inProgress)
        batches.insert(work.batch);
    return batches;
}

#include "moc_CBatchRunner.cpp"
