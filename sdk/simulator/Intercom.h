#pragma once

#include "KavrixSDK.h"

// What an intercom station keeps of its place and of the stations it belongs with. The records that callers
// send point at their unit; here it stands beside them, and the pointers are null.

struct KeptLocation {
    KAVRIX_DEVICE_LOCATION_S location;
    KAVRIX_LOCATION_UNIT_S unit;
};

struct KeptRelation {
    KAVRIX_RELATED_DEVICE_S station;
    KAVRIX_LOCATION_UNIT_S unit;
};
