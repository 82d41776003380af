#include "configure/Password.h"

#include "configure/DeviceCalls.h"
#include "device/LoginHelpers.h"
#include "device/RecordText.h"

namespace
{

void* logIn(const CUIDeviceBean& dev)
{
    KAVRIX_DEVICE_INFO_S info{};
    return KAVRIX_Login(dev.m_strIp.toUtf8().constData(), uint16_t(dev.m_nPort),
                        dev.m_strUserName.toUtf8().constData(), dev.m_strPassword.toUtf8().constData(),
                        &info);
}

bool writePassword(CUIDeviceBean& dev, const QString& newPassword)
{
    KAVRIX_MODIFY_PASSWORD_S passwords{};
    setRecordText(passwords.userName, dev.m_strUserName);
    setRecordText(passwords.newPassword, newPassword);
    setRecordText(passwords.oldPassword, dev.m_strPassword);
    if (!checked(dev, KAVRIX_ModifyPassword(dev.m_lpUserID, &passwords),
                 "%1 KAVRIX_ModifyPassword failed,ErrorCode:%2"))
        return false;
    dev.m_strPassword = recordText(passwords.newPassword);
    return true;
}

bool writeRecoveryEmail(const CUIDeviceBean& dev, const QString& address)
{
    KAVRIX_RESET_PWD_EMAIL_S email{};
    setRecordText(email.address, address);
    return checked(dev, writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_RESET_PWD_EMAIL, email),
                   "%1 KAVRIX_SetDevConfig failed,ErrorCode:%2");
}

DeviceOperation change(const QString& newPassword, bool writesEmail, const QString& recoveryEmail)
{
    const auto work = [=](CUIDeviceBean& dev) {
        dev.m_enOperateStatus = OPERATE_STATUS_MODIFY_FAILED;
        dev.m_nLoginState = LOGIN_STATE_FAILED;
        if (!writesEmail)
            logoutDevice(dev);
        bool changed = false;
        {
            const OwnLogin login(dev, logIn(dev));
            if (!checked(dev, bool(login), "%1 KAVRIX_Login failed,ErrorCode:%2"))
                return false;
            changed = writePassword(dev, newPassword);
            const bool complete = (!writesEmail || writeRecoveryEmail(dev, recoveryEmail)) && changed;
            if (complete)
                dev.m_enOperateStatus = OPERATE_STATUS_MODIFY_SUCCEED;
        }
        if (writesEmail)
            logoutDevice(dev);
        return changed;
    };
    return DeviceOperation(work, OPERATE_STATUS_MODIFY_FAILED);
}

} // namespace

DeviceOperation changePassword(const QString& newPassword)
{
    return change(newPassword, false, QString());
}

DeviceOperation changePassword(const QString& newPassword, const QString& recoveryEmail)
{
    return change(newPassword, true, recoveryEmail);
}
