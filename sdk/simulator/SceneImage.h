#pragma once

#include "KavrixSDK.h"

struct Device;

/// The picture settings of a channel. Scene templates carry one in the bytes that callers don't look into.
struct SceneImage {
    KAVRIX_IMAGE_ENHANCE_S enhance;
    KAVRIX_IMAGE_EXPOSURE_S exposure;
    KAVRIX_IMAGE_LAMP_S lamp;
    KAVRIX_WHITE_BALANCE_S whiteBalance;
};

SceneImage defaultSceneImage(const Device& device, int channel);

SceneImage sceneImage(const KAVRIX_SCENE_TEMPLATE_S& scene);
void setSceneImage(KAVRIX_SCENE_TEMPLATE_S& scene, const SceneImage& image);
