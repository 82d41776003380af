#pragma once

#include "configure/DeviceOperation.h"
#include "configure/ListExport.h"

/// The names of devices, a line each.
ListExport nameFile();
/// Gives the device the name that its record holds.
DeviceOperation importName();
