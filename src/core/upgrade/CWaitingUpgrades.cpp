#include "CWaitingUpgrades.h"

#include "CUpgradeResults.h"
#include "UpgradeTarget.h"
#include "device/LoginHelpers.h"

#include <algorithm>

static bool isDownloadStatus(qint64 status)
{
    return status == OPERATE_STATUS_WAIT_DOWNLOAD || status == OPERATE_STATUS_DOWNLOADING ||
           status == OPERATE_STATUS_DOWNLOAD_SUCCEED || status == OPERATE_STATUS_DOWNLOAD_FAILED ||
           status == OPERATE_STATUS_DOWNLOAD_FAILED_EX;
}

/// One address can have several orders: for a recorder and its channels, from two pages, or for two devices
/// that are listed there.
static bool isSameOrder(const CUIDeviceBean& first, const CUIDeviceBean& second)
{
    bool isSame = first.m_lDevId == second.m_lDevId && first.m_enDevTask == second.m_enDevTask &&
                  first.m_nUpgradeTarget == second.m_nUpgradeTarget &&
                  first.m_lUpgChnNum == second.m_lUpgChnNum;
    for (int position = 0; isSame && position < chosenChannelCount(first); ++position)
        isSame = first.m_arrUpgChnId[position] == second.m_arrUpgChnId[position];
    return isSame;
}

template <class Orders, class Test>
static void removeOrders(Orders& orders, Test test)
{
    orders.erase(std::remove_if(orders.begin(), orders.end(), test), orders.end());
}

static CUIDeviceBean notBegun(CUIDeviceBean order, int status)
{
    order.m_enUpgradeStatus = status;
    order.m_nLastUpgStatus = OPERATE_STATUS_UNUPGRADED;
    order.m_lProgress = 0;
    resetChannelResults(order);
    return order;
}

bool CWaitingUpgrades::contains(const CUIDeviceBean& dev) const
{
    return m_entries.contains(addressAndPort(dev));
}

void CWaitingUpgrades::add(const CUIDeviceBean& dev, Reason reason)
{
    Entry& entry = m_entries[addressAndPort(dev)];
    // What is scheduled or handed to the engine was ordered before, perhaps in several steps.
    removeOrders(entry.orders, [&](const Order& earlier) {
        return earlier.reason < qMin(reason, ForCheck) || isSameOrder(earlier.dev, dev);
    });
    entry.orders.append({dev, reason});
    entry.isForDevice |= targetsItself(dev);
    if (!entry.isMarked && !isUpgradeRunning(entry.before.m_enUpgradeStatus)) {
        const CUIDeviceBean* const last = m_results.lastOf(dev);
        entry.before = last ? *last : dev;
    }
    if (!isUpgradeRunning(entry.before.m_enUpgradeStatus))
        mark(entry, dev);
}

void CWaitingUpgrades::mark(Entry& entry, const CUIDeviceBean& dev)
{
    entry.isMarked = true;
    m_results.add(notBegun(dev, OPERATE_STATUS_WAIT_UPGRADE));
}

/// The order that the result is for; null when its job has begun.
CWaitingUpgrades::Order* CWaitingUpgrades::orderOf(Entry& entry, const CUIDeviceBean& result)
{
    const auto order = std::find_if(entry.orders.begin(), entry.orders.end(),
                                    [&result](const Order& other) { return isSameOrder(other.dev, result); });
    return order == entry.orders.end() ? nullptr : &*order;
}

void CWaitingUpgrades::expectDownload(const CUIDeviceBean& dev)
{
    const CUIDeviceBean* const last = m_results.lastOf(dev);
    const bool isInUpgrade = last && isDevUpgrading(*last) && !onlyDownloads(*last) && !contains(dev);
    if (!isInUpgrade)
        m_downloads.insert({addressAndPort(dev), dev.m_enDevTask});
}

