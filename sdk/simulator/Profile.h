#pragma once

#include "KavrixSDK.h"

#include <vector>

struct Device;

/// What a kind of device can do, in the codes of the capability records. The values here are a rich camera's;
/// Profile.cpp says how the others differ.
struct Profile {
    using Codes = std::vector<int>;
    using Resolutions = std::vector<KAVRIX_RESOLUTION_CAP_S>;

    // On-screen display
    int osdAreas = 8;
    int osdContents = 8;
    int osdContentsOfArea = 8;
    Codes osdTypes = {1, 2, 12, 16, 17, 21};

    // Encoding
    Codes formats = {0, 1, 2};
    Codes smartModes = {0, 1, 2};
    std::vector<KAVRIX_CAPTURE_MODE_S> captureModes = {{2688, 1520, 30}, {1920, 1080, 60}};
    bool tellsFrameRate = true; ///< otherwise the capture mode's holds
    /// Of the main, the sub and the third stream. The first one's bit rates hold for the whole stream.
    std::vector<Resolutions> streams = {
        {{2688, 1520, 128, 16384, 0}, {1920, 1080, 128, 16384, 0}, {1280, 720, 128, 8192, 0}},
        {{1280, 720, 128, 8192, 0}, {720, 576, 128, 4096, 0}, {352, 288, 128, 2048, 0}},
        {{720, 576, 128, 4096, 0}, {352, 288, 128, 2048, 0}},
    };

    // Picture
    struct Lamp {
        int type;
        Codes modes;
        bool middleAndFar;
    };
    Codes rotations = {0, 1, 2, 3, 4, 5};
    bool sharpness = true;
    bool noiseReduction = true;
    std::vector<Lamp> lamps = {{1, {0, 3, 7}, false}, {2, {0, 1, 2, 3, 7}, true}};
    Codes exposureModes = {0, 1, 2, 3, 4, 5, 6, 7, 8};
    bool exposureDetails = true; ///< shutter, gain, compensation, metering, day and night
    Codes wideDynamicModes = {0, 1, 2};
    Codes whiteBalanceModes = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
    Codes sceneTypes = {1, 2, 3, 4, 7, 8, 9, 13, 14, 0};

    // Audio
    struct AudioFormat {
        int format;
        Codes sampleRates;
    };
    std::vector<AudioFormat> audioFormats = {{1, {0, 1}}, {2, {0}}, {6, {1, 4, 6}}};

    Codes workingModes = {0, 1, 3, 5}; ///< of the network card
    bool motionDetection = true;
};

/// Null for a device that has no capabilities, such as a platform.
const Profile* profileOf(const Device& device);
