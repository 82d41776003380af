#include "StatusText.h"

#include <QCoreApplication>

#include <algorithm>

namespace
{

struct Text {
    qint64 status;
    const char* text;
};

using Translate = QString (*)(const char*, const char*, int);

template <size_t Count>
QString find(const Text (&texts)[Count], qint64 status, Translate tr)
{
    const Text* text = std::find_if(texts, texts + Count, [=](const Text& t) { return t.status == status; });
    return text == texts + Count ? QString() : tr(text->text, nullptr, -1);
}

/// The device list.
class CBasicTableModelTexts
{
    Q_DECLARE_TR_FUNCTIONS(CBasicTableModel)
public:
    static QString operateStatus(qint64 status)
    {
        static const Text texts[] = {
            {OPERATE_STATUS_LOGIN_SUCCEED, QT_TR_NOOP("Login succeeded")},
            {OPERATE_STATUS_LOGIN_FAILED, QT_TR_NOOP("Login failed (incorrect username or password)")},
            {OPERATE_STATUS_LOGINING, QT_TR_NOOP("Logging in...")},
            {OPERATE_STATUS_OPERATE_SUCCEED, QT_TR_NOOP("Operation succeeded")},
            {OPERATE_STATUS_OPERATE_FAILED, QT_TR_NOOP("Operation failed")},
            {OPERATE_STATUS_CONFIGURING, QT_TR_NOOP("Configuring...")},
            {OPERATE_STATUS_UPGRADE_SUCCEED, QT_TR_NOOP("Upgrade succeeded")},
            {OPERATE_STATUS_UPGRADE_FAILED, QT_TR_NOOP("Upgrade failed")},
            {OPERATE_STATUS_UPGRADE_TIMEOUT, QT_TR_NOOP("Upgrade timeout")},
            {OPERATE_STATUS_VERSION_MISMATCH, QT_TR_NOOP("The version does not match")},
            {OPERATE_STATUS_CHN_UPGRADE_SUCCEED, QT_TR_NOOP("Channel upgrade succeeded")},
            {OPERATE_STATUS_CHN_UPGRADE_FAILED, QT_TR_NOOP("Channel upgrade fail.")},
            {OPERATE_STATUS_CHN_UPGRADE_TIMEOUT, QT_TR_NOOP("Channel upgrade timeout")},
            {OPERATE_STATUS_UPGRADE_PREPARING, QT_TR_NOOP("Preparing for upgrade")},
            {OPERATE_STATUS_UPGRADE_PREPARE_FAILED, QT_TR_NOOP("Upgrade preparation failed")},
            {OPERATE_STATUS_UPLOADING, QT_TR_NOOP("Uploading...")},
            {OPERATE_STATUS_UPLOAD_SUCCEED, QT_TR_NOOP("Upload succeeded")},
            {OPERATE_STATUS_UPLOAD_FAILED, QT_TR_NOOP("Upload failed")},
            {OPERATE_STATUS_UPGRADING, QT_TR_NOOP("Upgrading...")},
            {OPERATE_STATUS_CHN_UPGRADING, QT_TR_NOOP("Upgrading channel%1:")},
            {OPERATE_STATUS_EXPORT_SUCCEED, QT_TR_NOOP("Exported")},
            {OPERATE_STATUS_EXPORT_FAILED, QT_TR_NOOP("Unable to export")},
            {OPERATE_STATUS_EXPORTING, QT_TR_NOOP("Exporting...")},
            {OPERATE_STATUS_IMPORT_SUCCEED, QT_TR_NOOP("Import succeeded")},
            {OPERATE_STATUS_IMPORT_FAILED, QT_TR_NOOP("Import failed")},
            {OPERATE_STATUS_IMPORTING, QT_TR_NOOP("Importing...")},
            {OPERATE_STATUS_MODIFYING, QT_TR_NOOP("Modifying...")},
            {OPERATE_STATUS_MODIFY_SUCCEED, QT_TR_NOOP("Modification succeeded")},
            {OPERATE_STATUS_MODIFY_FAILED, QT_TR_NOOP("Modification failed")},
            {OPERATE_STATUS_MODIFY_IP_CONFLICT, QT_TR_NOOP("Modification failed(conflicting IP)")},
            {OPERATE_STATUS_MODIFY_INVALID_IP, QT_TR_NOOP("Modification failed(invalid IP) ")},
            {OPERATE_STATUS_DOWNLOADING, QT_TR_NOOP("Downloading...")},
            {OPERATE_STATUS_DOWNLOAD_SUCCEED, QT_TR_NOOP("Download completed")},
            {OPERATE_STATUS_DOWNLOAD_FAILED, QT_TR_NOOP("Download failed")},
            {OPERATE_STATUS_NOT_SUPPORT, QT_TR_NOOP("Function not supported")},
            {OPERATE_STATUS_LOGIN_WEAK_PSWD, QT_TR_NOOP("Login failed (weak password)")},
            {OPERATE_STATUS_LOGIN_TIMEOUT, QT_TR_NOOP("Login failed (request timed out)")},
            {OPERATE_STATUS_RESTARTING, QT_TR_NOOP("Restarting...")},
            {OPERATE_STATUS_RESTART_SUCCEED, QT_TR_NOOP("Restart succeeded")},
            {OPERATE_STATUS_RESTART_FAILED, QT_TR_NOOP("Restart failed")},
            {OPERATE_STATUS_RESTORING, QT_TR_NOOP("Restoring defaults...")},
            {OPERATE_STATUS_RESTORE_SUCCEED, QT_TR_NOOP("Defaults restored successfully")},
            {OPERATE_STATUS_RESTORE_FAILED, QT_TR_NOOP("Failed to restore defaults")},
            {OPERATE_STATUS_FACTORY_RESTORING, QT_TR_NOOP("Restoring factory defaults...")},
            {OPERATE_STATUS_FACTORY_RESTORE_SUCCEED, QT_TR_NOOP("Factory defaults restored successfully")},
            {OPERATE_STATUS_FACTORY_RESTORE_FAILED, QT_TR_NOOP("Failed to restore factory defaults")},
            {OPERATE_STATUS_UPGRADEABLE, QT_TR_NOOP("Upgradeable.")},
            {OPERATE_STATUS_ALREADY_LATEST, QT_TR_NOOP("Already the latest")},
            {OPERATE_STATUS_CLOUD_EXCEPTION,
             QT_TR_NOOP("Exception occurred while connecting to the cloud server.")},
            {OPERATE_STATUS_UPGRADE_PATH_EMPTY, QT_TR_NOOP("Upgrade path is empty.")},
            {OPERATE_STATUS_IMPORT_NAME_TOO_LONG, QT_TR_NOOP("Import failed (the device name is too long)")},
            {OPERATE_STATUS_UPGRADE_FAILED_EX, QT_TR_NOOP("Upgrade failed")},
            {OPERATE_STATUS_DOWNLOAD_FAILED_EX, QT_TR_NOOP("Download failed")},
            {OPERATE_STATUS_UPGRADE_LOGIN_FAILED, QT_TR_NOOP("Upgrade failed")},
            {OPERATE_STATUS_GET_CFG_FAILED, QT_TR_NOOP("Failed to get configurations")},
            {OPERATE_STATUS_RELATION_CONFIGURING, QT_TR_NOOP("Configuring related devices.")},
            {OPERATE_STATUS_RELATION_CFG_SUCCEED, QT_TR_NOOP("Related devices configured successfully.")},
            {OPERATE_STATUS_RELATION_CFG_FAILED, QT_TR_NOOP("Failed to configure related devices.")},
        };
        return find(texts, status, &tr);
    }
};

/// The upgrade tables.
class CSolutionDevTableModelTexts
{
    Q_DECLARE_TR_FUNCTIONS(CSolutionDevTableModel)
public:
    static QString upgradeStatus(qint64 status)
    {
        static const Text texts[] = {
            {OPERATE_STATUS_LOGIN_FAILED,
             QT_TR_NOOP("Login failed (device restarting or incorrect username or password)")},
            {OPERATE_STATUS_LOGINING, QT_TR_NOOP("Logging in...")},
            {OPERATE_STATUS_OPERATE_SUCCEED, QT_TR_NOOP("Operation succeeded")},
            {OPERATE_STATUS_OPERATE_FAILED, QT_TR_NOOP("Operation failed")},
            {OPERATE_STATUS_CONFIGURING, QT_TR_NOOP("Configuring...")},
            {OPERATE_STATUS_UPGRADE_SUCCEED, QT_TR_NOOP("Upgrade succeeded")},
            {OPERATE_STATUS_UPGRADE_FAILED, QT_TR_NOOP("Upgrade failed")},
            {OPERATE_STATUS_UPGRADE_TIMEOUT, QT_TR_NOOP("Upgrade timeout")},
            {OPERATE_STATUS_VERSION_MISMATCH, QT_TR_NOOP("The version does not match")},
            {OPERATE_STATUS_CHN_UPGRADE_SUCCEED, QT_TR_NOOP("Channel upgrade succeeded")},
            {OPERATE_STATUS_CHN_UPGRADE_FAILED, QT_TR_NOOP("Channel upgrade fail.")},
            {OPERATE_STATUS_CHN_UPGRADE_TIMEOUT, QT_TR_NOOP("Channel upgrade timeout")},
            {OPERATE_STATUS_WAIT_UPGRADE, QT_TR_NOOP("Waitting for upgrade")},
            {OPERATE_STATUS_UPGRADE_PREPARING, QT_TR_NOOP("Preparing for upgrade")},
            {OPERATE_STATUS_UPGRADE_PREPARE_FAILED, QT_TR_NOOP("Upgrade failed")},
            {OPERATE_STATUS_UPLOADING, QT_TR_NOOP("Uploading:")},
            {OPERATE_STATUS_UPLOAD_SUCCEED, QT_TR_NOOP("Upload succeeded")},
            {OPERATE_STATUS_UPLOAD_FAILED, QT_TR_NOOP("Upgrade failed")},
            {OPERATE_STATUS_UPGRADING, QT_TR_NOOP("Upgrading:")},
            {OPERATE_STATUS_CHN_UPGRADING, QT_TR_NOOP("Upgrading channel%1:")},
            {OPERATE_STATUS_EXPORT_SUCCEED, QT_TR_NOOP("Exported")},
            {OPERATE_STATUS_EXPORT_FAILED, QT_TR_NOOP("Unable to export")},
            {OPERATE_STATUS_EXPORTING, QT_TR_NOOP("Exporting...")},
            {OPERATE_STATUS_IMPORT_SUCCEED, QT_TR_NOOP("Import succeeded")},
            {OPERATE_STATUS_IMPORT_FAILED, QT_TR_NOOP("Import failed")},
            {OPERATE_STATUS_IMPORTING, QT_TR_NOOP("Importing...")},
            {OPERATE_STATUS_MODIFYING, QT_TR_NOOP("Modifying...")},
            {OPERATE_STATUS_MODIFY_SUCCEED, QT_TR_NOOP("Modification succeeded")},
            {OPERATE_STATUS_MODIFY_FAILED, QT_TR_NOOP("Modification failed")},
            {OPERATE_STATUS_MODIFY_IP_CONFLICT, QT_TR_NOOP("Modification failed(conflicting IP)")},
            {OPERATE_STATUS_MODIFY_INVALID_IP, QT_TR_NOOP("Modification failed(invalid IP) ")},
            {OPERATE_STATUS_WAIT_DOWNLOAD, QT_TR_NOOP("Waitting for download")},
            {OPERATE_STATUS_DOWNLOADING, QT_TR_NOOP("Downloading...")},
            {OPERATE_STATUS_DOWNLOAD_SUCCEED, QT_TR_NOOP("Download completed")},
            {OPERATE_STATUS_DOWNLOAD_FAILED, QT_TR_NOOP("Download failed")},
            {OPERATE_STATUS_NOT_SUPPORT, QT_TR_NOOP("Function not supported")},
            {OPERATE_STATUS_LOGIN_WEAK_PSWD, QT_TR_NOOP("Login failed (weak password)")},
            {OPERATE_STATUS_LOGIN_TIMEOUT,
             QT_TR_NOOP("Login failed (device restarting or incorrect username or password)")},
            {OPERATE_STATUS_RESTARTING, QT_TR_NOOP("Restarting...")},
            {OPERATE_STATUS_RESTART_SUCCEED, QT_TR_NOOP("Restart succeeded")},
            {OPERATE_STATUS_RESTART_FAILED, QT_TR_NOOP("Restart failed")},
            {OPERATE_STATUS_RESTORING, QT_TR_NOOP("Restoring defaults...")},
            {OPERATE_STATUS_RESTORE_SUCCEED, QT_TR_NOOP("Defaults restored successfully")},
            {OPERATE_STATUS_RESTORE_FAILED, QT_TR_NOOP("Failed to restore defaults")},
            {OPERATE_STATUS_FACTORY_RESTORING, QT_TR_NOOP("Restoring factory defaults...")},
            {OPERATE_STATUS_FACTORY_RESTORE_SUCCEED, QT_TR_NOOP("Factory defaults restored successfully")},
            {OPERATE_STATUS_FACTORY_RESTORE_FAILED, QT_TR_NOOP("Failed to restore factory defaults")},
            {OPERATE_STATUS_UPGRADEABLE, QT_TR_NOOP("Upgradeable.")},
            {OPERATE_STATUS_ALREADY_LATEST, QT_TR_NOOP("Already the latest")},
            {OPERATE_STATUS_CLOUD_EXCEPTION,
             QT_TR_NOOP("Exception occurred while connecting to the cloud server.")},
            {OPERATE_STATUS_UPGRADE_PATH_EMPTY, QT_TR_NOOP("Upgrade path is empty.")},
            {OPERATE_STATUS_IMPORT_NAME_TOO_LONG, QT_TR_NOOP("Import failed (the device name is too long)")},
            {OPERATE_STATUS_UPGRADE_FAILED_EX, QT_TR_NOOP("Upgrade failed")},
            {OPERATE_STATUS_DOWNLOAD_FAILED_EX, QT_TR_NOOP("Download failed")},
            {OPERATE_STATUS_UPGRADE_LOGIN_FAILED, QT_TR_NOOP("Upgrade failed")},
            {OPERATE_STATUS_GET_CFG_FAILED, QT_TR_NOOP("Failed to get configurations")},
        };
        return find(texts, status, &tr);
    }
    static QString progress(qint64 status)
    {
        static const Text texts[] = {
            {OPERATE_STATUS_LOGIN_FAILED, QT_TR_NOOP("Login failed (incorrect username or password)")},
            {OPERATE_STATUS_UPGRADE_SUCCEED, QT_TR_NOOP("Upgrade succeeded")},
            {OPERATE_STATUS_UPGRADE_FAILED, QT_TR_NOOP("Upgrade failed")},
            {OPERATE_STATUS_UPGRADE_TIMEOUT, QT_TR_NOOP("Upgrade timeout")},
            {OPERATE_STATUS_VERSION_MISMATCH, QT_TR_NOOP("The version does not match")},
            {OPERATE_STATUS_CHN_UPGRADE_SUCCEED, QT_TR_NOOP("Channel upgrade succeeded")},
            {OPERATE_STATUS_CHN_UPGRADE_FAILED, QT_TR_NOOP("Channel upgrade fail.")},
            {OPERATE_STATUS_CHN_UPGRADE_TIMEOUT, QT_TR_NOOP("Channel upgrade timeout")},
            {OPERATE_STATUS_UPGRADE_PREPARING, QT_TR_NOOP("Preparing for upgrade")},
            {OPERATE_STATUS_UPGRADE_PREPARE_FAILED, QT_TR_NOOP("Upgrade preparation failed")},
            {OPERATE_STATUS_UPLOADING, QT_TR_NOOP("Uploading...")},
            {OPERATE_STATUS_UPLOAD_SUCCEED, QT_TR_NOOP("Upload succeeded")},
            {OPERATE_STATUS_UPLOAD_FAILED, QT_TR_NOOP("Upload failed")},
            {OPERATE_STATUS_UPGRADING, QT_TR_NOOP("Upgrading...")},
            {OPERATE_STATUS_CHN_UPGRADING, QT_TR_NOOP("Upgrading channel%1:")},
            {OPERATE_STATUS_DOWNLOADING, QT_TR_NOOP("Downloading...")},
            {OPERATE_STATUS_DOWNLOAD_SUCCEED, QT_TR_NOOP("Download completed")},
            {OPERATE_STATUS_DOWNLOAD_FAILED, QT_TR_NOOP("Download failed")},
            {OPERATE_STATUS_NOT_SUPPORT, QT_TR_NOOP("Function not supported")},
            {OPERATE_STATUS_LOGIN_TIMEOUT, QT_TR_NOOP("Login failed (request timed out)")},
            {OPERATE_STATUS_UPGRADEABLE, QT_TR_NOOP("Upgradeable.")},
            {OPERATE_STATUS_ALREADY_LATEST, QT_TR_NOOP("Already the latest")},
            {OPERATE_STATUS_CLOUD_EXCEPTION,
             QT_TR_NOOP("Exception occurred while connecting to the cloud server.")},
            {OPERATE_STATUS_UPGRADE_PATH_EMPTY, QT_TR_NOOP("Upgrade path is empty.")},
            {OPERATE_STATUS_IMPORT_NAME_TOO_LONG, QT_TR_NOOP("Import failed (the device name is too long)")},
            {OPERATE_STATUS_UPGRADE_FAILED_EX, QT_TR_NOOP("Upgrade failed")},
            {OPERATE_STATUS_DOWNLOAD_FAILED_EX, QT_TR_NOOP("Download failed")},
            {OPERATE_STATUS_UPGRADE_LOGIN_FAILED, QT_TR_NOOP("Upgrade failed")},
            {OPERATE_STATUS_RELATION_CONFIGURING, QT_TR_NOOP("Configuring related devices.")},
            {OPERATE_STATUS_RELATION_CFG_SUCCEED, QT_TR_NOOP("Related devices configured successfully.")},
            {OPERATE_STATUS_RELATION_CFG_FAILED, QT_TR_NOOP("Failed to configure related devices.")},
        };
        return find(texts, status, &tr);
    }
    static QString failReason(qint64 status)
    {
        static const Text texts[] = {
            {OPERATE_STATUS_UPGRADE_FAILED, QT_TR_NOOP("Update Error")},
            {OPERATE_STATUS_UPGRADE_PREPARE_FAILED, QT_TR_NOOP("Upgrade preparation failed")},
            {OPERATE_STATUS_UPLOAD_FAILED, QT_TR_NOOP("Upload failed")},
            {OPERATE_STATUS_DOWNLOAD_SUCCEED, QT_TR_NOOP("Download completed")},
            {OPERATE_STATUS_DOWNLOAD_FAILED, QT_TR_NOOP("Network error")},
            {OPERATE_STATUS_UPGRADE_FAILED_EX,
             QT_TR_NOOP("The version server does not have matching version.")},
            {OPERATE_STATUS_DOWNLOAD_FAILED_EX,
             QT_TR_NOOP("The version server does not have matching version.")},
            {OPERATE_STATUS_UPGRADE_LOGIN_FAILED,
             QT_TR_NOOP("Login failed (device restarting or incorrect username or password)")},
        };
        return find(texts, status, &tr);
    }
};

/// The table of the custom upgrade page, and its report.
class CCustomUgdTableModelTexts
{
    Q_DECLARE_TR_FUNCTIONS(CCustomUgdTableModel)
public:
    static QString upgradeStatus(qint64 status)
    {
        static const Text texts[] = {
            {OPERATE_STATUS_LOGIN_FAILED, QT_TR_NOOP("Login failed (incorrect username or password)")},
            {OPERATE_STATUS_LOGINING, QT_TR_NOOP("Logging in...")},
            {OPERATE_STATUS_OPERATE_SUCCEED, QT_TR_NOOP("Operation succeeded")},
            {OPERATE_STATUS_OPERATE_FAILED, QT_TR_NOOP("Operation failed")},
            {OPERATE_STATUS_CONFIGURING, QT_TR_NOOP("Configuring...")},
            {OPERATE_STATUS_UPGRADE_SUCCEED, QT_TR_NOOP("Upgrade succeeded")},
            {OPERATE_STATUS_UPGRADE_FAILED, QT_TR_NOOP("Update Error")},
            {OPERATE_STATUS_UPGRADE_TIMEOUT, QT_TR_NOOP("Upgrade timeout")},
            {OPERATE_STATUS_VERSION_MISMATCH, QT_TR_NOOP("The version does not match")},
            {OPERATE_STATUS_CHN_UPGRADE_SUCCEED, QT_TR_NOOP("Channel upgrade succeeded")},
            {OPERATE_STATUS_CHN_UPGRADE_FAILED, QT_TR_NOOP("Channel upgrade fail.")},
            {OPERATE_STATUS_CHN_UPGRADE_TIMEOUT, QT_TR_NOOP("Channel upgrade timeout")},
            {OPERATE_STATUS_WAIT_UPGRADE, QT_TR_NOOP("Waitting for upgrade")},
            {OPERATE_STATUS_UPGRADE_PREPARING, QT_TR_NOOP("Preparing for upgrade")},
            {OPERATE_STATUS_UPGRADE_PREPARE_FAILED, QT_TR_NOOP("Upgrade preparation failed")},
            {OPERATE_STATUS_UPLOADING, QT_TR_NOOP("Uploading:")},
            {OPERATE_STATUS_UPLOAD_SUCCEED, QT_TR_NOOP("Upload succeeded")},
            {OPERATE_STATUS_UPLOAD_FAILED, QT_TR_NOOP("Upload failed")},
            {OPERATE_STATUS_UPGRADING, QT_TR_NOOP("Upgrading:")},
            {OPERATE_STATUS_CHN_UPGRADING, QT_TR_NOOP("Upgrading channel%1:")},
            {OPERATE_STATUS_EXPORT_SUCCEED, QT_TR_NOOP("Exported")},
            {OPERATE_STATUS_EXPORT_FAILED, QT_TR_NOOP("Unable to export")},
            {OPERATE_STATUS_EXPORTING, QT_TR_NOOP("Exporting...")},
            {OPERATE_STATUS_IMPORT_SUCCEED, QT_TR_NOOP("Import succeeded")},
            {OPERATE_STATUS_IMPORT_FAILED, QT_TR_NOOP("Import failed")},
            {OPERATE_STATUS_IMPORTING, QT_TR_NOOP("Importing...")},
            {OPERATE_STATUS_MODIFYING, QT_TR_NOOP("Modifying...")},
            {OPERATE_STATUS_MODIFY_SUCCEED, QT_TR_NOOP("Modification succeeded")},
            {OPERATE_STATUS_MODIFY_FAILED, QT_TR_NOOP("Modification failed")},
            {OPERATE_STATUS_MODIFY_IP_CONFLICT, QT_TR_NOOP("Modification failed(conflicting IP)")},
            {OPERATE_STATUS_MODIFY_INVALID_IP, QT_TR_NOOP("Modification failed(invalid IP) ")},
            {OPERATE_STATUS_WAIT_DOWNLOAD, QT_TR_NOOP("Waitting for download")},
            {OPERATE_STATUS_DOWNLOADING, QT_TR_NOOP("Downloading...")},
            {OPERATE_STATUS_DOWNLOAD_SUCCEED, QT_TR_NOOP("Download completed")},
            {OPERATE_STATUS_DOWNLOAD_FAILED, QT_TR_NOOP("Download failed")},
            {OPERATE_STATUS_NOT_SUPPORT, QT_TR_NOOP("Function not supported")},
            {OPERATE_STATUS_LOGIN_WEAK_PSWD, QT_TR_NOOP("Login failed (weak password)")},
            {OPERATE_STATUS_LOGIN_TIMEOUT, QT_TR_NOOP("Login failed (request timed out)")},
            {OPERATE_STATUS_RESTARTING, QT_TR_NOOP("Restarting...")},
            {OPERATE_STATUS_RESTART_SUCCEED, QT_TR_NOOP("Restart succeeded")},
            {OPERATE_STATUS_RESTART_FAILED, QT_TR_NOOP("Restart failed")},
            {OPERATE_STATUS_RESTORING, QT_TR_NOOP("Restoring defaults...")},
            {OPERATE_STATUS_RESTORE_SUCCEED, QT_TR_NOOP("Defaults restored successfully")},
            {OPERATE_STATUS_RESTORE_FAILED, QT_TR_NOOP("Failed to restore defaults")},
            {OPERATE_STATUS_FACTORY_RESTORING, QT_TR_NOOP("Restoring factory defaults...")},
            {OPERATE_STATUS_FACTORY_RESTORE_SUCCEED, QT_TR_NOOP("Factory defaults restored successfully")},
            {OPERATE_STATUS_FACTORY_RESTORE_FAILED, QT_TR_NOOP("Failed to restore factory defaults")},
            {OPERATE_STATUS_UPGRADEABLE, QT_TR_NOOP("Upgradeable.")},
            {OPERATE_STATUS_ALREADY_LATEST, QT_TR_NOOP("Already the latest")},
            {OPERATE_STATUS_CLOUD_EXCEPTION,
             QT_TR_NOOP("Exception occurred while connecting to the cloud server.")},
            {OPERATE_STATUS_UPGRADE_PATH_EMPTY, QT_TR_NOOP("Upgrade path is empty.")},
            {OPERATE_STATUS_IMPORT_NAME_TOO_LONG, QT_TR_NOOP("Import failed (the device name is too long)")},
            {OPERATE_STATUS_UPGRADE_FAILED_EX, QT_TR_NOOP("Upgrade failed")},
            {OPERATE_STATUS_DOWNLOAD_FAILED_EX, QT_TR_NOOP("Download failed")},
            {OPERATE_STATUS_UPGRADE_LOGIN_FAILED,
             QT_TR_NOOP("Login failed (device restarting or incorrect username or password)")},
            {OPERATE_STATUS_GET_CFG_FAILED, QT_TR_NOOP("Failed to get configurations")},
        };
        return find(texts, status, &tr);
    }
};

bool hasPercentage(const CUIDeviceBean& dev)
{
    return dev.m_enUpgradeStatus == OPERATE_STATUS_UPLOADING ||
           dev.m_enUpgradeStatus == OPERATE_STATUS_UPGRADING ||
           dev.m_enUpgradeStatus == OPERATE_STATUS_CHN_UPGRADING;
}

QString orDashes(const QString& text)
{
    return text.isEmpty() ? QStringLiteral("--") : text;
}

/// One text names the channel that is being upgraded.
QString withChannel(const QString& text, const CUIDeviceBean& dev)
{
    return text.contains('%') ? QString(text).replace("%1", QString::number(dev.m_lUpgChnNo)) : text;
}

} // namespace

