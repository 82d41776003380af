#pragma once

#include "configure/CListFile.h"
#include "configure/DeviceOperation.h"

/// The names of devices, a line each.
ListExport nameFile();
/// Gives the device the name that its record holds.
DeviceOperation importName();
