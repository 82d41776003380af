#pragma once

#include "KavrixSDK.h"
#include "configure/DeviceOperation.h"

enum STREAM_TYPE_E { STREAM_MAIN = 0, STREAM_SUB = 1, STREAM_THIRD = 2 };

/// Picks the first enabled streams of one type, up to the given number. The result is empty when there is
/// none.
KAVRIX_STREAM_CFG_EX_S selectStreams(const KAVRIX_STREAM_CFG_EX_S& all, STREAM_TYPE_E type, uint32_t most);

/// Writes the streams of a channel; to a recorder one at a time.
DeviceOperation writeStreams(RecordCopy<KAVRIX_STREAM_CFG_EX_S> streams);
/// Writes the capture mode and leaves the device's status alone: pages only wait for the outcome.
DeviceOperation writeCaptureMode(const KAVRIX_CAPTURE_MODE_S& mode);
/// Leaves the streams alone when the device refuses the mode.
DeviceOperation writeCaptureModeAndStreams(const KAVRIX_CAPTURE_MODE_S& mode,
                                           RecordCopy<KAVRIX_STREAM_CFG_EX_S> streams);
