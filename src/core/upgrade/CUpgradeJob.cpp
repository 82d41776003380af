#include "CUpgradeJob.h"

#include "FirmwareVersion.h"
#include "UpgradeTarget.h"
#include "base/CVTLogThread.h"
#include "base/LocalText.h"
#include "device/CDeviceLocks.h"
#include "device/LoginHelpers.h"
#include "device/RecordText.h"

#include <QElapsedTimer>

#include <algorithm>
#include <thread>
#include <utility>

namespace
{

constexpr int LoginAttempts = 5;
constexpr int SecondsBetweenLogins = 30;
constexpr int PreparationQueries = 20;
/// A device that restarts doesn't answer. For so many seconds of polling a failed query means nothing.
constexpr int RestartPatience = 300;
/// The kind of upgrade that the device library is asked for: from a file.
constexpr int FromFile = 3;
constexpr int Itself = 0; ///< in place of a channel number

std::atomic<double> timeScale{1};

qint64 secondsOf(const QElapsedTimer& timer)
{
    return qint64(double(timer.elapsed()) * timeScale / 1000);
}

/// Devices don't tell how far they are: the bar moves on in steps, slows down at 90 and stops at 98.
qint64 nextProgress(qint64 progress, int step)
{
    return progress < 90 ? progress + step : std::min<qint64>(progress + 1, 98);
}

/// The status in which a device's state ends its own upgrade; OPERATE_STATUS_UPGRADING while it goes on.
int statusOf(int state)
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

QString listed(const QList<int>& channels)
{
    QString text;
    for (const int channel : channels)
        text += QString::number(channel) + '_';
    return text;
}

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
    : m_path(path), m_timeOutSeconds(timeOutSeconds), m_report(std::move(report)), m_dev(dev)
{
    m_dev.m_lpUserID = nullptr;
}

void CUpgradeJob::setTimeScale(double scale)
{
    timeScale = scale;
}

void CUpgradeJob::devUpgrade()
{
    if (onlyDownloads(m_dev))
        return;
    bool recorder = isRecorderJob();
    if (recorder)
        resetChannelResults(m_dev);
    if (recorder && m_dev.m_lUpgChnNum > ChannelIds::Capacity) {
        LOG_ERROR(QStringLiteral("%1 Upgrade refused, too many channels: %2.")
                      .arg(m_dev.m_strIp, QString::number(m_dev.m_lUpgChnNum)));
        return report(OPERATE_STATUS_CHN_UPGRADE_FAILED);
    }
    const bool online =
        m_dev.m_enDevTask == DEV_TASK_ONLINE_UPGRADE || m_dev.m_enDevTask == DEV_TASK_SOLUTION_UPGRADE;
    if (recorder ? groups().isEmpty() : online && m_path.isEmpty())
        return report(OPERATE_STATUS_UPGRADE_FAILED_EX);

    LOG_INFO(
        QStringLiteral("Device start upgrade : Start Login. IP: %1; Path: %2").arg(m_dev.m_strIp, m_path));
    m_dev.m_lProgress = 0;
    report(OPERATE_STATUS_WAIT_UPGRADE);
    Hold hold(m_dev);
    while (hold.isChanging() && pause(1)) {
    }
    CDeviceLocks::instance().followChange(m_dev);
    if (!login()) {
        logFailure("%1 KAVRIX_Login failed,ErrorCode:%2");
        return refuse(OPERATE_STATUS_UPGRADE_LOGIN_FAILED);
    }
    CUIDeviceBean found;
    if (!isOrderedDevice(found)) {
        logout();
        return refuse(OPERATE_STATUS_UPGRADE_FAILED);
    }
    hold.add(found); // the order may have known no more than its address
    m_dev.m_nLoginState = LOGIN_STATE_ONLINE;
    m_version = found.m_strVersion;
    if (m_dev.m_lDevType == DT_UNKNOWN) {
        // The device of a stored task may not have been found since the program started.
        m_dev.m_lDevType = found.m_lDevType;
        recorder = isRecorderJob() && !groups().isEmpty();
    }
    if (!recorder && isNeedless(m_version, m_dev.m_strTargetVersion)) {
        logout();
        return report(OPERATE_STATUS_ALREADY_LATEST);
    }
    report(OPERATE_STATUS_UPGRADE_PREPARING);
    if (recorder)
        upgradeRecorder();
    else
        upgradeWholeDevice();
    logout();
}

void CUpgradeJob::abort()
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_aborted = true;
    }
    m_wake.notify_all();
    // The end of its login is the only thing that makes a transfer return. The caller has more jobs to abort
    // and must not wait for each device's answer in turn.
    m_abortingLogout = std::async(std::launch::async, [this] { logout(); });
}

