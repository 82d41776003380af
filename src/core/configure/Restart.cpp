#include "configure/Restart.h"

#include "base/CVTLogThread.h"
#include "configure/DeviceCalls.h"

DeviceOperation restartDevice()
{
    DeviceOperation operation(
        [](CUIDeviceBean& dev) {
            if (KAVRIX_Reboot(dev.m_lpUserID)) {
                dev.m_enOperateStatus = OPERATE_STATUS_RESTART_SUCCEED;
                // logout follows
            } else {
                dev.m_enOperateStatus = OPERATE_STATUS_RESTART_FAILED;
                LOG_ERROR(failureText("%1 KAVRIX_Reboot failed,ErrorCode:%2", dev));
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
    const bool keepsNetwork = mode == 0;
    const int succeeded =
        keepsNetwork ? OPERATE_STATUS_RESTORE_SUCCEED : OPERATE_STATUS_FACTORY_RESTORE_SUCCEED;
    const int failed = keepsNetwork ? OPERATE_STATUS_RESTORE_FAILED : OPERATE_STATUS_FACTORY_RESTORE_FAILED;

    DeviceOperation operation(
        [mode, succeeded, failed](CUIDeviceBean& dev) {
            if (KAVRIX_RestoreConfig_V30(dev.m_lpUserID, int32_t(mode))) {
                dev.m_enOperateStatus = succeeded;
            } else {
                dev.m_enOperateStatus = failed;
                LOG_ERROR(failureText("%1 KAVRIX_Reset failed,ErrorCode:%2", dev));
            }
            dev.m_nLoginState = LOGIN_STATE_FAILED;
            return false;
        },
        failed);
    operation.runningStatus = keepsNetwork ? OPERATE_STATUS_RESTORING : OPERATE_STATUS_FACTORY_RESTORING;
    return operation;
}
