#pragma once

#include "configure/Scene.h"

/// All picture settings of one channel, as they were read.
struct ImageConfig {
    KAVRIX_IMAGE_CAP_S capability{};
    KAVRIX_IMAGE_ENHANCE_S enhancement{};
    KAVRIX_IMAGE_LAMP_S lamp{};
    KAVRIX_IMAGE_EXPOSURE_S exposure{};
    KAVRIX_WHITE_BALANCE_S whiteBalance{};
    stSceneCfg scenes{};
    // These two LAPI reads may fail while the others succeed. Such a record is never sent.
    bool exposureRead = true;
    bool whiteBalanceRead = true;
};
