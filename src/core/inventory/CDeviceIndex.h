#pragma once

#include "model/DeviceIdentity.h"

#include <QHash>
#include <QMap>
#include <QPair>

#include <functional>

/// Devices by id, found by MAC address and address without a walk through all of them. Where several match,
/// the one with the lowest id is found.
class CDeviceIndex
{
public:
    using DeviceMap = QMap<qint64, CUIDeviceBean>;

    const DeviceMap& devices() const { return m_mapDevice; }
    /// The devices ascending by id. All who ask share one list, and only the devices that have changed or
    /// come since are copied into it, provided that nobody still holds it by then.
    QList<CUIDeviceBean> list();
    /// Frees that list.
    void dropList();
    int size() const { return m_mapDevice.size(); }
    /// 0 when there is no device.
    qint64 highestId() const { return m_mapDevice.isEmpty() ? 0 : m_mapDevice.lastKey(); }

    // Null when there is none; valid until the next change.
    const CUIDeviceBean* find(qint64 id) const;
    /// The same device under another id: what has told the same at the record's address, or else has its MAC
    /// address and no other serial number.
    const CUIDeviceBean* findSame(const CUIDeviceBean& dev) const;
    const CUIDeviceBean* findByAddress(const QString& ip, int port) const;
    /// The device at this address that has not told yet who it is.
    const CUIDeviceBean* findUnidentified(const QString& ip, int port) const;
    int countUnidentified(const QString& ip, int port) const;
    int countAtAddress(const QString& ip, int port) const { return m_addresses.count({ip, port}); }

    /// The devices of one project, each changed in a way that leaves its MAC address and address alone.
    CDeviceIndex ofProject(ULONG projectId, const std::function<void(CUIDeviceBean& dev)>& prepare) const;

    /// Sets memory aside before many devices are added.
    void reserve(int count);
    /// Adds the device, or replaces the one with its id.
    void put(const CUIDeviceBean& dev);
    /// The device's projects, to be changed in place; null when there is no device.
    QSet<ULONG>* projects(qint64 id);
    void remove(qint64 id);
    void clear();

private:
    using Address = QPair<QString, int>;

    void noteChange(qint64 id);
    void link(const CUIDeviceBean& dev);
    void unlink(const CUIDeviceBean& dev);

    DeviceMap m_mapDevice;
    QMultiHash<QString, qint64> m_macs;
    QMultiHash<Address, qint64> m_addresses;
    QList<CUIDeviceBean> m_list;  ///< empty until it is asked for
    QVector<qint64> m_changedIds; ///< of the devices that are out of date in m_list
};
