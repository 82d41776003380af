#include "configure/Maintenance.h"

#include "base/CCustomizedProduct.h"
#include "base/CVTLogThread.h"
#include "base/LocalText.h"
#include "configure/DeviceCalls.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QTemporaryDir>

#include <mutex>

namespace
{

/// What a device says of itself may not lead out of the folder.
QString fileName(const QStringList& parts)
{
    QString name = parts.join(QLatin1Char('_'));
    for (QChar& character : name) {
        if (character == QLatin1Char('/') || character == QLatin1Char('\\') ||
            character.category() == QChar::Other_Control)
            character = QLatin1Char('_');
    }
    return name;
}

QString currentTime()
{
    return QDateTime::currentDateTime().toString(QStringLiteral("yyyyMMddhhmmss"));
}

bool isFile(const QString& path)
{
    return QFileInfo(path).isFile();
}

/// Tells the files of two devices behind one address apart.
QString addressOf(const CUIDeviceBean& dev)
{
    return dev.m_nPort == 80 ? dev.m_strIp : dev.m_strIp + '_' + QString::number(dev.m_nPort);
}

/// The device's answer to a request for its diagnosis data: where the pack will be.
bool packDiagnosis(const CUIDeviceBean& dev, CWorkScheduler& scheduler, const PackPolling& polling,
                   char (&url)[256])
{
    if (!checked(dev, KAVRIX_GetSysDiagnosisFileUrl(dev.m_lpUserID, 0, url),
                 "%1 KAVRIX_GetSysDiagnosisFileUrl failed,ErrorCode:%2"))
        return false;
    const QByteArray address(url, int(qstrnlen(url, sizeof(url))));
    const QByteArray pack = address.mid(address.lastIndexOf('=') + 1);

    enum { Failed = 0, Ready = 2 };
    for (int query = 0; query < polling.maxQueries; ++query) {
        int32_t status = -1;
        const int32_t answered = KAVRIX_QueryPackStatus(dev.m_lpUserID, pack.constData(), &status);
        if (answered && status == Ready)
            return true;
        if (!answered || status == Failed)
            break;
        if (!scheduler.pause(polling.intervalMs))
            return false;
    }
    return checked(dev, false, "%1 KAVRIX_QueryPackStatus failed,ErrorCode:%2");
}

bool downloadPack(const CUIDeviceBean& dev, const char (&url)[256], const QString& folder)
{
    const QString path = folder + '/' + fileName({addressOf(dev), "MaintainInfo", currentTime()});
    const QByteArray pathBytes = path.toUtf8();
    KAVRIX_DOWNLOAD_FILE_S request{};
    std::memcpy(request.url, url, sizeof(url));
    request.mode = 1;
    // A path that is cut would lead elsewhere.
    const bool fits = pathBytes.size() < int(sizeof(request.path));
    if (fits)
        std::memcpy(request.path, pathBytes.constData(), size_t(pathBytes.size()));
    return checked(dev,
                   fits && KAVRIX_DownloadFileStream(dev.m_lpUserID, &request) &&
                       isFile(path + QLatin1String(".tgz")),
                   "%1 KAVRIX_ExportDiag failed,ErrorCode:%2");
}

/// Moves a file to the name without replacing another: where the name is taken, the time follows, and a
/// number if need be.
bool moveToFreeName(const QString& file, const QString& wanted, const QString& extension)
{
    // Exports that end together would find the same name free.
    static std::mutex choosing;
    const std::lock_guard<std::mutex> lock(choosing);
    QString name = wanted;
    for (int attempt = 1; QFileInfo::exists(name + extension); ++attempt) {
        name = wanted + '_' + currentTime();
        if (attempt > 1)
            name += '_' + QString::number(attempt);
    }
    return QFile::rename(file, name + extension);
}

/// Has the device's configuration written into a folder of its own, and moves it out when it is whole. So a
/// failure leaves nothing behind, and no earlier backup is touched.
bool fetchConfig(int32_t (*fetch)(void* login, const char* path), const CUIDeviceBean& dev,
                 const QString& folder, const QString& name, const QString& extension)
{
    const QTemporaryDir unfinished(folder + QLatin1String("/downloading-XXXXXX"));
    const QString path = unfinished.filePath(name + extension);
    if (!unfinished.isValid() || !fetch(dev.m_lpUserID, path.toUtf8().constData()) || !isFile(path))
        return false;
    // It holds passwords. Memory sticks know no permissions: no reason to fail.
    QFile::setPermissions(path, QFileDevice::ReadOwner | QFileDevice::WriteOwner);
    return moveToFreeName(path, folder + '/' + name, extension);
}

bool fetchPlainConfig(const CUIDeviceBean& dev, const QString& folder, const QString& model,
                      const QString& extension)
{
    return checked(dev,
                   fetchConfig(&KAVRIX_GetConfigFile, dev, folder,
                               fileName({model, addressOf(dev), "config"}), extension),
                   "%1 KAVRIX_GetConfigFile failed,ErrorCode:%2");
}

bool fetchProtectedConfig(const CUIDeviceBean& dev, QString folder)
{
    QStringList name{dev.m_strDevModule, addressOf(dev), "config"};
    if (CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized) {
        name.removeFirst();
        folder += '/' + fileName({addressOf(dev)});
        QDir().mkpath(folder);
    }
    return checked(dev, fetchConfig(&KAVRIX_GetConfigFile_V30, dev, folder, fileName(name), {}),
                   "%1 KAVRIX_GetConfigFile_V30 failed,ErrorCode:%2");
}

/// The devices compare the key's bytes, and files out in the field have theirs from this encoding.
int32_t setFileKey(const CUIDeviceBean& dev, const QString& key)
{
    return KAVRIX_SetConfigFileKey(dev.m_lpUserID, toGbk(key).constData());
}

DeviceOperation fileOperation(int running, int succeeded, int failed,
                              const std::function<bool(CUIDeviceBean&)>& transfer)
{
    DeviceOperation operation(
        [=](CUIDeviceBean& dev) {
            dev.m_enOperateStatus = transfer(dev) ? succeeded : failed;
            return false;
        },
        failed);
    operation.runningStatus = running;
    return operation;
}

DeviceOperation exportOperation(const std::function<bool(CUIDeviceBean&)>& transfer)
{
    return fileOperation(OPERATE_STATUS_EXPORTING, OPERATE_STATUS_EXPORT_SUCCEED,
                         OPERATE_STATUS_EXPORT_FAILED, transfer);
}

DeviceOperation importOperation(const std::function<bool(CUIDeviceBean&)>& transfer)
{
    return fileOperation(OPERATE_STATUS_IMPORTING, OPERATE_STATUS_IMPORT_SUCCEED,
                         OPERATE_STATUS_IMPORT_FAILED, transfer);
}

} // namespace

