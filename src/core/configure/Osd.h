#pragma once

#include "KavrixSDK.h"
#include "configure/DeviceOperation.h"

/// Writes at once, on the caller's thread, and logs a failure.
bool sendOsdContent(const CUIDeviceBean& dev, const KAVRIX_OSD_CONTENT_S& content);

DeviceOperation writeOsdContent(RecordCopy<KAVRIX_OSD_CONTENT_S> content);
DeviceOperation writeOsdStyle(const KAVRIX_OSD_CONTENT_STYLE_S& style);
DeviceOperation writeOsd(RecordCopy<KAVRIX_OSD_CONTENT_S> content, const KAVRIX_OSD_CONTENT_STYLE_S& style);
DeviceOperation uploadOsdPicture(const QString& file);
