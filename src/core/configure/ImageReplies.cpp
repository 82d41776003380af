#include "configure/ImageReplies.h"

#include "base/CVTLogThread.h"

#include <limits>

namespace
{

struct Member {
    const char* parent; ///< null for a member of "Data" itself
    const char* name;
    int32_t& field;
};

int32_t wholeNumber(const QJsonValue& value)
{
    using Limits = std::numeric_limits<int32_t>;
    return int32_t(qRound64(qBound<double>(Limits::min(), value.toDouble(), Limits::max())));
}

LAPI_RESULT_E readMembers(const QString& name, const CUIDeviceBean& dev, const QString& group,
                          std::initializer_list<Member> members)
{
    LOG_INFO(name + " Begin");
    const QString path =
        QStringLiteral("/LAPI/V1.0/Channels/%1/Image/%2").arg(QString::number(dev.m_lChannelId), group);
    // A read has nothing to say, but devices expect a body.
    const LapiReply reply = exchangeLapi(dev.m_lpUserID, path, KAVRIX_HTTP_READ, "a");
    if (!reply.sent) {
        LOG_ERROR(
            name +
            QStringLiteral(" KAVRIX_HttpSendWithWait failed, errorcode[%1]").arg(KAVRIX_GetLastError()));
        return LAPI_NOT_SENT;
    }
    LOG_INFO(QStringLiteral("ReturnData %1").arg(reply.text));
    if (!reply.parseError.isEmpty()) {
        LOG_ERROR(QStringLiteral("String2Json failed,ErrorCode:%1").arg(reply.parseError));
        return LAPI_REFUSED;
    }
    if (!reply.responseItem.isObject()) {
        LOG_ERROR(QStringLiteral("Json2Response failed,ErrorCode"));
        return LAPI_NO_RESPONSE;
    }
    if (!reply.succeeded("ResponseString")) {
        LOG_ERROR(name + QStringLiteral(" failed,ErrorCode:%1").arg(reply.outcome("ResponseString")));
        return LAPI_REFUSED;
    }
    const QJsonValue data = reply.response.value("Data");
    for (const Member& member : members) {
        const QJsonValue parent = member.parent ? data[QLatin1String(member.parent)] : data;
        member.field = wholeNumber(parent[QLatin1String(member.name)]);
    }
    LOG_INFO(name + " Succeed");
    return LAPI_SUCCEED;
}

} // namespace

LAPI_RESULT_E GetExposureInfo(const CUIDeviceBean& dev, KAVRIX_IMAGE_EXPOSURE_S& exposure)
{
    return readMembers("GetExposureInfo", dev, "Advanced/Exposure",
                       {
                           {nullptr, "Mode", exposure.mode},
                           {nullptr, "CompensationLevel", exposure.compensationLevel},
                           {nullptr, "HLCSensitivity", exposure.hlcSensitivity},
                           {"IrisInfo", "Iris", exposure.iris},
                           {"IrisInfo", "MinIris", exposure.minIris},
                           {"IrisInfo", "MaxIris", exposure.maxIris},
                           {"ShutterInfo", "Shutter", exposure.shutter},
                           {"ShutterInfo", "MinShutter", exposure.minShutter},
                           {"ShutterInfo", "MaxShutter", exposure.maxShutter},
                           {"ShutterInfo", "IsEnableSlowShutter", exposure.isEnableSlowShutter},
                           {"ShutterInfo", "SlowestShutter", exposure.slowestShutter},
                           {"GainInfo", "Gain", exposure.gain},
                           {"GainInfo", "MinGain", exposure.minGain},
                           {"GainInfo", "MaxGain", exposure.maxGain},
                           {"WideDynamic", "Mode", exposure.wideDynamicMode},
                           {"WideDynamic", "Level", exposure.wideDynamicLevel},
                           {"WideDynamic", "OpenSensitivity", exposure.wideDynamicOpenSensitivity},
                           {"WideDynamic", "CloseSensitivity", exposure.wideDynamicCloseSensitivity},
                           {"WideDynamic", "AntiFlicker", exposure.wideDynamicAntiFlicker},
                           {"DayNight", "Mode", exposure.dayNightMode},
                           {"DayNight", "Sensitivity", exposure.dayNightSensitivity},
                           {"DayNight", "Time", exposure.dayNightTime},
                       });
}

LAPI_RESULT_E GetWhiteBalanceInfo(const CUIDeviceBean& dev, KAVRIX_WHITE_BALANCE_S& whiteBalance)
{
    return readMembers("GetWhiteBalanceInfo", dev, "WhiteBalance",
                       {
                           {nullptr, "Mode", whiteBalance.mode},
                           {nullptr, "RedOffset", whiteBalance.redOffset},
                           {nullptr, "BlueOffset", whiteBalance.blueOffset},
                       });
}
