#include "configure/Address.h"

#include "base/AddressText.h"
#include "base/CVTLogThread.h"
#include "configure/DeviceCalls.h"
#include "device/CDeviceLocks.h"
#include "device/LoginHelpers.h"
#include "device/RecordText.h"

static const char* const CardsUnreadable =
    "%1 KAVRIX_GetDevConfig-KAVRIX_GET_NETWORK_CARDS failed,ErrorCode:%2";
static const char* const CardsNotWritten =
    "%1 KAVRIX_SET_NETWORK_CARDS failed,ErrorCode:%2 ,the DeviceType is %3";

/// A device behind a router is reached at the router's address, whatever its own becomes.
static bool isAtOwnAddress(const CUIDeviceBean& dev)
{
    KAVRIX_NETWORK_CARDS_S cards;
    return !readConfig(dev, dev.m_lChannelId, KAVRIX_GET_NETWORK_CARDS, cards) ||
           recordText(cards.cards[0].ipAddress) == dev.m_strIp;
}

/// The record follows the device to its new fixed address.
static void followCard(const KAVRIX_NETWORK_CARD_S& card, CUIDeviceBean& dev)
{
    if (card.addressMode == KAVRIX_ADDRESS_DHCP || recordText(card.ipAddress).isEmpty())
        return;
    dev.m_strIp = recordText(card.ipAddress);
    dev.m_strSubnetMask = recordText(card.subnetMask);
    dev.m_strGateway = recordText(card.gateway);
}

DeviceOperation writeNetworkCards(const void* networkCards)
{
    const auto work = [cards = copyRecord<KAVRIX_NETWORK_CARDS_S>(networkCards)](CUIDeviceBean& dev) {
        const bool wasAtOwnAddress = isAtOwnAddress(dev);
        const bool written = checked(
            dev, writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_NETWORK_CARDS, *cards), CardsNotWritten);
        dev.m_enOperateStatus = written ? OPERATE_STATUS_MODIFY_SUCCEED : OPERATE_STATUS_MODIFY_FAILED;
        dev.m_nLoginState = LOGIN_STATE_FAILED;
        if (written && wasAtOwnAddress)
            followCard(cards->cards[0], dev);
        return written;
    };
    return DeviceOperation(work, OPERATE_STATUS_MODIFY_FAILED);
}

DeviceOperation switchToDhcp()
{
    const auto work = [](CUIDeviceBean& dev) {
        bool switched = false;
        KAVRIX_NETWORK_CARDS_S cards;
        if (checked(dev, readConfig(dev, dev.m_lChannelId, KAVRIX_GET_NETWORK_CARDS, cards),
                    CardsUnreadable)) {
            if (cards.cards[0].addressMode == KAVRIX_ADDRESS_DHCP) {
                switched = true;
                dev.m_nLoginState = LOGIN_STATE_ONLINE;
            } else {
                cards.cards[0].addressMode = KAVRIX_ADDRESS_DHCP;
                switched = checked(dev, writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_NETWORK_CARDS, cards),
                                   CardsNotWritten);
            }
        }
        dev.m_enOperateStatus = switched ? OPERATE_STATUS_MODIFY_SUCCEED : OPERATE_STATUS_MODIFY_FAILED;
        logoutDevice(dev);
        return switched;
    };
    DeviceOperation operation(work, OPERATE_STATUS_MODIFY_FAILED);
    operation.runningStatus = OPERATE_STATUS_MODIFYING;
    return operation;
}

/// The device type goes along here, which no other login needs.
static void* logIn(const CBatchEditNetAddrBean& row)
{
    KAVRIX_LOGIN_S login{};
    setRecordText(login.address, row.m_strOldIp);
    login.port = row.m_nPort;
    setRecordText(login.userName, row.m_strUserName);
    setRecordText(login.password, row.m_strPassword);
    login.deviceType = int32_t(row.m_lDevType);
    KAVRIX_LOGIN_RESULT_S result{};
    return KAVRIX_Login_V30(&login, &result);
}

