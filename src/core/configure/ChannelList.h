#pragma once

#include "KavrixSDK.h"
#include "model/CChannelBean.h"
#include "model/CUIDeviceBean.h"

#include <vector>

// The channels that a device lists, online or not; none when it doesn't answer.

std::vector<KAVRIX_CHANNEL_EX_S> readVideoChannels(const CUIDeviceBean& dev, bool* answered = nullptr);
/// Display controllers with encoder channels: a channel's number is its place in the list.
std::vector<KAVRIX_XW_VIDEO_IN_INFO_S> readDisplayChannels(const CUIDeviceBean& dev,
                                                           bool* answered = nullptr);

/// The online channels of a logged-in device, in its own order. Their display names count the others too.
QList<CChannelBean> listChannels(const CUIDeviceBean& dev);
