#include "configure/ChannelList.h"

#include "base/CVTLogThread.h"
#include "device/RecordText.h"

#include <QCoreApplication>
#include <algorithm>

/// Room for the channels that the device has told, within reason. Never empty.
template <typename Entry>
static std::vector<Entry> roomFor(const CUIDeviceBean& dev)
{
    return std::vector<Entry>(size_t(qBound<qint64>(1, dev.m_lChannelNum, 65536)));
}

std::vector<KAVRIX_CHANNEL_EX_S> readVideoChannels(const CUIDeviceBean& dev, bool* answered)
{
    auto entries = roomFor<KAVRIX_CHANNEL_EX_S>(dev);
    int32_t count = int32_t(entries.size());
    const bool read = KAVRIX_QueryVideoChlDetailListEx(dev.m_lpUserID, &count, entries.data());
    if (answered)
        *answered = read;
    if (!read) {
        LOG_ERROR(QStringLiteral("DT NVR/DVR QueryCameraList failed(errcode:%1)").arg(KAVRIX_GetLastError()));
        return {};
    }
    entries.resize(size_t(qBound(0, count, int32_t(entries.size()))));
    return entries;
}

std::vector<KAVRIX_XW_VIDEO_IN_INFO_S> readDisplayChannels(const CUIDeviceBean& dev, bool* answered)
{
    auto entries = roomFor<KAVRIX_XW_VIDEO_IN_INFO_S>(dev);
    KAVRIX_XW_CHANNELS_LIST_S list{};
    list.count = uint32_t(entries.size());
    list.entries = entries.data();
    const bool read = KAVRIX_XW_GetChannelsInfoList(dev.m_lpUserID, &list);
    if (answered)
        *answered = read;
    if (!read) {
        LOG_ERROR(QStringLiteral("get display device KAVRIX_XW_GetChannelsInfoList failed(errcode:%1)")
                      .arg(KAVRIX_GetLastError()));
        return {};
    }
    entries.resize(std::min<size_t>(list.count, entries.size()));
    return entries;
}

static CChannelBean onlineChannel(const CUIDeviceBean& dev, int place)
{
    CChannelBean channel;
    channel.m_lpUserID = dev.m_lpUserID;
    channel.m_strDevIp = dev.m_strIp;
    channel.m_lDevId = dev.m_lDevId;
    channel.m_nChnState = 1;
    channel.m_nChnStatus = 1;
    channel.m_strDisplayName = QStringLiteral("%1 %2")
                                   .arg(QCoreApplication::translate("CAdvCfgDlg", "Channel"))
                                   .arg(place + 1, 3, 10, QLatin1Char('0'));
    return channel;
}

QList<CChannelBean> listChannels(const CUIDeviceBean& dev)
{
    QList<CChannelBean> channels;
    if (!dev.m_lpUserID)
        return channels;
    int place = 0;
    if (dev.m_lDevType == DT_DISPLAY_ENCODER_301) {
        for (const KAVRIX_XW_VIDEO_IN_INFO_S& entry : readDisplayChannels(dev)) {
            CChannelBean channel = onlineChannel(dev, place);
            channel.m_strChnType = QStringLiteral("EC_Channel");
            channel.m_lChannelId = place++;
            channel.m_strChnName = recordText(entry.name);
            if (entry.status == 1)
                channels.append(channel);
        }
        return channels;
    }
    for (const KAVRIX_CHANNEL_EX_S& entry : readVideoChannels(dev)) {
        CChannelBean channel = onlineChannel(dev, place++);
        channel.m_strChnType = QStringLiteral("Channel");
        channel.m_lChannelId = entry.id;
        channel.m_strChnName = recordText(entry.name);
        channel.m_lChnAccessType = entry.access;
        channel.m_bLapi = entry.lapi == 1;
        if (entry.status == 1)
            channels.append(channel);
    }
    return channels;
}
