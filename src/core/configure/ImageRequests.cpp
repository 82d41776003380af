#include "configure/ImageRequests.h"

#include "base/CVTLogThread.h"
#include "device/LapiRequest.h"

#include <algorithm>

namespace
{

/// A read hands back what the channel has; a write returns nothing.
bool exchange(const QString& name, const CUIDeviceBean& dev, const QString& group,
              KAVRIX_HTTP_METHOD_E method, const QJsonObject& body, QJsonObject* data = nullptr)
{
    LOG_INFO(name + " Begin");
    const QString path =
        QStringLiteral("/LAPI/V1.0/Channels/%1/Image/%2").arg(QString::number(dev.m_lChannelId), group);
    const LapiReply reply = exchangeLapi({dev.m_lpUserID, path, method, body});
    if (!reply.sent) {
        LOG_ERROR(name + " KAVRIX_HttpSendWithWait failed");
        return false;
    }
    LOG_INFO(QStringLiteral("ReturnData %1").arg(reply.text));
    if (!reply.parseError.isEmpty()) {
        LOG_ERROR(QStringLiteral("String2Json failed,ErrorCode:%1").arg(reply.parseError));
    } else if (!reply.responseItem.isObject()) {
        LOG_ERROR(name + " failed, No response");
    } else if (!reply.response.contains("ResponseString")) {
        LOG_ERROR(QStringLiteral("Json2Response failed,ErrorCode"));
    } else if (!reply.succeeded("ResponseString")) {
        LOG_ERROR(name +
                  QStringLiteral(" failed, ErrorCode[%1]").arg(reply.response.value("StatusCode").toInt(-1)));
    } else {
        LOG_INFO(name + " Succeed");
        if (data)
            *data = reply.response.value("Data").toObject();
        return true;
    }
    return false;
}

QJsonObject point(int x, int y)
{
    return {{"X", x}, {"Y", y}};
}

QJsonObject meteringMembers(const KAVRIX_IMAGE_EXPOSURE_S& exposure)
{
    const QJsonObject area{{"TopLeft", point(exposure.meteringLeft, exposure.meteringTop)},
                           {"BottomRight", point(exposure.meteringRight, exposure.meteringBottom)}};
    return {{"Mode", exposure.meteringMode},
            {"RefBrightness", exposure.meteringRefBrightness},
            {"HoldTime", exposure.meteringHoldTime},
            {"Area", area}};
}

QJsonObject shutterMembers(const KAVRIX_IMAGE_EXPOSURE_S& exposure, const KAVRIX_IMAGE_CAP_S& capability)
{
    QJsonObject members{{"Shutter", exposure.shutter},
                        {"MinShutter", exposure.minShutter},
                        {"MaxShutter", exposure.maxShutter}};
    if (capability.slowShutterSupported) {
        members.insert("IsEnableSlowShutter", exposure.isEnableSlowShutter);
        members.insert("SlowestShutter", exposure.slowestShutter);
    }
    return members;
}

QJsonObject dayNightMembers(const KAVRIX_IMAGE_EXPOSURE_S& exposure, const KAVRIX_IMAGE_CAP_S& capability)
{
    QJsonObject members;
    if (capability.dayNightModeNum)
        members.insert("Mode", exposure.dayNightMode);
    if (capability.dayNightSensitivitySupported)
        members.insert("Sensitivity", exposure.dayNightSensitivity);
    if (capability.dayNightTimeSupported)
        members.insert("Time", exposure.dayNightTime);
    return members;
}

QJsonObject exposureMembers(const KAVRIX_IMAGE_EXPOSURE_S& exposure, const KAVRIX_IMAGE_CAP_S& capability)
{
    QJsonObject members{
        {"AERecoveryTime", exposure.aeRecoveryTime},
        {"GainInfo",
         QJsonObject{{"Gain", exposure.gain}, {"MinGain", exposure.minGain}, {"MaxGain", exposure.maxGain}}}};
    if (capability.exposureModeNum)
        members.insert("Mode", exposure.mode);
    if (capability.compensationSupported)
        members.insert("CompensationLevel", exposure.compensationLevel);
    if (capability.hlcSensitivitySupported)
        members.insert("HLCSensitivity", exposure.hlcSensitivity);
    if (capability.irisSupported)
        members.insert("IrisInfo", QJsonObject{{"Iris", exposure.iris},
                                               {"MinIris", exposure.minIris},
                                               {"MaxIris", exposure.maxIris}});
    if (capability.shutterSupported)
        members.insert("ShutterInfo", shutterMembers(exposure, capability));
    if (capability.wdrSupported)
        members.insert("WideDynamic", QJsonObject{{"Mode", exposure.wideDynamicMode},
                                                  {"Level", exposure.wideDynamicLevel},
                                                  {"OpenSensitivity", exposure.wideDynamicOpenSensitivity},
                                                  {"CloseSensitivity", exposure.wideDynamicCloseSensitivity},
                                                  {"AntiFlicker", exposure.wideDynamicAntiFlicker}});
    if (capability.meteringFlag1 && capability.meteringFlag2)
        members.insert("Metering", meteringMembers(exposure));
    if (capability.dayNightSupported)
        members.insert("DayNight", dayNightMembers(exposure, capability));
    return members;
}

} // namespace

