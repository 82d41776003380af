#pragma once

#include <QByteArray>

struct Device;

/// Whether a channel takes the values of a record that is written to it. It refuses what lies outside its
/// capability, but never a value that it holds already.
bool isWithinLimits(Device& device, int channel, int writeCommand, const QByteArray& record);

/// Picture settings that a LAPI channel takes as LAPI requests only.
bool needsLapi(const Device& device, int channel, int writeCommand);
