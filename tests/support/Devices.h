#pragma once

#include "SiteControl.h"
#include "model/CUIDeviceBean.h"

/// The record of a simulated device, with the right user name and password.
inline CUIDeviceBean siteDevice(const QString& address, int port = 80)
{
    const DeviceControl device = SiteControl::device(address, port);
    if (!device)
        qFatal("The site has no device at %s", qPrintable(address));
    CUIDeviceBean dev;
    dev.m_strIp = address;
    dev.m_nPort = port;
    dev.m_strUserName = device.userName();
    dev.m_strPassword = device.password();
    return dev;
}

/// A site of so many cameras, from 10.64.0.1 on.
inline QString cameraSite(int count)
{
    return QStringLiteral(R"({"generate": [{"count": %1, "from": "10.64.0.1", "type": 1}]})").arg(count);
}

/// The first cameras of that site, at most 254, with their numbers as ids.
inline QList<CUIDeviceBean> siteCameras(int count, int task = DEV_TASK_NONE)
{
    QList<CUIDeviceBean> devices;
    for (int number = 1; number <= count; ++number) {
        devices.append(siteDevice(QStringLiteral("10.64.0.%1").arg(number)));
        devices.last().m_lDevId = number;
        devices.last().m_enDevTask = task;
    }
    return devices;
}

inline QList<qint64> idsOf(const QList<CUIDeviceBean>& devices)
{
    QList<qint64> ids;
    for (const CUIDeviceBean& dev : devices)
        ids.append(dev.m_lDevId);
    return ids;
}
