#pragma once

#include "configure/Image.h"

#include <QMap>

#include <mutex>
#include <vector>

/// The groups of settings that a channel can hand to others, as requests number them.
enum COPY_GROUP_E {
    COPY_IMAGE_ENHANCEMENT = 0,
    COPY_EXPOSURE = 1,
    COPY_LAMP = 2,
    COPY_WHITE_BALANCE = 3,
    COPY_MAIN_STREAM = 4,
    COPY_SUB_STREAM = 5,
    COPY_OSD_STYLE = 6,
    COPY_DETECTION_AREA = 7, ///< areas or grid, as the detection mode says
    COPY_SCHEDULE = 8,
};

/// What each channel is to get, with copies of the groups' records.
using ChannelWrites = std::vector<ChannelWrite>;
ChannelWrites copyWrites(const QMap<ULONG, void*>& groups, const KAVRIX_MOTION_MODE_S& detectionMode);

/// Succeeds when there was something to write and the channel took all of it.
DeviceOperation copyToChannel(std::shared_ptr<const ChannelWrites> writes,
                              RecordCopy<KAVRIX_IMAGE_CAP_S> capability);

/// Counts the channels of one copy, or of one device in it, as workers finish them.
class CopyCount
{
public:
    struct State {
        int remaining;
        ULONG succeeded;
        ULONG failed;
    };

    explicit CopyCount(int expected) : m_state{expected, 0, 0} {}

    State add(bool succeeded)
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        --m_state.remaining;
        ++(succeeded ? m_state.succeeded : m_state.failed);
        return m_state;
    }

private:
    std::mutex m_mutex;
    State m_state;
};
