#include "OnScreenTexts.h"

#include "Configuration.h"
#include "Device.h"
#include "RecordFields.h"
#include "Site.h"

#include <QDateTime>
#include <QHash>
#include <QLocale>

namespace
{

template <class Record>
Record recordOf(Device& device, int channel, int command)
{
    QByteArray bytes;
    readRecord(device, channel, command, bytes);
    return fromBytes<Record>(bytes);
}

QDateTime localTime(Device& device)
{
    const qint64 standard =
        qint64(recordOf<KAVRIX_DEV_UTC_TIME_S>(device, -1, KAVRIX_GET_DEV_UTC_TIME).seconds) +
        DeviceClock::zoneOffset(device.clock.timeZone);
    const qint64 saving =
        daylightSaving(recordOf<KAVRIX_DST_CFG_S>(device, -1, KAVRIX_GET_DST_CFG), standard);
    return QDateTime::fromSecsSinceEpoch(standard + saving, Qt::UTC).addMSecs(QTime::currentTime().msec());
}

/// Empty for the types of which a simulated device knows nothing, such as the state of a pan and tilt head.
QByteArray lineOf(const KAVRIX_OSD_CONTENT_INFO_S& content, const KAVRIX_OSD_CONTENT_STYLE_S& style,
                  const QDateTime& now, const QByteArray& name)
{
    // The tables are not static: a stream still draws while the program's static objects are destroyed.
    const QHash<uint32_t, const char*> dates{{1, "MM-dd-yyyy"},
                                             {100, "dd/MM/yyyy"},
                                             {101, "MM/dd/yyyy"},
                                             {102, "dd MMMM, yyyy"},
                                             {103, "MMMM dd, yyyy"},
                                             {104, "dddd, dd MMMM, yyyy"},
                                             {105, "dddd, MMMM dd, yyyy"},
                                             {106, "yyyy/MM/dd"},
                                             {107, "yyyy, MMMM dd"},
                                             {108, "dddd, yy, MM dd"}};
    const QHash<uint32_t, const char*> times{{1, "hh:mm:ss ap"},
                                             {2, "hh:mm:ss AP"},
                                             {3, "AP hh:mm:ss"},
                                             {5, "HH:mm:ss.zzz"},
                                             {6, "hh:mm:ss.zzz AP"}};
    const QString date = dates.value(style.dateFormat, "yyyy-MM-dd");
    const QString time = times.value(style.timeFormat, "HH:mm:ss");

    enum { Custom = 1, DateAndTime = 2, Name = 12, Time = 16, Date = 17 };
    switch (content.contentType) {
    case Custom:
        return textOf(content.text);
    case Name:
        return content.text[0] ? textOf(content.text) : name;
    case DateAndTime:
        return QLocale::c().toString(now, date + ' ' + time).toUtf8();
    case Time:
        return QLocale::c().toString(now, time).toUtf8();
    case Date:
        return QLocale::c().toString(now, date).toUtf8();
    default:
        return {};
    }
}

} // namespace

OnScreenTexts::OnScreenTexts(Device& device, int channel)
{
    const auto lock = Site::instance().lock();
    const auto content = recordOf<KAVRIX_OSD_CONTENT_S>(device, channel, KAVRIX_GET_OSD_CONTENT_CFG);
    const auto style =
        recordOf<KAVRIX_OSD_CONTENT_STYLE_S>(device, channel, KAVRIX_GET_OSD_CONTENT_STYLE_CFG);
    const QDateTime now = localTime(device);
    const Channel* described = device.channel(channel);
    const QByteArray name = described ? described->name : device.name;
    constexpr int32_t heights[] = {950, 780, 620, 480};

    for (size_t index = 0; index < std::min<size_t>(content.areaNum, std::size(style.alignments)); ++index) {
        const KAVRIX_OSD_AREA_S& area = content.areas[index];
        const size_t count = area.enabled ? std::min<size_t>(area.contentNum, std::size(area.contents)) : 0;
        QByteArrayList lines;
        for (size_t place = 0; place < count && area.contents[place].contentType; ++place)
            lines.append(lineOf(area.contents[place], style, now, name));
        lines.removeAll({});
        if (lines.isEmpty())
            continue;
        m_texts.append(lines.join('\n'));
        m_areas.push_back({m_texts.last().constData(), int32_t(area.x), int32_t(area.y),
                           heights[std::min(style.fontSize, 3u)], int32_t(std::min(style.minMargin, 2u)),
                           style.fontColor, int32_t(style.fontStyle), style.alignments[index] == 1});
    }
}
