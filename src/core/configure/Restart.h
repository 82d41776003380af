#pragma once

#include "configure/DeviceOperation.h"

DeviceOperation restartDevice();
/// Mode 0 keeps network and users, any other takes the device back to how it left the factory.
DeviceOperation restoreDefaults(ULONG mode);
