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

/// So many logins of abandoned batches are ended in one tick.
constexpr size_t MostUnwanted = 400;

/// A platform is logged in over its own interface when the devices that belong to it are wanted.
bool importsPlatform(const CUIDeviceBean& dev)
{
    const int task = dev.m_enDevTask;
    return dev.m_lDevType == DT_RPX_861 &&
           (task == DEV_TASK_SEARCH || task == DEV_TASK_REFRESH || task == DEV_TASK_MANUAL_ADD ||
            task == DEV_TASK_EDIT || task == DEV_TASK_CHANNEL_LIST);
}

void logOutAside(const CUIDeviceBean& dev)
{
    if (!dev.m_lpUserID)
        return;
    auto logOut = [dev = CUIDeviceBean(dev)]() mutable { logoutDevice(dev); };
    // A login can come back when the application object, and the pool with it, has gone.
    if (QThreadPool* const pool = QThreadPool::globalInstance())
        pool->start(logOut);
    else
        logOut();
}

} // namespace

/// Hears of every login on the thread that made it and keeps the runner's own. When the runner has gone, it
/// logs out what still comes back and goes with the last.
class CBatchRunner::Inbox final : public IObserver<CUIDeviceBean>
{
public:
    Inbox() { CDevLoginMgr::instance()->m_oSubject.attach(this); }

    /// So many more logins of the batch will be announced; fewer when the count is negative.
    void expect(const DeviceBatch& batch, int count)
    {
        const std::lock_guard<std::mutex> lock(mutex);
        Expected& expected = m_expected[batch.asker()];
        expected = {batch.token, batch.inBackground, expected.count + count};
        if (expected.count == 0)
            m_expected.remove(batch.asker());
    }

    void update(CUIDeviceBean& dev) override
    {
        {
            const std::lock_guard<std::mutex> lock(mutex);
            const auto expected = m_expected.find(dev.m_asker);
            if (expected == m_expected.end())
                return;
            if (m_orphaned)
                logOutAside(dev);
            else
                queue(expected->inBackground).push_back(dev);
            if (--expected->count == 0)
                m_expected.erase(expected);
            if (!m_orphaned || !m_expected.isEmpty())
                return;
        }
        leave();
    }

    /// Called by the runner when it goes.
    void orphan()
    {
        {
            const std::lock_guard<std::mutex> lock(mutex);
            m_orphaned = true;
            for (std::deque<CUIDeviceBean>& logins : queues) {
                std::for_each(logins.cbegin(), logins.cend(), logOutAside);
                logins.clear();
            }
            if (!m_expected.isEmpty())
                return;
        }
        leave();
    }

    std::deque<CUIDeviceBean>& queue(bool inBackground) { return queues[inBackground ? 1 : 0]; }

    std::mutex mutex;                    ///< guards all members
    std::deque<CUIDeviceBean> queues[2]; ///< in the order in which they are served

private:
    struct Expected {
        std::shared_ptr<const char> token;
        bool inBackground = false;
        int count = 0;
    };

    ~Inbox() = default;
    void leave()
    {
        CDevLoginMgr::instance()->m_oSubject.detach(this);
        delete this;
    }

    bool m_orphaned = false;
    QHash<const void*, Expected> m_expected;
};

CBatchRunner::CBatchRunner() : m_inbox(new Inbox)
{
}

CBatchRunner::~CBatchRunner()
{
    for (const BatchPtr& batch : m_batches.values())
        abandon(batch);
    std::for_each(m_inProgress.cbegin(), m_inProgress.cend(), logOutAside);
    m_inbox->orphan();
}

void CBatchRunner::setListed(Listed listed, AllListed allListed)
{
    m_listed = std::move(listed);
    m_allListed = std::move(allListed);
}

void CBatchRunner::bringUpToDate(QList<CUIDeviceBean>& devices) const
{
    if (m_listed)
        m_listed(devices);
}

QList<CUIDeviceBean> CBatchRunner::listedDevices() const
{
    return m_allListed ? m_allListed() : QList<CUIDeviceBean>();
}

void CBatchRunner::start(const BatchPtr& batch, QList<CUIDeviceBean> devices)
{
    if (devices.isEmpty())
        return;
    bringUpToDate(devices);
    QList<CUIDeviceBean> platforms;
    for (const CUIDeviceBean& dev : qAsConst(devices)) {
        if (importsPlatform(dev)) {
            platforms.append(dev);
            platforms.last().m_asker = batch->asker();
        }
    }
    QList<CUIDeviceBean> others = devices;
    if (!platforms.isEmpty())
        others.erase(std::remove_if(others.begin(), others.end(), importsPlatform), others.end());
    m_batches.insert(batch->asker(), batch);
    batch->open += devices.size();
    batch->total += devices.size();
    m_inbox->expect(*batch, others.size());
    CDevLoginMgr::instance()->startLogin(
        others, batch->asker(), batch->inBackground ? CDevLoginMgr::Background : CDevLoginMgr::Awaited);
    if (!platforms.isEmpty())
        emit sigRpxLogin(platforms);
}

