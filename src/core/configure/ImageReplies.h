#pragma once

#include "KavrixSDK.h"
#include "device/LapiRequest.h"

// Picture settings of channels that tell them over LAPI only. A member that is missing or no number becomes
// 0. Failures go to the log and leave the record alone.

/// Reads neither the metering nor the recovery time: ModifyExposeInfo() keeps the channel's own.
LAPI_RESULT_E GetExposureInfo(const CUIDeviceBean& dev, KAVRIX_IMAGE_EXPOSURE_S& exposure);
LAPI_RESULT_E GetWhiteBalanceInfo(const CUIDeviceBean& dev, KAVRIX_WHITE_BALANCE_S& whiteBalance);
