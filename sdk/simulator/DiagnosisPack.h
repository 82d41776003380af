#pragma once

#include <QByteArray>

struct Device;

/// A gzipped tar archive with a report on the device.
QByteArray diagnosisPack(const Device& device);
