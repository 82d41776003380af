#pragma once

#include "model/CUIDeviceBean.h"

#include <functional>

enum TEMPLATE_COLUMN_E {
    TEMPLATE_COLUMN_IP = 0,
    TEMPLATE_COLUMN_PORT = 1,
    TEMPLATE_COLUMN_USER_NAME = 2,
    TEMPLATE_COLUMN_PASSWORD = 3,
    TEMPLATE_COLUMN_MODEL = 4,
    TEMPLATE_COLUMN_VERSION = 5,
    TEMPLATE_COLUMN_SERIAL = 6,
    TEMPLATE_COLUMN_PROTO_NAME = 7,
    TEMPLATE_COLUMN_TYPE = 8,
    TEMPLATE_COLUMN_PATH = 9,
    TEMPLATE_COLUMN_RESULT = 10,
};

/// The CSV files around an upgrade: template, package list, scheduled task and report. Each writer replaces
/// its file as a whole and returns false when it could not.
namespace UpgradeFile
{

enum TemplateMode { DeviceTemplate = 0, ChannelTemplate = 1 };
enum class Reading { Ok, CannotOpen, Invalid };

/// True for a path that has the ending of a firmware package in it.
bool isPackagePath(const QString& path);

/// The translated title of a column.
QString getTemplateHeader(TEMPLATE_COLUMN_E column);
QStringList titles(const QList<TEMPLATE_COLUMN_E>& columns);
QStringList getTemplateRow(const CUIDeviceBean& dev, const QList<TEMPLATE_COLUMN_E>& columns);
/// None for a mode that is no TemplateMode.
QList<TEMPLATE_COLUMN_E> templateColumns(int mode);

/// The template in which the user names a package for each device and chosen channel.
bool writeTemplate(const QString& path, const QList<CUIDeviceBean>& devs, int mode);
/// Reads a filled-in template or a package list. `chosen` receives those of `devs` that the file names,
/// ready for a local upgrade. Where the program has written the row itself, m_strTargetVersion tells the
/// version of its package, with which the upgrade takes no device back.
Reading readTemplate(const QString& path, const QList<CUIDeviceBean>& devs, QList<CUIDeviceBean>& chosen);

const QLatin1String PackageListName("UpgradeFile.csv");
/// The list of a download task: a device template with the packages' names filled in. What an earlier
/// download has listed there stays, unless its device is named again, its package has gone or the task has
/// asked for a newer version. That counts also for the devices whose download has `failed`.
bool writeUpgradeFileList(const QString& path, const QList<CUIDeviceBean>& devs,
                          const QList<CUIDeviceBean>& failed = {});

/// UpgradeTask.csv, readable by its owner only. The first device's task code holds for all.
bool writeTask(const QString& path, const QList<CUIDeviceBean>& devs);
/// One record for each address and port, with only what the file holds. The task code stays as it is when
/// the file is missing or empty.
QList<CUIDeviceBean> readUpgradeTaskFile(const QString& path, int& taskCode);

/// The "Upgrade Report". `resultText` gets a record whose m_enUpgradeStatus (and m_lUpgChnNo, for a channel)
/// is that of the row.
bool writeReport(const QString& path, const QList<CUIDeviceBean>& devs,
                 const std::function<QString(const CUIDeviceBean&)>& resultText);

} // namespace UpgradeFile
