/*
 * Gives a group of SDK calls a body that does nothing but fail. Each of them ignores its arguments
 * and returns what unbuilt() returns, so a login is not checked and the outcome is the same for a
 * null pointer as for a valid one.
 */
#include "Call.h"

// Calls that the simulated devices do not answer yet.

static int32_t unbuilt()
{
    // The error is set anew on each call, so a caller that asks for the last error after the 0
    // does not get that of an earlier call.
    setLastError(KAVRIX_ERROR_NOT_SUPPORTED);
    return 0;
}

int32_t KAVRIX_GetSystemTimeCfg(void*, ORMIX_MW_SYSTEM_TIME_INFO*)
{
    // The structure is left as the caller passed it, so its contents mean nothing after the call.
    return unbuilt();
}
int32_t KAVRIX_SetSystemTimeCfg(void*, const ORMIX_MW_SYSTEM_TIME_INFO*)
{
    return unbuilt();
}
int32_t KAVRIX_GetSNMPInfo(void*, KAVRIX_SNMP_INFO_S*)
{
    return unbuilt();
}
int32_t KAVRIX_SetSNMPInfo(void*, const KAVRIX_SNMP_INFO_S*)
{
    return unbuilt();
}
int32_t KAVRIX_GetAuthModeInfo(void*, int32_t, int32_t*)
{
    return unbuilt();
}
int32_t KAVRIX_SetAuthModeInfo(void*, int32_t, int32_t)
{
    return unbuilt();
}
int32_t KAVRIX_GetNetWorkCloudInfo(void*, KAVRIX_CLOUD_INFO_S*)
{
    return unbuilt();
}
int32_t KAVRIX_SetNetWorkCloudInfo(void*, const KAVRIX_CLOUD_INFO_S*)
{
    return unbuilt();
}
int32_t KAVRIX_UnRegCloud(void*, const char*)
{
    return unbuilt();
}
int32_t KAVRIX_SetDeviceLocationInfo(void*, const KAVRIX_DEVICE_LOCATION_S*)
{
    return unbuilt();
}
int32_t KAVRIX_DelAllRelatedDeviceInfo(void*)
{
    return unbuilt();
}
int32_t KAVRIX_AddRelatedDeviceInfo(void*, const void*, void*)
{
    return unbuilt();
}
int32_t KAVRIX_Reboot(void*)
{
    // No device restarts, and logins are not touched.
    return unbuilt();
}
int32_t KAVRIX_RestoreConfig_V30(void*, int32_t)
{
    return unbuilt();
}
int32_t KAVRIX_FormatContainers(void*, const KAVRIX_FORMAT_CONTAINER_INFO_S*)
{
    return unbuilt();
}
int32_t KAVRIX_GetSysDiagnosisFileUrl(void*, int32_t, char*)
{
    // Not even a terminating zero is written to the buffer, so it must not be read as a string
    // after the failure.
    return unbuilt();
}
int32_t KAVRIX_QueryPackStatus(void*, const char*, int32_t*)
{
    return unbuilt();
}
int32_t KAVRIX_DownloadFileStream(void*, const KAVRIX_DOWNLOAD_FILE_S*)
{
    return unbuilt();
}
int32_t KAVRIX_GetConfigFile(void*, const char*)
{
    return unbuilt();
}
int32_t KAVRIX_SetConfigFile(void*, const char*)
{
    return unbuilt();
}
int32_t KAVRIX_SetConfigFileKey(void*, const char*)
{
    return unbuilt();
}
int32_t KAVRIX_GetConfigFile_V30(void*, const char*)
{
    return unbuilt();
}
int32_t KAVRIX_SetConfigFile_V30(void*, const char*)
{
    return unbuilt();
}
int32_t KAVRIX_ImportFile(void*, int32_t, const char*)
{
    return unbuilt();
}
int32_t KAVRIX_UpgradeDevice(void*, int32_t, void*)
{
    return unbuilt();
}
int32_t KAVRIX_UploadDeviceFirmware(void*, const char*, void*)
{
    return unbuilt();
}
int32_t KAVRIX_GetUpgradeStatus(void*, int32_t, stUpgradeStatus*)
{
    return unbuilt();
}
int32_t KAVRIX_UpgradeDeviceChl(void*, const KAVRIX_UPGRADE_CHANNELS_S*, char*)
{
    return unbuilt();
}