QString operateStatusText(const CUIDeviceBean& dev)
{
    return orDashes(withChannel(CBasicTableModelTexts::operateStatus(dev.m_enOperateStatus), dev));
}

QString upgradeStatusText(const CUIDeviceBean& dev)
{
    const QString text =
        orDashes(withChannel(CSolutionDevTableModelTexts::upgradeStatus(dev.m_enUpgradeStatus), dev));
    if (!hasPercentage(dev) || dev.m_strUpgradeFilePath.isEmpty() || dev.m_lstUpgChnFile.isEmpty())
        return text;
    return text + QStringLiteral(" %1%").arg(dev.m_lProgress);
}

QString customUpgradeStatusText(const CUIDeviceBean& dev)
{
    const QString text =
        orDashes(withChannel(CCustomUgdTableModelTexts::upgradeStatus(dev.m_enUpgradeStatus), dev));
    return hasPercentage(dev) ? text + QStringLiteral(" %1%").arg(dev.m_lProgress) : text;
}

QString upgradeProgressText(const CUIDeviceBean& dev)
{
    return orDashes(withChannel(CSolutionDevTableModelTexts::progress(dev.m_enUpgradeStatus), dev));
}

QString upgradeFailReasonText(const CUIDeviceBean& dev)
{
    return CSolutionDevTableModelTexts::failReason(dev.m_enUpgradeStatus);
}
