#pragma once

#include "configure/DeviceCalls.h"
#include "configure/DeviceOperation.h"

/// For settings that are one record of a channel and nothing else.
template <typename Record>
DeviceOperation writeChannelRecord(RecordCopy<Record> record, KAVRIX_COMMAND_E command)
{
    return DeviceOperation([record, command](CUIDeviceBean& dev) {
        return settle(dev, checked(dev, writeConfig(dev, dev.m_lChannelId, command, *record),
                                   "Dev(addr:%1) KAVRIX_SetDevConfig failed, ErrorCode:%2"));
    });
}
