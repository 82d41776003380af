#pragma once

#include "KavrixSDK.h"
#include "model/CUIDeviceBean.h"

#include <cstring>

// Helpers for the SDK calls that nearly every operation makes.

/// Passes on whether a call succeeded and logs it when not: %1 is the device's address, %2 the reason of the
/// thread's last failed call, %3 the device type.
bool checked(const CUIDeviceBean& dev, int32_t result, const char* failurePattern,
             const char* file = __builtin_FILE(), int line = __builtin_LINE());

/// Like checked(), for log lines that name the login, as %2, in place of the error.
bool checkedByLogin(const CUIDeviceBean& dev, int32_t result, const char* failurePattern,
                    const char* file = __builtin_FILE(), int line = __builtin_LINE());

/// Sets the device's status to "Operation succeeded" or "Operation failed" and returns the outcome.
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

/// Copies these fields of a record into another one.
template <typename Record, typename... Fields>
void takeFields(Record& own, const Record& given, Fields... fields)
{
    (std::memcpy(&(own.*fields), &(given.*fields), sizeof(own.*fields)), ...);
}

/// Writes these fields of a channel's record. In all others the channel keeps what it has; one that doesn't
/// tell this is sent nothing.
template <typename Record, typename... Fields>
int32_t writeFields(const CUIDeviceBean& channel, KAVRIX_COMMAND_E read, KAVRIX_COMMAND_E write,
                    const Record& given, Fields... fields)
{
    Record own;
    if (!readConfig(channel, channel.m_lChannelId, read, own))
        return 0;
    takeFields(own, given, fields...);
    return writeConfig(channel, channel.m_lChannelId, write, own);
}

/// A login that a worker makes for itself and ends with this object. Meanwhile the record holds its handle;
/// afterwards it holds the sender's handle again, which the sender logs out. There is no login when another
/// device than the listed one answers: see isListedDevice().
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
    void end();

    CUIDeviceBean& m_dev;
    void* const m_sendersLogin;
};
