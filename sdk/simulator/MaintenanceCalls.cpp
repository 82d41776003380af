#include "Call.h"
#include "ConfigFile.h"
#include "Configuration.h"
#include "Device.h"
#include "DeviceState.h"
#include "DiagnosisPack.h"
#include "LocalPath.h"
#include "RecordFields.h"

#include <QFile>

#include <algorithm>

int32_t KAVRIX_Reboot(void* login)
{
    return onDevice(login, {"KAVRIX_Reboot"}, [](Call& call) {
        call.site.restart(*call.device);
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_RestoreConfig_V30(void* login, int32_t mode)
{
    return onDevice(login, {"KAVRIX_RestoreConfig_V30", mode}, [mode](Call& call) {
        if (mode != 0 && mode != 1)
            return KAVRIX_ERROR_PARAMETER;
        call.site.resetSettings(*call.device, mode == 1);
        call.site.restart(*call.device);
        return KAVRIX_ERROR_NONE;
    });
}

// ---- Storage card

int32_t KAVRIX_FormatContainers(void* login, const KAVRIX_FORMAT_CONTAINER_INFO_S* request)
{
    return onDevice(login, {"KAVRIX_FormatContainers"}, [request](Call& call) {
        enum { Card = 1, Format = 7 };
        enum { NoCard = 0, Formatting = 2, Normal = 3 };
        if (!request || request->count != 1 || !request->containers ||
            request->containers->containerKind != Card || request->containers->action != Format)
            return KAVRIX_ERROR_PARAMETER;
        const std::shared_ptr<Device> device = call.device;
        QByteArray record;
        readRecord(*device, 0, KAVRIX_GET_STORAGE_INFO, record);
        auto storage = fromBytes<KAVRIX_STORAGE_INFO_S>(record);
        if (storage.status == NoCard)
            return KAVRIX_ERROR_REFUSED;
        storage.status = Formatting;
        device->records.set(KAVRIX_GET_STORAGE_INFO, 0, toBytes(storage));
        Site& site = call.site;
        site.later(5, [&site, device, storage]() mutable {
            storage.status = Normal;
            storage.remainMB = storage.totalMB;
            device->records.set(KAVRIX_GET_STORAGE_INFO, 0, toBytes(storage));
            site.changed(*device);
        });
        return KAVRIX_ERROR_NONE;
    });
}

// ---- Diagnosis

static const char packUrl[] = "/cgi-bin/diagnosis?pack=";

/// The last pack that was asked for.
static QByteArray packName(const Device& device)
{
    return device.serial + "-" + QByteArray::number(device.packs);
}

int32_t KAVRIX_GetSysDiagnosisFileUrl(void* login, int32_t, char url[256])
{
    return onDevice(login, {"KAVRIX_GetSysDiagnosisFileUrl", 0, -1, {}, url, 256}, [url](Call& call) {
        ++call.device->packs;
        call.device->packQueries = 0;
        qstrncpy(url, packUrl + packName(*call.device), 256);
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_QueryPackStatus(void* login, const char* pack, int32_t* status)
{
    const Request request{"KAVRIX_QueryPackStatus", 0, -1, pack, status, int(sizeof *status)};
    return onDevice(login, request, [=](Call& call) {
        enum { Failed = 0, Packing = 1, Ready = 2 };
        Device& device = *call.device;
        *status = pack != packName(device) ? Failed : ++device.packQueries > 3 ? Ready : Packing;
        return KAVRIX_ERROR_NONE;
    });
}

/// Writes a file for the caller, who looks whether it is there. A fault can leave it out or spoil it.
static int32_t deliverFile(Call& call, const QString& path, QByteArray content)
{
    for (const Fault& fault : call.faults) {
        if (fault.hasReply && fault.reply.isEmpty())
            return KAVRIX_ERROR_NONE;
        if (fault.hasReply)
            content = fault.reply;
    }
    return call.outside([&] {
        QFile file(path);
        return file.open(QIODevice::WriteOnly) && file.write(content) == content.size() && file.flush()
                   ? KAVRIX_ERROR_NONE
                   : KAVRIX_ERROR_FILE;
    });
}

int32_t KAVRIX_DownloadFileStream(void* login, const KAVRIX_DOWNLOAD_FILE_S* request)
{
    return onDevice(login, {"KAVRIX_DownloadFileStream"}, [request](Call& call) {
        if (!request || !request->path[0] || textOf(request->url) != packUrl + packName(*call.device))
            return int32_t(KAVRIX_ERROR_PARAMETER);
        const int32_t error = call.take(1, call.site.fileTimeOut);
        if (error)
            return error;
        return deliverFile(call, QString::fromUtf8(textOf(request->path)) + ".tgz",
                           diagnosisPack(*call.device));
    });
}

// ---- Configuration files

static int32_t exportConfig(void* login, const char* function, const char* path, bool withKey)
{
    return onDevice(login, {function, 0, -1, path}, [=](Call& call) {
        if (!path || !*path || (withKey && call.session->fileKey.isEmpty()))
            return int32_t(KAVRIX_ERROR_PARAMETER);
        const int32_t error = call.take(1, call.site.fileTimeOut);
        if (error)
            return error;
        const QByteArray key = withKey ? call.session->fileKey : QByteArray();
        return deliverFile(call, QString::fromUtf8(path),
                           writeConfigFile(call.device->model, settingsOf(*call.device), key));
    });
}

static int32_t importConfig(void* login, const char* function, const char* path, bool withKey)
{
    return onDevice(login, {function, 0, -1, path}, [=](Call& call) {
        if (!path || !*path || (withKey && call.session->fileKey.isEmpty()))
            return int32_t(KAVRIX_ERROR_PARAMETER);
        QByteArray content;
        const bool read = call.outside([&] {
            QFile file(QString::fromUtf8(path));
            if (!file.open(QIODevice::ReadOnly))
                return false;
            content = file.readAll();
            return true;
        });
        if (!read)
            return int32_t(KAVRIX_ERROR_FILE);
        const int32_t error = call.take(1, call.site.fileTimeOut);
        if (error)
            return error;
        Device& device = *call.device;
        QJsonObject settings;
        if (!readConfigFile(content, device.model, withKey ? call.session->fileKey : QByteArray(), settings))
            return int32_t(KAVRIX_ERROR_REFUSED);
        ++device.imports;
        // Address and ports are the device's own.
        const RecordTable own = device.records;
        applySettings(device, settings);
        device.records.copy(own, {KAVRIX_GET_NETWORK_CARDS, KAVRIX_GET_DEVICE_PORT});
        call.site.changed(device);
        call.site.restart(device);
        return int32_t(KAVRIX_ERROR_NONE);
    });
}

int32_t KAVRIX_GetConfigFile(void* login, const char* path)
{
    return exportConfig(login, "KAVRIX_GetConfigFile", path, false);
}

int32_t KAVRIX_GetConfigFile_V30(void* login, const char* path)
{
    return exportConfig(login, "KAVRIX_GetConfigFile_V30", path, true);
}

int32_t KAVRIX_SetConfigFile(void* login, const char* path)
{
    return importConfig(login, "KAVRIX_SetConfigFile", path, false);
}

int32_t KAVRIX_SetConfigFile_V30(void* login, const char* path)
{
    return importConfig(login, "KAVRIX_SetConfigFile_V30", path, true);
}

int32_t KAVRIX_SetConfigFileKey(void* login, const char* key)
{
    return onDevice(login, {"KAVRIX_SetConfigFileKey"}, [key](Call& call) {
        if (!call.device->traits.value("fileKeys").toBool(true))
            return KAVRIX_ERROR_NO_FILE_KEY;
        if (!key || !*key)
            return KAVRIX_ERROR_PARAMETER;
        call.session->fileKey = key;
        return KAVRIX_ERROR_NONE;
    });
}

// ---- Picture of the on-screen display

int32_t KAVRIX_ImportFile(void* login, int32_t channel, const char* path)
{
    return onDevice(login, {"KAVRIX_ImportFile", 0, channel, path}, [=](Call& call) {
        constexpr int largest = 64 * 1024;
        const int place = resolveChannel(*call.device, channel);
        if (place < 0)
            return KAVRIX_ERROR_CHANNEL;
        QByteArray picture;
        const bool read = path && call.outside([&] {
            QFile file(localPath(path));
            if (!file.open(QIODevice::ReadOnly))
                return false;
            picture = file.read(largest + 1);
            return true;
        });
        if (!read)
            return KAVRIX_ERROR_FILE;
        if (picture.size() > largest || !(picture.startsWith("BM") || picture.startsWith("\x89PNG")))
            return KAVRIX_ERROR_PARAMETER;
        call.device->records.set(OsdPictureRecord, place, picture);
        call.site.changed(*call.device);
        return KAVRIX_ERROR_NONE;
    });
}
