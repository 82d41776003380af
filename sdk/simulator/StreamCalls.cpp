/*
 * Lets a caller ask for a channel's stream address, open a stream with it, receive pictures
 * through a callback and stop again. Opening creates a LiveStream under a new handle but delivers
 * nothing; pictures begin once a callback is set. Calls with a login go through onDevice(), while
 * calls with a play handle go through findStream() and onStream().
 */
#include "Address.h"
#include "Call.h"
#include "Configuration.h"
#include "Device.h"
#include "LiveStream.h"
#include "Streams.h"

#include <cstring>

static QByteArray streamUrl(const Device& device, int channel)
{
    return "rtsp://" + addressText(device.address) + ":554/unicast/c" + QByteArray::number(channel) +
           "/s0/live";
}

/// The channel that the caller means, when there is a picture of it.
static const Channel* playableChannel(const Device& device, int channel)
{
    const Channel* found = device.channel(resolveChannel(device, channel));
    return found && found->status == Channel::Online ? found : nullptr;
}

int32_t KAVRIX_GetStreamUrl(void* login, int32_t channel, int32_t, char* url)
{
    const Request request{"KAVRIX_GetStreamUrl", 0, channel, {}, url, 512};
    return onDevice(login, request, [=](Call& call) {
        const Channel* found = playableChannel(*call.device, channel);
        if (!found)
            return KAVRIX_ERROR_CHANNEL;
        // Uses the resolved channel's id, not the caller's number. KAVRIX_RealPlayByUrl builds its
        // address the same way, so the two agree.
        std::strcpy(url, streamUrl(*call.device, found->id).constData());
        return KAVRIX_ERROR_NONE;
    });
}

void* KAVRIX_RealPlayByUrl(void* login, const char* url, const KAVRIX_REAL_PLAY_S* request, void*, void*)
{
    std::shared_ptr<LiveStream> stream;
    const int channel = request ? request->channel : -1;
    if (!onDevice(login, {"KAVRIX_RealPlayByUrl", 0, channel}, [&](Call& call) {
            const Channel* found = request ? playableChannel(*call.device, channel) : nullptr;
            if (!found)
                return KAVRIX_ERROR_CHANNEL;
            // The address must match to the letter: for channel 3 it has to end in
            // ":554/unicast/c3/s0/live".
            if (!url || url != streamUrl(*call.device, found->id))
                return KAVRIX_ERROR_PARAMETER;
            stream = std::make_shared<LiveStream>(call.session, found->id);
            return KAVRIX_ERROR_NONE;
        }))
        return nullptr;
    void* const play = Sessions::newHandle();
    // Registered after onDevice() has returned, because the stream functions are called without
    // the site's lock.
    addStream(play, stream);
    return play;
}

/// Counts a call on a stream and meets its faults. A stream that a logout has ended still takes calls.
static int32_t onStream(const std::shared_ptr<LiveStream>& stream, const char* function)
{
    // Made before the handle is checked, so that a call with an unknown handle is counted too.
    Call call({function});
    if (!stream)
        return call.finish(KAVRIX_ERROR_HANDLE);
    call.device = stream->session->device;
    return call.finish(call.meetFaults());
}

int32_t KAVRIX_SetPlayDecodeVideoCB(void* play, void (*callback)(void* play, void* picture, void* user),
                                    int32_t, void* user)
{
    const std::shared_ptr<LiveStream> stream = findStream(play);
    if (!onStream(stream, "KAVRIX_SetPlayDecodeVideoCB"))
        return 0;
    // Without a callback the call still succeeds but starts nothing.
    if (callback)
        stream->start([=](tagCodeDisplayDataS& picture) { callback(play, &picture, user); });
    return 1;
}

int32_t KAVRIX_StopRealPlay(void* play)
{
    const std::shared_ptr<LiveStream> stream = findStream(play);
    if (!onStream(stream, "KAVRIX_StopRealPlay"))
        return 0;
    // Stopped before its handle is forgotten. When onStream() reports a fault neither happens, so
    // the caller can try again with the same handle.
    stream->stop();
    forgetStream(play);
    return 1;
}
