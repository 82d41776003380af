#pragma once

#include "KavrixSDK.h"
#include "configure/DeviceOperation.h"
#include "configure/ListExport.h"

/// The on-screen display of every online channel, a line each.
ListExport osdFile();
/// Writes what stood in one line of the file.
DeviceOperation importOsd(RecordCopy<KAVRIX_OSD_CONTENT_S> content, const KAVRIX_OSD_CONTENT_STYLE_S& style);
