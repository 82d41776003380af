#pragma once

#include "KavrixSDK.h"
#include "configure/DeviceOperation.h"

/// The protocols between a camera and its intelligent server.
enum ServerPlatform : uint32_t { OwnProtocol = 1, ImageDatabase = 51 };

/// The servers of one camera, as a settings file gives them. The device's task says which of them is meant.
struct stServerImportCfg {
    KAVRIX_MANAGER_SERVER_S m_stManager;
    KAVRIX_INTELLIGENT_SERVER_S m_stIntelligent;
    QString m_strSerialNum;
    QString m_strIp;
};

/// What was read from a camera.
struct ServerReading {
    /// A KAVRIX_INTELLIGENT_SERVER_S or a KAVRIX_MANAGER_SERVER_S; null when it wasn't read. The receiver
    /// casts it to that type and deletes it.
    void* record = nullptr;
    int online = -1; ///< at its management server: 1 yes, 0 no, -1 not known
};

inline bool isServerExport(const CUIDeviceBean& dev)
{
    return dev.m_enDevTask == DEV_TASK_EXPORT_INTELLIGENT_SERVER ||
           dev.m_enDevTask == DEV_TASK_EXPORT_MANAGER_SERVER;
}

DeviceOperation readServerSettings(std::shared_ptr<ServerReading> reading);
/// Writes the server with the fields of its platform type. In all others the device keeps what it has; one
/// that doesn't tell this is sent nothing.
DeviceOperation writeIntelligentServer(RecordCopy<KAVRIX_INTELLIGENT_SERVER_S> server);
/// Writes the fields that a file for the server's protocol has, like writeIntelligentServer(). A device with
/// another task fails without a call.
DeviceOperation writeServerSettings(const stServerImportCfg& servers);
