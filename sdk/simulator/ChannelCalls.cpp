/*
 * Answers the calls that list a device's channels and alarm outputs. The channel calls run through
 * onDevice, which checks the login and the caller's record before the work copies fields from the
 * device. Alarm outputs are read in steps: one call stores the ids under a new handle, the next
 * hands them out one at a time, and the last drops the handle. Between these steps the ids are
 * kept in the site, not in the session.
 */
#include "Call.h"
#include "Device.h"
#include "RecordFields.h"

#include <QJsonArray>

#include <algorithm>
#include <cstring>

/// Fills as many entries as the caller has room for and leaves their number in the count.
template <class Entry, class Fill>
static int32_t listChannels(void* login, const char* function, int32_t* count, Entry* entries, Fill fill)
{
    // The count goes both ways: room on the way in, entries filled on the way out. Room for 4 with
    // 2 channels gives 2; room for 1 gives 1.
    const int room = count ? *count : 0;
    Request request{function};
    request.answer = entries;
    // With a size above 0, onDevice refuses null entries before the work runs. No room gives size
    // 0, so null entries are then allowed and the count comes back as 0.
    request.size = int(std::max(room, 0) * sizeof(Entry));
    return onDevice(login, request, [=](Call& call) {
        // A null count and a negative room both end up with size 0 and pass the check in onDevice,
        // so they are caught here, before the count is written.
        if (!count || room < 0)
            return KAVRIX_ERROR_PARAMETER;
        const std::vector<Channel>& channels = call.device->channels;
        *count = std::min(room, int(channels.size()));
        for (int i = 0; i < *count; ++i) {
            // Clears what the caller had in the entry, so fields that fill doesn't set read as 0.
            entries[i] = {};
            fill(channels[size_t(i)], entries[i]);
        }
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_QueryVideoChlDetailList(void* login, int32_t* count, KAVRIX_CHANNEL_S* entries)
{
    return listChannels(login, "KAVRIX_QueryVideoChlDetailList", count, entries,
                        [](const Channel& channel, KAVRIX_CHANNEL_S& entry) {
                            entry.id = channel.id;
                            entry.status = channel.status;
                            setText(entry.name, channel.name);
                        });
}

int32_t KAVRIX_QueryVideoChlDetailListEx(void* login, int32_t* count, KAVRIX_CHANNEL_EX_S* entries)
{
    return listChannels(login, "KAVRIX_QueryVideoChlDetailListEx", count, entries,
                        [](const Channel& channel, KAVRIX_CHANNEL_EX_S& entry) {
                            entry.id = channel.id;
                            entry.status = channel.status;
                            entry.lapi = channel.lapi;
                            entry.access = uint32_t(channel.access);
                            setText(entry.name, channel.name);
                        });
}

int32_t KAVRIX_XW_GetChannelsInfoList(void* login, KAVRIX_XW_CHANNELS_LIST_S* list)
{
    return onDevice(login, answerIn("KAVRIX_XW_GetChannelsInfoList", list), [list](Call& call) {
        // The list can be read here without a check, because onDevice has already refused a null
        // one.
        if (call.device->type != 301)
            return KAVRIX_ERROR_NOT_SUPPORTED;
        // That check covers only the list itself; the array it points to needs its own. A count of
        // 0 may come without an array.
        if (list->count && !list->entries)
            return KAVRIX_ERROR_PARAMETER;
        const std::vector<Channel>& channels = call.device->channels;
        list->count = std::min(list->count, uint32_t(channels.size()));
        for (uint32_t i = 0; i < list->count; ++i) {
            list->entries[i] = {};
            list->entries[i].status = channels[i].status;
            setText(list->entries[i].name, channels[i].name);
        }
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_GetDevChlBasicInfo(void* login, int32_t channel, KAVRIX_CHANNEL_BASIC_INFO_S* info)
{
    return onDevice(login, answerIn("KAVRIX_GetDevChlBasicInfo", info, 0, channel), [=](Call& call) {
        const Channel* camera = call.device->channel(channel);
        // Returns before the record is touched, so an unknown channel leaves the caller's data as
        // it was.
        if (!camera)
            return KAVRIX_ERROR_CHANNEL;
        *info = {};
        info->channel = channel;
        setText(info->model, camera->model);
        setText(info->serial, camera->serial);
        setText(info->version, camera->version);
        return KAVRIX_ERROR_NONE;
    });
}

// ---- Alarm outputs, one by one

void* KAVRIX_FindDevChnList(void* login, int32_t channel, int32_t kind)
{
    void* handle = nullptr;
    // The result isn't needed: on failure the work hasn't set the handle, so the caller gets null
    // and finds the reason in KAVRIX_GetLastError().
    onDevice(login, {"KAVRIX_FindDevChnList", kind, channel}, [&handle, kind](Call& call) {
        if (kind != KAVRIX_ALARM_OUTPUTS)
            return KAVRIX_ERROR_PARAMETER;
        handle = Sessions::newHandle();
        // Creates the entry even when the device has no alarm outputs. The handle is then valid
        // and the first step already reports the end.
        std::deque<int>& ids = call.site.alarmOutputs[handle];
        for (const QJsonValue& id : call.device->traits.value("alarmOutputs").toArray())
            ids.push_back(id.toInt());
        return KAVRIX_ERROR_NONE;
    });
    return handle;
}

int32_t KAVRIX_FindNextDevChn(void* find, void* entry, int32_t size, int32_t* returned)
{
    // Takes the site's lock but never enters a session, so this step isn't counted, meets no
    // faults and works without the device.
    Call call({"KAVRIX_FindNextDevChn"});
    const auto found = call.site.alarmOutputs.find(find);
    if (found == call.site.alarmOutputs.end())
        return call.finish(KAVRIX_ERROR_HANDLE);
    // The size must match exactly, as it is the only sign that the untyped entry has room for this
    // record.
    if (!entry || size != int(sizeof(KAVRIX_ALARM_OUTPUT_S)))
        return call.finish(KAVRIX_ERROR_PARAMETER);
    std::deque<int>& ids = found->second;
    if (ids.empty())
        return 0; // the end is no error
    KAVRIX_ALARM_OUTPUT_S output{};
    output.id = ids.front();
    // Each id is handed out once: 3 and 7 come in two calls, and the third finds the end. A
    // refused call takes none.
    ids.pop_front();
    std::memcpy(entry, &output, sizeof output);
    if (returned)
        *returned = size;
    return call.finish(KAVRIX_ERROR_NONE);
}

int32_t KAVRIX_FindCloseDevChn(void* find)
{
    Call call({"KAVRIX_FindCloseDevChn"});
    // Erasing tells whether the handle was known, so closing it a second time fails with
    // KAVRIX_ERROR_HANDLE.
    return call.finish(call.site.alarmOutputs.erase(find) ? KAVRIX_ERROR_NONE : KAVRIX_ERROR_HANDLE);
}
