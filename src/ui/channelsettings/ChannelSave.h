#pragma once

#include "model/CUIDeviceBean.h"

#include <functional>

/// The pages of the channel settings. Scenes stand on the image page but are saved by themselves.
enum ADV_MENU_TYPE_E {
    ADV_MENU_IMAGE = 0,
    ADV_MENU_ENCODING = 1,
    ADV_MENU_OSD = 2,
    ADV_MENU_AUDIO = 3,
    ADV_MENU_MOTION = 4,
    ADV_MENU_SERVER = 5,
    ADV_MENU_SCENE = 6,
};

/// Emits a write signal for a device whose record names the channel. It owns copies of what it sends, so
/// later edits don't reach the devices of an earlier save.
using SendToDevice = std::function<void(CUIDeviceBean& dev)>;

/// One change that a page has collected.
struct ChannelSave {
    ChannelSave(ADV_MENU_TYPE_E menuType, const SendToDevice& write)
        : type(menuType), send(write), replay(write)
    {
    }

    ADV_MENU_TYPE_E type;
    SendToDevice send;   ///< to the dialog's own device
    SendToDevice replay; ///< to each other device of the batch; without it no batch starts
    /// Optional: follows the result, unless another channel is on show by then.
    std::function<void(bool allSucceeded)> after;
};

/// A save, as the dialog's owner keeps it for the other devices of the batch.
struct stAdvMenuInfo {
    int enAdvMenuType = -1; ///< ADV_MENU_TYPE_E
    SendToDevice replay;
};
