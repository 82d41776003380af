#include "configure/Network.h"

#include "configure/ChannelRecord.h"

#include <optional>

/// False for a device that is reached through a forwarded port or doesn't know the question; nothing for one
/// that doesn't tell.
static std::optional<bool> logsInAtHttpPort(const CUIDeviceBean& dev)
{
    KAVRIX_DEVICE_PORT_S ports;
    if (checked(dev, readConfig(dev, dev.m_lChannelId, KAVRIX_GET_DEVICE_PORT, ports),
                "%1 KAVRIX_GetDevConfig-KAVRIX_GET_DEVICE_PORT failed,ErrorCode:%2"))
        return int(ports.httpPort) == dev.m_nPort;
    return KAVRIX_GetLastError() == KAVRIX_ERROR_NOT_SUPPORTED ? std::make_optional(false) : std::nullopt;
}

/// The result names the port for the device's next login.
static DeviceOperation writePorts(const KAVRIX_DEVICE_PORT_S& ports)
{
    return DeviceOperation([ports](CUIDeviceBean& dev) {
        const bool isNew = int(ports.httpPort) != dev.m_nPort;
        const std::optional<bool> movesLogin = isNew ? logsInAtHttpPort(dev) : false;
        // Nobody would know where the device takes its next login.
        if (!movesLogin)
            return settle(dev, false);
        const bool written = checked(dev, writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_DEVICE_PORT, ports),
                                     "%1 KAVRIX_SetDevicePort failed,lRet:%2 ,the DeviceType is %3");
        if (written && *movesLogin) {
            dev.m_nPort = int(ports.httpPort);
            dev.m_enDevTask = DEV_TASK_NEW_PORT;
        }
        return settle(dev, written);
    });
}

DeviceOperation writeNetworkService(ULONG kind, const void* record)
{
    switch (kind) {
    case NETWORK_SERVICE_DNS:
        return writeChannelRecord(copyRecord<KAVRIX_DNS_CFG_S>(record), KAVRIX_SET_DNS_CFG,
                                  "%1 KAVRIX_SetDeviceDNSInfo failed,ErrorCode:%2");
    case NETWORK_SERVICE_PORTS:
        return writePorts(*copyRecord<KAVRIX_DEVICE_PORT_S>(record));
    case NETWORK_SERVICE_VRP:
        return writeChannelRecord(copyRecord<KAVRIX_VRP_CFG_S>(record), KAVRIX_SET_VRP_CFG,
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