/// The way of devices that only change their address over a login.
static bool changeNetworkCard(const CBatchEditNetAddrBean& row)
{
    CUIDeviceBean dev;
    dev.m_strIp = row.m_strOldIp;
    dev.m_strSerialNum = row.m_strSerialNum;
    const OwnLogin login(dev, logIn(row));
    if (!checked(dev, bool(login), "%1 KAVRIX_Login failed,ErrorCode:%2"))
        return false;

    KAVRIX_NETWORK_CARDS_S cards;
    if (!checked(dev, readConfig(dev, row.m_lChannelId, KAVRIX_GET_NETWORK_CARDS, cards), CardsUnreadable))
        return false;
    cards.cards[0].addressMode = KAVRIX_ADDRESS_STATIC;
    setRecordText(cards.cards[0].ipAddress, row.m_strNewIp);
    setRecordText(cards.cards[0].subnetMask, row.m_strSubnetMask);
    setRecordText(cards.cards[0].gateway, row.m_strGateway);
    return checked(dev, writeConfig(dev, row.m_lChannelId, KAVRIX_SET_NETWORK_CARDS, cards),
                   "%1 Modify IP(LAPI) failed,ErrorCode:%2");
}

static void writeAddress(CBatchEditNetAddrBean& row, bool byNetworkCard)
{
    KAVRIX_MODIFY_ADDRESS_S address{};
    setRecordText(address.userName, row.m_strUserName);
    setRecordText(address.password, row.m_strPassword);
    setRecordText(address.address, row.m_strNewIp);
    setRecordText(address.gateway, row.m_strGateway);
    setRecordText(address.subnetMask, row.m_strSubnetMask);
    setRecordText(address.serial, row.m_strSerialNum);
    setRecordText(address.mac, row.m_strMac);
    if (KAVRIX_ModifyDeviceAddr(&address)) {
        row.m_enStatus = OPERATE_STATUS_MODIFY_SUCCEED;
        return;
    }
    const int32_t error = KAVRIX_GetLastError();
    LOG_INFO(QStringLiteral("%1 :KAVRIX_ModifyDeviceAddr(ONVIF)failed").arg(row.m_strOldIp));

    if (byNetworkCard || isDisplayControl(row.m_lDevType)) {
        row.m_enStatus =
            changeNetworkCard(row) ? OPERATE_STATUS_MODIFY_SUCCEED : OPERATE_STATUS_MODIFY_FAILED;
        return;
    }
    LOG_ERROR(
        QStringLiteral("%1 SetDevNetworkAddr failed,lRet:%2").arg(row.m_strOldIp, QString::number(error)));
    row.m_enStatus = error == KAVRIX_ERROR_ADDRESS_IN_USE ? OPERATE_STATUS_MODIFY_IP_CONFLICT
                                                          : OPERATE_STATUS_MODIFY_FAILED;
}

void changeAddress(CBatchEditNetAddrBean& row, bool byNetworkCard)
{
    // The row may still name a login that its sender has closed.
    row.m_lpUserID = nullptr;
    // A device takes any address, and is out of reach then.
    if (!isUsableAddress(row.m_strNewIp, row.m_strSubnetMask, row.m_strGateway)) {
        row.m_enStatus = OPERATE_STATUS_MODIFY_INVALID_IP;
        return;
    }

    CUIDeviceBean dev;
    dev.m_lDevId = row.m_lDevId;
    dev.m_strSerialNum = row.m_strSerialNum;
    dev.m_strIp = row.m_strOldIp;
    dev.m_nPort = row.m_nPort;
    dev.m_strUserName = row.m_strUserName;
    dev.m_strPassword = row.m_strPassword;
    const CDeviceLocks::Change change(dev);
    row.m_enStatus = OPERATE_STATUS_MODIFY_FAILED;
    if (change)
        writeAddress(row, byNetworkCard);
    if (row.m_enStatus == OPERATE_STATUS_MODIFY_SUCCEED)
        dev.m_strIp = row.m_strNewIp;
}

bool readNetworkInfo(CUIDeviceBean& dev)
{
    dev.m_strSubnetMask.clear();
    dev.m_strGateway.clear();
    const bool loggedIn = checked(dev, dev.m_lpUserID != nullptr, "%1 KAVRIX_Login failed,ErrorCode:%2");
    dev.m_nLoginState = loggedIn ? LOGIN_STATE_ONLINE : LOGIN_STATE_FAILED;
    return loggedIn && getDevNetworkInfo(dev) != 0;
}
