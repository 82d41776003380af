/*
 * Decides whether a device's version is old enough for an upgrade mode to replace it. One end of
 * the range serves as the limit; DT_RPX_861 devices are compared with it field by field in
 * compareRpxVersion(), the others as parsed numbers within one family. On both ways an equal
 * version means no upgrade.
 */
#include "SolutionVersions.h"

#include "base/CVTLogThread.h"
#include "model/CUIDeviceBean.h"
#include "upgrade/FirmwareVersion.h"

namespace
{

/// What the first letters of two fields of a platform's version say: whether the own one is older. Nothing
/// when their numbers have to decide.
std::optional<bool> isOlderByLetter(const QString& field, const QString& targetField)
{
    const QString own = field.left(1).toUpper();
    const QString target = targetField.left(1).toUpper();
    // C and L rank below P but not below H, whatever the numbers say: "C5" is older than "P1", and
    // "C5" is not older than "H9". C against L is left to the numbers.
    if ((own == "C" || own == "L") && (target == "H" || target == "P"))
        return target == "P";
    // H is older than any other letter, and P is older than none.
    if ((own == "H" || own == "P") && target != own)
        return own == "H";
    return {};
}

} // namespace

bool checkUpgradableFromCompareVerion(const CUIDeviceBean& dev, const stCaseVerInfo& range, UpgradeMode mode)
{
    if (dev.m_strVersion.isEmpty()) {
        LOG_ERROR(QStringLiteral("dev current version is empty.dev ip is %1").arg(dev.m_strIp));
        return false;
    }
    if (range.m_strMinCaseVer.isEmpty() || range.m_strMaxCaseVer.isEmpty()) {
        LOG_ERROR(QStringLiteral("solution case version is empty. devIp[%1],MinCaseVer[%2],MaxCaseVer[%3]")
                      .arg(dev.m_strIp, range.m_strMinCaseVer, range.m_strMaxCaseVer));
        return false;
    }
    const bool smart = mode == UpgradeMode::Smart;
    const QString& limitText = smart ? range.m_strMinCaseVer : range.m_strMaxCaseVer;
    // Has to come before readFirmwareVersion(), which handles the versions of the other devices.
    if (dev.m_lDevType == DT_RPX_861)
        return compareRpxVersion(dev.m_strVersion, limitText);

    const std::optional<FirmwareVersion> current = readFirmwareVersion(dev.m_strVersion);
    if (!current) {
        LOG_ERROR(QStringLiteral("dev current version format is invalid.ip:%1 version:%2")
                      .arg(dev.m_strIp, dev.m_strVersion));
        return false;
    }
    const std::optional<FirmwareVersion> limit = readFirmwareVersion(limitText);
    if (!limit) {
        LOG_ERROR(
            QString(
                smart ? "min version format is invalid.version:%1"
                      : "checkUpgradableFromCompareVerion:solution max version format is invalid.version:%1")
                .arg(limitText));
        return false;
    }
    // Numbers of different families say nothing about age, so a mismatch means no upgrade.
    if (current->family != limit->family) {
        LOG_ERROR(QStringLiteral("current version [%1] format is not macth with %2 case version [%3]")
                      .arg(dev.m_strVersion, QString(smart ? "min" : "max"), limitText));
        return false;
    }
    if (current->numbers >= limit->numbers)
        return false;
    LOG_AT(smart ? CVTLogThread::Info : CVTLogThread::Error,
           QStringLiteral("get upgradeable device:ip [%1],module[%2].").arg(dev.m_strIp, dev.m_strModel));
    return true;
}

bool compareRpxVersion(const QString& version, const QString& target)
{
    constexpr int NumberFields = 4; // with the family, which isn't compared
    QStringList own = version.split('.');
    QStringList wanted = target.split('.');
    // The last field never counts: "A.1.2.3.C5.9" is compared as A, 1, 2, 3, C5. At least four
    // fields must remain on both sides.
    own.removeLast();
    wanted.removeLast();
    if (own.size() < NumberFields || wanted.size() < NumberFields)
        return false;

    // The first field that differs decides. Fields 1 to 3 are plain numbers, later ones a letter
    // and a number: C5 against C6 skips the equal letters and finds 5 < 6, so the device is older.
    // Text that is no number counts as 0.
    for (int field = 1; field < own.size(); ++field) {
        if (field >= wanted.size())
            return false;
        const int letters = field < NumberFields ? 0 : 1;
        if (letters > 0) {
            if (const std::optional<bool> isOlder = isOlderByLetter(own[field], wanted[field]))
                return *isOlder;
        }
        const int ownNumber = own[field].midRef(letters).toInt();
        const int wantedNumber = wanted[field].midRef(letters).toInt();
        if (ownNumber != wantedNumber)
            return ownNumber < wantedNumber;
    }
    // With all shared fields equal, the longer target is the newer one.
    return wanted.size() > own.size();
}
