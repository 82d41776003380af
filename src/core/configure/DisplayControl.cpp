#include "configure/DisplayControl.h"

#include "configure/DeviceCalls.h"
#include "device/LapiRequest.h"

namespace
{

const QString Enabled = QStringLiteral("Enabled");
const QString ManagementPath = QStringLiteral("/LAPI/V1.0/System/ManageServiceStatus");
const QString KvmPath = QStringLiteral("/LAPI/V1.0/Channels/System/Displayer/KVMStatus");

bool isOn(const QJsonObject& data, const QString& member)
{
    return data.value(member).toDouble() != 0;
}

/// Empty when the request failed or brought nothing.
QJsonValue readData(const CUIDeviceBean& dev, const QString& name, const QString& path)
{
    QJsonValue data;
    sendNamedLapiRequest(name, {dev.m_lpUserID, path, KAVRIX_HTTP_READ, {}}, &data);
    return data;
}

void GetDisplayWEBCapabilities(CUIDeviceBean& dev)
{
    const QJsonValue data = readData(dev, QStringLiteral("GetDisplayWEBCapabilities"),
                                     QStringLiteral("/LAPI/V1.0/System/Displayer/WEBCapabilities"));
    if (data.isObject()) {
        dev.m_bSupportMngSvc = isOn(data.toObject(), QStringLiteral("SupportManageServiceCfg"));
        dev.m_bSupportKvm = isOn(data.toObject(), QStringLiteral("SupportKVMCfg"));
    }
}

void readState(const CUIDeviceBean& dev, const QString& name, const QString& path, bool& state)
{
    const QJsonObject data = readData(dev, name, path).toObject();
    if (data.contains(Enabled))
        state = isOn(data, Enabled);
}

/// Brings one state of the device to what is wanted; the record only follows when the device has.
void changeState(CUIDeviceBean& dev, const QString& name, const QString& path, bool& state, bool wanted)
{
    if (state == wanted)
        return;
    const bool changed =
        sendNamedLapiRequest(name, {dev.m_lpUserID, path, KAVRIX_HTTP_WRITE, {{Enabled, wanted ? 1 : 0}}});
    if (changed)
        state = wanted;
    settle(dev, changed);
}

void change(CUIDeviceBean& dev)
{
    const auto manage = [&dev](bool wanted) {
        changeState(dev, QStringLiteral("SetManageServiceStatus"), ManagementPath, dev.m_bMngSvcEnabled,
                    wanted);
    };
    const auto useKvm = [&dev](bool wanted) {
        changeState(dev, QStringLiteral("SetKVMStatus"), KvmPath, dev.m_bKvmEnabled, wanted);
    };
    switch (dev.m_nXWCfgAction) {
    case DISPLAY_ENABLE_MANAGEMENT:
        return manage(true);
    case DISPLAY_DISABLE_MANAGEMENT:
        return manage(false);
    case DISPLAY_KVM_MODE:
        return useKvm(true);
    case DISPLAY_SPLICING_MODE:
        return useKvm(false);
    default:
        return;
    }
}

void readAndChange(CUIDeviceBean& dev)
{
    GetDisplayWEBCapabilities(dev);
    KAVRIX_NETWORK_CARDS_S cards;
    const bool read = readConfig(dev, dev.m_lChannelId, KAVRIX_GET_NETWORK_CARDS, cards);
    dev.m_lNetPortSpeed = read ? qint64(cards.cards[0].workingMode) : -1;

    if (dev.m_bSupportKvm && dev.m_bSupportMngSvc) {
        readState(dev, QStringLiteral("GetManageServiceStatus"), ManagementPath, dev.m_bMngSvcEnabled);
        readState(dev, QStringLiteral("GetKVMStatus"), KvmPath, dev.m_bKvmEnabled);
        change(dev);
    }
}

} // namespace

DeviceOperation controlDisplay()
{
    return DeviceOperation([](CUIDeviceBean& dev) {
        const bool refresh = dev.m_nXWCfgAction == DISPLAY_REFRESH;
        // Whatever login the record names is not this list's.
        dev.m_lpUserID = nullptr;
        const OwnLogin login(dev);
        dev.m_enOperateStatus = login ? OPERATE_STATUS_LOGIN_SUCCEED : OPERATE_STATUS_LOGIN_FAILED;
        if (login)
            readAndChange(dev);
        else if (refresh)
            checked(dev, false, "%1 KAVRIX_Login failed,ErrorCode:%2");
        return refresh;
    });
}
