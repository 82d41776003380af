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

bool writePassword(void* login, CUIDeviceBean& dev, const QString& newPassword)
{
    KAVRIX_MODIFY_PASSWORD_S passwords{};
    setRecordText(passwords.userName, dev.m_strUserName);
    setRecordText(passwords.newPassword, newPassword);
    setRecordText(passwords.oldPassword, dev.m_strPassword);
    if (!checked(dev, KAVRIX_ModifyPassword(login, &passwords),
                 "%1 KAVRIX_ModifyPassword failed,ErrorCode:%2"))
        return false;
    dev.m_strPassword = recordText(passwords.newPassword);
    return true;
}

bool writeRecoveryEmail(void* login, const CUIDeviceBean& dev, const QString& address)
{
    KAVRIX_RESET_PWD_EMAIL_S email{};
    setRecordText(email.address, address);
    return checked(dev,
                   KAVRIX_SetDevConfig(login, int32_t(dev.m_lChannelId), KAVRIX_SET_RESET_PWD_EMAIL, &email,
                                       sizeof(email)),
                   "%1 KAVRIX_SetDevConfig failed,ErrorCode:%2");
}

DeviceOperation change(const QString& newPassword, bool writesEmail, const QString& recoveryEmail)
{
    const auto work = [=](CUIDeviceBean& dev) {
        if (!writesEmail)
            logoutDevice(dev);
        dev.m_enOperateStatus = OPERATE_STATUS_MODIFY_FAILED;
        dev.m_nLoginState = LOGIN_STATE_FAILED;
        void* login = logIn(dev);
        if (!checked(dev, login != nullptr, "%1 KAVRIX_Login failed,ErrorCode:%2"))
            return false;

        const bool changed = writePassword(login, dev, newPassword);
        bool complete = changed;
        if (writesEmail) {
            complete &= writeRecoveryEmail(login, dev, recoveryEmail);
            logoutDevice(dev);
        }
        if (complete)
            dev.m_enOperateStatus = OPERATE_STATUS_MODIFY_SUCCEED;
        KAVRIX_Logout(login);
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
