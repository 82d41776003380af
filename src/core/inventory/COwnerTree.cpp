#include "COwnerTree.h"

#include "base/Common.h"
#include "model/DeviceAddress.h"

#include <algorithm>

namespace
{

QList<CUIDeviceBean>::iterator findAddress(QList<CUIDeviceBean>& devices, const CUIDeviceBean& wanted)
{
    return std::find_if(devices.begin(), devices.end(),
                        [&](const CUIDeviceBean& dev) { return isSameAddress(dev, wanted); });
}

} // namespace

COwnerTree::COwnerTree(const QList<CUIDeviceBean>& requested)
{
    m_tree.insert({}, requested);
}

void COwnerTree::updateRequested(const CUIDeviceBean& dev)
{
    QList<CUIDeviceBean>& requested = m_tree[{}];
    const auto old = std::find_if(requested.begin(), requested.end(),
                                  [&](const CUIDeviceBean& other) { return other.m_lDevId == dev.m_lDevId; });
    if (old != requested.end())
        *old = dev;
}

void COwnerTree::setChannels(const CUIDeviceBean& recorder, const QList<CUIDeviceBean>& channels)
{
    m_tree.insert(childKey(recorder), channels);
}

COwnerTree::Tree COwnerTree::build(const PlatformDevices& platforms)
{
    QList<CUIDeviceBean> requested = m_tree.take({});
    for (auto platform = platforms.cbegin(); platform != platforms.cend(); ++platform) {
        const auto owner = std::find_if(requested.cbegin(), requested.cend(), [&](const CUIDeviceBean& dev) {
            return dev.m_lDevType == DT_RPX_861 && dev.m_strIp == platform.key();
        });
        if (owner == requested.cend())
            continue;
        const QStringList platformKey(addressAndPort(*owner));
        QList<CUIDeviceBean> members;
        for (const CUIDeviceBean& dev : platform.value()) {
            if (!isRecorder(dev.m_lDevType)) {
                if (isFrontEnd(dev.m_lDevType))
                    members.append(dev);
                continue;
            }
            const auto asked = findAddress(requested, dev);
            const QStringList recorderKey(addressAndPort(dev));
            if (!m_tree.contains(recorderKey)) {
                members.append(dev);
            } else if (asked != requested.end()) {
                members.append(*asked);
                m_tree.insert(platformKey + recorderKey, m_tree.take(recorderKey));
            }
            if (asked != requested.end())
                requested.erase(asked);
        }
        m_tree.insert(platformKey, members);
    }
    m_tree.insert({}, requested);

    for (auto entry = m_tree.begin(); entry != m_tree.end(); ++entry) {
        for (CUIDeviceBean& dev : *entry)
            dev.m_lstParentKey = entry.key();
    }
    return m_tree;
}

QList<CUIDeviceBean> COwnerTree::rememberedChannels(const CUIDeviceBean& recorder,
                                                    const QList<CUIDeviceBean>& known)
{
    static const QString Channel = QStringLiteral("Channel");
    QList<CUIDeviceBean> channels;
    for (CUIDeviceBean dev : known) {
        if (dev.m_strParentIp != recorder.m_strIp)
            continue;
        dev.m_strDevClass = Channel;
        dev.m_lParentDevId = recorder.m_lDevId;
        dev.m_lstParentKey = childKey(recorder);
        const int number = dev.m_strIp.indexOf(Channel);
        if (number >= 0)
            dev.m_lChannelId = dev.m_strIp.mid(number + Channel.size()).toLongLong();
        channels.append(dev);
    }
    return channels;
}

qint64 COwnerTree::idOfAddress(const CUIDeviceBean& dev)
{
    return qint64(dev.m_nPort) << 32 | ipQStrToUint(dev.m_strIp);
}
