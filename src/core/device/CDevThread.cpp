#include "CDevThread.h"

#include "KavrixSDK.h"
#include "LoginHelpers.h"
#include "base/CVTLogThread.h"

ULONG CDevThread::devLogoutSlot(CUIDeviceBean& dev)
{
    if (keepsLogin(dev))
        return ~ULONG(0);
    if (dev.m_lpUserID && !logoutDevice(dev)) {
        LOG_ERROR(QStringLiteral("%1 KAVRIX_Logout failed,ErrorCode:%2")
                      .arg(dev.m_strIp, QString::number(KAVRIX_GetLastError())));
    }
    return 0;
}

#include "moc_CDevThread.cpp"
