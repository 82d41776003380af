#pragma once

#include <QByteArray>

struct Device;

/// What a record holds on a device into which it was never written; empty for zeros. Takes the reading
/// command. Made anew each time, so that thousands of devices cost nothing.
QByteArray defaultRecord(const Device& device, int channel, int command);
