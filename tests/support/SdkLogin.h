#pragma once

#include "KavrixSDK.h"

#include <QByteArray>

#include <utility>

/// A login into a simulated device, ended with its scope.
class SdkLogin
{
public:
    explicit SdkLogin(const char* address = "192.168.61.11", int port = 80,
                      const QByteArray& password = "870293", const QByteArray& userName = "admin")
    {
        KAVRIX_LOGIN_S login{};
        KAVRIX_LOGIN_RESULT_S result{};
        qstrncpy(login.address, address, sizeof login.address);
        login.port = port;
        qstrncpy(login.userName, userName, sizeof login.userName);
        qstrncpy(login.password, password, sizeof login.password);
        m_handle = KAVRIX_Login_V30(&login, &result);
    }
    ~SdkLogin() { logout(); }
    SdkLogin(const SdkLogin&) = delete;

    /// Null when the device has refused.
    operator void*() const { return m_handle; }
    int logout() { return m_handle ? KAVRIX_Logout(std::exchange(m_handle, nullptr)) : 0; }

private:
    void* m_handle;
};