bool CUpgradeJob::login()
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

void CUpgradeJob::logout()
{
    // Not logoutDevice(), which would keep the login of a record that says it is being upgraded.
    const std::lock_guard<std::mutex> lock(m_mutex);
    if (std::exchange(m_loggedIn, false))
        KAVRIX_Logout(m_handle);
}

/// False when the job is aborted or the flag is set, before or during the wait.
bool CUpgradeJob::pause(int seconds, const std::atomic<bool>* orUntil)
{
    std::unique_lock<std::mutex> lock(m_mutex);
    return !m_wake.wait_for(lock, std::chrono::duration<double>(seconds / timeScale),
                            [&] { return m_aborted || (orUntil && *orUntil); });
}

/// The status is all zeros after a failure.
bool CUpgradeJob::query(int channel, stUpgradeStatus& status) const
{
    status = {};
    if (!m_aborted && KAVRIX_GetUpgradeStatus(m_handle, channel, &status))
        return true;
    status = {};
    return false;
}

void CUpgradeJob::report(int status)
{
    m_dev.m_enUpgradeStatus = status;
    m_report(m_dev);
}

void CUpgradeJob::logFailure(const char* pattern) const
{
    LOG_ERROR(QString(pattern).arg(m_dev.m_strIp, QString::number(KAVRIX_GetLastError())));
}

// ---- Hours can lie between an order and its job, and addresses and channels change hands

/// `found` gets what the logged-in device says of itself. It has no version when the device doesn't tell.
bool CUpgradeJob::isOrderedDevice(CUIDeviceBean& found) const
{
    CUIDeviceBean dev = m_dev;
    dev.m_lpUserID = m_handle;
    found = dev;
    found.m_strVersion.clear();
    if (m_aborted || !isListedDevice(dev, &found))
        return false;
    if (found.m_lDevType == DT_UNKNOWN)
        getDevTypeAndChnNum(found);
    return true;
}

/// The version that was listed at the order may be long out of date. There is a target if a solution has
/// ordered, if the cloud had nothing newer for a channel, or if the package stands in a list of the
/// program's. The package of such a list may also be another build of the same version.
bool CUpgradeJob::isNeedless(const QString& version, const QString& target) const
{
    return m_dev.m_enDevTask == DEV_TASK_LOCAL_UPGRADE ? isNewer(version, target)
                                                       : hasReached(version, target);
}

/// The result of a channel that gets nothing; OPERATE_STATUS_UNUPGRADED for one that is to be upgraded.
int CUpgradeJob::reasonToLeaveOut(int channel) const
{
    QString version = m_version;
    QString target = m_dev.m_strTargetVersion;
    if (channel != Itself) {
        const CUIDeviceBean ordered = orderedChannel(m_dev, channel);
        const QString serial = ordered.m_strSerialNum.trimmed();
        KAVRIX_CHANNEL_BASIC_INFO_S found{};
        if (m_aborted)
            return OPERATE_STATUS_UNUPGRADED;
        const bool told = KAVRIX_GetDevChlBasicInfo(m_handle, channel, &found) == 1;
        if (!told && (serial.isEmpty() || KAVRIX_GetLastError() == KAVRIX_ERROR_NOT_SUPPORTED))
            return OPERATE_STATUS_UNUPGRADED;
        if (!serial.isEmpty() && recordText(found.serial).trimmed() != serial) {
            LOG_ERROR(QStringLiteral("%1_Channel%2 Upgrade refused, it was ordered for serial number %3, but "
                                     "%4 answers.")
                          .arg(m_dev.m_strIp, QString::number(channel), serial, recordText(found.serial)));
            return OPERATE_STATUS_UPGRADE_FAILED;
        }
        version = recordText(found.version);
        target = ordered.m_strTargetVersion;
    }
    return isNeedless(version, target) ? OPERATE_STATUS_ALREADY_LATEST : OPERATE_STATUS_UNUPGRADED;
}

/// Ends a job that can't begin, for the device and all chosen channels.
void CUpgradeJob::refuse(int status)
{
    m_dev.m_nLoginState = LOGIN_STATE_FAILED;
    std::fill(m_dev.m_lstChnUpgResult.begin(), m_dev.m_lstChnUpgResult.end(), status);
    report(status);
}

// ---- A whole device

