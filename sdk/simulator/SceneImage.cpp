/*
 * Supplies the picture settings a channel starts with, and packs such settings into a scene
 * template or takes them out again. Packing is a plain byte copy at the start of reserved4, so
 * both directions depend on the same layout of SceneImage.
 */
#include "SceneImage.h"

#include "Device.h"

#include <cstring>

// Both copies below move a whole SceneImage, so the build stops if it outgrows the template's
// spare bytes.
static_assert(sizeof(SceneImage) <= sizeof(KAVRIX_SCENE_TEMPLATE_S::reserved4));

SceneImage defaultSceneImage(const Device& device, int channel)
{
    // Whatever isn't set below is zero, white balance included.
    SceneImage image{};
    image.enhance.brightness = 128;
    image.enhance.contrast = 128;
    image.enhance.saturation = 128;
    image.enhance.sharpness = 128;
    image.enhance.noiseReduce2D = 128;
    image.enhance.noiseReduce3D = 128;

    image.exposure.hlcSensitivity = 1;
    image.exposure.iris = 50;
    image.exposure.minIris = 10;
    image.exposure.maxIris = 100;
    image.exposure.shutter = 100;
    // The shutter counts in fractions of a second: the shortest time has the largest number.
    image.exposure.minShutter = 100000;
    // A 25th of a second, 40 ms, is the longest time, so the maximum is the smaller number.
    image.exposure.maxShutter = 25;
    image.exposure.slowestShutter = 12;
    image.exposure.maxGain = 100;
    image.exposure.wideDynamicLevel = 5;
    image.exposure.wideDynamicOpenSensitivity = 6;
    image.exposure.wideDynamicCloseSensitivity = 4;
    image.exposure.wideDynamicAntiFlicker = 1;
    image.exposure.meteringMode = 2;
    image.exposure.meteringRefBrightness = 50;
    image.exposure.meteringHoldTime = 5;
    image.exposure.meteringLeft = 1000;
    image.exposure.meteringTop = 1500;
    image.exposure.meteringRight = 10000;
    image.exposure.meteringBottom = 10000;
    image.exposure.aeRecoveryTime = 15;
    image.exposure.dayNightSensitivity = 5;
    image.exposure.dayNightTime = 3;

    const Channel* described = device.channel(channel);
    image.lamp.type = 2;
    // The middle of the scale that RecordLimits.cpp allows: 10 for LAPI channels, 1000 for others.
    // An unknown channel gets 500.
    image.lamp.nearLevel = described && described->lapi ? 5 : 500;
    image.lamp.middleLevel = image.lamp.nearLevel;
    image.lamp.farLevel = image.lamp.nearLevel;
    image.lamp.superFarLevel = image.lamp.nearLevel;
    image.lamp.laserAngle = 30;
    return image;
}

SceneImage sceneImage(const KAVRIX_SCENE_TEMPLATE_S& scene)
{
    SceneImage image;
    std::memcpy(&image, scene.reserved4, sizeof image);
    return image;
}

void setSceneImage(KAVRIX_SCENE_TEMPLATE_S& scene, const SceneImage& image)
{
    std::memcpy(scene.reserved4, &image, sizeof image);
}
