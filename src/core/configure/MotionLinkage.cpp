#include "configure/MotionLinkage.h"

#include "configure/ChannelList.h"
#include "configure/DeviceCalls.h"

#include <algorithm>
#include <type_traits>

namespace MotionLinkage
{

namespace
{

constexpr int MostCameras = std::extent_v<decltype(KAVRIX_MOTION_LINKAGE_S::recordings)>;
constexpr int MostOutputs = std::extent_v<decltype(KAVRIX_MOTION_LINKAGE_S::outputs)>;

int idOf(const KAVRIX_LINKED_OUTPUT_S& output)
{
    return int(qint64(output.source) * OutputsPerSource + output.output);
}

int idOf(int32_t camera)
{
    return camera;
}

template <typename Entry, size_t Room>
QList<int> idsOf(const Entry (&list)[Room], uint32_t count)
{
    QList<int> ids;
    for (size_t i = 0; i < std::min<size_t>(count, Room); ++i)
        ids.append(idOf(list[i]));
    return ids;
}

template <typename Entry, size_t Room>
void link(Entry (&list)[Room], uint32_t& count, const QList<int>& offered, std::vector<Entry> chosen)
{
    std::vector<Entry> kept;
    std::copy_if(list, list + std::min<size_t>(count, Room), std::back_inserter(kept),
                 [&offered](const Entry& entry) { return !offered.contains(idOf(entry)); });
    chosen.resize(std::min(chosen.size(), Room - kept.size()));
    chosen.insert(chosen.end(), kept.begin(), kept.end());
    count = uint32_t(chosen.size());
    chosen.resize(Room);
    std::copy(chosen.begin(), chosen.end(), list);
}

} // namespace

QList<int> listCameras(const CUIDeviceBean& dev)
{
    constexpr uint32_t unused = 2;
    QList<int> ids;
    for (const KAVRIX_CHANNEL_EX_S& channel : readVideoChannels(dev)) {
        if (uint32_t(channel.status) < unused && ids.size() < MostCameras)
            ids.append(channel.id);
    }
    return ids;
}

QList<int> listAlarmOutputs(const CUIDeviceBean& dev)
{
    void* const find =
        KAVRIX_FindDevChnList(dev.m_lpUserID, int32_t(dev.m_lAlarmChnId), KAVRIX_ALARM_OUTPUTS);
    if (!checked(dev, find != nullptr, "Dev(addr:%1) KAVRIX_FindDevChnList failed, ErrorCode:%2"))
        return {};
    QList<int> ids;
    while (ids.size() < MostOutputs) {
        KAVRIX_ALARM_OUTPUT_S output{};
        int32_t returned = 0;
        if (KAVRIX_FindNextDevChn(find, &output, sizeof output, &returned) != 1)
            break;
        ids.append(output.id);
    }
    KAVRIX_FindCloseDevChn(find);
    return ids;
}

QList<int> linkedCameras(const KAVRIX_MOTION_LINKAGE_S& record)
{
    return idsOf(record.recordings, record.recordingNum);
}

QList<int> linkedOutputs(const KAVRIX_MOTION_LINKAGE_S& record)
{
    return idsOf(record.outputs, record.outputNum);
}

void linkCameras(KAVRIX_MOTION_LINKAGE_S& record, const QList<int>& offered, const QList<int>& chosen)
{
    link(record.recordings, record.recordingNum, offered, std::vector<int32_t>(chosen.begin(), chosen.end()));
}

void linkOutputs(KAVRIX_MOTION_LINKAGE_S& record, const QList<int>& offered, const QList<int>& chosen)
{
    std::vector<KAVRIX_LINKED_OUTPUT_S> outputs;
    for (const int id : chosen)
        outputs.push_back({id % OutputsPerSource, id / OutputsPerSource, 0});
    link(record.outputs, record.outputNum, offered, outputs);
}

} // namespace MotionLinkage
