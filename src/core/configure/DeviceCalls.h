#pragma once

#include "KavrixSDK.h"
#include "model/CUIDeviceBean.h"

// What nearly every worker does with the device SDK.

/// Passes on whether a call succeeded and logs it when not: %1 is the device's address, %2 the reason of the
/// thread's last failed call, %3 the device type.
bool checked(const CUIDeviceBean& dev, int32_t result, const char* failurePattern,
             const char* file = __builtin_FILE(), int line = __builtin_LINE());

/// Like checked(), for log lines that name the login, as %2, in place of the error.
bool checkedByLogin(const CUIDeviceBean& dev, int32_t result, const char* failurePattern,
                    const char* file = __builtin_FILE(), int line = __builtin_LINE());

/// "Operation succeeded" or "Operation failed": how most settings end. Returns the outcome.
inline bool settle(CUIDeviceBean& dev, bool succeeded)
{
    dev.m_enOperateStatus = succeeded ? OPERATE_STATUS_OPERATE_SUCCEED : OPERATE_STATUS_OPERATE_FAILED;
    return succeeded;
}

template <typename Record>
int32_t readConfig(const CUIDeviceBean& dev, qint64 channel, KAVRIX_COMMAND_E command, Record& record)
{
    record = Record{};
    int32_t returned = 0;
    return KAVRIX_GetDevConfig(dev.m_lpUserID, int32_t(channel), command, &record, sizeof(Record), &returned);
}

template <typename Record>
int32_t writeConfig(const CUIDeviceBean& dev, qint64 channel, KAVRIX_COMMAND_E command, const Record& record)
{
    // The SDK only reads what it is given here.
    return KAVRIX_SetDevConfig(dev.m_lpUserID, int32_t(channel), command, const_cast<Record*>(&record),
                               sizeof(Record));
}

/// A login of the worker's own. The record holds its handle as long as this lives, and then again the one
/// that it came with, which is the sender's business.
class OwnLogin
{
public:
    explicit OwnLogin(CUIDeviceBean& dev);
    /// Takes over a handle that the worker got in another way; null when it got none.
    OwnLogin(CUIDeviceBean& dev, void* login);
    ~OwnLogin();
    Q_DISABLE_COPY(OwnLogin)

    explicit operator bool() const { return m_dev.m_lpUserID != nullptr; }

private:
    CUIDeviceBean& m_dev;
    void* const m_sendersLogin;
};
