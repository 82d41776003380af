#include "CRecorderUpgrade.h"

#include "UpgradeTarget.h"
#include "base/CVTLogThread.h"
#include "base/LocalText.h"
#include "device/RecordText.h"

#include <algorithm>
#include <utility>

static constexpr int Itself = CUpgradeLogin::Itself;

static QString listed(const QList<int>& channels)
{
    QString text;
    for (const int channel : channels)
        text += QString::number(channel) + '_';
    return text;
}

bool CRecorderUpgrade::isNeededFor(const CUIDeviceBean& order)
{
    // The count may be left from an earlier upgrade when the target is the device alone.
    const bool channelsChosen = targetsChannels(order) || (order.m_lUpgChnNum > 0 && !targetsItself(order));
    return channelsChosen || order.m_strDevClass == "Channel" || order.m_lDevType == DT_NVR_101 ||
           order.m_lDevType == DT_NVR_102;
}

QList<CRecorderUpgrade::Group> CRecorderUpgrade::groups(const CUIDeviceBean& order)
{
    QList<Group> groups;
    for (int position = 0; targetsChannels(order) && position < chosenChannelCount(order); ++position) {
        // A channel without a number would be taken for the recorder itself.
        if (order.m_arrUpgChnId[position] == Itself)
            continue;
        const QString path = order.m_lstUpgChnFile.value(position);
        auto group =
            std::find_if(groups.begin(), groups.end(), [&](const Group& g) { return g.path == path; });
        if (group == groups.end())
            group = groups.insert(group, {path, {}});
        group->channels.append(order.m_arrUpgChnId[position]);
    }
    if (targetsItself(order))
        groups.append({order.m_strUpgradeFilePath, {Itself}});
    return groups;
}

CRecorderUpgrade::CRecorderUpgrade(CUpgradeLogin& login, const QString& version, int timeOutSeconds)
    : m_login(login), m_dev(login.record()), m_version(version), m_timeOutSeconds(timeOutSeconds)
{
}

void CRecorderUpgrade::run()
{
    QList<Group> all = groups(m_dev);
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
        m_login.report(int(status));
}

/// The result of a channel that gets nothing; OPERATE_STATUS_UNUPGRADED for one that is to be upgraded.
int CRecorderUpgrade::reasonToLeaveOut(int channel) const
{
    QString version = m_version;
    QString target = m_dev.m_strTargetVersion;
    if (channel != Itself) {
        const CUIDeviceBean ordered = orderedChannel(m_dev, channel);
        const QString serial = ordered.m_strSerialNum.trimmed();
        KAVRIX_CHANNEL_BASIC_INFO_S found{};
        if (m_login.isAborted())
            return OPERATE_STATUS_UNUPGRADED;
        const bool told = KAVRIX_GetDevChlBasicInfo(m_login.handle(), channel, &found) == 1;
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
    return isNeedless(m_dev, version, target) ? OPERATE_STATUS_ALREADY_LATEST : OPERATE_STATUS_UNUPGRADED;
}

void CRecorderUpgrade::leaveOut(Group& group)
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
void CRecorderUpgrade::carryOn(int status)
{
    m_login.report(status);
    m_login.pause(1);
}

bool CRecorderUpgrade::send(const Group& group)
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
    request.kind = CUpgradeLogin::FromFile;
    request.channelCount = group.channels.first() == Itself ? 0 : group.channels.size();
    std::copy(group.channels.begin(), group.channels.end(), request.channels);
    std::copy(path.begin(), path.end(), request.path);

    m_dev.m_lProgress = 1;
    reportGroup(group, OPERATE_STATUS_UPLOADING);
    char result[512] = {};
    if (!m_login.isAborted() && KAVRIX_UpgradeDeviceChl(m_login.handle(), &request, result))
        return true;
    m_login.logFailure("%1 KAVRIX_UpgradeDevice failed,ErrorCode:%2");
    return false;
}

void CRecorderUpgrade::follow(int channel)
{
    QElapsedTimer polling, asking;
    polling.start();
    for (qint64 waited = 0;; m_login.pause(1)) {
        stUpgradeStatus state;
        asking.start();
        const bool answered = m_login.query(channel, state);
        waited += std::max<qint64>(CUpgradeLogin::secondsOf(asking), 1);
        const QString error = QString::number(KAVRIX_GetLastError());

        if (answered) {
            if (channel == Itself ? takeRecorderState(state) : takeChannelState(channel, state))
                return;
        } else if (waited > CUpgradeLogin::RestartPatience || m_login.isAborted()) {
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
        if (CUpgradeLogin::secondsOf(polling) >= m_timeOutSeconds)
            return reportChannel(channel, OPERATE_STATUS_CHN_UPGRADE_TIMEOUT, OPERATE_STATUS_UPGRADE_TIMEOUT);
    }
}

/// True when the channel's upgrade has ended.
bool CRecorderUpgrade::takeChannelState(int channel, const stUpgradeStatus& state)
{
    m_dev.m_lUpgChnNo = state.channel;
    const int result = upgradeStatusOf(state.dwStatus);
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
bool CRecorderUpgrade::takeRecorderState(const stUpgradeStatus& state)
{
    // A recorder that has written everything restarts, and may never get to say that it is done.
    const bool written = state.dwStatus == KAVRIX_UPGRADE_WRITING && state.percent == 100;
    const int status = written ? OPERATE_STATUS_UPGRADE_SUCCEED : upgradeStatusOf(state.dwStatus);
    if (status == OPERATE_STATUS_UPGRADE_SUCCEED)
        m_dev.m_lProgress = 100;
    else if (status == OPERATE_STATUS_UPGRADING)
        m_dev.m_lProgress = qBound(0, state.percent, 100);
    reportChannel(Itself, status, status);
    return status != OPERATE_STATUS_UPGRADING;
}

void CRecorderUpgrade::setChannelResult(int channel, int status)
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

void CRecorderUpgrade::reportGroup(const Group& group, int status)
{
    for (const int channel : group.channels)
        setChannelResult(channel, status);
    m_login.report(status);
}

/// The record takes the status and the channel the result. For the recorder itself the result is its status.
void CRecorderUpgrade::reportChannel(int channel, int status, int result)
{
    m_dev.m_enUpgradeStatus = status;
    setChannelResult(channel, result);
    if (channel == Itself && result != OPERATE_STATUS_UPGRADING)
        m_dev.m_nLoginState = LOGIN_STATE_FAILED;
    m_login.report(m_dev);
}
