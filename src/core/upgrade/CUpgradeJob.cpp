#include "CUpgradeJob.h"

#include "CRecorderUpgrade.h"
#include "UpgradeTarget.h"
#include "base/CVTLogThread.h"
#include "base/LocalText.h"
#include "device/CDeviceLocks.h"
#include "device/LoginHelpers.h"

#include <algorithm>
#include <thread>
#include <utility>

namespace
{

constexpr int PreparationQueries = 20;

/// Keeps others from changing the device while its job runs, and the listed cameras that are upgraded through
/// their recorder.
class Hold
{
public:
    explicit Hold(const CUIDeviceBean& dev)
    {
        add(dev);
        for (const CUIDeviceBean& channel :
             targetsChannels(dev) ? dev.m_lstChannel : QList<CUIDeviceBean>()) {
            CUIDeviceBean camera;
            camera.m_strSerialNum = channel.m_strSerialNum;
            add(camera);
        }
    }
    ~Hold()
    {
        for (const QString& holder : qAsConst(m_holders))
            CDeviceLocks::instance().release(holder);
    }
    Q_DISABLE_COPY(Hold)

    bool isChanging() const
    {
        return std::any_of(m_holders.cbegin(), m_holders.cend(),
                           [](const QString& holder) { return CDeviceLocks::instance().isChanging(holder); });
    }

    void add(const CUIDeviceBean& dev)
    {
        m_holders.append(QStringLiteral("job %1 %2").arg(quintptr(this)).arg(m_holders.size()));
        CDeviceLocks::instance().hold(m_holders.last(), dev);
    }

private:
    QStringList m_holders;
};

} // namespace

CUpgradeJob::CUpgradeJob(const QString& path, const CUIDeviceBean& dev, int timeOutSeconds, Report report)
    : m_path(path), m_timeOutSeconds(timeOutSeconds), m_login(dev, std::move(report)), m_dev(m_login.record())
{
}

void CUpgradeJob::devUpgrade()
{
    if (onlyDownloads(m_dev))
        return;
    bool recorder = CRecorderUpgrade::isNeededFor(m_dev);
    if (recorder)
        resetChannelResults(m_dev);
    if (recorder && m_dev.m_lUpgChnNum > ChannelIds::Capacity) {
        LOG_ERROR(QStringLiteral("%1 Upgrade refused, too many channels: %2.")
                      .arg(m_dev.m_strIp, QString::number(m_dev.m_lUpgChnNum)));
        return m_login.report(OPERATE_STATUS_CHN_UPGRADE_FAILED);
    }
    const bool online =
        m_dev.m_enDevTask == DEV_TASK_ONLINE_UPGRADE || m_dev.m_enDevTask == DEV_TASK_SOLUTION_UPGRADE;
    if (recorder ? !CRecorderUpgrade::hasWork(m_dev) : online && m_path.isEmpty())
        return m_login.report(OPERATE_STATUS_UPGRADE_FAILED_EX);

    LOG_INFO(
        QStringLiteral("Device start upgrade : Start Login. IP: %1; Path: %2").arg(m_dev.m_strIp, m_path));
    m_dev.m_lProgress = 0;
    m_login.report(OPERATE_STATUS_WAIT_UPGRADE);
    Hold hold(m_dev);
    while (hold.isChanging() && m_login.pause(1)) {
    }
    CDeviceLocks::instance().followChange(m_dev);
    if (!m_login.login()) {
        m_login.logFailure("%1 KAVRIX_Login failed,ErrorCode:%2");
        return refuse(OPERATE_STATUS_UPGRADE_LOGIN_FAILED);
    }
    CUIDeviceBean found;
    if (!isOrderedDevice(found)) {
        m_login.logout();
        return refuse(OPERATE_STATUS_UPGRADE_FAILED);
    }
    hold.add(found); // the order may have known no more than its address
    m_dev.m_nLoginState = LOGIN_STATE_ONLINE;
    if (m_dev.m_lDevType == DT_UNKNOWN) {
        // The device of a stored task may not have been found since the program started.
        m_dev.m_lDevType = found.m_lDevType;
        recorder = CRecorderUpgrade::isNeededFor(m_dev) && CRecorderUpgrade::hasWork(m_dev);
    }
    if (!recorder && isNeedless(m_dev, found.m_strVersion, m_dev.m_strTargetVersion)) {
        m_login.logout();
        return m_login.report(OPERATE_STATUS_ALREADY_LATEST);
    }
    m_login.report(OPERATE_STATUS_UPGRADE_PREPARING);
    if (recorder)
        CRecorderUpgrade(m_login, found.m_strVersion, m_timeOutSeconds).run();
    else
        upgradeWholeDevice();
    m_login.logout();
}

// ---- Hours can lie between an order and its job, and addresses and channels change hands

