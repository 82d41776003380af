#include "DeviceTree.h"

#include <algorithm>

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
            // The login for this question has to end. logoutDevice() would keep it open if the record still
            // said that an upgrade is running.
            owners.last().m_nLastUpgStatus = OPERATE_STATUS_UNUPGRADED;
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
