#include "CWaitingUpgrades.h"

#include "CUpgradeResults.h"
#include "UpgradeTarget.h"
#include "device/LoginHelpers.h"

bool CWaitingUpgrades::contains(const CUIDeviceBean& dev) const
{
    return m_entries.contains(addressAndPort(dev));
}

void CWaitingUpgrades::add(const CUIDeviceBean& dev, Reason reason)
{
    Entry& entry = m_entries[addressAndPort(dev)];
    entry.reason = reason;
    if (entry.isMarked)
        return;
    entry.before = m_results.withLastState(dev);
    if (!isDevUpgrading(entry.before))
        mark(entry, dev);
}

void CWaitingUpgrades::mark(Entry& entry, CUIDeviceBean dev)
{
    entry.isMarked = true;
    dev.m_enUpgradeStatus = dev.m_nLastUpgStatus = OPERATE_STATUS_WAIT_UPGRADE;
    resetChannelResults(dev);
    m_results.add(dev);
}

void CWaitingUpgrades::takeResult(const CUIDeviceBean& result)
{
    m_results.add(result);
    const auto entry = m_entries.find(addressAndPort(result));
    if (entry == m_entries.end())
        return;
    switch (result.m_enUpgradeStatus) {
    case OPERATE_STATUS_WAIT_DOWNLOAD:
    case OPERATE_STATUS_DOWNLOADING:
        entry->isMarked = false;
        break;
    case OPERATE_STATUS_DOWNLOAD_SUCCEED:
    case OPERATE_STATUS_DOWNLOAD_FAILED: // the job still upgrades the channels that have their package
        entry->reason = ForTurn;
        [[fallthrough]];
    case OPERATE_STATUS_UPGRADEABLE:
        entry->before = result;
        mark(*entry, result);
        break;
    default:
        m_entries.erase(entry);
    }
}

void CWaitingUpgrades::releaseAll()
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
        if (entry->isMarked)
            m_results.add(entry->before);
        entry = m_entries.erase(entry);
    }
}