/// `found` gets what the logged-in device says of itself. It has no version when the device doesn't tell.
bool CUpgradeJob::isOrderedDevice(CUIDeviceBean& found) const
{
    CUIDeviceBean dev = m_dev;
    dev.m_lpUserID = m_login.handle();
    found = dev;
    found.m_strVersion.clear();
    if (m_login.isAborted() || !isListedDevice(dev, &found))
        return false;
    if (found.m_lDevType == DT_UNKNOWN)
        getDevTypeAndChnNum(found);
    return true;
}

/// Ends a job that can't begin, for the device and all chosen channels.
void CUpgradeJob::refuse(int status)
{
    m_dev.m_nLoginState = LOGIN_STATE_FAILED;
    std::fill(m_dev.m_lstChnUpgResult.begin(), m_dev.m_lstChnUpgResult.end(), status);
    m_login.report(status);
}

// ---- A whole device

void CUpgradeJob::upgradeWholeDevice()
{
    if (!prepare()) {
        m_login.logFailure("%1 IPC failed to create upgrade thread, ErrorCode:%2.");
        return m_login.report(OPERATE_STATUS_UPGRADE_PREPARE_FAILED);
    }
    m_dev.m_lProgress = 1;
    m_login.report(OPERATE_STATUS_UPLOADING);
    if (!upload())
        return m_login.report(OPERATE_STATUS_UPLOAD_FAILED);
    m_dev.m_lProgress = 50;
    m_login.report(OPERATE_STATUS_UPGRADING);
    followDevice();
}

bool CUpgradeJob::prepare()
{
    KAVRIX_UPGRADE_S upgrade{};
    if (!m_login.isAborted())
        KAVRIX_UpgradeDevice(m_login.handle(), CUpgradeLogin::FromFile, &upgrade);
    for (int asked = 0; asked < PreparationQueries && m_login.pause(1); ++asked) {
        stUpgradeStatus status;
        if (m_login.query(CUpgradeLogin::Itself, status) && status.dwStatus == KAVRIX_UPGRADE_READY)
            return true;
    }
    return false;
}

bool CUpgradeJob::upload()
{
    std::thread progress(&CUpgradeJob::QueryTranStatus, this, m_dev);
    KAVRIX_UPGRADE_S upgrade{};
    const bool sent = !m_login.isAborted() &&
                      KAVRIX_UploadDeviceFirmware(m_login.handle(), toSdkPath(m_path).constData(), &upgrade);
    if (!sent)
        m_login.logFailure("%1 KAVRIX_UploadDeviceFirmware failed,ErrorCode:%2");
    m_login.set(m_transferDone);
    progress.join();
    return sent;
}

/// Runs beside the upload, which fills the first half of the bar.
void CUpgradeJob::QueryTranStatus(CUIDeviceBean dev)
{
    if (m_transferDone)
        return;
    do {
        stUpgradeStatus status;
        if (!m_login.query(CUpgradeLogin::Itself, status))
            m_login.logFailure("%1 KAVRIX_GetUpgradeStatus failed, ErrorCode:%2");
        if (status.dwStatus != KAVRIX_UPGRADE_READY) {
            LOG_ERROR(QStringLiteral("%1 QueryTranStatus break, stUpgradeStatus.dwStatus:%2")
                          .arg(dev.m_strIp, QString::number(status.dwStatus)));
            return;
        }
        dev.m_lProgress = qBound(0, status.percent, 100) / 2;
        m_login.report(dev);
    } while (m_login.pause(1, &m_transferDone));
}

void CUpgradeJob::followDevice()
{
    QElapsedTimer polling;
    polling.start();
    for (int asked = 0;; ++asked) {
        stUpgradeStatus state;
        const bool answered = m_login.query(CUpgradeLogin::Itself, state);
        if (!answered && (asked >= CUpgradeLogin::RestartPatience || m_login.isAborted())) {
            LOG_ERROR(
                QStringLiteral("%1 Upgrade failed, ErrorCode:%2, QueryCount: %3. ")
                    .arg(m_dev.m_strIp, QString::number(KAVRIX_GetLastError()), QString::number(asked + 1)));
            return m_login.report(OPERATE_STATUS_UPGRADE_FAILED);
        }
        int status = upgradeStatusOf(state.dwStatus);
        if (status == OPERATE_STATUS_UPGRADE_SUCCEED)
            m_dev.m_lProgress = 100;
        else if (status == OPERATE_STATUS_UPGRADING && CUpgradeLogin::secondsOf(polling) >= m_timeOutSeconds)
            status = OPERATE_STATUS_UPGRADE_TIMEOUT;
        else if (status == OPERATE_STATUS_UPGRADING && answered)
            m_dev.m_lProgress = nextProgress(m_dev.m_lProgress, 2);
        m_login.report(status);
        if (status != OPERATE_STATUS_UPGRADING)
            return;
        m_login.pause(1);
    }
}
