#include "configure/Restart.h"

#include "configure/DeviceCalls.h"
#include "configure/RequestKinds.h"
#include "device/LoginHelpers.h"

DeviceOperation restartDevice()
{
    DeviceOperation operation(
        [](CUIDeviceBean& dev) {
            if (checked(dev, KAVRIX_Reboot(dev.m_lpUserID), "%1 KAVRIX_Reboot failed,ErrorCode:%2")) {
                dev.m_enOperateStatus = OPERATE_STATUS_RESTART_SUCCEED;
                logoutDevice(dev);
            } else {
                dev.m_enOperateStatus = OPERATE_STATUS_RESTART_FAILED;
            }
            dev.m_nLoginState = LOGIN_STATE_FAILED;
            return false;
        },
        OPERATE_STATUS_RESTART_FAILED);
    operation.runningStatus = OPERATE_STATUS_RESTARTING;
    return operation;
}

DeviceOperation restoreDefaults(ULONG mode)
{
    const bool keepsNetwork = mode == RESTORE_DEFAULTS;
    const int done = keepsNetwork ? OPERATE_STATUS_RESTORE_SUCCEED : OPERATE_STATUS_FACTORY_RESTORE_SUCCEED;
    const int failed = keepsNetwork ? OPERATE_STATUS_RESTORE_FAILED : OPERATE_STATUS_FACTORY_RESTORE_FAILED;

    DeviceOperation operation(
        [mode, done, failed](CUIDeviceBean& dev) {
            const int32_t result = KAVRIX_RestoreConfig_V30(dev.m_lpUserID, int32_t(mode));
            dev.m_enOperateStatus =
                checked(dev, result, "%1 KAVRIX_Reset failed,ErrorCode:%2") ? done : failed;
            dev.m_nLoginState = LOGIN_STATE_FAILED;
            return false;
        },
        failed);
    operation.runningStatus = keepsNetwork ? OPERATE_STATUS_RESTORING : OPERATE_STATUS_FACTORY_RESTORING;
    return operation;
}
