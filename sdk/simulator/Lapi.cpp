#include "Lapi.h"

#include "Configuration.h"
#include "DefaultRecords.h"
#include "Device.h"
#include "KavrixSDK.h"
#include "RecordFields.h"
#include "Site.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QStringList>

#include <cstddef>

namespace
{

/// What a device does with a request: the members of "Data", or why it refuses.
struct Answer {
    QJsonObject data;
    const char* refusal = nullptr;
};

Answer refused(const char* why)
{
    return {{}, why};
}

struct LapiRequest {
    Device& device;
    QStringList path; ///< what follows the version, split at "/"
    bool write;
    QJsonObject body;
};

// Picture settings: members of configuration records

/// A 32-bit number of a record; "A.B" stands for member B of the object A.
struct Member {
    const char* name;
    size_t offset;
};

#define FIELD(record, field) offsetof(KAVRIX_##record##_S, field)

constexpr Member enhanceMembers[] = {
    {"Brightness", FIELD(IMAGE_ENHANCE, brightness)},
    {"Contrast", FIELD(IMAGE_ENHANCE, contrast)},
    {"Saturation", FIELD(IMAGE_ENHANCE, saturation)},
    {"Sharpness", FIELD(IMAGE_ENHANCE, sharpness)},
    {"ImageRotation", FIELD(IMAGE_ENHANCE, imageRotation)},
    {"2DNoiseReduce", FIELD(IMAGE_ENHANCE, noiseReduce2D)},
    {"3DNoiseReduce", FIELD(IMAGE_ENHANCE, noiseReduce3D)},
};

constexpr Member exposureMembers[] = {
    {"Mode", FIELD(IMAGE_EXPOSURE, mode)},
    {"CompensationLevel", FIELD(IMAGE_EXPOSURE, compensationLevel)},
    {"HLCSensitivity", FIELD(IMAGE_EXPOSURE, hlcSensitivity)},
    {"IrisInfo.Iris", FIELD(IMAGE_EXPOSURE, iris)},
    {"IrisInfo.MinIris", FIELD(IMAGE_EXPOSURE, minIris)},
    {"IrisInfo.MaxIris", FIELD(IMAGE_EXPOSURE, maxIris)},
    {"ShutterInfo.Shutter", FIELD(IMAGE_EXPOSURE, shutter)},
    {"ShutterInfo.MinShutter", FIELD(IMAGE_EXPOSURE, minShutter)},
    {"ShutterInfo.MaxShutter", FIELD(IMAGE_EXPOSURE, maxShutter)},
    {"ShutterInfo.IsEnableSlowShutter", FIELD(IMAGE_EXPOSURE, isEnableSlowShutter)},
    {"ShutterInfo.SlowestShutter", FIELD(IMAGE_EXPOSURE, slowestShutter)},
    {"GainInfo.Gain", FIELD(IMAGE_EXPOSURE, gain)},
    {"GainInfo.MinGain", FIELD(IMAGE_EXPOSURE, minGain)},
    {"GainInfo.MaxGain", FIELD(IMAGE_EXPOSURE, maxGain)},
    {"WideDynamic.Mode", FIELD(IMAGE_EXPOSURE, wideDynamicMode)},
    {"WideDynamic.Level", FIELD(IMAGE_EXPOSURE, wideDynamicLevel)},
    {"WideDynamic.OpenSensitivity", FIELD(IMAGE_EXPOSURE, wideDynamicOpenSensitivity)},
    {"WideDynamic.CloseSensitivity", FIELD(IMAGE_EXPOSURE, wideDynamicCloseSensitivity)},
    {"WideDynamic.AntiFlicker", FIELD(IMAGE_EXPOSURE, wideDynamicAntiFlicker)},
    {"Metering.Mode", FIELD(IMAGE_EXPOSURE, meteringMode)},
    {"Metering.RefBrightness", FIELD(IMAGE_EXPOSURE, meteringRefBrightness)},
    {"Metering.HoldTime", FIELD(IMAGE_EXPOSURE, meteringHoldTime)},
    {"Metering.Area.TopLeft.X", FIELD(IMAGE_EXPOSURE, meteringLeft)},
    {"Metering.Area.TopLeft.Y", FIELD(IMAGE_EXPOSURE, meteringTop)},
    {"Metering.Area.BottomRight.X", FIELD(IMAGE_EXPOSURE, meteringRight)},
    {"Metering.Area.BottomRight.Y", FIELD(IMAGE_EXPOSURE, meteringBottom)},
    {"DayNight.Mode", FIELD(IMAGE_EXPOSURE, dayNightMode)},
    {"DayNight.Sensitivity", FIELD(IMAGE_EXPOSURE, dayNightSensitivity)},
    {"DayNight.Time", FIELD(IMAGE_EXPOSURE, dayNightTime)},
    {"AERecoveryTime", FIELD(IMAGE_EXPOSURE, aeRecoveryTime)},
};

constexpr Member lampMembers[] = {
    {"Enabled", FIELD(IMAGE_LAMP, enabled)},
    {"Type", FIELD(IMAGE_LAMP, type)},
    {"Mode", FIELD(IMAGE_LAMP, mode)},
    {"NearLevel", FIELD(IMAGE_LAMP, nearLevel)},
    {"MiddleLevel", FIELD(IMAGE_LAMP, middleLevel)},
    {"FarLevel", FIELD(IMAGE_LAMP, farLevel)},
    {"SuperFarLevel", FIELD(IMAGE_LAMP, superFarLevel)},
    {"LaserAngle", FIELD(IMAGE_LAMP, laserAngle)},
};

constexpr Member whiteBalanceMembers[] = {
    {"Mode", FIELD(WHITE_BALANCE, mode)},
    {"RedOffset", FIELD(WHITE_BALANCE, redOffset)},
    {"BlueOffset", FIELD(WHITE_BALANCE, blueOffset)},
};

#undef FIELD

QJsonValue memberOf(const QJsonObject& object, const QString& name)
{
    const int dot = name.indexOf('.');
    return dot < 0 ? object.value(name)
                   : memberOf(object.value(name.left(dot)).toObject(), name.mid(dot + 1));
}

void setMember(QJsonObject& object, const QString& name, int value)
{
    const int dot = name.indexOf('.');
    if (dot < 0) {
        object.insert(name, value);
        return;
    }
    QJsonObject inner = object.value(name.left(dot)).toObject();
    setMember(inner, name.mid(dot + 1), value);
    object.insert(name.left(dot), inner);
}

template <size_t Count>
Answer answerImage(const LapiRequest& request, int channel, int readCommand, int writeCommand,
                   const Member (&members)[Count])
{
    QByteArray record;
    if (readRecord(request.device, channel, readCommand, record) != KAVRIX_ERROR_NONE)
        return refused("Invalid Channel");
    Answer answer;
    for (const Member& member : members) {
        int32_t value;
        std::memcpy(&value, record.constData() + member.offset, sizeof value);
        if (!request.write) {
            setMember(answer.data, member.name, value);
            continue;
        }
        value = memberOf(request.body, member.name).toInt(value);
        std::memcpy(record.data() + member.offset, &value, sizeof value);
    }
    if (request.write && writeRecord(request.device, channel, writeCommand, record) != KAVRIX_ERROR_NONE)
        return refused("Invalid Arguments");
    return answer;
}

// Switches of one number

int32_t switchState(const Device& device, int record)
{
    const QByteArray kept = device.records.value(record, 0);
    return fromBytes<int32_t>(kept.isEmpty() ? defaultRecord(device, 0, record) : kept);
}

Answer answerSwitch(const LapiRequest& request, int record, const char* member, bool restarts)
{
    const int32_t state = switchState(request.device, record);
    if (!request.write)
        return {{{member, state}}};
    const QJsonValue wanted = request.body.value(QLatin1String(member));
    if (!wanted.isDouble())
        return refused("Invalid Arguments");
    request.device.records.set(record, 0, toBytes(int32_t(wanted.toInt() != 0)));
    if (restarts && (wanted.toInt() != 0) != (state != 0))
        Site::instance().restart(request.device);
    return {};
}

/// What a display controller lets configure.
bool displayerHas(const Device& device, const char* feature)
{
    return device.isDisplayControl() &&
           device.traits.value("displayer").toArray().contains(QLatin1String(feature));
}

// Texts that are only kept

Answer answerKept(const LapiRequest& request, int record)
{
    QJsonObject kept = QJsonDocument::fromJson(request.device.records.value(record, 0)).object();
    if (!request.write)
        return {kept};
    for (auto member = request.body.begin(); member != request.body.end(); ++member)
        kept.insert(member.key(), member.value());
    request.device.records.set(record, 0, QJsonDocument(kept).toJson(QJsonDocument::Compact));
    return {};
}

Answer answerManagerServer(const LapiRequest& request, int channel)
{
    QByteArray record;
    if (request.write ||
        readRecord(request.device, channel, KAVRIX_GET_MANAGER_SERVER, record) != KAVRIX_ERROR_NONE)
        return refused("Not Supported");
    const QByteArray server = textOf(fromBytes<KAVRIX_MANAGER_SERVER_S>(record).serverIp);
    const int online =
        !server.isEmpty() && server != "0.0.0.0" && !request.device.traits.value("offlineAtServer").toBool();
    const QJsonObject status{{"Num", 1},
                             {"ServerStatusList", QJsonArray{QJsonObject{{"Index", 0}, {"Online", online}}}}};
    return {{{"StatusParam", QJsonObject{{"ManagerServer", status}}}}};
}

Answer answerRequest(const LapiRequest& request)
{
    const Device& device = request.device;
    // The channel is the second part of the path of everything that has one.
    QStringList path = request.path;
    bool hasChannel = false;
    const int channel = path.value(1).toInt(&hasChannel);
    if (hasChannel)
        path[1] = "N";
    const QString what = path.join('/');

    if (what == "Channels/N/Image/Enhance")
        return answerImage(request, channel, KAVRIX_GET_IMAGE_ENHANCE, KAVRIX_SET_IMAGE_ENHANCE,
                           enhanceMembers);
    if (what == "Channels/N/Image/Advanced/Exposure")
        return answerImage(request, channel, KAVRIX_GET_IMAGE_EXPOSURE, KAVRIX_SET_IMAGE_EXPOSURE,
                           exposureMembers);
    if (what == "Channels/N/Image/LampCtrl")
        return answerImage(request, channel, KAVRIX_GET_IMAGE_LAMP, KAVRIX_SET_IMAGE_LAMP, lampMembers);
    if (what == "Channels/N/Image/WhiteBalance")
        return answerImage(request, channel, KAVRIX_GET_WHITE_BALANCE, KAVRIX_SET_WHITE_BALANCE,
                           whiteBalanceMembers);

    if (what == "Channel/N/Plan/WeekPlanStatus/SDStorage" && channel == 0)
        return answerSwitch(request, RecordPlanRecord, "Enable", false);
    if (what == "Channel/N/System/DeviceStatus/ManagerServer")
        return answerManagerServer(request, channel);

    const bool manageService = displayerHas(device, "ManageService");
    const bool kvm = displayerHas(device, "KVM");
    if (what == "System/Displayer/WEBCapabilities" && device.isDisplayControl() && !request.write)
        return {{{"SupportManageServiceCfg", int(manageService)}, {"SupportKVMCfg", int(kvm)}}};
    if (what == "System/ManageServiceStatus" && manageService)
        return answerSwitch(request, ManageServiceRecord, "Enabled", true);
    if (what == "Channels/System/Displayer/KVMStatus" && kvm)
        return answerSwitch(request, KvmRecord, "Enabled", true);

    if (what == "VideoIntercom/DeviceInfo/VICProtocolInfo" && (device.type == 4 || device.type == 5))
        return answerKept(request, IntercomProtocolRecord);
    if (what == "Network/HttpAuth")
        return answerKept(request, HttpAuthRecord);
    if (what == "Network/RtspAuth")
        return answerKept(request, RtspAuthRecord);
    return refused("Not Supported");
}

} // namespace

QByteArray answerLapi(Device& device, const QByteArray& path, int method, const QByteArray& body)
{
    static const char root[] = "/LAPI/V1.0/";
    const QJsonDocument document = QJsonDocument::fromJson(body);
    Answer answer;
    if (!path.startsWith(root) || (method != KAVRIX_HTTP_READ && method != KAVRIX_HTTP_WRITE))
        answer = refused("Not Supported");
    // The body of a read says nothing, whatever it is.
    else if (method == KAVRIX_HTTP_WRITE && !document.isObject())
        answer = refused("Invalid Arguments");
    else
        answer = answerRequest({device, QString::fromUtf8(path.mid(int(sizeof root) - 1)).split('/'),
                                method == KAVRIX_HTTP_WRITE, document.object()});

    if (method == KAVRIX_HTTP_WRITE && !answer.refusal)
        Site::instance().changed(device);
    const QString outcome = answer.refusal ? answer.refusal : "Succeed";
    const QJsonObject response{{"ResponseString", outcome},
                               {"StatusString", outcome},
                               {"StatusCode", answer.refusal ? 1 : 0},
                               {"Data", answer.data}};
    return QJsonDocument(QJsonObject{{"Response", response}}).toJson(QJsonDocument::Compact);
}
