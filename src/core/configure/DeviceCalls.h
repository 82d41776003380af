#pragma once

#include "KavrixSDK.h"
#include "model/CUIDeviceBean.h"

#include <QString>

// What nearly every worker does with the device SDK.

/// Reads a whole configuration record over the device's login.
template <typename Record>
bool readConfig(const CUIDeviceBean& dev, qint64 channel, KAVRIX_COMMAND_E command, Record& record)
{
    record = Record{};
    int32_t returned = 0;
    return KAVRIX_GetDevConfig(dev.m_lpUserID, int32_t(channel), command, &record, sizeof(Record),
                               &returned) != 0;
}

template <typename Record>
bool writeConfig(const CUIDeviceBean& dev, qint64 channel, KAVRIX_COMMAND_E command, const Record& record)
{
    // The SDK only reads what it is given here.
    return KAVRIX_SetDevConfig(dev.m_lpUserID, int32_t(channel), command, const_cast<Record*>(&record),
                               sizeof(Record)) != 0;
}

/// A log line with the device's address for %1 and the reason of the thread's last failed call for %2.
inline QString failureText(const char* pattern, const CUIDeviceBean& dev)
{
    return QString::fromUtf8(pattern).arg(dev.m_strIp, QString::number(KAVRIX_GetLastError()));
}