void CBatchRunner::slotRPXDevLoginResult(CUIDeviceBean& platform)
{
    const BatchPtr batch = m_batches.value(platform.m_asker);
    if (!batch)
        return;
    const std::lock_guard<std::mutex> lock(m_inbox->mutex);
    m_inbox->queue(batch->inBackground).push_back(platform);
}

bool CBatchRunner::isOperating() const
{
    return std::any_of(m_batches.cbegin(), m_batches.cend(), [](const BatchPtr& batch) {
        return !batch->inBackground && !batch->forOtherPage && !batch->abandoned;
    });
}

bool CBatchRunner::hasLogins() const
{
    const std::lock_guard<std::mutex> lock(m_inbox->mutex);
    return !m_inbox->queues[0].empty() || !m_inbox->queues[1].empty();
}

int CBatchRunner::handleLogins()
{
    struct Work {
        BatchPtr batch;
        CUIDeviceBean dev;
    };
    std::vector<Work> taken;
    std::vector<Work> unwanted;
    {
        const std::lock_guard<std::mutex> lock(m_inbox->mutex);
        for (std::deque<CUIDeviceBean>& logins : m_inbox->queues) {
            while (!logins.empty() && unwanted.size() < MostUnwanted &&
                   m_inProgress.size() + int(taken.size()) < MostInProgress) {
                Work work{m_batches.value(logins.front().m_asker), std::move(logins.front())};
                logins.pop_front();
                if (work.batch->held)
                    work.batch->heldLogins.append(work.dev);
                else
                    (work.batch->abandoned ? unwanted : taken).push_back(std::move(work));
            }
        }
    }
    for (Work& work : unwanted) {
        logOut(work.dev);
        leave(work.batch);
    }
    for (const Work& work : taken)
        m_inProgress.insert(keyOf(work.dev), work.dev);
    for (Work& work : taken) {
        if (work.dev.m_lpUserID)
            emit sigLoggedIn(work.dev);
        // A step can hold or end the batches of those that follow.
        if (work.batch->abandoned) {
            finish(work.dev);
        } else if (work.batch->held) {
            m_inProgress.take(keyOf(work.dev));
            work.batch->heldLogins.append(work.dev);
        } else {
            work.batch->onLogin(*work.batch, work.dev);
        }
    }
    return int(taken.size());
}

void CBatchRunner::hold(DeviceBatch& batch, bool held)
{
    batch.held = held;
    if (held)
        return;
    const std::lock_guard<std::mutex> lock(m_inbox->mutex);
    std::deque<CUIDeviceBean>& logins = m_inbox->queue(batch.inBackground);
    logins.insert(logins.begin(), batch.heldLogins.cbegin(), batch.heldLogins.cend());
    batch.heldLogins.clear();
}

void CBatchRunner::whenStored(const QObject* context, std::function<void()> next)
{
    if (m_storeWait)
        m_storeWait(context, std::move(next));
    else
        next();
}

const CUIDeviceBean* CBatchRunner::loginOf(const CUIDeviceBean& dev) const
{
    const auto entry = m_inProgress.constFind(keyOf(dev));
    return entry == m_inProgress.cend() ? nullptr : &*entry;
}

void CBatchRunner::takeAnswer(CUIDeviceBean& dev, bool succeeded)
{
    const BatchPtr batch = m_inProgress.contains(keyOf(dev)) ? m_batches.value(dev.m_asker) : nullptr;
    if (batch && batch->onAnswer)
        batch->onAnswer(*batch, dev, succeeded);
    else
        finish(dev);
}

void CBatchRunner::finish(CUIDeviceBean& dev, Ending ending)
{
    const auto entry = m_inProgress.find(keyOf(dev));
    const BatchPtr batch = entry == m_inProgress.end() ? nullptr : m_batches.value(dev.m_asker);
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
    for (const BatchPtr& batch : m_batches.values()) {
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

/// Drops the logins of the batch that have not begun.
void CBatchRunner::takeBack(const BatchPtr& batch)
{
    const int dropped = CDevLoginMgr::instance()->stopTask(batch->asker()).size();
    m_inbox->expect(*batch, -dropped);
    for (int i = 0; i < dropped; ++i)
        leave(batch);
}

void CBatchRunner::leave(const BatchPtr& batch)
{
    --batch->open;
    ++batch->done;
    if (!batch->abandoned && batch->showsProgress && batch->total > 0)
        emit sigProgress(batch->done * 100 / batch->total);
    if (batch->open > 0)
        return;
    if (batch->abandoned)
        end(batch);
    else
        whenStored(this, [this, batch] { end(batch); });
}

void CBatchRunner::end(const BatchPtr& batch)
{
    // While its changes were written, the batch may have been given more devices or been abandoned.
    if (batch->open > 0 || m_batches.remove(batch->asker()) == 0 || batch->abandoned)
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

#include "moc_CBatchRunner.cpp"
