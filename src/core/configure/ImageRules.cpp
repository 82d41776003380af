#include "configure/ImageRules.h"

#include "configure/SceneSchedule.h"

#include <QCoreApplication>

#include <algorithm>

namespace ImageRules
{
namespace
{

struct Texts {
    Q_DECLARE_TR_FUNCTIONS(CAdvImageWgt)
};

enum ExposureMode {
    Custom = 1,
    ShutterPriority = 2,
    IrisPriority = 3,
    GainPriority = 4,
    Manual = 7,
    LowMotionBlur = 8
};
enum LampType { WhiteLight = 1, Infrared = 2, HousingInfrared = 4 };
enum LampMode { LampManual = 3, LampAlwaysOn = 7 };

bool isOneOf(int value, std::initializer_list<int> values)
{
    return std::find(values.begin(), values.end(), value) != values.end();
}

/// `textOf` answers an empty text for a value that it doesn't know.
template <size_t Room, class TextOf>
Choices choices(const int32_t (&values)[Room], uint32_t count, TextOf textOf)
{
    Choices found;
    for (size_t i = 0; i < std::min<size_t>(count, Room); ++i) {
        const QString text = textOf(values[i]);
        if (!text.isEmpty())
            found.append({values[i], text});
    }
    return found;
}

/// For values that count from 0.
auto byPosition(const QStringList& texts)
{
    return [texts](int value) { return texts.value(value); };
}

QString shutterText(int value)
{
    if (value == 0)
        return Texts::tr("Automatic");
    const bool known =
        isOneOf(value, {1,   2,   3,   4,   6,   8,   10,  12,   15,   20,   25,   30,    50,    60,
                        100, 120, 150, 180, 200, 250, 500, 1000, 2000, 4000, 8000, 50000, 100000});
    return known ? QStringLiteral("1/%1").arg(value) : QString();
}

size_t lampTypeCount(const KAVRIX_IMAGE_CAP_S& capability)
{
    return std::min<size_t>(capability.lampTypeNum, std::size(capability.lampTypes));
}

const KAVRIX_LAMP_TYPE_CAP_S* firstLampEntry(const KAVRIX_IMAGE_CAP_S& capability, int type)
{
    for (size_t i = 0; i < lampTypeCount(capability); ++i) {
        if (capability.lampTypes[i].lampType == type)
            return &capability.lampTypes[i];
    }
    return nullptr;
}

LampLevels levelsOf(const KAVRIX_LAMP_TYPE_CAP_S& entry)
{
    return {entry.nearLevelSupported != 0, entry.midLevelSupported != 0, entry.farLevelSupported != 0};
}

/// Of a type that is listed twice the later entry holds.
std::optional<LampLevels> offeredLevels(const KAVRIX_IMAGE_CAP_S& capability, int type)
{
    std::optional<LampLevels> levels;
    for (size_t i = 0; i < lampTypeCount(capability); ++i) {
        if (capability.lampTypes[i].lampType == type)
            levels = levelsOf(capability.lampTypes[i]);
    }
    return levels;
}

} // namespace

Choices rotations(const KAVRIX_IMAGE_CAP_S& capability)
{
    const QChar degrees(0xB0);
    return choices(capability.rotationModes, capability.rotationNum,
                   byPosition({Texts::tr("Normal"), Texts::tr("Flip Vertical"), Texts::tr("Flip Horizontal"),
                               Texts::tr("180%1").arg(degrees), Texts::tr("90%1 Clockwise").arg(degrees),
                               Texts::tr("90%1 Anti-clockwise").arg(degrees)}));
}

Choices exposureModes(const KAVRIX_IMAGE_CAP_S& capability)
{
    return choices(
        capability.exposureModes, capability.exposureModeNum,
        byPosition({Texts::tr("Automatic"), Texts::tr("Custom"), Texts::tr("Shutter Priority"),
                    Texts::tr("Iris Priority"), Texts::tr("Gain Priority"), Texts::tr("Indoor 50Hz"),
                    Texts::tr("Indoor 60Hz"), Texts::tr("Manual"), Texts::tr("Low Motion Blur")}));
}

Choices shutters(const KAVRIX_IMAGE_CAP_S& capability)
{
    return choices(capability.shutters, capability.shutterNum, shutterText);
}

Choices slowestShutters(const KAVRIX_IMAGE_CAP_S& capability)
{
    return choices(capability.slowestShutters, capability.slowestShutterNum, shutterText);
}

Choices dayNightModes(const KAVRIX_IMAGE_CAP_S& capability)
{
    return choices(capability.dayNightModes, capability.dayNightModeNum,
                   byPosition({Texts::tr("Automatic"), Texts::tr("Day-color"), Texts::tr("Night-monochrome"),
                               Texts::tr("Trigger Color-to-Monochrome")}));
}

Choices wideDynamicModes(const KAVRIX_IMAGE_CAP_S& capability)
{
    return choices(capability.wdrModes, capability.wdrModeNum,
                   byPosition({Texts::tr("Off"), Texts::tr("On"), Texts::tr("Automatic")}));
}

Choices lampTypes(const KAVRIX_IMAGE_CAP_S& capability)
{
    int32_t types[std::extent_v<decltype(capability.lampTypes)>];
    std::transform(std::begin(capability.lampTypes), std::end(capability.lampTypes), types,
                   [](const KAVRIX_LAMP_TYPE_CAP_S& entry) { return entry.lampType; });
    return choices(types, capability.lampTypeNum,
                   byPosition({Texts::tr("No Illumination"), Texts::tr("White Light"), Texts::tr("Infrared"),
                               Texts::tr("Laser Device"), Texts::tr("Housing IR illuminator")}));
}

Choices lampModes(const KAVRIX_IMAGE_CAP_S& capability, int lampType)
{
    const KAVRIX_LAMP_TYPE_CAP_S* entry = firstLampEntry(capability, lampType);
    if (!entry)
        return {};
    return choices(entry->ctrlModes, entry->ctrlModeNum,
                   byPosition({Texts::tr("Global Mode"), Texts::tr("Overexposure Restrain"),
                               Texts::tr("Road"), Texts::tr("Manual"), Texts::tr("Park"),
                               Texts::tr("Auto Sensitivity Control"), Texts::tr("Indoor Auto"),
                               Texts::tr("Manual-Always On"), Texts::tr("Nighttime Video Detection")}));
}

Choices whiteBalanceModes(const KAVRIX_IMAGE_CAP_S& capability)
{
    return choices(capability.whiteBalanceModes, capability.whiteBalanceModeNum,
                   byPosition({Texts::tr("Automatic"), Texts::tr("Fine Tune"), Texts::tr("Indoor"),
                               Texts::tr("Outdoor"), Texts::tr("Auto Mercury Lamp"),
                               Texts::tr("Night Fine Tune"), Texts::tr("Auto Sodium Lamp"), Texts::tr("Lock"),
                               Texts::tr("Adaptive Night Fine Tune"), Texts::tr("Auto 2")}));
}

Choices sceneTypes(const KAVRIX_IMAGE_CAP_S& capability)
{
    return choices(capability.sceneTypes, capability.sceneTypeNum,
                   [](int type) { return Texts::tr(SceneSchedule::sceneTypeName(type)); });
}

Choices sensitivities()
{
    return {
        {0, Texts::tr("Ultra-low")}, {1, Texts::tr("Low")}, {5, Texts::tr("Medium")}, {9, Texts::tr("High")}};
}

int sensitivityStep(int sensitivity)
{
    if (sensitivity < 0 || sensitivity > 6)
        return 9;
    return sensitivity > 3 ? 5 : std::min(sensitivity, 1);
}

ExposureControls exposureControls(int mode, int wideDynamicMode)
{
    ExposureControls controls{};
    controls.ranges = mode == Custom;
    controls.shutter = isOneOf(mode, {ShutterPriority, Manual, LowMotionBlur});
    controls.gain = mode == Manual;
    controls.slowShutter = mode != IrisPriority;
    controls.compensation = mode != Manual;
    controls.wideDynamicLevel = wideDynamicMode != 0 && !isOneOf(mode, {IrisPriority, GainPriority, Manual});
    return controls;
}

bool switchesByItself(int dayNightMode)
{
    return dayNightMode == 0;
}

bool isShutterRangeValid(const KAVRIX_IMAGE_EXPOSURE_S& exposure)
{
    return uint32_t(exposure.maxShutter) <= uint32_t(exposure.minShutter);
}

bool isGainRangeValid(const KAVRIX_IMAGE_EXPOSURE_S& exposure)
{
    return uint32_t(exposure.minGain) <= uint32_t(exposure.maxGain);
}

std::optional<LampLevels> lampLevelsAsRead(const KAVRIX_IMAGE_CAP_S& capability, int type, int mode,
                                           bool lapi)
{
    const bool byHand =
        lapi ? type == WhiteLight
             : mode == LampAlwaysOn || (mode == LampManual && isOneOf(type, {Infrared, HousingInfrared}));
    return byHand ? offeredLevels(capability, type) : LampLevels();
}

std::optional<LampLevels> lampLevelsAfterChange(const KAVRIX_IMAGE_CAP_S& capability, int type, int mode,
                                                bool lapi)
{
    if (!lapi)
        return isOneOf(mode, {LampManual, LampAlwaysOn}) ? offeredLevels(capability, type) : LampLevels();
    const KAVRIX_LAMP_TYPE_CAP_S* entry = firstLampEntry(capability, type);
    return entry && type == WhiteLight ? levelsOf(*entry) : LampLevels();
}

bool hasColourOffsets(int whiteBalanceMode)
{
    enum { FineTune = 1, NightFineTune = 5, AdaptiveNightFineTune = 8 };
    return isOneOf(whiteBalanceMode, {FineTune, NightFineTune, AdaptiveNightFineTune});
}

} // namespace ImageRules