void CWaitingUpgrades::takeResult(const CUIDeviceBean& result)
{
    const QString device = addressAndPort(result);
    const auto entry = m_entries.find(device);
    if (onlyDownloads(result)) {
        if (!m_downloads.contains({device, result.m_enDevTask}))
            return;
        if (entry == m_entries.end())
            m_results.add(result);
        else if (!isUpgradeRunning(entry->before.m_enUpgradeStatus))
            entry->before = result;
        return;
    }

    Order* const order = entry == m_entries.end() ? nullptr : orderOf(*entry, result);
    // A solution may have no package for some channels. The job takes the others, and ends in this status if
    // there are none.
    const bool lacksPackage =
        result.m_enUpgradeStatus == OPERATE_STATUS_UPGRADE_FAILED_EX && order && order->reason == ForPackage;
    const qint64 status = lacksPackage ? qint64(OPERATE_STATUS_DOWNLOAD_FAILED) : result.m_enUpgradeStatus;
    m_results.add(result);
    switch (status) {
    case OPERATE_STATUS_WAIT_DOWNLOAD:
    case OPERATE_STATUS_DOWNLOADING:
        if (entry != m_entries.end())
            entry->isMarked = false;
        return;
    case OPERATE_STATUS_DOWNLOAD_SUCCEED:
    case OPERATE_STATUS_DOWNLOAD_FAILED: // the job still upgrades the channels that have their package
    case OPERATE_STATUS_UPGRADEABLE:
        if (entry == m_entries.end())
            return;
        // A download that was cancelled can end when the upgrade has been scheduled since.
        if (order)
            *order = {result, order->reason == ForPackage ? ForTurn : order->reason};
        // An upgrade of the device that runs meanwhile has more to say.
        if (!isUpgradeRunning(entry->before.m_enUpgradeStatus))
            entry->before = result;
        return mark(*entry, order ? result : entry->orders.last().dev);
    case OPERATE_STATUS_ALREADY_LATEST:
    case OPERATE_STATUS_CLOUD_EXCEPTION:
    case OPERATE_STATUS_UPGRADE_PATH_EMPTY:
        break;
    default:
        for (const int task : {DEV_TASK_CHECK_DOWNLOAD, DEV_TASK_SOLUTION_DOWNLOAD})
            m_downloads.remove({device, task});
    }
    if (entry == m_entries.end())
        return;
    // A check has ended this order, and the device goes on with another one.
    const bool isAtAnother =
        order && order->reason == ForCheck && isUpgradeRunning(entry->before.m_enUpgradeStatus);
    if (isAtAnother)
        m_results.add(entry->before);
    removeOrders(entry->orders, [&result](const Order& begun) { return isSameOrder(begun.dev, result); });
    if (entry->orders.isEmpty()) {
        m_entries.erase(entry);
        return;
    }
    if (isAtAnother)
        return;
    // The device goes on with this upgrade, or has left it to the next one.
    entry->before = result;
    entry->isMarked = false;
    if (!isUpgradeRunning(status))
        mark(*entry, entry->orders.last().dev);
}

void CWaitingUpgrades::releaseFromEngine()
{
    for (const Reason reason : {ForCheck, ForPackage, ForTurn})
        release(reason);
}

void CWaitingUpgrades::release(Reason reason)
{
    for (auto entry = m_entries.begin(); entry != m_entries.end();)
        entry = release(entry, reason);
}

void CWaitingUpgrades::releaseOrder(const CUIDeviceBean& dev)
{
    const auto entry = m_entries.find(addressAndPort(dev));
    if (entry != m_entries.end())
        release(entry, ForAddress);
}

/// Returns the next entry.
CWaitingUpgrades::Entries::iterator CWaitingUpgrades::release(Entries::iterator entry, Reason reason)
{
    QList<CUIDeviceBean> released;
    for (const Order& order : std::exchange(entry->orders, {})) {
        if (order.reason == reason)
            released.append(order.dev);
        else
            entry->orders.append(order);
    }
    const bool isRunning = isUpgradeRunning(entry->before.m_enUpgradeStatus);
    if (!released.isEmpty() && (isRunning || entry->isMarked)) {
        for (const CUIDeviceBean& dev : qAsConst(released))
            restore(*entry, dev);
        // The device goes on with its present upgrade, or waits for another one.
        if (isRunning)
            m_results.add(entry->before);
        else if (!entry->orders.isEmpty())
            mark(*entry, entry->orders.last().dev);
    }
    return entry->orders.isEmpty() ? m_entries.erase(entry) : std::next(entry);
}

void CWaitingUpgrades::restore(const Entry& entry, const CUIDeviceBean& order)
{
    const qint64 before =
        isSameDevice(entry.before, order) ? entry.before.m_enUpgradeStatus : qint64(OPERATE_STATUS_IDLE);
    const bool isSuccess = before == OPERATE_STATUS_CHN_UPGRADE_SUCCEED ||
                           (before == OPERATE_STATUS_UPGRADE_SUCCEED && entry.isForDevice);
    CUIDeviceBean dev = notBegun(order, OPERATE_STATUS_IDLE);
    if (isDownloadStatus(before))
        dev.m_enUpgradeStatus = dev.m_nLastUpgStatus = int(before);
    else if (!isSuccess && !isUpgradeBusy(before) && dev.m_enDevTask != DEV_TASK_SOLUTION_UPGRADE)
        dev.m_enUpgradeStatus = before;
    m_results.add(dev);
}
