#pragma once

#include <QByteArray>

struct Device;

/// What a device says it can do, by KAVRIX_CAPABILITY_E. Empty when it doesn't know the code.
/// Follows the device's profile and traits.
QByteArray capabilityRecord(const Device& device, int code);
