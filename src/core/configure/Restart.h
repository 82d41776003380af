#pragma once

#include "configure/DeviceOperation.h"

DeviceOperation restartDevice();
/// RESTORE_DEFAULTS keeps network and users; any other mode takes the device back to how it left the factory.
DeviceOperation restoreDefaults(ULONG mode);
