#include "Profile.h"

#include "Device.h"

#include <map>

static Profile poorCamera()
{
    Profile p;
    p.osdAreas = 1;
    p.osdContents = 2;
    p.osdContentsOfArea = 2;
    p.osdTypes = {2, 1};
    p.formats = {1};
    p.smartModes = {};
    p.captureModes = {{1920, 1080, 30}};
    p.streams = {{{1920, 1080, 128, 8192, 0}, {1280, 720, 128, 8192, 0}}, {{704, 576, 128, 2048, 0}}};
    p.rotations = {0, 3};
    p.noiseReduction = false;
    p.lamps = {};
    p.exposureModes = {};
    p.exposureDetails = false;
    p.wideDynamicModes = {};
    p.whiteBalanceModes = {};
    p.sceneTypes = {};
    p.audioFormats = {};
    p.workingModes = {0, 3};
    p.motionDetection = false;
    return p;
}

static Profile recorder()
{
    Profile p;
    p.osdAreas = 2;
    p.osdContents = 3;
    p.osdContentsOfArea = 2;
    p.osdTypes = {1, 2, 12};
    p.formats = {1, 2};
    p.captureModes = {{2688, 1520, 30}};
    p.tellsFrameRate = false;
    p.streams.resize(2);
    p.sceneTypes = {};
    p.workingModes = {0, 5};
    return p;
}

static Profile doorStation()
{
    Profile p;
    p.osdAreas = 2;
    p.osdContents = 2;
    p.osdContentsOfArea = 2;
    p.osdTypes = {1, 2};
    p.formats = {1, 2};
    p.smartModes = {};
    p.captureModes = {{1920, 1080, 30}};
    p.streams = {{{1920, 1080, 128, 8192, 0}, {1280, 720, 128, 8192, 0}}, {{704, 576, 128, 2048, 0}}};
    p.lamps = {};
    p.exposureModes = {0, 1};
    p.wideDynamicModes = {};
    p.whiteBalanceModes = {0, 1};
    p.sceneTypes = {};
    p.audioFormats = {{2, {0}}};
    p.workingModes = {0, 3};
    return p;
}

/// The encoder channels of a display controller.
static Profile displayEncoder()
{
    Profile p = recorder();
    p.tellsFrameRate = true;
    p.captureModes = {{1920, 1080, 30}};
    p.streams = {{{1920, 1080, 128, 8192, 0}, {1280, 720, 128, 8192, 0}}};
    p.lamps = {};
    p.exposureModes = {};
    p.exposureDetails = false;
    p.wideDynamicModes = {};
    p.whiteBalanceModes = {};
    p.audioFormats = {{1, {0}}};
    return p;
}

const Profile* profileOf(const Device& device)
{
    // Never destroyed: devices are asked until the very end of the program.
    static const auto& profiles = *new std::map<QByteArray, Profile>{
        {"rich", {}},
        {"poor", poorCamera()},
        {"recorder", recorder()},
        {"door", doorStation()},
        {"display", displayEncoder()},
    };
    const auto found = profiles.find(device.profile);
    return found == profiles.end() ? nullptr : &found->second;
}
