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

/// Writes some fields of such a record. In all others the channel keeps what it has.
template <typename Record, typename... Fields>
DeviceOperation writeChannelFields(RecordCopy<Record> record, KAVRIX_COMMAND_E read, KAVRIX_COMMAND_E write,
                                   Fields... fields)
{
    return DeviceOperation([=](CUIDeviceBean& dev) {
        return settle(dev, checked(dev, writeFields(dev, read, write, *record, fields...),
                                   "Dev(addr:%1) KAVRIX_SetDevConfig failed, ErrorCode:%2"));
    });
}
