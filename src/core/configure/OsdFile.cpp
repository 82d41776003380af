#include "configure/OsdFile.h"

#include "configure/CCfgCenterThread.h"
#include "configure/CWorkerLogins.h"
#include "configure/ChannelList.h"
#include "configure/DeviceCalls.h"
#include "device/LoginHelpers.h"
#include "device/RecordText.h"

#include <algorithm>

namespace
{

enum { CustomText = 1, Areas = 8, UsualDateFormat = 100 };

/// A line starts with these cells; the style follows, then one group for each thing that is shown.
enum Cell { AddressCell, SerialCell, ChannelCell, ModelCell, FirstStyleCell };
using Style = KAVRIX_OSD_CONTENT_STYLE_S;
constexpr uint32_t Style::*StyleColumns[] = {&Style::fontStyle, &Style::fontSize,   &Style::fontColor,
                                             &Style::minMargin, &Style::dateFormat, &Style::timeFormat};
constexpr int FirstGroupCell = FirstStyleCell + int(std::size(StyleColumns));
enum GroupCell { AreaCell, EnabledCell, TypeCell, TextCell, AlignmentCell, XCell, YCell, GroupCells };
constexpr int MostGroups = 8;

QStringList header()
{
    QStringList header{
        CCfgCenterThread::tr("IP") + "(*)",
        CCfgCenterThread::tr("Serial No.") + "(*)",
        CCfgCenterThread::tr("Channel ID") + "(*)",
        CCfgCenterThread::tr("Device Type"),
        CCfgCenterThread::tr("Effect(0-Background  1-Stroke  2-Hollow  3-Normal)"),
        CCfgCenterThread::tr("Font Size(0-X-large  1-Large  2-Medium  3-Small)"),
        CCfgCenterThread::tr("Font Color"),
        CCfgCenterThread::tr("Min. Margin(0-None  1-Single  2-Double)"),
        CCfgCenterThread::tr("Date Format") +
            "(0:yyyy-MM-dd 1:MM-dd-yyyy  100:dd/MM/yyyy  101:MM/dd/yyyy  102:dd MMMM yyyy  103:MMMM dd yyyy  "
            "104:dddd dd MMMM yyyy  105:dddd MMMM dd yyyy  106:yyyy/MM/dd  107:yyyy MMMM dd  108:dddd yy MM "
            "dd)",
        CCfgCenterThread::tr("Time Format") + "(0-HH:mm:ss  1-hh:mm:ss t.t.  2-hh:mm:ss tt  3-tt hh:mm:ss  "
                                              "5-HH:mm:ss.xxx  6-hh:mm:ss.xxx tt)",
    };
    for (int number = 1; number <= 8; ++number) {
        header << CCfgCenterThread::tr("OSD%1 Area(1 to 8)").arg(number)
               << CCfgCenterThread::tr("OSD%1 Enable(0-Close  1-On)").arg(number)
               << CCfgCenterThread::tr(
                      "OSD%1 Type(0-Nonuse  1-Custom  2-Date&Time  3-PTZ Controller  4-PTZ Coordinates  "
                      "5-Patrol  6-Zoom  7-Preset  8-Alarm  9-Encode  10-Serial Port  11-Direction  "
                      "12-Name  13-Debug  14-People Counting  15-Network Port  16-Time  17-Date  "
                      "18-Smart Content  19-Battery  20-Scroll OSD  21-Picture Overlay  22-Vehicle Flow  "
                      "23-Non-Vehicle Flow  24-Pedestrian Flow  26-Ambient Sound Volume  27-Device "
                      "Latitude and Longitude Coordinates  28-Motor Vehicle&Non-Motor "
                      "Vehicle&Pedestrian Count)")
                      .arg(number)
               << CCfgCenterThread::tr("OSD%1 Content").arg(number)
               << CCfgCenterThread::tr("OSD%1 Align(0-Left  1-Right)").arg(number)
               << CCfgCenterThread::tr("OSD%1 X Axis(0 to 9999)").arg(number)
               << CCfgCenterThread::tr("OSD%1 Y Axis(0 to 9999)").arg(number);
    }
    return header;
}

/// Seven values for each thing that the area shows.
QStringList valuesOf(const KAVRIX_OSD_AREA_S& area, const KAVRIX_OSD_CONTENT_STYLE_S& style)
{
    QStringList values;
    if (!area.enabled)
        return values;
    const bool hasAlignment = area.areaId < std::size(style.alignments);
    const size_t count = std::min<size_t>(area.contentNum, std::size(area.contents));
    for (size_t i = 0; i < count; ++i) {
        const KAVRIX_OSD_CONTENT_INFO_S& content = area.contents[i];
        if (!content.contentType)
            continue;
        values << QString::number(area.areaId + 1) << QString::number(area.enabled)
               << QString::number(content.contentType)
               << (content.contentType == CustomText ? recordText(content.text) : QStringLiteral(" "))
               << QString::number(hasAlignment ? style.alignments[area.areaId] : 0)
               << QString::number(area.x / 100) << QString::number(area.y / 100);
    }
    return values;
}

/// A group that names no area, such as the empty cells that a spreadsheet adds, is left out.
void readGroup(const QStringList& group, stOSDImportInfo& info)
{
    const uint32_t number = group[AreaCell].toUInt();
    if (number < 1 || number > Areas)
        return;
    KAVRIX_OSD_AREA_S& area = info.m_stContent.areas[number - 1];
    area.enabled = group[EnabledCell].toInt() != 0;
    area.x = group[XCell].toUInt() * 100;
    area.y = group[YCell].toUInt() * 100;
    info.m_stStyle.alignments[number - 1] = group[AlignmentCell].toUInt();
    for (KAVRIX_OSD_CONTENT_INFO_S& content : area.contents) {
        if (content.contentType)
            continue;
        content.contentType = group[TypeCell].toUInt();
        if (content.contentType == CustomText)
            setRecordText(content.text, group[TextCell]);
        return;
    }
}

bool writeChannel(const CUIDeviceBean& dev, CListFile& file)
{
    KAVRIX_OSD_CONTENT_STYLE_S style;
    KAVRIX_OSD_CONTENT_S content;
    if (!checkedByLogin(dev, readConfig(dev, dev.m_lChannelId, KAVRIX_GET_OSD_CONTENT_STYLE_CFG, style),
                        "Dev(addr:%1) KAVRIX_GetDevConfig-OSDStyle lRet:%2") ||
        !checkedByLogin(dev, readConfig(dev, dev.m_lChannelId, KAVRIX_GET_OSD_CONTENT_CFG, content),
                        "Dev(addr:%1) KAVRIX_GetDevConfig-OSDInfo lRet:%2"))
        return false;

    QStringList values{dev.m_strIp, dev.m_strSerialNum, QString::number(dev.m_lChannelId), dev.m_strModel};
    for (const auto column : StyleColumns)
        values << QString::number(style.*column);
    for (uint32_t i = 0; i < std::min(content.areaNum, 8u); ++i)
        values << valuesOf(content.areas[i], style);
    return file.writeLine(values);
}

QList<qint64> onlineChannels(const CUIDeviceBean& dev, bool& answered)
{
    QList<qint64> ids;
    if (dev.m_lDevType == DT_DISPLAY_ENCODER_301) {
        qint64 place = 0;
        for (const KAVRIX_XW_VIDEO_IN_INFO_S& channel : readDisplayChannels(dev, &answered)) {
            if (channel.status == 1)
                ids << place;
            ++place;
        }
    } else {
        for (const KAVRIX_CHANNEL_EX_S& channel : readVideoChannels(dev, &answered)) {
            if (channel.status == 1)
                ids << channel.id;
        }
    }
    return ids;
}

bool writeDevice(CUIDeviceBean& dev, CListFile& file, ListExport::Count& count)
{
    const auto expected = ULONG(qMax<qint64>(dev.m_lChannelNum, 1));
    const OwnLogin login(dev);
    if (!checked(dev, bool(login), "%1 KAVRIX_Login failed,ErrorCode:%2")) {
        count.total += expected;
        return false;
    }
    getDevTypeAndChnNum(dev);
    bool answered = false;
    const QList<qint64> channels = onlineChannels(dev, answered);
    int written = 0;
    for (const qint64 channel : channels) {
        if (CWorkerLogins::current()->isAborted())
            break;
        dev.m_lChannelId = channel;
        written += writeChannel(dev, file);
    }
    count.total += answered ? ULONG(channels.size()) : expected;
    count.succeeded += ULONG(written);
    // A device without a line has not been exported.
    dev.m_enOperateStatus =
        written && written == channels.size() ? OPERATE_STATUS_EXPORT_SUCCEED : OPERATE_STATUS_EXPORT_FAILED;
    return true;
}

} // namespace

