#include "LoginHelpers.h"

#include "KavrixSDK.h"
#include "RecordText.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "base/LocalText.h"
#include "model/DeviceAddress.h"
#include "model/DeviceIdentity.h"

#include <algorithm>
#include <vector>

namespace
{

/// More than any recorder has: what a confused device reports must not decide how much memory is taken.
constexpr int MostChannels = 65536;

template <std::size_t Size>
QString identityText(const char (&field)[Size])
{
    return withoutControls(QString::fromLatin1(field, int(qstrnlen(field, Size))));
}

void logFailure(const char* pattern, const CUIDeviceBean& dev)
{
    LOG_ERROR(QString(pattern).arg(dev.m_strIp, QString::number(KAVRIX_GetLastError())));
}

bool readTypeAndChnNum(CUIDeviceBean& dev, const char* failure)
{
    KAVRIX_DEVICE_INFO_S info{};
    if (!KAVRIX_GetDeviceInfo(dev.m_lpUserID, &info)) {
        logFailure(failure, dev);
        return false;
    }
    dev.m_lDevType = info.type;
    dev.m_lChannelNum = info.channelCount;
    return true;
}

void readProtoName(CUIDeviceBean& dev)
{
    KAVRIX_DEVICE_BASE_INFO_S info{};
    if (KAVRIX_GetDeviceBaseInfo(dev.m_lpUserID, &info) != 1)
        return;
    const QByteArray name(info.protocolName, int(qstrnlen(info.protocolName, sizeof info.protocolName)));
    dev.m_strProtoName = QString::fromLatin1(Base64Encode(name));
    LOG_INFO(QStringLiteral("Dev:%1, Online Upgrade, KAVRIX_GetDeviceBaseInfo, szProtoName:%2.")
                 .arg(dev.m_strIp, dev.m_strProtoName));
}

CUIDeviceBean makeChannel(const CUIDeviceBean& recorder, const KAVRIX_CHANNEL_S& entry,
                          const KAVRIX_CHANNEL_BASIC_INFO_S& info)
{
    CUIDeviceBean channel;
    channel.m_strDevClass = QStringLiteral("Channel");
    channel.m_lChannelId = entry.id;
    channel.m_strDevName = recordText(entry.name);
    channel.m_enOperateStatus = OPERATE_STATUS_UNUPGRADED;
    channel.m_nLoginState = LOGIN_STATE_ONLINE;
    channel.m_lpUserID = recorder.m_lpUserID;
    channel.m_lParentDevId = recorder.m_lDevId;
    channel.m_strParentIp = recorder.m_strIp;
    channel.m_lstParentKey = childKey(recorder);
    channel.m_strIp = QStringLiteral("%1_Channel%2").arg(recorder.m_strIp, QString::number(entry.id));
    channel.m_nPort = recorder.m_nPort;
    channel.m_strModel = recordText(info.model);
    channel.m_strSerialNum = recordText(info.serial);
    channel.m_strVersion = recordText(info.version);
    return channel;
}

} // namespace

void* loginDevice(const CUIDeviceBean& dev)
{
    KAVRIX_LOGIN_S login{};
    setRecordText(login.address, dev.m_strIp);
    login.port = dev.m_nPort;
    setRecordText(login.userName, dev.m_strUserName);
    setRecordText(login.password, dev.m_strPassword);
    KAVRIX_LOGIN_RESULT_S result{};
    return KAVRIX_Login_V30(&login, &result);
}

bool keepsLogin(const CUIDeviceBean& dev)
{
    return isUpgradeRunning(dev.m_nLastUpgStatus);
}

bool logoutDevice(CUIDeviceBean& dev)
{
    if (keepsLogin(dev) || !dev.m_lpUserID)
        return false;
    const bool loggedOut = dev.m_lpUserID == platformLogin() || KAVRIX_Logout(dev.m_lpUserID) == 1;
    dev.m_lpUserID = nullptr;
    return loggedOut;
}

void getDevTypeAndChnNum(CUIDeviceBean& dev)
{
    readTypeAndChnNum(dev, "%1 KAVRIX_GetDeviceInfo failed,ErrorCode:%2");
}

static bool listsChannels(const CUIDeviceBean& dev, int count)
{
    std::vector<KAVRIX_CHANNEL_S> entries(size_t(std::max(count, 1)));
    return KAVRIX_QueryVideoChlDetailList(dev.m_lpUserID, &count, entries.data()) == 1;
}

