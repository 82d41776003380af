#pragma once

#include "CUpgradeLogin.h"

/// Brings firmware onto one device, or has CRecorderUpgrade bring it onto the chosen channels of one
/// recorder, and follows the device until it has installed it. The last report of a job carries a final
/// status, and the job ends logged out. A device or camera that tells another serial number than the ordered
/// one gets nothing, nor does one that has reached the version which a solution or the cloud would give it.
class CUpgradeJob
{
public:
    using Report = CUpgradeLogin::Report;

    /// `path` is the firmware of a whole-device job; a recorder's files stand in its record.
    /// No poll lasts longer than `timeOutSeconds`.
    CUpgradeJob(const QString& path, const CUIDeviceBean& dev, int timeOutSeconds, Report report);

    /// Blocks for the whole upgrade.
    void devUpgrade();
    /// Makes devUpgrade() return soon, from another thread. Only a login under way has to be waited for.
    void abort() { m_login.abort(); }

private:
    bool isOrderedDevice(CUIDeviceBean& found) const;
    void refuse(int status);

    void upgradeWholeDevice();
    bool prepare();
    bool upload();
    void QueryTranStatus(CUIDeviceBean dev);
    void followDevice();

    const QString m_path;
    const int m_timeOutSeconds;
    std::atomic<bool> m_transferDone{false};
    CUpgradeLogin m_login;
    CUIDeviceBean& m_dev; ///< that of the login
};