ListExport osdFile()
{
    ListExport list;
    list.header = header();
    list.summary = CCfgCenterThread::tr("Completed. %1 channel(s) succeeded, %2 channel(s) failed.");
    list.writeDevice = writeDevice;
    return list;
}

OsdLines osdLinesByDevice(const QList<QStringList>& lines)
{
    OsdLines byDevice;
    for (const QStringList& line : lines.mid(1)) {
        if (line.size() >= FirstGroupCell && !line[ChannelCell].isEmpty())
            byDevice[{line[AddressCell], line[SerialCell]}].append(line);
    }
    return byDevice;
}

stOSDImportInfo osdOfLine(const QStringList& line)
{
    stOSDImportInfo info{};
    info.m_lChannelId = line.value(ChannelCell).toInt();
    info.m_stContent.areaNum = Areas;
    for (uint32_t i = 0; i < Areas; ++i) {
        KAVRIX_OSD_AREA_S& area = info.m_stContent.areas[i];
        area.areaId = i;
        area.contentNum = std::size(area.contents);
    }
    int cell = FirstStyleCell;
    for (const auto column : StyleColumns) {
        const QString value = line.value(cell++);
        info.m_stStyle.*column =
            column == &Style::dateFormat && value.isEmpty() ? uint32_t(UsualDateFormat) : value.toUInt();
    }
    for (int group = 0; group < MostGroups && cell + GroupCells <= line.size(); ++group, cell += GroupCells)
        readGroup(line.mid(cell, GroupCells), info);
    return info;
}

DeviceOperation importOsd(RecordCopy<KAVRIX_OSD_CONTENT_S> content, const KAVRIX_OSD_CONTENT_STYLE_S& style)
{
    return DeviceOperation(
        [content, style](CUIDeviceBean& dev) {
            const bool contentWritten =
                writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_OSD_CONTENT_CFG, *content);
            const bool styleWritten =
                writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_OSD_CONTENT_STYLE_CFG, style);
            dev.m_enOperateStatus = checkedByLogin(dev, contentWritten && styleWritten,
                                                   "Dev(addr:%1) KAVRIX_SetDevConfig-OSD Import lRet:%2")
                                        ? OPERATE_STATUS_IMPORT_SUCCEED
                                        : OPERATE_STATUS_IMPORT_FAILED;
            return false;
        },
        OPERATE_STATUS_IMPORT_FAILED);
}