DeviceOperation exportDiagnosis(const QString& folder, CWorkScheduler& scheduler, PackPolling polling)
{
    return exportOperation([folder, &scheduler, polling](CUIDeviceBean& dev) {
        char url[256] = {};
        return dev.m_lpUserID && packDiagnosis(dev, scheduler, polling, url) &&
               downloadPack(dev, url, folder);
    });
}

DeviceOperation importConfig(const QString& file)
{
    return importOperation([file](CUIDeviceBean& dev) {
        return checked(dev, KAVRIX_SetConfigFile(dev.m_lpUserID, file.toUtf8().constData()),
                       "%1 KAVRIX_SetConfigFile failed,ErrorCode:%2");
    });
}

DeviceOperation importConfig(const QString& file, const QString& key)
{
    return importOperation([file, key](CUIDeviceBean& dev) {
        return checked(dev, setFileKey(dev, key),
                       "%1 KAVRIX_SetConfigFileKey not supportedj ,ErrorCode:%2") &&
               checked(dev, KAVRIX_SetConfigFile_V30(dev.m_lpUserID, file.toUtf8().constData()),
                       "%1 KAVRIX_SetConfigFile_V30 failed,ErrorCode:%2");
    });
}

DeviceOperation exportConfig(const QString& folder)
{
    DeviceOperation operation = exportOperation([folder](CUIDeviceBean& dev) {
        const QString extension = isCamera(dev.m_lDevType) ? QStringLiteral(".tgz") : QStringLiteral(".xml");
        return fetchPlainConfig(dev, folder, dev.m_strModel, extension);
    });
    operation.rule = CWorkScheduler::AtOnce;
    return operation;
}

DeviceOperation exportConfig(const QString& folder, const QString& key)
{
    DeviceOperation operation = exportOperation([folder, key](CUIDeviceBean& dev) {
        if (setFileKey(dev, key))
            return fetchProtectedConfig(dev, folder);
        const int32_t error = KAVRIX_GetLastError();
        if (error != KAVRIX_ERROR_NO_FILE_KEY)
            return false;
        LOG_INFO(QStringLiteral("%1 Not Supported:%2").arg(dev.m_strIp, QString::number(error)));
        return fetchPlainConfig(dev, folder, dev.m_strDevModule, QStringLiteral(".tgz"));
    });
    operation.rule = CWorkScheduler::Alone;
    return operation;
}
