#include "DeviceFilter.h"

#include "model/StatusText.h"

#include <QCoreApplication>

#include <algorithm>

namespace
{

struct Texts {
    Q_DECLARE_TR_FUNCTIONS(CBasicMainWgt)
};

QString statusSearchText(const CUIDeviceBean& dev)
{
    const auto percent = [&dev] { return QStringLiteral(" %1%").arg(dev.m_lProgress); };
    switch (dev.m_enOperateStatus) {
    case OPERATE_STATUS_UPLOADING:
        return Texts::tr("Uploading:") + percent();
    case OPERATE_STATUS_UPGRADING:
        return Texts::tr("Upgrading:") + percent();
    case OPERATE_STATUS_CHN_UPGRADING:
        return Texts::tr("Upgrading channel%1:").arg(dev.m_lUpgChnNo) + percent();
    case OPERATE_STATUS_NOT_SUPPORT:
    case OPERATE_STATUS_UPGRADE_FAILED_EX:
    case OPERATE_STATUS_DOWNLOAD_FAILED_EX:
    case OPERATE_STATUS_UPGRADE_LOGIN_FAILED:
    case OPERATE_STATUS_GET_CFG_FAILED:
    case OPERATE_STATUS_RELATION_CONFIGURING:
    case OPERATE_STATUS_RELATION_CFG_SUCCEED:
    case OPERATE_STATUS_RELATION_CFG_FAILED:
        return QStringLiteral("--");
    default:
        return operateStatusText(dev);
    }
}

uint folded(QChar character)
{
    const uint code = character.unicode();
    if (code > 127)
        return QChar::toCaseFolded(code);
    return code >= 'A' && code <= 'Z' ? code - 'A' + 'a' : code;
}

/// QString::contains() looks every letter up in the Unicode tables, which takes most of a frame for a full
/// list.
bool containsIgnoringCase(const QString& text, const QString& keyword)
{
    const auto isSame = [](QChar one, QChar other) { return folded(one) == folded(other); };
    return keyword.isEmpty() ||
           std::search(text.cbegin(), text.cend(), keyword.cbegin(), keyword.cend(), isSame) != text.cend();
}

/// Every type that no other group names. Recorders of type 103 are in two groups.
bool isOther(qint64 type)
{
    return !isFrontEnd(type) && type != DT_NVR_101 && type != DT_NVR_102 && !isDisplayControl(type);
}

} // namespace

bool statusTextContains(const CUIDeviceBean& dev, const QString& keyword)
{
    return containsIgnoringCase(statusSearchText(dev), keyword);
}

bool matchFilter(const CUIDeviceBean& dev, const stFilterCondition& condition)
{
    const QString& keyword = condition.m_strKeyword;
    const auto has = [&](const QString& text) { return containsIgnoringCase(text, keyword); };
    if (!keyword.isEmpty() && !has(dev.m_strIp) && !has(dev.m_strDevName) && !has(dev.m_strModel) &&
        !has(dev.m_strSerialNum) && !has(dev.m_strVersion) && !statusTextContains(dev, keyword))
        return false;

    const qint64 type = dev.m_lDevType;
    return condition.m_bAllTypes || (condition.m_bIpc && isCamera(type)) ||
           (condition.m_bNvr && isRecorder(type)) ||
           (condition.m_bDisplayControl && isDisplayControl(type)) ||
           (condition.m_bDoorStation && (type == DT_DOOR_STATION_4 || type == DT_ZONE_STATION_5)) ||
           (condition.m_bIndoorStation && type == DT_INDOOR_STATION_6) ||
           (condition.m_bOthers && isOther(type));
}
