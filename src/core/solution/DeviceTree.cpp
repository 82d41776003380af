#include "DeviceTree.h"

#include "upgrade/UpgradeTarget.h"

#include <algorithm>

QStringList childKey(const CUIDeviceBean& dev)
{
    return dev.m_lstParentKey + QStringList(addressAndPort(dev));
}

QList<CUIDeviceBean> getParentDevList(const DeviceTree& tree, const QList<CUIDeviceBean>& rows)
{
    // For each list that holds a parent, the parents wanted from it. Shorter keys sort first.
    QMap<QStringList, QSet<QString>> wanted;
    for (const CUIDeviceBean& row : rows) {
        for (int level = 0; level < row.m_lstParentKey.size(); ++level)
            wanted[row.m_lstParentKey.mid(0, level)].insert(row.m_lstParentKey[level]);
    }
    QList<CUIDeviceBean> parents;
    for (auto level = wanted.cbegin(); level != wanted.cend(); ++level) {
        const QList<CUIDeviceBean> candidates = tree.value(level.key());
        std::copy_if(candidates.cbegin(), candidates.cend(), std::back_inserter(parents),
                     [&](const CUIDeviceBean& dev) { return level->contains(addressAndPort(dev)); });
    }
    return parents;
}

QList<CUIDeviceBean> ownersToAsk(const QList<CUIDeviceBean>& devices)
{
    QList<CUIDeviceBean> owners;
    for (const CUIDeviceBean& dev : devices) {
        if (isRecorder(dev.m_lDevType) || isPlatform(dev)) {
            owners.append(dev);
            owners.last().m_enDevTask = DEV_TASK_CHANNEL_LIST;
        }
    }
    return owners;
}

bool isAnswerFor(const QList<CUIDeviceBean>& owners, const DeviceTree& answer)
{
    QSet<qint64> missing;
    for (const CUIDeviceBean& owner : owners)
        missing.insert(owner.m_lDevId);
    for (auto list = answer.cbegin(); list != answer.cend(); ++list) {
        for (const CUIDeviceBean& dev : *list) {
            if (!missing.remove(dev.m_lDevId) && list.key().isEmpty())
                return false;
        }
    }
    return missing.isEmpty();
}

bool isDownloadFailure(const CUIDeviceBean& dev)
{
    return dev.m_enUpgradeStatus == OPERATE_STATUS_DOWNLOAD_FAILED ||
           dev.m_enUpgradeStatus == OPERATE_STATUS_DOWNLOAD_FAILED_EX;
}

bool isUpgradeFailure(const CUIDeviceBean& dev)
{
    switch (dev.m_enUpgradeStatus) {
    case OPERATE_STATUS_UPGRADE_FAILED:
    case OPERATE_STATUS_UPGRADE_PREPARE_FAILED:
    case OPERATE_STATUS_UPLOAD_FAILED:
    case OPERATE_STATUS_UPGRADE_FAILED_EX:
    case OPERATE_STATUS_UPGRADE_LOGIN_FAILED:
        return true;
    default:
        return false;
    }
}

qint64 rowStatusOf(const CUIDeviceBean& job)
{
    if (job.m_nUpgradeTarget == UPGRADE_TARGET_CHANNELS && (isUpgradeFailure(job) || isDownloadFailure(job)))
        return OPERATE_STATUS_CHN_UPGRADE_FAILED;
    return job.m_enUpgradeStatus;
}
