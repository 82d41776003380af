#pragma once

#include "KavrixSDK.h"
#include "configure/DeviceOperation.h"

enum SCENE_WRITE_E {
    SCENE_WRITE_CURRENT = 6,
    SCENE_WRITE_ALL_TEMPLATES = 7,
    SCENE_WRITE_AUTO_SWITCH = 8,
    SCENE_WRITE_DEFAULT = 9,
    SCENE_WRITE_TEMPLATE = 10,
};

/// The scenes of a channel, and which of them are to be written in which order.
struct stSceneCfg {
    KAVRIX_SCENE_VALUE_S current;
    KAVRIX_SCENE_TEMPLATES_S allTemplates;
    KAVRIX_SCENE_VALUE_S autoSwitch;
    KAVRIX_SCENE_VALUE_S defaultScene;
    KAVRIX_SCENE_TEMPLATE_S oneTemplate;
    qint32 writes[10]; ///< SCENE_WRITE_E; others are skipped
    qint32 writeNum;
};
static_assert(sizeof(stSceneCfg) == 23380, "stSceneCfg has another size");

/// Gives the templates the pictures that the device has in them by now. False when it doesn't tell them.
bool readPictures(const CUIDeviceBean& dev, KAVRIX_SCENE_TEMPLATES_S& scenes);
/// Writes the scenes. Of all templates, only one whose type is new to the device brings its picture; a device
/// that doesn't tell what it has is sent nothing. Its status stays as it was when there was nothing to write.
DeviceOperation writeScenes(RecordCopy<stSceneCfg> scenes);
