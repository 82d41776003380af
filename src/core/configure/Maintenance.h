#pragma once

#include "configure/DeviceOperation.h"

/// How long a device may take to pack its diagnosis data.
struct PackPolling {
    int intervalMs = 1000;
    int maxQueries = 3600;
};

/// Has the device pack its diagnosis data and fetches the pack into the folder.
DeviceOperation exportDiagnosis(const QString& folder, CWorkScheduler& scheduler, PackPolling polling = {});

DeviceOperation importConfig(const QString& file);
DeviceOperation importConfig(const QString& file, const QString& key);
DeviceOperation exportConfig(const QString& folder);
/// Protects the file with the key; without it where the device cannot.
DeviceOperation exportConfig(const QString& folder, const QString& key);