void CUpgradeJob::upgradeWholeDevice()
{
    if (!prepare()) {
        logFailure("%1 IPC failed to create upgrade thread, ErrorCode:%2.");
        return report(OPERATE_STATUS_UPGRADE_PREPARE_FAILED);
    }
    m_dev.m_lProgress = 1;
    report(OPERATE_STATUS_UPLOADING);
    if (!upload())
        return report(OPERATE_STATUS_UPLOAD_FAILED);
    m_dev.m_lProgress = 50;
    report(OPERATE_STATUS_UPGRADING);
    followDevice();
}

bool CUpgradeJob::prepare()
{
    KAVRIX_UPGRADE_S upgrade{};
    if (!m_aborted)
        KAVRIX_UpgradeDevice(m_handle, FromFile, &upgrade);
    for (int asked = 0; asked < PreparationQueries && pause(1); ++asked) {
        stUpgradeStatus status;
        if (query(Itself, status) && status.dwStatus == KAVRIX_UPGRADE_READY)
            return true;
    }
    return false;
}

bool CUpgradeJob::upload()
{
    std::thread progress(&CUpgradeJob::QueryTranStatus, this, m_dev);
    KAVRIX_UPGRADE_S upgrade{};
    const bool sent =
        !m_aborted && KAVRIX_UploadDeviceFirmware(m_handle, toSdkPath(m_path).constData(), &upgrade);
    if (!sent)
        logFailure("%1 KAVRIX_UploadDeviceFirmware failed,ErrorCode:%2");
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_transferDone = true;
    }
    m_wake.notify_all();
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
        if (!query(Itself, status))
            logFailure("%1 KAVRIX_GetUpgradeStatus failed, ErrorCode:%2");
        if (status.dwStatus != KAVRIX_UPGRADE_READY) {
            LOG_ERROR(QStringLiteral("%1 QueryTranStatus break, stUpgradeStatus.dwStatus:%2")
                          .arg(dev.m_strIp, QString::number(status.dwStatus)));
            return;
        }
        dev.m_lProgress = qBound(0, status.percent, 100) / 2;
        m_report(dev);
    } while (pause(1, &m_transferDone));
}

void CUpgradeJob::followDevice()
{
    QElapsedTimer polling;
    polling.start();
    for (int asked = 0;; ++asked) {
        stUpgradeStatus state;
        const bool answered = query(Itself, state);
        if (!answered && (asked >= RestartPatience || m_aborted)) {
            LOG_ERROR(
                QStringLiteral("%1 Upgrade failed, ErrorCode:%2, QueryCount: %3. ")
                    .arg(m_dev.m_strIp, QString::number(KAVRIX_GetLastError()), QString::number(asked + 1)));
            return report(OPERATE_STATUS_UPGRADE_FAILED);
        }
        int status = statusOf(state.dwStatus);
        if (status == OPERATE_STATUS_UPGRADE_SUCCEED)
            m_dev.m_lProgress = 100;
        else if (status == OPERATE_STATUS_UPGRADING && secondsOf(polling) >= m_timeOutSeconds)
            status = OPERATE_STATUS_UPGRADE_TIMEOUT;
        else if (status == OPERATE_STATUS_UPGRADING && answered)
            m_dev.m_lProgress = nextProgress(m_dev.m_lProgress, 2);
        report(status);
        if (status != OPERATE_STATUS_UPGRADING)
            return;
        pause(1);
    }
}

// ---- A recorder and its channels

bool CUpgradeJob::isRecorderJob() const
{
    // The count may be left from an earlier upgrade when the target is the device alone.
    const bool channelsChosen = targetsChannels(m_dev) || (m_dev.m_lUpgChnNum > 0 && !targetsItself(m_dev));
    return channelsChosen || m_dev.m_strDevClass == "Channel" || m_dev.m_lDevType == DT_NVR_101 ||
           m_dev.m_lDevType == DT_NVR_102;
}

QList<CUpgradeJob::Group> CUpgradeJob::groups() const
{
    QList<Group> groups;
    for (int position = 0; targetsChannels(m_dev) && position < chosenChannelCount(m_dev); ++position) {
        // A channel without a number would be taken for the recorder itself.
        if (m_dev.m_arrUpgChnId[position] == Itself)
            continue;
        const QString path = m_dev.m_lstUpgChnFile.value(position);
        auto group =
            std::find_if(groups.begin(), groups.end(), [&](const Group& g) { return g.path == path; });
        if (group == groups.end())
            group = groups.insert(group, {path, {}});
        group->channels.append(m_dev.m_arrUpgChnId[position]);
    }
    if (targetsItself(m_dev))
        groups.append({m_dev.m_strUpgradeFilePath, {Itself}});
    return groups;
}

