#include "CWaitingUpgrades.h"

#include "CUpgradeResults.h"
#include "UpgradeTarget.h"
#include "device/LoginHelpers.h"

static bool isDownloadStatus(qint64 status)
{
    return status == OPERATE_STATUS_WAIT_DOWNLOAD || status == OPERATE_STATUS_DOWNLOADING ||
           status == OPERATE_STATUS_DOWNLOAD_SUCCEED || status == OPERATE_STATUS_DOWNLOAD_FAILED ||
           status == OPERATE_STATUS_DOWNLOAD_FAILED_EX;
}

/// A recorder and its channels can be ordered one after the other.
static bool isSameOrder(const CUIDeviceBean& first, const CUIDeviceBean& second)
{
    bool isSame =
        first.m_nUpgradeTarget == second.m_nUpgradeTarget && first.m_lUpgChnNum == second.m_lUpgChnNum;
    for (int position = 0; isSame && position < chosenChannelCount(first); ++position)
        isSame = first.m_arrUpgChnId[position] == second.m_arrUpgChnId[position];
    return isSame;
}

bool CWaitingUpgrades::contains(const CUIDeviceBean& dev) const
{
    return m_entries.contains(addressAndPort(dev));
}

void CWaitingUpgrades::add(const CUIDeviceBean& dev, Reason reason)
{
    Entry& entry = m_entries[addressAndPort(dev)];
    // A further order of a solution asks for its address while an earlier one has gone on.
    entry.reason = qMax(entry.reason, reason);
    entry.isForDevice |= targetsItself(dev);
    entry.order = dev;
    if (!entry.isMarked) {
        const CUIDeviceBean* const last = m_results.lastOf(dev);
        entry.before = (last ? *last : dev).m_enUpgradeStatus;
    }
    if (!isUpgradeRunning(entry.before))
        mark(entry, dev);
}

void CWaitingUpgrades::mark(Entry& entry, const CUIDeviceBean& dev)
{
    entry.isMarked = true;
    entry.order = dev;
    entry.order.m_enUpgradeStatus = OPERATE_STATUS_WAIT_UPGRADE;
    entry.order.m_nLastUpgStatus = OPERATE_STATUS_UNUPGRADED;
    entry.order.m_lProgress = 0;
    resetChannelResults(entry.order);
    m_results.add(entry.order);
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
        if (entry != m_entries.end())
            entry->before = result.m_enUpgradeStatus;
        else
            m_results.add(result);
        return;
    }

    m_results.add(result);
    const qint64 status = result.m_enUpgradeStatus;
    // A solution may have no package for some channels. The job takes the others, and ends in this status if
    // there are none.
    const bool lacksPackage =
        status == OPERATE_STATUS_UPGRADE_FAILED_EX && entry != m_entries.end() && entry->reason == ForPackage;
    switch (lacksPackage ? qint64(OPERATE_STATUS_DOWNLOAD_FAILED) : status) {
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
        if (status != OPERATE_STATUS_UPGRADEABLE)
            entry->reason = ForTurn;
        entry->before = status;
        return mark(*entry, result);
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
    if (isSameOrder(entry->order, result)) {
        m_entries.erase(entry);
        return;
    }
    // An earlier upgrade of the device goes on, or has left it to this one.
    entry->before = status;
    entry->isMarked = false;
    if (!isUpgradeRunning(status))
        mark(*entry, CUIDeviceBean(entry->order));
}

void CWaitingUpgrades::releaseFromEngine()
{
    for (const Reason reason : {ForCheck, ForPackage, ForTurn})
        release(reason);
}

void CWaitingUpgrades::release(Reason reason)
{
    for (auto entry = m_entries.begin(); entry != m_entries.end();) {
        if (entry->reason != reason) {
            ++entry;
            continue;
        }
        restore(*entry);
        entry = m_entries.erase(entry);
    }
}

void CWaitingUpgrades::releaseOrder(const CUIDeviceBean& dev)
{
    const auto entry = m_entries.find(addressAndPort(dev));
    if (entry == m_entries.end() || entry->reason != ForAddress)
        return;
    restore(*entry);
    m_entries.erase(entry);
}

void CWaitingUpgrades::restore(const Entry& entry)
{
    if (!entry.isMarked)
        return;
    CUIDeviceBean dev = entry.order;
    const bool isSuccess = entry.before == OPERATE_STATUS_CHN_UPGRADE_SUCCEED ||
                           (entry.before == OPERATE_STATUS_UPGRADE_SUCCEED && entry.isForDevice);
    if (isDownloadStatus(entry.before))
        dev.m_enUpgradeStatus = dev.m_nLastUpgStatus = int(entry.before);
    else if (isSuccess || isUpgradeBusy(entry.before) || dev.m_enDevTask == DEV_TASK_SOLUTION_UPGRADE)
        dev.m_enUpgradeStatus = OPERATE_STATUS_IDLE;
    else
        dev.m_enUpgradeStatus = entry.before;
    m_results.add(dev);
}
