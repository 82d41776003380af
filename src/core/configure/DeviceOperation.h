#pragma once

#include "base/CWorkScheduler.h"
#include "model/CUIDeviceBean.h"

#include <cstring>
#include <functional>
#include <memory>

/// One operation on one device, complete with its parameters. CCfgCenterThread::run() carries it out.
struct DeviceOperation {
    /// Calls the device and writes the status into the record, on a pool thread.
    /// Returns the flag that goes out with the result.
    using Work = std::function<bool(CUIDeviceBean& dev)>;
    struct Result {
        bool flag = false;       ///< what the work returned
        bool othersWait = false; ///< more devices of the same group wait for their turn
    };

    DeviceOperation(Work deviceWork, int statusIfDropped = OPERATE_STATUS_OPERATE_FAILED)
        : work(std::move(deviceWork)), droppedStatus(statusIfDropped)
    {
    }

    Work work;
    /// The device's status when the engine stops before its turn, or when it is being upgraded by then.
    int droppedStatus;
    int runningStatus = OPERATE_STATUS_NONE; ///< announced before the work starts
    CWorkScheduler::Rule rule = CWorkScheduler::Shared;
    int group = 0; ///< a CCfgCenterThread::Group, for operations whose devices are waited for together

    /// When set, it is called with the result and sigFinishedResult is not emitted.
    std::function<void(CUIDeviceBean& dev, const Result& result)> report;
    /// Called when the last device of the group has reported, with that device's flag.
    std::function<void(bool flag)> groupEnd;
};

/// A copy of a record that workers share and nobody changes.
template <typename Record>
using RecordCopy = std::shared_ptr<const Record>;

/// Copies the sender's record as it is now.
template <typename Record>
RecordCopy<Record> copyRecord(const void* record)
{
    auto copy = std::make_shared<Record>();
    std::memcpy(copy.get(), record, sizeof(Record));
    return copy;
}
