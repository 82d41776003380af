#pragma once

#include "KavrixSDK.h"
#include "configure/DeviceOperation.h"

/// The picture settings of a channel, as requests number them.
enum IMAGE_ITEM_E {
    IMAGE_ENHANCEMENT = 0,
    IMAGE_EXPOSURE = 1,
    IMAGE_LAMP = 2,
    IMAGE_WHITE_BALANCE = 3,
    IMAGE_DEFAULTS = 4, ///< has no record: the channel restores its defaults
};

/// Writes settings to a channel, in the way that the channel takes them.
using ChannelWrite = std::function<bool(const CUIDeviceBean& channel, const KAVRIX_IMAGE_CAP_S& capability)>;

/// Makes the write of one item, with a copy of its record.
ChannelWrite imageWrite(IMAGE_ITEM_E item, const void* record);

/// Writes what the image page shows of one item, with copies of both records. An unknown item fails without a
/// call.
DeviceOperation writeImage(ULONG item, const void* record, const void* capability);
