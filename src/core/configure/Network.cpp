#include "configure/Network.h"

#include "configure/DeviceCalls.h"

template <typename Record>
static DeviceOperation writeService(const void* record, KAVRIX_COMMAND_E command, const char* failurePattern)
{
    return DeviceOperation([copy = copyRecord<Record>(record), command, failurePattern](CUIDeviceBean& dev) {
        return settle(dev, checked(dev, writeConfig(dev, dev.m_lChannelId, command, *copy), failurePattern));
    });
}

DeviceOperation writeNetworkService(ULONG kind, const void* record)
{
    switch (kind) {
    case NETWORK_SERVICE_DNS:
        return writeService<KAVRIX_DNS_CFG_S>(record, KAVRIX_SET_DNS_CFG,
                                              "%1 KAVRIX_SetDeviceDNSInfo failed,ErrorCode:%2");
    case NETWORK_SERVICE_PORTS:
        return writeService<KAVRIX_DEVICE_PORT_S>(
            record, KAVRIX_SET_DEVICE_PORT, "%1 KAVRIX_SetDevicePort failed,lRet:%2 ,the DeviceType is %3");
    case NETWORK_SERVICE_VRP:
        return writeService<KAVRIX_VRP_CFG_S>(record, KAVRIX_SET_VRP_CFG,
                                              "%1 KAVRIX_SetDeviceVRPInfo failed,lRet:%2");
    default:
        return DeviceOperation([](CUIDeviceBean&) { return false; });
    }
}

DeviceOperation writeSnmp(const KAVRIX_SNMP_INFO_S& info)
{
    return DeviceOperation([info](CUIDeviceBean& dev) {
        return settle(dev, checked(dev, KAVRIX_SetSNMPInfo(dev.m_lpUserID, &info),
                                   "%1 KAVRIX_SetSNMPInfo failed,ErrorCode:%2"));
    });
}

DeviceOperation writeOnvifAuthentication(int mode)
{
    return DeviceOperation([mode](CUIDeviceBean& dev) {
        return settle(dev, checked(dev, KAVRIX_SetAuthModeInfo(dev.m_lpUserID, 0, mode),
                                   "%1 KAVRIX_SetAuthModeInfo failed,ErrorCode:%2"));
    });
}
