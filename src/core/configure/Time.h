#pragma once

#include "KavrixSDK.h"
#include "configure/DeviceOperation.h"

/// The records that go with a request to set a device's time.
struct DeviceTimes {
    ORMIX_MW_SYSTEM_TIME_INFO time;
    KAVRIX_NTP_CFG_S ntp; ///< only sent when it says that it is filled
};
static_assert(sizeof(DeviceTimes) == 1864, "DeviceTimes has another size");

DeviceOperation writeTime(const DeviceTimes& times);
DeviceOperation writeDaylightSaving(const KAVRIX_DST_CFG_S& rule);
