#include "Call.h"
#include "Device.h"
#include "RecordFields.h"

#include <QJsonArray>

#include <algorithm>
#include <unordered_map>

/// Fills as many entries as the caller has room for and leaves their number in the count.
template <class Entry, class Fill>
static int32_t listChannels(void* login, const char* function, int32_t* count, Entry* entries, Fill fill)
{
    const int room = count ? *count : 0;
    Request request{function};
    request.answer = entries;
    request.size = int(std::max(room, 0) * sizeof(Entry));
    return onDevice(login, request, [=](Call& call) {
        if (!count || room < 0)
            return KAVRIX_ERROR_PARAMETER;
        const std::vector<Channel>& channels = call.device->channels;
        *count = std::min(room, int(channels.size()));
        for (int i = 0; i < *count; ++i) {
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
        if (call.device->type != 301)
            return KAVRIX_ERROR_NOT_SUPPORTED;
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

struct Enumeration {
    std::vector<int> ids;
    size_t next = 0;
};

/// Open enumerations, with the site locked.
static std::unordered_map<void*, Enumeration>& enumerations()
{
    static auto* const open = new std::unordered_map<void*, Enumeration>;
    return *open;
}

void* KAVRIX_FindDevChnList(void* login, int32_t channel, int32_t kind)
{
    void* handle = nullptr;
    onDevice(login, {"KAVRIX_FindDevChnList", kind, channel}, [&handle, kind](Call& call) {
        if (kind != KAVRIX_ALARM_OUTPUTS)
            return KAVRIX_ERROR_PARAMETER;
        Enumeration found;
        for (const QJsonValue& id : call.device->traits.value("alarmOutputs").toArray())
            found.ids.push_back(id.toInt());
        handle = Sessions::newHandle();
        enumerations().emplace(handle, found);
        ++call.site.openEnumerations;
        return KAVRIX_ERROR_NONE;
    });
    return handle;
}

int32_t KAVRIX_FindNextDevChn(void* find, void* entry, int32_t size, int32_t* returned)
{
    Call call({"KAVRIX_FindNextDevChn"});
    const auto found = enumerations().find(find);
    if (found == enumerations().end())
        return call.finish(KAVRIX_ERROR_HANDLE);
    if (!entry || size != int(sizeof(KAVRIX_ALARM_OUTPUT_S)))
        return call.finish(KAVRIX_ERROR_PARAMETER);
    Enumeration& enumeration = found->second;
    if (enumeration.next == enumeration.ids.size())
        return 0;
    KAVRIX_ALARM_OUTPUT_S output{};
    output.id = enumeration.ids[enumeration.next++];
    std::memcpy(entry, &output, sizeof output);
    if (returned)
        *returned = size;
    return call.finish(KAVRIX_ERROR_NONE);
}

int32_t KAVRIX_FindCloseDevChn(void* find)
{
    Call call({"KAVRIX_FindCloseDevChn"});
    if (!enumerations().erase(find))
        return call.finish(KAVRIX_ERROR_HANDLE);
    --call.site.openEnumerations;
    return call.finish(KAVRIX_ERROR_NONE);
}
