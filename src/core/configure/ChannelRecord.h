#pragma once

#include "configure/DeviceCalls.h"
#include "configure/DeviceOperation.h"

/// Writes a setting that is one record of a channel and nothing else.
template <typename Record>
DeviceOperation
writeChannelRecord(RecordCopy<Record> record, KAVRIX_COMMAND_E command,
                   const char* failurePattern = "Dev(addr:%1) KAVRIX_SetDevConfig failed, ErrorCode:%2")
{
    return DeviceOperation([record, command, failurePattern](CUIDeviceBean& dev) {
        return settle(dev,
                      checked(dev, writeConfig(dev, dev.m_lChannelId, command, *record), failurePattern));
    });
}
