#pragma once

#include "KavrixSDK.h"
#include "model/CUIDeviceBean.h"

#include <atomic>
#include <condition_variable>
#include <functional>
#include <future>
#include <mutex>

/// Brings firmware onto one device, or onto the chosen channels of one recorder, and follows the device until
/// it has installed it. The last report of a job carries a final status, and the job ends logged out.
/// A device or camera that tells another serial number than the ordered one gets nothing, nor does one that
/// has reached the version which a solution or the cloud would give it.
class CUpgradeJob
{
public:
    /// Called on the job's threads, one call at a time.
    using Report = std::function<void(const CUIDeviceBean&)>;

    /// `path` is the firmware of a whole-device job; a recorder's files stand in its record.
    /// No poll lasts longer than `timeOutSeconds`.
    CUpgradeJob(const QString& path, const CUIDeviceBean& dev, int timeOutSeconds, Report report);

    /// Blocks for the whole upgrade.
    void devUpgrade();
    /// Makes devUpgrade() return soon, from another thread. Only a login under way has to be waited for.
    void abort();

    static void setTimeScale(double scale);

private:
    /// Channels that get the same file. Channel 0 is the recorder itself.
    struct Group {
        QString path;
        QList<int> channels;
    };

    bool login();
    void logout();
    bool pause(int seconds, const std::atomic<bool>* orUntil = nullptr);
    bool query(int channel, stUpgradeStatus& status) const;
    void report(int status);
    void logFailure(const char* pattern) const;

    bool isOrderedDevice(CUIDeviceBean& found) const;
    bool isNeedless(const QString& version, const QString& target) const;
    int reasonToLeaveOut(int channel) const;
    void refuse(int status);

    void upgradeWholeDevice();
    bool prepare();
    bool upload();
    void QueryTranStatus(CUIDeviceBean dev);
    void followDevice();

    bool isRecorderJob() const;
    QList<Group> groups() const;
    void upgradeRecorder();
    void leaveOut(Group& group);
    void carryOn(int status);
    bool send(const Group& group);
    void follow(int channel);
    bool takeChannelState(int channel, const stUpgradeStatus& status);
    bool takeRecorderState(const stUpgradeStatus& status);
    void setChannelResult(int channel, int status);
    void reportGroup(const Group& group, int status);
    void reportChannel(int channel, int status, int result);

    const QString m_path;
    const int m_timeOutSeconds;
    const Report m_report;
    CUIDeviceBean m_dev; ///< never holds the handle: reports outlive the login
    void* m_handle = nullptr;
    QString m_version; ///< that the device has told after the login

    std::mutex m_mutex;
    std::condition_variable m_wake;
    bool m_loggedIn = false; ///< guarded by m_mutex: the job and abort() both log out, but only once
    std::atomic<bool> m_aborted{false};
    std::atomic<bool> m_transferDone{false};
    std::future<void> m_abortingLogout; ///< last, so that it is waited for while the other members live
};
