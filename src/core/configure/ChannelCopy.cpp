#include "configure/ChannelCopy.h"

#include "configure/DeviceCalls.h"
#include "configure/Encoding.h"

#include <cstring>

namespace
{

template <typename Record>
ChannelWrite writeRecord(RecordCopy<Record> record, KAVRIX_COMMAND_E command)
{
    return [record, command](const CUIDeviceBean& channel, const KAVRIX_IMAGE_CAP_S&) {
        return writeConfig(channel, channel.m_lChannelId, command, *record) != 0;
    };
}

/// A LAPI request carries only what the capability offers. Where that could not be read, the channel gets a
/// part of the group or nothing, and that is no success.
ChannelWrite writePicture(IMAGE_ITEM_E item, const void* record)
{
    return [write = imageWrite(item, record)](const CUIDeviceBean& channel,
                                              const KAVRIX_IMAGE_CAP_S& capability) {
        static const KAVRIX_IMAGE_CAP_S unread{};
        return write(channel, capability) &&
               !(channel.m_bLapi && std::memcmp(&capability, &unread, sizeof unread) == 0);
    };
}

void addStreams(ChannelWrites& writes, const void* record, STREAM_TYPE_E type, uint32_t most)
{
    const auto streams = std::make_shared<KAVRIX_STREAM_CFG_EX_S>(
        selectStreams(*copyRecord<KAVRIX_STREAM_CFG_EX_S>(record), type, most));
    if (streams->streamNum)
        writes.push_back(writeRecord<KAVRIX_STREAM_CFG_EX_S>(streams, KAVRIX_SET_STREAMCFG_EX));
}

void addDetectionArea(ChannelWrites& writes, const void* record, const KAVRIX_MOTION_MODE_S& mode)
{
    writes.push_back([mode](const CUIDeviceBean& channel, const KAVRIX_IMAGE_CAP_S&) {
        return checked(channel, writeConfig(channel, channel.m_lChannelId, KAVRIX_SET_MOTION_MODE, mode),
                       "Dev(addr:%1) KAVRIX_SetDevConfig-MotionMode failed, ErrorCode:%2");
    });
    if (mode.mode == 0)
        writes.push_back(writeRecord(copyRecord<KAVRIX_MOTION_AREA_S>(record), KAVRIX_SET_MOTION_AREA));
    else if (mode.mode == 1)
        writes.push_back(writeRecord(copyRecord<KAVRIX_MOTION_GRID_S>(record), KAVRIX_SET_MOTION_GRID));
}

} // namespace

ChannelWrites copyWrites(const QMap<ULONG, void*>& groups, const KAVRIX_MOTION_MODE_S& detectionMode)
{
    ChannelWrites writes;
    for (auto group = groups.begin(); group != groups.end(); ++group) {
        switch (group.key()) {
        case COPY_IMAGE_ENHANCEMENT:
        case COPY_EXPOSURE:
        case COPY_LAMP:
        case COPY_WHITE_BALANCE:
            writes.push_back(writePicture(IMAGE_ITEM_E(group.key()), group.value()));
            break;
        case COPY_MAIN_STREAM:
            addStreams(writes, group.value(), STREAM_MAIN, 2);
            break;
        case COPY_SUB_STREAM:
            addStreams(writes, group.value(), STREAM_SUB, 1);
            break;
        case COPY_OSD_STYLE:
            writes.push_back(writeRecord(copyRecord<KAVRIX_OSD_CONTENT_STYLE_S>(group.value()),
                                         KAVRIX_SET_OSD_CONTENT_STYLE_CFG));
            break;
        case COPY_DETECTION_AREA:
            addDetectionArea(writes, group.value(), detectionMode);
            break;
        case COPY_SCHEDULE:
            writes.push_back(
                writeRecord(copyRecord<KAVRIX_WEEK_PLAN_S>(group.value()), KAVRIX_SET_MOTION_PLAN));
            break;
        default:
            break;
        }
    }
    return writes;
}

DeviceOperation copyToChannel(std::shared_ptr<const ChannelWrites> writes,
                              RecordCopy<KAVRIX_IMAGE_CAP_S> capability)
{
    return DeviceOperation([writes, capability](CUIDeviceBean& channel) {
        bool succeeded = !writes->empty();
        for (const ChannelWrite& write : *writes)
            succeeded &= write(channel, *capability);
        return succeeded;
    });
}
