#pragma once

#include "configure/DeviceOperation.h"

/// CUIDeviceBean::m_nStationType: what a station is in its building. Anything else is none of these.
enum STATION_KIND_E {
    STATION_DOOR = 0,
    STATION_INDOOR = 1,
    STATION_ZONE = 2,
    STATION_MANAGEMENT = 3,
    STATION_UNKNOWN = 4,
};

/// Tells an intercom station where it stands and which stations belong with it, then logs it out.
DeviceOperation configureRelations();
