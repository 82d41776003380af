#include "configure/Encoding.h"

#include "configure/DeviceCalls.h"

#include <algorithm>
#include <vector>

namespace
{

const char streamFailure[] = "%1 KAVRIX_SetEncodeParam failed,ErrorCode:%2";

int32_t writeStreamRecord(const CUIDeviceBean& dev, const KAVRIX_STREAM_CFG_EX_S& streams)
{
    return writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_STREAMCFG_EX, streams);
}

bool sendCaptureMode(const CUIDeviceBean& dev, const KAVRIX_CAPTURE_MODE_S& mode)
{
    return checked(dev, writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_CAPTURE_MODE, mode),
                   "%1 KAVRIX_SetDeviceCapture failed,ErrorCode:%2");
}

const KAVRIX_STREAM_INFO_S* endOf(const KAVRIX_STREAM_CFG_EX_S& all)
{
    return all.streams + std::min<size_t>(all.streamNum, std::size(all.streams));
}

KAVRIX_STREAM_CFG_EX_S selectFrom(const KAVRIX_STREAM_INFO_S* stream, const KAVRIX_STREAM_INFO_S* end,
                                  uint32_t type, uint32_t most)
{
    KAVRIX_STREAM_CFG_EX_S selected{};
    for (; stream != end && selected.streamNum < most; ++stream) {
        if (stream->enabled == 1 && stream->streamType == type)
            selected.streams[selected.streamNum++] = *stream;
    }
    return selected;
}

/// One write for each enabled stream, but the first main stream takes the next one along.
std::vector<KAVRIX_STREAM_CFG_EX_S> recorderWrites(const KAVRIX_STREAM_CFG_EX_S& all)
{
    std::vector<KAVRIX_STREAM_CFG_EX_S> writes;
    const KAVRIX_STREAM_INFO_S* const end = endOf(all);
    bool paired = false;
    for (const KAVRIX_STREAM_INFO_S* stream = all.streams; stream != end; ++stream) {
        if (stream->enabled != 1)
            continue;
        const bool takesNext = stream->streamType == STREAM_MAIN && !paired;
        writes.push_back(selectFrom(stream, end, stream->streamType, takesNext ? 2 : 1));
        paired |= writes.back().streamNum == 2;
    }
    return writes;
}

} // namespace

KAVRIX_STREAM_CFG_EX_S selectStreams(const KAVRIX_STREAM_CFG_EX_S& all, STREAM_TYPE_E type, uint32_t most)
{
    return selectFrom(all.streams, endOf(all), type, most);
}

DeviceOperation writeStreams(RecordCopy<KAVRIX_STREAM_CFG_EX_S> streams)
{
    return DeviceOperation([streams](CUIDeviceBean& dev) {
        bool succeeded = true;
        if (isRecorder(dev.m_lDevType)) {
            const std::vector<KAVRIX_STREAM_CFG_EX_S> writes = recorderWrites(*streams);
            succeeded = !writes.empty();
            for (const KAVRIX_STREAM_CFG_EX_S& write : writes)
                succeeded &= writeStreamRecord(dev, write) != 0;
        } else {
            succeeded = writeStreamRecord(dev, *streams) != 0;
        }
        return settle(dev, checked(dev, succeeded, streamFailure));
    });
}

DeviceOperation writeCaptureMode(const KAVRIX_CAPTURE_MODE_S& mode)
{
    return DeviceOperation([mode](CUIDeviceBean& dev) { return sendCaptureMode(dev, mode); });
}

DeviceOperation writeCaptureModeAndStreams(const KAVRIX_CAPTURE_MODE_S& mode,
                                           RecordCopy<KAVRIX_STREAM_CFG_EX_S> streams)
{
    return DeviceOperation([mode, streams](CUIDeviceBean& dev) {
        return settle(dev, sendCaptureMode(dev, mode) &&
                               checked(dev, writeStreamRecord(dev, *streams), streamFailure));
    });
}
