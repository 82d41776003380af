#include "CDeviceIndex.h"

#include <algorithm>

namespace
{

/// The lowest id under the key that passes; -1 for none.
template <class Key, class Test>
qint64 lowest(const QMultiHash<Key, qint64>& ids, const Key& key, Test passes)
{
    qint64 found = -1;
    for (auto id = ids.constFind(key); id != ids.constEnd() && id.key() == key; ++id) {
        if ((found < 0 || *id < found) && passes(*id))
            found = *id;
    }
    return found;
}

bool anyDevice(qint64)
{
    return true;
}

/// True when both records tell the same of the device, and nothing speaks against it.
bool haveToldTheSame(const CUIDeviceBean& one, const CUIDeviceBean& other)
{
    const bool sameSerial = !one.m_strSerialNum.isEmpty() && one.m_strSerialNum == other.m_strSerialNum;
    const bool sameMac = !one.m_strMac.isEmpty() && one.m_strMac == other.m_strMac;
    return (sameSerial || sameMac) && !areDifferentDevices(one, other);
}

} // namespace

QList<CUIDeviceBean> CDeviceIndex::list()
{
    const DeviceMap& devices = m_mapDevice;
    auto added = m_list.isEmpty() ? devices.begin() : devices.upperBound(m_list.constLast().m_lDevId);
    for (; added != devices.end(); ++added)
        m_list.append(*added);
    const auto isBefore = [](const CUIDeviceBean& dev, qint64 id) { return dev.m_lDevId < id; };
    for (const qint64 id : qAsConst(m_changedIds))
        *std::lower_bound(m_list.begin(), m_list.end(), id, isBefore) = *find(id);
    m_changedIds.clear();
    return m_list;
}

void CDeviceIndex::dropList()
{
    m_list.clear();
    m_changedIds.clear();
}

void CDeviceIndex::noteChange(qint64 id)
{
    // After many changes a new list is made sooner than the old one is mended.
    if (m_changedIds.size() < m_list.size() / 2)
        m_changedIds.append(id);
    else
        dropList();
}

const CUIDeviceBean* CDeviceIndex::find(qint64 id) const
{
    const auto dev = m_mapDevice.constFind(id);
    return dev == m_mapDevice.constEnd() ? nullptr : &*dev;
}

const CUIDeviceBean* CDeviceIndex::findSame(const CUIDeviceBean& dev) const
{
    const auto isSame = [&](qint64 id) { return id != dev.m_lDevId && haveToldTheSame(*find(id), dev); };
    // The address first: a device can be listed at two of its ports.
    const qint64 here = lowest(m_addresses, Address(dev.m_strIp, dev.m_nPort), isSame);
    // Any host can claim a MAC address, and would be sent the password of the device that has it.
    return find(here >= 0 ? here : lowest(m_macs, dev.m_strMac, isSame));
}

const CUIDeviceBean* CDeviceIndex::findByAddress(const QString& ip, int port) const
{
    return find(lowest(m_addresses, Address(ip, port), anyDevice));
}

const CUIDeviceBean* CDeviceIndex::findUnidentified(const QString& ip, int port) const
{
    return find(
        lowest(m_addresses, Address(ip, port), [this](qint64 id) { return !isIdentified(*find(id)); }));
}

int CDeviceIndex::countUnidentified(const QString& ip, int port) const
{
    const QList<qint64> ids = m_addresses.values({ip, port});
    return int(
        std::count_if(ids.cbegin(), ids.cend(), [this](qint64 id) { return !isIdentified(*find(id)); }));
}

CDeviceIndex CDeviceIndex::ofProject(ULONG projectId,
                                     const std::function<void(CUIDeviceBean&)>& prepare) const
{
    CDeviceIndex members;
    for (const CUIDeviceBean& dev : m_mapDevice) {
        if (dev.m_setProjectId.contains(projectId))
            prepare(*members.m_mapDevice.insert(members.m_mapDevice.cend(), dev.m_lDevId, dev));
    }
    // The largest projects are often the only ones, and can share the hashes.
    if (members.size() == size()) {
        members.m_macs = m_macs;
        members.m_addresses = m_addresses;
        return members;
    }
    members.reserve(members.size());
    for (const CUIDeviceBean& dev : qAsConst(members.m_mapDevice))
        members.link(dev);
    return members;
}

void CDeviceIndex::reserve(int count)
{
    m_macs.reserve(count);
    m_addresses.reserve(count);
}

void CDeviceIndex::put(const CUIDeviceBean& dev)
{
    // A new device mostly has the highest id, and then the map need not be searched.
    const bool isLast = m_mapDevice.isEmpty() || dev.m_lDevId > m_mapDevice.lastKey();
    const auto known = isLast ? m_mapDevice.end() : m_mapDevice.find(dev.m_lDevId);
    if (known == m_mapDevice.end()) {
        link(dev);
        m_mapDevice.insert(m_mapDevice.cend(), dev.m_lDevId, dev);
        if (!isLast)
            dropList();
        return;
    }
    const bool moved =
        known->m_strMac != dev.m_strMac || known->m_strIp != dev.m_strIp || known->m_nPort != dev.m_nPort;
    if (moved) {
        unlink(*known);
        link(dev);
    }
    *known = dev;
    noteChange(dev.m_lDevId);
}

QSet<ULONG>* CDeviceIndex::projects(qint64 id)
{
    const auto dev = m_mapDevice.find(id);
    if (dev == m_mapDevice.end())
        return nullptr;
    noteChange(id);
    return &dev->m_setProjectId;
}

void CDeviceIndex::remove(qint64 id)
{
    const auto dev = m_mapDevice.find(id);
    if (dev == m_mapDevice.end())
        return;
    unlink(*dev);
    m_mapDevice.erase(dev);
    dropList();
}

void CDeviceIndex::clear()
{
    m_mapDevice.clear();
    m_macs.clear();
    m_addresses.clear();
    dropList();
}

void CDeviceIndex::link(const CUIDeviceBean& dev)
{
    if (!dev.m_strMac.isEmpty())
        m_macs.insert(dev.m_strMac, dev.m_lDevId);
    m_addresses.insert({dev.m_strIp, dev.m_nPort}, dev.m_lDevId);
}

void CDeviceIndex::unlink(const CUIDeviceBean& dev)
{
    m_macs.remove(dev.m_strMac, dev.m_lDevId);
    m_addresses.remove({dev.m_strIp, dev.m_nPort}, dev.m_lDevId);
}
