#pragma once

#include <QString>

class CUIDeviceBean;
struct stCaseVerInfo;

/// Both modes install the highest version of a range. They differ in which devices get it.
enum class UpgradeMode {
    Smart = 0, ///< those below the lowest version
    Full = 1,  ///< those below the highest version
};

/// True when the mode upgrades the device. Versions that can't be compared are logged and mean no.
bool checkUpgradableFromCompareVerion(const CUIDeviceBean& dev, const stCaseVerInfo& range, UpgradeMode mode);
/// True when a platform's version, such as "A.1.2.3.C5.9", is older than the target.
bool compareRpxVersion(const QString& version, const QString& target);
