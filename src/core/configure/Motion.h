#pragma once

#include "KavrixSDK.h"
#include "configure/DeviceOperation.h"

DeviceOperation writeCameraMotion(RecordCopy<KAVRIX_MOTION_MODE_S> mode,
                                  RecordCopy<KAVRIX_MOTION_AREA_S> areas,
                                  RecordCopy<KAVRIX_MOTION_GRID_S> grid,
                                  RecordCopy<KAVRIX_MOTION_INTERVAL_S> interval,
                                  RecordCopy<KAVRIX_WEEK_PLAN_S> schedule);
/// Writes grid, schedule and linkage, and tells separately whether the linkage was written.
DeviceOperation writeRecorderMotion(RecordCopy<KAVRIX_MOTION_GRID_S> grid,
                                    RecordCopy<KAVRIX_WEEK_PLAN_S> schedule,
                                    RecordCopy<KAVRIX_MOTION_LINKAGE_S> linkage,
                                    std::shared_ptr<bool> linkageWritten);