bool ModifyImageEnhanceInfo(const CUIDeviceBean& dev, const KAVRIX_IMAGE_ENHANCE_S& enhancement,
                            const KAVRIX_IMAGE_CAP_S& capability)
{
    QJsonObject members{{"Brightness", enhancement.brightness},
                        {"Contrast", enhancement.contrast},
                        {"Saturation", enhancement.saturation},
                        {"Sharpness", enhancement.sharpness}};
    if (int32_t(capability.rotationNum) > 0)
        members.insert("ImageRotation", enhancement.imageRotation);
    if (capability.nr2DSupported)
        members.insert("2DNoiseReduce", enhancement.noiseReduce2D);
    if (capability.nr3DSupported)
        members.insert("3DNoiseReduce", enhancement.noiseReduce3D);
    return exchange("ModifyImageEnhanceInfo", dev, "Enhance", KAVRIX_HTTP_WRITE, members);
}

bool ModifyExposeInfo(const CUIDeviceBean& dev, const KAVRIX_IMAGE_EXPOSURE_S& exposure,
                      const KAVRIX_IMAGE_CAP_S& capability)
{
    const QString group = QStringLiteral("Advanced/Exposure");
    QJsonObject present;
    if (!exchange("GetExposureInfo", dev, group, KAVRIX_HTTP_READ, {}, &present))
        return false;
    QJsonObject members = exposureMembers(exposure, capability);
    for (const char* kept : {"Metering", "AERecoveryTime"}) {
        if (members.contains(kept) && present.contains(kept))
            members.insert(kept, present.value(kept));
    }
    return exchange("ModifyExposeInfo", dev, group, KAVRIX_HTTP_WRITE, members);
}

bool ModifyLampCtrlInfo(const CUIDeviceBean& dev, const KAVRIX_IMAGE_LAMP_S& lamp,
                        const KAVRIX_IMAGE_CAP_S& capability)
{
    QJsonObject members{{"Enabled", lamp.enabled}, {"Type", lamp.type}};
    const auto first = std::begin(capability.lampTypes);
    const auto end = first + std::min<size_t>(capability.lampTypeNum, std::size(capability.lampTypes));
    const auto type = std::find_if(
        first, end, [&lamp](const KAVRIX_LAMP_TYPE_CAP_S& entry) { return entry.lampType == lamp.type; });
    if (type != end) {
        if (type->ctrlModeNum)
            members.insert("Mode", lamp.mode);
        if (type->nearLevelSupported)
            members.insert("NearLevel", lamp.nearLevel);
        if (type->midLevelSupported)
            members.insert("MiddleLevel", lamp.middleLevel);
        if (type->farLevelSupported)
            members.insert("FarLevel", lamp.farLevel);
        if (type->superFarLevelSupported)
            members.insert("SuperFarLevel", lamp.superFarLevel);
        if (type->laserAngleSupported)
            members.insert("LaserAngle", lamp.laserAngle);
    }
    return exchange("ModifyLampCtrlInfo", dev, "LampCtrl", KAVRIX_HTTP_WRITE, members);
}

bool ModifyWhiteBalanceInfo(const CUIDeviceBean& dev, const KAVRIX_WHITE_BALANCE_S& whiteBalance,
                            const KAVRIX_IMAGE_CAP_S& capability)
{
    QJsonObject members;
    if (capability.whiteBalanceModeNum)
        members = {{"Mode", whiteBalance.mode},
                   {"RedOffset", whiteBalance.redOffset},
                   {"BlueOffset", whiteBalance.blueOffset}};
    return exchange("ModifyWhiteBalanceInfo", dev, "WhiteBalance", KAVRIX_HTTP_WRITE, members);
}
