#include "configure/Motion.h"

#include "configure/DeviceCalls.h"

template <typename Record>
static bool writeChecked(const CUIDeviceBean& dev, KAVRIX_COMMAND_E command, const Record& record,
                         const char* failure)
{
    return checked(dev, writeConfig(dev, dev.m_lChannelId, command, record), failure);
}

static bool writeGrid(const CUIDeviceBean& dev, const KAVRIX_MOTION_GRID_S& grid)
{
    return writeChecked(dev, KAVRIX_SET_MOTION_GRID, grid,
                        "Dev(addr:%1) KAVRIX_SetDevConfig-GridInfo failed, ErrorCode:%2");
}

static bool writeSchedule(const CUIDeviceBean& dev, const KAVRIX_WEEK_PLAN_S& schedule)
{
    return writeChecked(dev, KAVRIX_SET_MOTION_PLAN, schedule,
                        "Dev(addr:%1) KAVRIX_SetDevConfig-WeekPlan failed, ErrorCode:%2");
}

DeviceOperation writeCameraMotion(RecordCopy<KAVRIX_MOTION_MODE_S> mode,
                                  RecordCopy<KAVRIX_MOTION_AREA_S> areas,
                                  RecordCopy<KAVRIX_MOTION_GRID_S> grid,
                                  RecordCopy<KAVRIX_MOTION_INTERVAL_S> interval,
                                  RecordCopy<KAVRIX_WEEK_PLAN_S> schedule)
{
    return DeviceOperation([=](CUIDeviceBean& dev) {
        bool succeeded = writeChecked(dev, KAVRIX_SET_MOTION_AREA, *areas,
                                      "Dev(addr:%1) KAVRIX_SetDevConfig-AreaInfo failed, ErrorCode:%2");
        succeeded &= writeGrid(dev, *grid);
        succeeded &= writeChecked(dev, KAVRIX_SET_MOTION_MODE, *mode,
                                  "Dev(addr:%1) KAVRIX_SetDevConfig-MotionMode failed, ErrorCode:%2");
        succeeded &= writeChecked(dev, KAVRIX_SET_MOTION_INTERVAL, *interval,
                                  "Dev(addr:%1) KAVRIX_SetDevConfig-Interval failed, ErrorCode:%2");
        succeeded &= writeSchedule(dev, *schedule);
        return settle(dev, succeeded);
    });
}

DeviceOperation writeRecorderMotion(RecordCopy<KAVRIX_MOTION_GRID_S> grid,
                                    RecordCopy<KAVRIX_WEEK_PLAN_S> schedule,
                                    RecordCopy<KAVRIX_MOTION_LINKAGE_S> linkage,
                                    std::shared_ptr<bool> linkageWritten)
{
    return DeviceOperation([=](CUIDeviceBean& dev) {
        bool succeeded = writeGrid(dev, *grid);
        succeeded &= writeSchedule(dev, *schedule);
        *linkageWritten = writeChecked(dev, KAVRIX_SET_MOTION_LINKAGE, *linkage,
                                       "Dev(addr:%1) KAVRIX_SetDevConfig-Linkage failed, ErrorCode:%2");
        return settle(dev, succeeded && *linkageWritten);
    });
}
