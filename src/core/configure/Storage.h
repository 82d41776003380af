#pragma once

#include "configure/DeviceOperation.h"

#include <optional>

class CDeviceReads;

/// What the storage card records, as the storage page hands it over.
struct StoragePolicy {
    enum Policy { ManualAndAlarm = 0, ScheduledAndAlarm = 1, AlarmOnly = 2 };

    qint32 policy; ///< any other value, as of an empty choice, fails without a write
    qint32 stream; ///< 0 main, 1 sub, -1 leaves the device's choice
};
static_assert(sizeof(StoragePolicy) == 8, "StoragePolicy has another size");

DeviceOperation formatStorageCard();
DeviceOperation writeStoragePolicy(const StoragePolicy& wanted);
/// What the device's card records now; -1 for both when its settings match no policy. Nothing when a part of
/// them can't be read.
std::optional<StoragePolicy> readStoragePolicy(CDeviceReads& reads);
