#include "configure/ServerSettings.h"

#include "base/CVTLogThread.h"
#include "configure/DeviceCalls.h"
#include "device/LapiRequest.h"

#include <QJsonArray>

namespace
{

template <typename Record>
void* readServer(const CUIDeviceBean& dev, KAVRIX_COMMAND_E command, const char* failure)
{
    auto record = std::make_unique<Record>();
    return checked(dev, readConfig(dev, dev.m_lChannelId, command, *record), failure) ? record.release()
                                                                                      : nullptr;
}

/// Whether the device is online at the first of its management servers.
int readOnlineState(const CUIDeviceBean& dev)
{
    QJsonObject data;
    const int result = SendLapiRequestData(
        dev.m_lpUserID,
        QStringLiteral("/LAPI/V1.0/Channel/%1/System/DeviceStatus/ManagerServer").arg(dev.m_lChannelId),
        KAVRIX_HTTP_READ, {}, data);
    if (result != LAPI_SUCCEED) {
        LOG_ERROR(QStringLiteral("GetManagerServerStatus failed, errorcode:%1").arg(result));
        return -1;
    }
    const QJsonObject status = data["StatusParam"].toObject()["ManagerServer"].toObject();
    const QJsonArray servers = status["ServerStatusList"].toArray();
    const int count = qMin(servers.size(), status["Num"].toInt());
    for (int i = 0; i < count; ++i) {
        const QJsonObject server = servers.at(i).toObject();
        if (server["Index"].toInt() == 0)
            return server["Online"].toInt();
    }
    return -1;
}

/// The fields of the other platform type stay as the device has them.
bool writeServer(const CUIDeviceBean& dev, const KAVRIX_INTELLIGENT_SERVER_S& server, const char* failure)
{
    using Server = KAVRIX_INTELLIGENT_SERVER_S;
    Server own;
    if (!checked(dev, readConfig(dev, dev.m_lChannelId, KAVRIX_GET_INTELLIGENT_SERVER, own),
                 "%1 KAVRIX_GetDevConfig:get intelligent server info failed,ErrorCode:%2"))
        return false;
    takeFields(own, server, &Server::serverIp, &Server::serverPort, &Server::platformType);
    // A file gives these as well: two fixed numbers, and whether it names an access code.
    if (dev.m_enDevTask == DEV_TASK_IMPORT_INTELLIGENT_SERVER)
        takeFields(own, server, &Server::value1, &Server::value2, &Server::accessCodeGiven);
    if (server.platformType == OwnProtocol) {
        takeFields(own, server, &Server::cameraNo, &Server::deviceNo);
    } else {
        takeFields(own, server, &Server::deviceId, &Server::userName, &Server::coordinateMode,
                   &Server::connectionMode, &Server::reportDataTypes);
        if (server.accessCodeGiven)
            takeFields(own, server, &Server::accessCode, &Server::accessCodeGiven);
    }
    return checked(dev, writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_INTELLIGENT_SERVER, own), failure);
}

/// An ORMIX server has only some of the fields; the others stay as the device has them.
int32_t writeServer(const CUIDeviceBean& dev, const KAVRIX_MANAGER_SERVER_S& server)
{
    using Server = KAVRIX_MANAGER_SERVER_S;
    const auto write = [&](auto... more) {
        return writeFields(dev, KAVRIX_GET_MANAGER_SERVER, KAVRIX_SET_MANAGER_SERVER, server, &Server::value1,
                           &Server::protocol, &Server::deviceId, &Server::serverIp, &Server::serverPort,
                           more...);
    };
    return server.protocol ? write(&Server::serverId, &Server::deviceName, &Server::password,
                                   &Server::videoChannelId, &Server::audioChannelId, &Server::expirationTime)
                           : write();
}

} // namespace

DeviceOperation readServerSettings(std::shared_ptr<ServerReading> reading)
{
    return DeviceOperation(
        [reading](CUIDeviceBean& dev) {
            if (dev.m_enDevTask == DEV_TASK_EXPORT_INTELLIGENT_SERVER) {
                reading->record = readServer<KAVRIX_INTELLIGENT_SERVER_S>(
                    dev, KAVRIX_GET_INTELLIGENT_SERVER,
                    "%1 KAVRIX_GetDevConfig:get intelligent server info failed,ErrorCode:%2");
            } else {
                reading->record = readServer<KAVRIX_MANAGER_SERVER_S>(
                    dev, KAVRIX_GET_MANAGER_SERVER,
                    "%1 KAVRIX_GetDevConfig:get manager server info failed,ErrorCode:%2");
                if (reading->record)
                    reading->online = readOnlineState(dev);
            }
            if (!reading->record)
                dev.m_nLoginState = LOGIN_STATE_FAILED;
            dev.m_enOperateStatus =
                reading->record ? OPERATE_STATUS_EXPORT_SUCCEED : OPERATE_STATUS_GET_CFG_FAILED;
            return reading->record != nullptr;
        },
        OPERATE_STATUS_GET_CFG_FAILED);
}

DeviceOperation writeIntelligentServer(RecordCopy<KAVRIX_INTELLIGENT_SERVER_S> server)
{
    return DeviceOperation([server](CUIDeviceBean& dev) {
        return settle(dev,
                      writeServer(dev, *server, "Dev(addr:%1) KAVRIX_SetDevConfig failed, ErrorCode:%2"));
    });
}

DeviceOperation writeServerSettings(const stServerImportCfg& servers)
{
    return DeviceOperation([servers](CUIDeviceBean& dev) {
        bool succeeded = false;
        if (dev.m_enDevTask == DEV_TASK_IMPORT_INTELLIGENT_SERVER)
            succeeded = writeServer(dev, servers.m_stIntelligent,
                                    "%1 KAVRIX_SetDevConfig:get intelligent server info failed,ErrorCode:%2");
        else if (dev.m_enDevTask == DEV_TASK_IMPORT_MANAGER_SERVER)
            succeeded = checked(dev, writeServer(dev, servers.m_stManager),
                                "%1 KAVRIX_SetDevConfig:get manager server info failed,ErrorCode:%2");
        else
            return false;
        if (!succeeded)
            dev.m_nLoginState = LOGIN_STATE_FAILED;
        return settle(dev, succeeded);
    });
}
