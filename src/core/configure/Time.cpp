#include "configure/Time.h"

#include "configure/DeviceCalls.h"

DeviceOperation writeTime(const DeviceTimes& times)
{
    return DeviceOperation([times](CUIDeviceBean& dev) {
        bool succeeded = checked(dev, KAVRIX_SetSystemTimeCfg(dev.m_lpUserID, &times.time),
                                 "%1 KAVRIX_SetSystemTimeCfg  failed,ErrorCode:%2");
        if (times.ntp.filled) {
            succeeded &= checked(dev, writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_NTP_CFG, times.ntp),
                                 "%1 KAVRIX_SetSystemNTPCfg  failed,ErrorCode:%2");
            if (isFrontEnd(dev.m_lDevType)) {
                KAVRIX_NTP_MODE_S mode{};
                mode.mode = times.ntp.enabled ? 3 : 0;
                succeeded &= checked(dev, writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_NTP_MODE, mode),
                                     "%1 KAVRIX_SetNTPMode failed,ErrorCode:%2");
            }
        }
        return settle(dev, succeeded);
    });
}

DeviceOperation writeDaylightSaving(const KAVRIX_DST_CFG_S& rule)
{
    return DeviceOperation([rule](CUIDeviceBean& dev) {
        return settle(dev, checked(dev, writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_DST_CFG, rule),
                                   "%1 KAVRIX_SET_DST_CFG failed,ErrorCode:%2"));
    });
}
