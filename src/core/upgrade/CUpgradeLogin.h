#pragma once

#include "KavrixSDK.h"
#include "model/CUIDeviceBean.h"

#include <QElapsedTimer>

#include <atomic>
#include <condition_variable>
#include <functional>
#include <future>
#include <mutex>

/// The device that an upgrade job works on, and the login with which it does. Everything is for the job's own
/// threads, except abort().
class CUpgradeLogin
{
public:
    /// Called on the job's threads, one call at a time.
    using Report = std::function<void(const CUIDeviceBean&)>;

    static constexpr int Itself = 0; ///< in place of a channel number
    /// The kind of upgrade that the device library is asked for: from a file.
    static constexpr int FromFile = 3;
    /// A device that restarts doesn't answer. For so many seconds of polling a failed query means nothing.
    static constexpr int RestartPatience = 300;

    CUpgradeLogin(const CUIDeviceBean& dev, Report report);

    /// What the job has found out and reports. It never holds the handle, because reports outlive the login.
    CUIDeviceBean& record() { return m_dev; }

    bool login();
    void logout();
    /// Makes the job end soon, from another thread. Only a login under way has to be waited for.
    void abort();
    bool isAborted() const { return m_aborted; }
    void* handle() const { return m_handle; }

    /// False when the job is aborted or the flag is set, before or during the wait.
    bool pause(int seconds, const std::atomic<bool>* orUntil = nullptr);
    /// Ends a pause that waits for the flag.
    void set(std::atomic<bool>& flag);
    /// The status is all zeros after a failure.
    bool query(int channel, stUpgradeStatus& status) const;
    void report(int status);
    void report(const CUIDeviceBean& now) const { m_report(now); }
    void logFailure(const char* pattern) const;

    /// Lets the waits pass so many times faster.
    static void setTimeScale(double scale);
    static qint64 secondsOf(const QElapsedTimer& timer);

private:
    CUIDeviceBean m_dev;
    const Report m_report;
    void* m_handle = nullptr;
    std::mutex m_mutex;
    std::condition_variable m_wake;
    bool m_loggedIn = false; ///< guarded by m_mutex: the job and abort() both log out, but only once
    std::atomic<bool> m_aborted{false};
    std::future<void> m_abortingLogout; ///< last, so that it is waited for while the other members live
};

/// The status in which a device's state ends its own upgrade; OPERATE_STATUS_UPGRADING while it goes on.
int upgradeStatusOf(int state);
/// Devices don't tell how far they are: the bar moves on in steps, slows down at 90 and stops at 98.
qint64 nextProgress(qint64 progress, int step);
/// Whether an upgrade to the target would bring nothing to what has this version.
bool isNeedless(const CUIDeviceBean& order, const QString& version, const QString& target);
