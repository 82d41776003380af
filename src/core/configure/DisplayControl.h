#pragma once

#include "configure/DeviceOperation.h"

/// CUIDeviceBean::m_nXWCfgAction
enum DISPLAY_ACTION_E {
    DISPLAY_REFRESH = 0,
    DISPLAY_ENABLE_MANAGEMENT = 1,
    DISPLAY_DISABLE_MANAGEMENT = 2,
    DISPLAY_KVM_MODE = 3,
    DISPLAY_SPLICING_MODE = 4,
};

/// Reads what a display controller supports and how it runs, and makes the change that the record asks for.
DeviceOperation controlDisplay();
