/*
 * Maps play handles to live streams behind one mutex. Lookups return shared pointers, so a stream
 * stays alive for a caller even when another thread forgets its handle.
 */
#include "Streams.h"

#include "LiveStream.h"

#include <mutex>
#include <unordered_map>
#include <vector>

namespace
{

struct Streams {
    std::mutex mutex;
    std::unordered_map<void*, std::shared_ptr<LiveStream>> byHandle;
};

Streams& streams()
{
    // Never deleted, so that threads still running at program exit find the map and its mutex
    // intact.
    static auto* const all = new Streams;
    return *all;
}

} // namespace

void addStream(void* play, const std::shared_ptr<LiveStream>& stream)
{
    const std::lock_guard<std::mutex> lock(streams().mutex);
    streams().byHandle.emplace(play, stream);
}

std::shared_ptr<LiveStream> findStream(void* play)
{
    const std::lock_guard<std::mutex> lock(streams().mutex);
    const auto found = streams().byHandle.find(play);
    return found == streams().byHandle.end() ? nullptr : found->second;
}

void forgetStream(void* play)
{
    const std::lock_guard<std::mutex> lock(streams().mutex);
    streams().byHandle.erase(play);
}

void endStreams(void* login)
{
    // Stopping waits for running callbacks, and a callback may itself look up a stream. The list
    // is therefore copied under the mutex and stopped without it.
    std::vector<std::shared_ptr<LiveStream>> ending;
    {
        const std::lock_guard<std::mutex> lock(streams().mutex);
        for (const auto& [play, stream] : streams().byHandle) {
            if (!login || stream->session->handle == login)
                ending.push_back(stream);
        }
    }
    for (const std::shared_ptr<LiveStream>& stream : ending)
        stream->stop();
}
