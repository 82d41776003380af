#pragma once

#include "CUIDeviceBean.h"

#include <QStringList>

// Where a device is reached. Another one can have the address later: see DeviceIdentity.h.

inline bool isSameAddress(const CUIDeviceBean& one, const CUIDeviceBean& other)
{
    return one.m_strIp == other.m_strIp && one.m_nPort == other.m_nPort;
}

/// Tells devices apart, also two behind one address.
inline QString addressAndPort(const CUIDeviceBean& dev)
{
    return dev.m_strIp + '_' + QString::number(dev.m_nPort);
}

/// The m_lstParentKey of all that stands below the device: a recorder's channels, a platform's devices.
inline QStringList childKey(const CUIDeviceBean& dev)
{
    return dev.m_lstParentKey + QStringList(addressAndPort(dev));
}
