/*
 * Builds the binary records that answer capability queries. capabilityRecord looks up the device's
 * profile, chooses a builder by code and turns the filled struct into bytes. Each struct starts
 * zeroed, so whatever a builder leaves out stays 0. Some lists come from the profile, others are
 * fixed here and the same whichever profile is used; the scene conditions come from the device's
 * own traits.
 */
#include "Capabilities.h"

#include "Device.h"
#include "Profile.h"
#include "RecordFields.h"

#include <QJsonArray>

// The areas, contents and content types vary with the profile. The support flags and the time,
// date and font style codes are the same for every device that has one.
static KAVRIX_OSD_CAP_S osdCapability(const Profile& profile)
{
    KAVRIX_OSD_CAP_S cap{};
    cap.osdSupported = 1;
    cap.fontSizeSupported = 1;
    cap.fontColorSupported = 1;
    cap.areaNum = profile.osdAreas;
    cap.contentNum = profile.osdContents;
    cap.areaContentNum = profile.osdContentsOfArea;
    setList(cap.contentTypeNum, cap.contentTypes, profile.osdTypes);
    setList(cap.timeFormatNum, cap.timeFormats, Profile::Codes{0, 1, 2, 3, 5, 6});
    setList(cap.dateFormatNum, cap.dateFormats,
            Profile::Codes{0, 1, 100, 101, 102, 103, 104, 105, 106, 107, 108});
    setList(cap.fontStyleNum, cap.fontStyles, Profile::Codes{0, 1, 2, 3});
    return cap;
}

static KAVRIX_VIDEO_ENCODE_CAP_S encodingCapability(const Profile& profile)
{
    KAVRIX_VIDEO_ENCODE_CAP_S cap{};
    setList(cap.formatNum, cap.formats, profile.formats);
    cap.iFrameIntervalMin = 5;
    cap.iFrameIntervalMax = 250;
    setList(cap.gopTypeNum, cap.gopTypes, Profile::Codes{0, 1, 2});
    setList(cap.captureModeNum, cap.captureModes, profile.captureModes);
    // The count follows the profile's streams, and the position in that list serves as the stream
    // type: three streams get the types 0, 1 and 2.
    cap.streamCapNum = uint32_t(profile.streams.size());
    for (uint32_t i = 0; i < cap.streamCapNum; ++i) {
        // A reference into the record, so that the lists and rates below land in the record itself
        // and not in a copy.
        KAVRIX_STREAM_CAP_S& stream = cap.streamCaps[i];
        stream.streamType = i;
        setList(stream.resolutionNum, stream.resolutions, profile.streams[i]);
        // Only the main stream follows the fastest capture mode.
        for (const KAVRIX_CAPTURE_MODE_S& mode : profile.captureModes)
            stream.maxFrameRate = std::max(stream.maxFrameRate, i == 0 ? mode.frameRate : 30);
        // Overwrites the rate worked out above. With capture modes of 30 and 60, stream 0 has 60
        // and the others 30 by now; a profile that doesn't tell its rates reports 0 for all of
        // them.
        if (!profile.tellsFrameRate)
            stream.maxFrameRate = 0;
        stream.maxMjpegFrameRate = 12;
        setList(stream.h264SmartModeNum, stream.h264SmartModes, profile.smartModes);
        setList(stream.h265SmartModeNum, stream.h265SmartModes, profile.smartModes);
    }
    return cap;
}

// Fills the exposure part of a record that imageCapability has begun. The mode lists are given for
// every profile, the rest only for one with exposure details.
static void setExposure(KAVRIX_IMAGE_CAP_S& cap, const Profile& profile)
{
    setList(cap.exposureModeNum, cap.exposureModes, profile.exposureModes);
    setList(cap.wdrModeNum, cap.wdrModes, profile.wideDynamicModes);
    // Derived from the list just written, so the flag can't contradict it: an empty list of modes
    // means no support. It has to stay after the setList call that sets the count.
    cap.wdrSupported = cap.wdrModeNum > 0;
    // Leaves the fields below at 0, which takes the shutter and day/night lists out of the answer
    // together with their flags.
    if (!profile.exposureDetails)
        return;
    cap.compensationSupported = 1;
    cap.irisSupported = 1;
    cap.gainMax = 100;
    cap.hlcSensitivitySupported = 1;
    cap.meteringFlag1 = 1;
    cap.meteringFlag2 = 1;
    cap.shutterSupported = 1;
    setList(cap.shutterNum, cap.shutters,
            Profile::Codes{25, 30, 50, 60, 100, 120, 250, 500, 1000, 2000, 4000, 8000, 100000});
    cap.slowShutterSupported = 1;
    setList(cap.slowestShutterNum, cap.slowestShutters, Profile::Codes{25, 20, 15, 12, 10, 8, 6});
    cap.dayNightSupported = 1;
    setList(cap.dayNightModeNum, cap.dayNightModes, Profile::Codes{0, 1, 2});
    cap.dayNightSensitivitySupported = 1;
    cap.dayNightTimeSupported = 1;
}