bool readOnlineChannels(const CUIDeviceBean& dev, QList<CUIDeviceBean>& channels)
{
    const int room = int(qBound<qint64>(0, dev.m_lChannelNum, MostChannels));
    std::vector<KAVRIX_CHANNEL_S> entries(size_t(std::max(room, 1)));
    int count = room;
    if (KAVRIX_QueryVideoChlDetailList(dev.m_lpUserID, &count, entries.data()) != 1) {
        logFailure("Dev:%1, Offline Upgrade, KAVRIX_QueryVideoChlDetailList failed, ErrorCode:%2.", dev);
        return false;
    }
    // Channels may have been added since the count was read.
    entries.resize(size_t(qBound(0, count, room)));

    channels.clear();
    for (const KAVRIX_CHANNEL_S& entry : entries) {
        KAVRIX_CHANNEL_BASIC_INFO_S info{};
        if (entry.status != 1)
            continue;
        if (KAVRIX_GetDevChlBasicInfo(dev.m_lpUserID, entry.id, &info) == 1) {
            channels.append(makeChannel(dev, entry, info));
        } else if (KAVRIX_GetLastError() == KAVRIX_ERROR_TIMEOUT && !listsChannels(dev, room)) {
            // The recorder itself has gone: each further channel would cost another time-out.
            logFailure("Dev:%1 stopped answering for its channels, ErrorCode:%2.", dev);
            channels.clear();
            return false;
        }
    }
    return true;
}

void fillNvrChnList(CUIDeviceBean& dev)
{
    if (!isRecorder(dev.m_lDevType))
        return;
    readProtoName(dev);
    if (readTypeAndChnNum(dev, "Dev:%1 KAVRIX_GetDeviceInfo failed,ErrorCode:%2"))
        readOnlineChannels(dev, dev.m_lstChannel);
}

int getDevBasicInfo(CUIDeviceBean& dev)
{
    KAVRIX_DEVICE_IDENTITY_S identity{};
    int returned = 0;
    const int result = KAVRIX_GetDevConfig(dev.m_lpUserID, 0, KAVRIX_GET_DEVICE_IDENTITY, &identity,
                                           sizeof identity, &returned);
    if (result != 1)
        return result;
    const QString serialNum = identityText(identity.serial);
    // Another device has taken the address since the search found this one.
    if (dev.m_enDevTask == DEV_TASK_SEARCH && serialNum != dev.m_strSerialNum)
        return 1;

    const bool isAnotherDevice = serialsDiffer(dev.m_strSerialNum, serialNum);
    dev.m_strSerialNum = serialNum;
    dev.m_strVersion = identityText(identity.version);
    dev.m_strDevName = withoutControls(recordText(identity.name));
    if (dev.m_strMac.isEmpty() || isAnotherDevice) {
        dev.m_strMac = identityText(identity.mac).remove(':');
        dev.m_strDevKey = dev.identityKey();
        LOG_INFO(QStringLiteral("Login Get Dev Info IP:%1, Port:%2, SerialCode:%3, MAC:%4")
                     .arg(dev.m_strIp, QString::number(dev.m_nPort), dev.m_strSerialNum, dev.m_strMac));
    }
    dev.m_strModel = dev.m_strDevModule = identityText(identity.model);
    const QStringList parts = dev.m_strModel.split('@');
    if (parts.size() > 1)
        dev.m_strModelExt = parts[1];
    return 1;
}

bool passesUnasked(const CUIDeviceBean& dev)
{
    return dev.m_strSerialNum.trimmed().isEmpty() || KAVRIX_GetLastError() == KAVRIX_ERROR_NOT_SUPPORTED;
}

bool isListedDevice(CUIDeviceBean& dev, CUIDeviceBean* told)
{
    CUIDeviceBean found = dev;
    // A search would keep its own answer in place of what another device tells.
    found.m_enDevTask = DEV_TASK_NONE;
    const QString listed = dev.m_strSerialNum.trimmed();
    if (getDevBasicInfo(found) != 1) {
        if (!passesUnasked(dev)) {
            logFailure("%1 Nothing is sent, the device doesn't tell who it is, ErrorCode:%2", dev);
            return false;
        }
    } else if (!listed.isEmpty() && found.m_strSerialNum.trimmed() != listed) {
        LOG_ERROR(QStringLiteral("%1 Nothing is sent, it is listed with serial number %2, but %3 answers.")
                      .arg(dev.m_strIp, dev.m_strSerialNum, found.m_strSerialNum));
        return false;
    } else if (told) {
        *told = found;
    }
    if (dev.m_strSerialNum.isEmpty())
        dev.m_strSerialNum = found.m_strSerialNum;
    dev.m_strMac = found.m_strMac;
    dev.m_strDevKey = found.m_strDevKey;
    return true;
}

int getDevNetworkInfo(CUIDeviceBean& dev)
{
    KAVRIX_NETWORK_INFO_S network{};
    int returned = 0;
    if (!KAVRIX_GetDevConfig(dev.m_lpUserID, 0, KAVRIX_GET_NETWORK_INFO, &network, sizeof network,
                             &returned)) {
        logFailure("%1 KAVRIX_GetDevConfig failed,ErrorCode:%2", dev);
        return 0;
    }
    dev.m_strGateway = recordText(network.gateway);
    dev.m_strSubnetMask = recordText(network.subnetMask);
    return 1;
}

bool isDevUpgrading(const CUIDeviceBean& dev)
{
    return isUpgradeBusy(dev.m_enUpgradeStatus);
}