void CUpgradeJob::upgradeRecorder()
{
    QList<Group> all = groups();
    QString channels, paths;
    for (const Group& group : all) {
        channels += listed(group.channels) + "  ";
        paths += group.path + '\n';
    }
    LOG_INFO(QStringLiteral("Device start upgrade. IP: %1; oChnList : %2, Path : %3")
                 .arg(m_dev.m_strIp, channels + '\n', paths));

    for (Group& group : all) {
        leaveOut(group);
        if (group.channels.isEmpty())
            continue;
        if (group.path.isEmpty()) {
            reportGroup(group, OPERATE_STATUS_UPGRADE_FAILED_EX);
        } else if (!send(group)) {
            reportGroup(group, OPERATE_STATUS_UPLOAD_FAILED);
        } else {
            for (const int channel : group.channels)
                setChannelResult(channel, OPERATE_STATUS_UPLOAD_SUCCEED);
            for (const int channel : group.channels) {
                m_dev.m_lProgress = 1;
                m_dev.m_lUpgChnNo = channel;
                if (channel != group.channels.first())
                    carryOn(OPERATE_STATUS_CHN_UPGRADING);
                follow(channel);
            }
        }
        if (&group != &all.last())
            carryOn(OPERATE_STATUS_UPGRADE_PREPARING);
    }

    // The device's status is now that of the last group, which is the recorder itself if it was ordered too.
    // If the last group was left out, the status has to be derived.
    qint64 status = m_dev.m_enUpgradeStatus;
    const QList<int> results = targetsChannels(m_dev) ? m_dev.m_lstChnUpgResult : QList<int>();
    if (all.last().channels.isEmpty())
        status = !targetsItself(m_dev) && results.contains(OPERATE_STATUS_UPGRADE_SUCCEED)
                     ? OPERATE_STATUS_CHN_UPGRADE_SUCCEED
                     : OPERATE_STATUS_ALREADY_LATEST;
    // A success of the last group must not hide the failure of an earlier one.
    const bool anyFailed =
        results.count(OPERATE_STATUS_UPGRADE_SUCCEED) + results.count(OPERATE_STATUS_ALREADY_LATEST) <
        results.size();
    if (anyFailed && (status == OPERATE_STATUS_CHN_UPGRADE_SUCCEED ||
                      status == OPERATE_STATUS_UPGRADE_SUCCEED || status == OPERATE_STATUS_ALREADY_LATEST))
        status = OPERATE_STATUS_CHN_UPGRADE_FAILED;
    if (status != m_dev.m_enUpgradeStatus)
        report(int(status));
}

void CUpgradeJob::leaveOut(Group& group)
{
    for (const int channel : std::exchange(group.channels, {})) {
        const int reason = reasonToLeaveOut(channel);
        if (reason == OPERATE_STATUS_UNUPGRADED)
            group.channels.append(channel);
        else if (channel != Itself)
            setChannelResult(channel, reason);
    }
}

/// The status with which channels end would let other pages restart or change the recorder. It is replaced at
/// once, because the next channel may not answer for minutes.
void CUpgradeJob::carryOn(int status)
{
    report(status);
    pause(1);
}

bool CUpgradeJob::send(const Group& group)
{
    LOG_INFO(QStringLiteral("Device Chnnel start upgrade. IP: %1; oChnList : %2, Path : %3")
                 .arg(m_dev.m_strIp, listed(group.channels), group.path));
    KAVRIX_UPGRADE_CHANNELS_S request{};
    const QByteArray path = toSdkPath(QString(group.path).replace('/', '\\'));
    if (size_t(path.size()) >= sizeof request.path) {
        LOG_ERROR(
            QStringLiteral("%1 Upgrade refused, the path is too long: %2").arg(m_dev.m_strIp, group.path));
        return false;
    }
    request.kind = FromFile;
    request.channelCount = group.channels.first() == Itself ? 0 : group.channels.size();
    std::copy(group.channels.begin(), group.channels.end(), request.channels);
    std::copy(path.begin(), path.end(), request.path);

    m_dev.m_lProgress = 1;
    reportGroup(group, OPERATE_STATUS_UPLOADING);
    char result[512] = {};
    if (!m_aborted && KAVRIX_UpgradeDeviceChl(m_handle, &request, result))
        return true;
    logFailure("%1 KAVRIX_UpgradeDevice failed,ErrorCode:%2");
    return false;
}