static KAVRIX_IMAGE_CAP_S imageCapability(const Profile& profile, const Device& device)
{
    KAVRIX_IMAGE_CAP_S cap{};
    setList(cap.rotationNum, cap.rotationModes, profile.rotations);
    cap.sharpnessSupported = profile.sharpness;
    cap.nr2DSupported = profile.noiseReduction;
    cap.nr3DSupported = profile.noiseReduction;
    for (const Profile::Lamp& lamp : profile.lamps) {
        // The count serves as the index of the next free entry and goes up in the same step, so it
        // matches the entries filled when the loop ends.
        KAVRIX_LAMP_TYPE_CAP_S& type = cap.lampTypes[cap.lampTypeNum++];
        type.lampType = lamp.type;
        setList(type.ctrlModeNum, type.ctrlModes, lamp.modes);
        type.nearLevelSupported = 1;
        // The near level is there for every lamp; middle and far come together or not at all.
        type.midLevelSupported = lamp.middleAndFar;
        type.farLevelSupported = lamp.middleAndFar;
    }
    setExposure(cap, profile);
    setList(cap.whiteBalanceModeNum, cap.whiteBalanceModes, profile.whiteBalanceModes);
    setList(cap.sceneTypeNum, cap.sceneTypes, profile.sceneTypes);
    // Without scene types the flag and the conditions stay 0, even when the device's traits name
    // some conditions.
    if (cap.sceneTypeNum > 0) {
        cap.sceneSupported = 1;
        Profile::Codes conditions;
        // A device whose traits hold no such array gets the single condition 0. An array that is
        // there but empty gives an empty list.
        for (const QJsonValue& condition : device.traits.value("sceneConditions").toArray({0}))
            conditions.push_back(condition.toInt());
        setList(cap.sceneCondNum, cap.sceneConds, conditions);
    }
    return cap;
}

static KAVRIX_AUDIO_CAP_S audioCapability(const Profile& profile)
{
    KAVRIX_AUDIO_CAP_S cap{};
    // The test yields 1 or 0: one input however many formats there are, none without a format.
    cap.audioInputNum = !profile.audioFormats.empty();
    for (const Profile::AudioFormat& format : profile.audioFormats) {
        KAVRIX_AUDIO_FORMAT_CAP_S& entry = cap.formatCaps[cap.formatCapNum++];
        entry.audioFormat = format.format;
        setList(entry.sampleRateNum, entry.sampleRates, format.sampleRates);
    }
    return cap;
}

QByteArray capabilityRecord(const Device& device, int code)
{
    const Profile* profile = profileOf(device);
    // A device without a profile gives the same empty answer as an unknown code.
    if (!profile)
        return {};
    switch (code) {
    case KAVRIX_CAP_OSD:
        return toBytes(osdCapability(*profile));
    case KAVRIX_CAP_ENCODE:
        return toBytes(encodingCapability(*profile));
    case KAVRIX_CAP_IMAGE:
        return toBytes(imageCapability(*profile, device));
    case KAVRIX_CAP_AUDIO:
        return toBytes(audioCapability(*profile));
    case KAVRIX_CAP_NIC: {
        KAVRIX_NIC_CAP_S cap{};
        setList(cap.workingModeNum, cap.workingModes, profile->workingModes);
        return toBytes(cap);
    }
    case KAVRIX_CAP_ALARM: {
        KAVRIX_ALARM_CAP_S cap{};
        cap.bIsSupportDetectionCfg = profile->motionDetection;
        return toBytes(cap);
    }
    }
    return {};
}
