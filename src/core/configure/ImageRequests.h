#pragma once

#include "KavrixSDK.h"
#include "model/CUIDeviceBean.h"

// Picture settings as LAPI requests, for channels that take them no other way. Only what the channel's
// capability names is sent.

bool ModifyImageEnhanceInfo(const CUIDeviceBean& dev, const KAVRIX_IMAGE_ENHANCE_S& enhancement,
                            const KAVRIX_IMAGE_CAP_S& capability);
/// Leaves the metering and the recovery time as the channel has them: nobody edits them.
bool ModifyExposeInfo(const CUIDeviceBean& dev, const KAVRIX_IMAGE_EXPOSURE_S& exposure,
                      const KAVRIX_IMAGE_CAP_S& capability);
bool ModifyLampCtrlInfo(const CUIDeviceBean& dev, const KAVRIX_IMAGE_LAMP_S& lamp,
                        const KAVRIX_IMAGE_CAP_S& capability);
bool ModifyWhiteBalanceInfo(const CUIDeviceBean& dev, const KAVRIX_WHITE_BALANCE_S& whiteBalance,
                            const KAVRIX_IMAGE_CAP_S& capability);
