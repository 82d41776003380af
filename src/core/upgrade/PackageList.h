#pragma once

#include "model/CUIDeviceBean.h"

/// Files that name a package for each device: the program's own lists of what it has fetched, and templates
/// that the user has filled in. Both look alike, and are read alike.
namespace UpgradeFile
{

enum class Reading { Ok, CannotOpen, Invalid };

/// `chosen` receives those of `devs` that the file names, ready for a local upgrade. Where the program has
/// written the row itself, m_strTargetVersion tells the version of its package, with which the upgrade takes
/// no device back.
Reading readTemplate(const QString& path, const QList<CUIDeviceBean>& devs, QList<CUIDeviceBean>& chosen);

const QLatin1String PackageListName("UpgradeFile.csv");
/// The list of a download task: a device template with the packages' names filled in. What an earlier
/// download has listed there stays, unless its device is named again, its package has gone or the task has
/// asked for a newer version. That counts also for the devices whose download has `failed`.
bool writeUpgradeFileList(const QString& path, const QList<CUIDeviceBean>& devs,
                          const QList<CUIDeviceBean>& failed = {});

} // namespace UpgradeFile