void CUpgradeJob::follow(int channel)
{
    QElapsedTimer polling, asking;
    polling.start();
    for (qint64 waited = 0;; pause(1)) {
        stUpgradeStatus state;
        asking.start();
        const bool answered = query(channel, state);
        waited += std::max<qint64>(secondsOf(asking), 1);
        const QString error = QString::number(KAVRIX_GetLastError());

        if (answered) {
            if (channel == Itself ? takeRecorderState(state) : takeChannelState(channel, state))
                return;
        } else if (waited > RestartPatience || m_aborted) {
            LOG_ERROR(QStringLiteral("%1 Upgrade failed, channel Id:%2 , ErrorCode:%3, QueryCount: %4. ")
                          .arg(m_dev.m_strIp, QString::number(channel), error, QString::number(waited)));
            const bool channelRecord = m_dev.m_strDevClass == "Channel";
            return reportChannel(
                channel, channelRecord ? OPERATE_STATUS_CHN_UPGRADE_FAILED : OPERATE_STATUS_UPGRADE_FAILED,
                OPERATE_STATUS_UPGRADE_FAILED);
        } else if (channel == Itself) {
            LOG_ERROR(QStringLiteral("%1 KAVRIX_GetUpgradeStatus failed, channel Id:%2 , ErrorCode:%3")
                          .arg(m_dev.m_strIp, QString::number(channel), error));
        }
        if (secondsOf(polling) >= m_timeOutSeconds)
            return reportChannel(channel, OPERATE_STATUS_CHN_UPGRADE_TIMEOUT, OPERATE_STATUS_UPGRADE_TIMEOUT);
    }
}

/// True when the channel's upgrade has ended.
bool CUpgradeJob::takeChannelState(int channel, const stUpgradeStatus& state)
{
    m_dev.m_lUpgChnNo = state.channel;
    const int result = statusOf(state.dwStatus);
    switch (result) {
    case OPERATE_STATUS_UPGRADING:
        if (m_dev.m_lProgress >= 98) {
            LOG_ERROR(
                QStringLiteral("%1 KAVRIX_GetUpgradeStatus failed, channel Id:%2 , ErrorCode:%3")
                    .arg(m_dev.m_strIp, QString::number(channel), QString::number(KAVRIX_GetLastError())));
        }
        m_dev.m_lProgress = nextProgress(m_dev.m_lProgress, 3);
        reportChannel(channel, OPERATE_STATUS_CHN_UPGRADING, result);
        return false;
    case OPERATE_STATUS_UPGRADE_SUCCEED:
        m_dev.m_lProgress = 100;
        reportChannel(channel, OPERATE_STATUS_CHN_UPGRADE_SUCCEED, result);
        return true;
    default:
        LOG_ERROR(QStringLiteral("%1 KAVRIX_GetUpgradeStatus failed, channel Id:%2 , ErrorStatus:%3")
                      .arg(m_dev.m_strIp, QString::number(channel), QString::number(state.dwStatus)));
        const bool timedOut = result == OPERATE_STATUS_UPGRADE_TIMEOUT;
        reportChannel(channel,
                      timedOut ? OPERATE_STATUS_CHN_UPGRADE_TIMEOUT : OPERATE_STATUS_CHN_UPGRADE_FAILED,
                      result);
        return true;
    }
}

/// True when the recorder's own upgrade has ended.
bool CUpgradeJob::takeRecorderState(const stUpgradeStatus& state)
{
    // A recorder that has written everything restarts, and may never get to say that it is done.
    const bool written = state.dwStatus == KAVRIX_UPGRADE_WRITING && state.percent == 100;
    const int status = written ? OPERATE_STATUS_UPGRADE_SUCCEED : statusOf(state.dwStatus);
    if (status == OPERATE_STATUS_UPGRADE_SUCCEED)
        m_dev.m_lProgress = 100;
    else if (status == OPERATE_STATUS_UPGRADING)
        m_dev.m_lProgress = qBound(0, state.percent, 100);
    reportChannel(Itself, status, status);
    return status != OPERATE_STATUS_UPGRADING;
}

void CUpgradeJob::setChannelResult(int channel, int status)
{
    if (channel == Itself) {
        m_dev.m_enUpgradeStatus = status;
        return;
    }
    for (int position = 0; position < m_dev.m_lstChnUpgResult.size(); ++position) {
        if (m_dev.m_arrUpgChnId[position] == channel)
            m_dev.m_lstChnUpgResult[position] = status;
    }
}

void CUpgradeJob::reportGroup(const Group& group, int status)
{
    for (const int channel : group.channels)
        setChannelResult(channel, status);
    report(status);
}

/// The record takes the status and the channel the result. For the recorder itself the result is its status.
void CUpgradeJob::reportChannel(int channel, int status, int result)
{
    m_dev.m_enUpgradeStatus = status;
    setChannelResult(channel, result);
    if (channel == Itself && result != OPERATE_STATUS_UPGRADING)
        m_dev.m_nLoginState = LOGIN_STATE_FAILED;
    m_report(m_dev);
}
