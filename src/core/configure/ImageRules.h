#pragma once

#include "KavrixSDK.h"

#include <QList>
#include <QString>

#include <optional>

/// What the image page offers for a channel, and how its controls depend on each other.
namespace ImageRules
{

/// An entry of a combo box.
struct Choice {
    int value;
    QString text;
};
using Choices = QList<Choice>;

// The values that the capability lists, in its order. Those without a text are left out.
Choices rotations(const KAVRIX_IMAGE_CAP_S& capability);
Choices exposureModes(const KAVRIX_IMAGE_CAP_S& capability);
Choices shutters(const KAVRIX_IMAGE_CAP_S& capability);
Choices slowestShutters(const KAVRIX_IMAGE_CAP_S& capability);
Choices dayNightModes(const KAVRIX_IMAGE_CAP_S& capability);
Choices wideDynamicModes(const KAVRIX_IMAGE_CAP_S& capability);
Choices lampTypes(const KAVRIX_IMAGE_CAP_S& capability);
Choices lampModes(const KAVRIX_IMAGE_CAP_S& capability, int lampType);
Choices whiteBalanceModes(const KAVRIX_IMAGE_CAP_S& capability);
Choices sceneTypes(const KAVRIX_IMAGE_CAP_S& capability);
/// The four steps of the day and night sensitivity, with the values that are written for them.
Choices sensitivities();
/// The one of those values that stands for a device's own.
int sensitivityStep(int sensitivity);

/// Which exposure controls can be used.
struct ExposureControls {
    bool ranges; ///< shutter and gain have a lower and an upper end in place of one value
    bool shutter;
    bool gain;
    bool slowShutter;
    bool compensation;
    bool wideDynamicLevel;
};
ExposureControls exposureControls(int mode, int wideDynamicMode);
/// Sensitivity and switching time count only while the channel switches by itself.
bool switchesByItself(int dayNightMode);
/// Shutters are the N of 1/N s, so the slowest has the smaller number. Equal ends pass.
bool isShutterRangeValid(const KAVRIX_IMAGE_EXPOSURE_S& exposure);
bool isGainRangeValid(const KAVRIX_IMAGE_EXPOSURE_S& exposure);

/// How a channel is reached decides whether its lamp and its slow shutter can be set.
struct Access {
    qint64 type = 0; ///< of the recorder's channel list; 0 on a camera
    bool lapi = false;

    bool showsLampAndSlowShutter() const { return lapi || type == 2; }
    bool hidesLampAndSlowShutter() const { return !lapi && type == 1; }
    bool writesSlowShutter() const { return !lapi && (type == 0 || type == 2); }
    int highestLampLevel() const { return lapi ? 10 : 1000; }
};

/// Which level fields of the lamp are on show.
struct LampLevels {
    bool nearLevel = false;
    bool midLevel = false;
    bool farLevel = false;
};
constexpr int NoIllumination = 0;
/// For a record that was just read. Nothing when the fields stay as they are.
std::optional<LampLevels> lampLevelsAsRead(const KAVRIX_IMAGE_CAP_S& capability, int type, int mode,
                                           bool lapi);
/// After the user has changed the lighting type or the control mode.
std::optional<LampLevels> lampLevelsAfterChange(const KAVRIX_IMAGE_CAP_S& capability, int type, int mode,
                                                bool lapi);

bool hasColourOffsets(int whiteBalanceMode);

} // namespace ImageRules
