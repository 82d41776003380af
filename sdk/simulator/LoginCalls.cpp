#include "Address.h"
#include "Call.h"
#include "Device.h"
#include "RecordFields.h"
#include "RecordRules.h"
#include "Streams.h"

struct Credentials {
    QByteArray address;
    int port;
    QByteArray userName;
    QByteArray password;
};

static KAVRIX_DEVICE_INFO_S infoOf(const Device& device)
{
    KAVRIX_DEVICE_INFO_S info{};
    info.type = device.type;
    info.channelCount = int32_t(device.channels.size());
    return info;
}

static void* login(const char* function, const Credentials& credentials, KAVRIX_DEVICE_INFO_S* info = nullptr)
{
    Call call({function});
    int32_t error = call.reach(call.site.find(addressNumber(credentials.address), credentials.port));
    if (!error && call.device->traits.value("neverLogsIn").toBool())
        error = call.timeOut();
    if (!error)
        error = call.take(call.device->traits.value("loginTakes").toDouble(0.05), call.site.callTimeOut);
    // The password may have changed while the device was busy.
    if (!error &&
        (credentials.userName != call.device->userName || credentials.password != call.device->password))
        error = KAVRIX_ERROR_CREDENTIALS;
    if (!call.finish(error))
        return nullptr;
    if (info)
        *info = infoOf(*call.device);
    return call.site.sessions.open(call.device)->handle;
}

void* KAVRIX_Login_V30(const KAVRIX_LOGIN_S* record, KAVRIX_LOGIN_RESULT_S*)
{
    if (!record) {
        setLastError(KAVRIX_ERROR_PARAMETER);
        return nullptr;
    }
    return login("KAVRIX_Login_V30",
                 {textOf(record->address), record->port, textOf(record->userName), textOf(record->password)});
}

void* KAVRIX_Login(const char* address, uint16_t port, const char* userName, const char* password,
                   KAVRIX_DEVICE_INFO_S* info)
{
    return login("KAVRIX_Login", {address, port, userName, password}, info);
}

int32_t KAVRIX_Logout(void* login)
{
    {
        Call call({"KAVRIX_Logout"});
        // A session can always be ended, even one that its device has forgotten.
        const int32_t error = call.leave(login);
        if (!call.finish(error))
            return 0;
    }
    endStreams(login);
    return 1;
}

int32_t KAVRIX_GetDeviceInfo(void* login, KAVRIX_DEVICE_INFO_S* info)
{
    return onDevice(login, answerIn("KAVRIX_GetDeviceInfo", info), [info](Call& call) {
        *info = infoOf(*call.device);
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_GetDeviceBaseInfo(void* login, KAVRIX_DEVICE_BASE_INFO_S* info)
{
    return onDevice(login, answerIn("KAVRIX_GetDeviceBaseInfo", info), [info](Call& call) {
        *info = {};
        setText(info->protocolName, call.device->protocolName);
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_ModifyDeviceName(void* login, const char* name)
{
    const QByteArray wanted = name;
    return onDevice(login, {"KAVRIX_ModifyDeviceName"}, [&wanted](Call& call) {
        if (wanted.isNull() || wanted.size() > 63)
            return KAVRIX_ERROR_PARAMETER;
        call.device->name = wanted;
        call.site.changed(*call.device);
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_ModifyPassword(void* login, const KAVRIX_MODIFY_PASSWORD_S* passwords)
{
    return onDevice(login, {"KAVRIX_ModifyPassword"}, [passwords](Call& call) {
        if (!passwords || !passwords->newPassword[0])
            return KAVRIX_ERROR_PARAMETER;
        Device& device = *call.device;
        if (textOf(passwords->userName) != device.userName ||
            textOf(passwords->oldPassword) != device.password)
            return KAVRIX_ERROR_CREDENTIALS;
        device.password = textOf(passwords->newPassword);
        call.site.changed(device);
        return KAVRIX_ERROR_NONE;
    });
}

static QByteArray plainMac(const QByteArray& text)
{
    return QByteArray(text).replace(':', "").toUpper();
}

int32_t KAVRIX_ModifyDeviceAddr(const KAVRIX_MODIFY_ADDRESS_S* record)
{
    if (!record) {
        setLastError(KAVRIX_ERROR_PARAMETER);
        return 0;
    }
    Call call({"KAVRIX_ModifyDeviceAddr"});
    const QByteArray mac = plainMac(textOf(record->mac));
    std::shared_ptr<Device> device = call.site.findSerial(textOf(record->serial));
    if (device && !mac.isEmpty() && mac != plainMac(device->mac))
        device = nullptr;
    int32_t error = call.reach(device);
    // Display controllers change their address with their network cards only.
    if (!error && device->isDisplayControl())
        error = KAVRIX_ERROR_NOT_SUPPORTED;
    if (!error &&
        (textOf(record->userName) != device->userName || textOf(record->password) != device->password))
        error = KAVRIX_ERROR_CREDENTIALS;
    if (!error)
        error = call.site.readdress(*device, addressNumber(textOf(record->address)),
                                    addressNumber(textOf(record->subnetMask)),
                                    addressNumber(textOf(record->gateway)));
    if (!error)
        endDhcp(*device);
    return call.finish(error);
}
