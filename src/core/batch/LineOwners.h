#pragma once

#include "model/CUIDeviceBean.h"

/// The cells of a line that tell whose it is.
struct OwnerCells {
    int serial = 0;
    int address = -1; ///< none in a table that gives the devices new addresses
    int channel = -1; ///< in a table with a line for each channel
};

/// No device has this one.
const QLatin1String UnknownSerial("?");

/// Gives each line the serial number of the listed device that it means, also when a spreadsheet has rounded
/// that to 15 digits. Where it has left six, they may be the same for all devices of a site.
///
/// A line that can be that of several devices becomes nobody's, with UnknownSerial. So the list has to name
/// them all, chosen or not.
void restoreSerials(QList<QStringList>& lines, const OwnerCells& cells, const QList<CUIDeviceBean>& listed);
