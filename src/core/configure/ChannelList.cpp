#include "configure/ChannelList.h"

#include "base/CVTLogThread.h"

#include <algorithm>

/// Room for the channels that the device has told, within reason. Never empty.
template <typename Entry>
static std::vector<Entry> roomFor(const CUIDeviceBean& dev)
{
    return std::vector<Entry>(size_t(qBound<qint64>(1, dev.m_lChannelNum, 65536)));
}

std::vector<KAVRIX_CHANNEL_EX_S> readVideoChannels(const CUIDeviceBean& dev)
{
    auto entries = roomFor<KAVRIX_CHANNEL_EX_S>(dev);
    int32_t count = int32_t(entries.size());
    if (!KAVRIX_QueryVideoChlDetailListEx(dev.m_lpUserID, &count, entries.data())) {
        LOG_ERROR(QStringLiteral("DT NVR/DVR QueryCameraList failed(errcode:%1)").arg(KAVRIX_GetLastError()));
        return {};
    }
    entries.resize(size_t(qBound(0, count, int32_t(entries.size()))));
    return entries;
}

std::vector<KAVRIX_XW_VIDEO_IN_INFO_S> readDisplayChannels(const CUIDeviceBean& dev)
{
    auto entries = roomFor<KAVRIX_XW_VIDEO_IN_INFO_S>(dev);
    KAVRIX_XW_CHANNELS_LIST_S list{};
    list.count = uint32_t(entries.size());
    list.entries = entries.data();
    if (!KAVRIX_XW_GetChannelsInfoList(dev.m_lpUserID, &list)) {
        LOG_ERROR(QStringLiteral("get display device KAVRIX_XW_GetChannelsInfoList failed(errcode:%1)")
                      .arg(KAVRIX_GetLastError()));
        return {};
    }
    entries.resize(std::min<size_t>(list.count, entries.size()));
    return entries;
}
