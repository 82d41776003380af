#pragma once

#include "CUIDeviceBean.h"

// Devices are told apart by what they say of themselves, never by their addresses, which change hands and are
// the same at many sites.

/// True when both serial numbers are known and are not the same.
inline bool serialsDiffer(const QString& first, const QString& second)
{
    return !first.trimmed().isEmpty() && !second.trimmed().isEmpty() && first.trimmed() != second.trimmed();
}

/// The names that a device keeps when it moves. A new record of it has another id.
inline QStringList lastingNames(qint64 id, const QString& serial)
{
    QStringList names;
    if (id >= 0)
        names.append(QString::number(id));
    if (!serial.trimmed().isEmpty())
        names.append("SN " + serial.trimmed());
    return names;
}

/// True when the device has told who it is. Until then its record stands for whichever device answers there.
inline bool isIdentified(const CUIDeviceBean& dev)
{
    return !dev.m_strSerialNum.isEmpty() || !dev.m_strMac.isEmpty();
}

/// True when the records tell different serial numbers or MAC addresses.
inline bool areDifferentDevices(const CUIDeviceBean& one, const CUIDeviceBean& other)
{
    return serialsDiffer(one.m_strSerialNum, other.m_strSerialNum) ||
           (!one.m_strMac.isEmpty() && !other.m_strMac.isEmpty() &&
            one.m_strMac.compare(other.m_strMac, Qt::CaseInsensitive) != 0);
}
