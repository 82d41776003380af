#include "CUpgradeLogin.h"

#include "FirmwareVersion.h"
#include "base/CVTLogThread.h"
#include "device/LoginHelpers.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr int LoginAttempts = 5;
constexpr int SecondsBetweenLogins = 30;

std::atomic<double> timeScale{1};

} // namespace

CUpgradeLogin::CUpgradeLogin(const CUIDeviceBean& dev, Report report)
    : m_dev(dev), m_report(std::move(report))
{
    m_dev.m_lpUserID = nullptr;
}

void CUpgradeLogin::setTimeScale(double scale)
{
    timeScale = scale;
}

qint64 CUpgradeLogin::secondsOf(const QElapsedTimer& timer)
{
    return qint64(double(timer.elapsed()) * timeScale / 1000);
}

bool CUpgradeLogin::login()
{
    for (int attempt = 0; attempt < LoginAttempts && !m_aborted; ++attempt) {
        if (void* const handle = loginDevice(m_dev)) {
            const std::lock_guard<std::mutex> lock(m_mutex);
            m_handle = handle;
            m_loggedIn = true;
            return true;
        }
        LOG_INFO(QStringLiteral("%1 devUpgrade::KAVRIX_Login failed,waiting for relogin,times:%2")
                     .arg(m_dev.m_strIp, QString::number(attempt)));
        pause(SecondsBetweenLogins);
    }
    return false;
}

void CUpgradeLogin::logout()
{
    // Not logoutDevice(), which would keep the login of a record that says it is being upgraded.
    const std::lock_guard<std::mutex> lock(m_mutex);
    if (std::exchange(m_loggedIn, false))
        KAVRIX_Logout(m_handle);
}

void CUpgradeLogin::abort()
{
    set(m_aborted);
    // The end of its login is the only thing that makes a transfer return. The caller has more jobs to abort
    // and must not wait for each device's answer in turn.
    m_abortingLogout = std::async(std::launch::async, [this] { logout(); });
}

bool CUpgradeLogin::pause(int seconds, const std::atomic<bool>* orUntil)
{
    std::unique_lock<std::mutex> lock(m_mutex);
    return !m_wake.wait_for(lock, std::chrono::duration<double>(seconds / timeScale),
                            [&] { return m_aborted || (orUntil && *orUntil); });
}

void CUpgradeLogin::set(std::atomic<bool>& flag)
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        flag = true;
    }
    m_wake.notify_all();
}

bool CUpgradeLogin::query(int channel, stUpgradeStatus& status) const
{
    status = {};
    if (!m_aborted && KAVRIX_GetUpgradeStatus(m_handle, channel, &status))
        return true;
    status = {};
    return false;
}

void CUpgradeLogin::report(int status)
{
    m_dev.m_enUpgradeStatus = status;
    m_report(m_dev);
}

void CUpgradeLogin::logFailure(const char* pattern) const
{
    LOG_ERROR(QString(pattern).arg(m_dev.m_strIp, QString::number(KAVRIX_GetLastError())));
}

int upgradeStatusOf(int state)
{
    switch (state) {
    case KAVRIX_UPGRADE_DONE:
        return OPERATE_STATUS_UPGRADE_SUCCEED;
    case KAVRIX_UPGRADE_FAILED:
        return OPERATE_STATUS_UPGRADE_FAILED;
    case KAVRIX_UPGRADE_WRONG_MODEL:
        return OPERATE_STATUS_VERSION_MISMATCH;
    case KAVRIX_UPGRADE_TIMED_OUT:
        return OPERATE_STATUS_UPGRADE_TIMEOUT;
    default:
        return OPERATE_STATUS_UPGRADING;
    }
}

qint64 nextProgress(qint64 progress, int step)
{
    return progress < 90 ? progress + step : std::min<qint64>(progress + 1, 98);
}

/// The version that was listed at the order may be long out of date. There is a target if a solution has
/// ordered, if the cloud had nothing newer for a channel, or if the package stands in a list of the
/// program's. The package of such a list may also be another build of the same version.
bool isNeedless(const CUIDeviceBean& order, const QString& version, const QString& target)
{
    return order.m_enDevTask == DEV_TASK_LOCAL_UPGRADE ? isNewer(version, target)
                                                       : hasReached(version, target);
}
