#include "configure/DeviceCalls.h"

#include "base/CVTLogThread.h"
#include "configure/CWorkerLogins.h"
#include "device/LoginHelpers.h"

bool checked(const CUIDeviceBean& dev, int32_t result, const char* failurePattern, const char* file, int line)
{
    if (result)
        return true;
    const QString pattern = QString::fromUtf8(failurePattern);
    const QString error = QString::number(KAVRIX_GetLastError());
    const QString message = pattern.contains(QLatin1String("%3"))
                                ? pattern.arg(dev.m_strIp, error, QString::number(dev.m_lDevType))
                                : pattern.arg(dev.m_strIp, error);
    CVTLogThread::writeLog(CVTLogThread::Error, message, file, line);
    return false;
}

bool checkedByLogin(const CUIDeviceBean& dev, int32_t result, const char* failurePattern, const char* file,
                    int line)
{
    if (!result) {
        const QString login = QString::number(quintptr(dev.m_lpUserID));
        CVTLogThread::writeLog(CVTLogThread::Error, QString::fromUtf8(failurePattern).arg(dev.m_strIp, login),
                               file, line);
    }
    return result != 0;
}

OwnLogin::OwnLogin(CUIDeviceBean& dev) : OwnLogin(dev, loginDevice(dev))
{
}

OwnLogin::OwnLogin(CUIDeviceBean& dev, void* login) : m_dev(dev), m_sendersLogin(dev.m_lpUserID)
{
    CWorkerLogins* const logins = CWorkerLogins::current();
    if (login && logins && !logins->add(login))
        KAVRIX_Logout(std::exchange(login, nullptr));
    m_dev.m_lpUserID = login;
    if (login && !isListedDevice(m_dev))
        end();
}

OwnLogin::~OwnLogin()
{
    end();
    m_dev.m_lpUserID = m_sendersLogin;
}

void OwnLogin::end()
{
    void* const login = std::exchange(m_dev.m_lpUserID, nullptr);
    CWorkerLogins* const logins = CWorkerLogins::current();
    if (login && (!logins || logins->remove(login)))
        KAVRIX_Logout(login);
}
