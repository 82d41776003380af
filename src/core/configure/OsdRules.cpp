#include "configure/OsdRules.h"

#include "device/RecordText.h"
#include "model/Codes.h"

#include <QCoreApplication>
#include <QHash>

#include <algorithm>
#include <iterator>

namespace OsdRules
{

namespace
{

using Texts = QHash<uint32_t, const char*>;

QString translated(const char* context, const Texts& texts, uint32_t code)
{
    return texts.contains(code) ? QCoreApplication::translate(context, texts.value(code)) : QString();
}

template <size_t Room>
QList<uint32_t> withText(const uint32_t (&codes)[Room], uint32_t count, QString (*textOf)(uint32_t))
{
    QList<uint32_t> offered;
    std::copy_if(codes, codes + std::min<size_t>(count, Room), std::back_inserter(offered),
                 [textOf](uint32_t code) { return !textOf(code).isEmpty(); });
    return offered;
}

int areaCount(uint32_t told)
{
    return int(std::min<uint32_t>(told, MostAreas));
}

size_t roomOf(const KAVRIX_OSD_AREA_S& area)
{
    return std::min<size_t>(area.contentNum, std::size(area.contents));
}

/// A recorder tells it by one of the first content types, as many as it has areas.
bool countsPeople(const KAVRIX_OSD_CAP_S& capability)
{
    return std::count(capability.contentTypes, capability.contentTypes + areaCount(capability.areaNum),
                      PeopleCounting) > 0;
}

/// What a recorder keeps in its first areas, whether they are shown or not.
QList<ContentType> reservedContents(const KAVRIX_OSD_CAP_S& capability)
{
    if (countsPeople(capability))
        return {Name, DateAndTime, PeopleCounting};
    return {Name, DateAndTime};
}

/// The area is enabled even when it has no room left for the content.
void addContent(KAVRIX_OSD_AREA_S& area, uint32_t type, const QString& text)
{
    area.enabled = 1;
    for (size_t place = 0; place < roomOf(area); ++place) {
        KAVRIX_OSD_CONTENT_INFO_S& content = area.contents[place];
        if (content.contentType == NoContent) {
            content.contentType = type;
            setRecordText(content.text, text);
            return;
        }
    }
}

} // namespace

bool reservesAreas(qint64 devType)
{
    return devType == DT_NVR_101 || devType == DT_NVR_102;
}

QVector<Row> rowsOf(const stOSDInfo& info, qint64 devType)
{
    const int areas = areaCount(info.capability.areaNum);
    QVector<Row> rows(int(std::min<uint32_t>(info.capability.contentNum, MostRows)));
    for (int row = 0; row < std::min(rows.size(), areas); ++row)
        rows[row].area = row;

    const int reserved = reservesAreas(devType) ? reservedContents(info.capability).size() : 0;
    auto row = rows.begin();
    for (int index = 0; index < areaCount(info.content.areaNum) && row != rows.end(); ++index) {
        const KAVRIX_OSD_AREA_S& area = info.content.areas[index];
        if (index < reserved)
            row->locked = true;
        else if (!area.enabled)
            continue;
        for (size_t place = 0; place < roomOf(area) && row != rows.end(); ++place, ++row) {
            const KAVRIX_OSD_CONTENT_INFO_S& content = area.contents[place];
            if (content.contentType == NoContent)
                break;
            row->checked = area.enabled;
            if (area.enabled)
                row->area = area.areaId < uint32_t(areas) ? int(area.areaId) : -1;
            row->type = content.contentType;
            if (row->type == Custom || row->type == Picture)
                row->text = recordText(content.text);
        }
    }
    return rows;
}

Positions positionsOf(const KAVRIX_OSD_CONTENT_S& content)
{
    Positions positions;
    for (size_t index = 0; index < positions.size(); ++index)
        positions[index] = {int(content.areas[index].x), int(content.areas[index].y)};
    return positions;
}

bool isComplete(const Row& row)
{
    return row.area >= 0 && row.area < MostAreas && row.type != NoContent &&
           (row.type != Custom || !row.text.isEmpty());
}

KAVRIX_OSD_CONTENT_S collect(const stOSDInfo& before, qint64 devType, const QVector<Row>& rows,
                             const Positions& positions, const QString& channelName)
{
    KAVRIX_OSD_CONTENT_S record{};
    const int areas = areaCount(before.content.areaNum);
    record.areaNum = uint32_t(areas);
    for (int index = 0; index < areas; ++index) {
        KAVRIX_OSD_AREA_S& area = record.areas[index];
        area.areaId = before.content.areas[index].areaId;
        area.contentNum = before.content.areas[index].contentNum;
        area.x = uint32_t(qBound(0, positions[size_t(index)].x(), LastPosition));
        area.y = uint32_t(qBound(0, positions[size_t(index)].y(), LastPosition));
    }

    const bool recorder = reservesAreas(devType);
    for (const Row& row : rows) {
        if (row.checked && isComplete(row))
            addContent(record.areas[row.area], row.type,
                       recorder && row.type == Name ? channelName : row.text);
    }
    if (!recorder)
        return record;

    const QList<ContentType> reserved = reservedContents(before.capability);
    for (int index = 0; index < areas; ++index) {
        if (record.areas[index].enabled)
            continue;
        KAVRIX_OSD_CONTENT_INFO_S& first = record.areas[index].contents[0];
        first.contentType = reserved.value(index, Custom);
        if (first.contentType == Name)
            setRecordText(first.text, channelName);
    }
    return record;
}

QList<uint32_t> contentTypes(const KAVRIX_OSD_CAP_S& capability)
{
    return withText(capability.contentTypes, capability.contentTypeNum, contentTypeText);
}

QList<uint32_t> dateFormats(const KAVRIX_OSD_CAP_S& capability)
{
    return withText(capability.dateFormats, capability.dateFormatNum, dateFormatText);
}

QList<uint32_t> timeFormats(const KAVRIX_OSD_CAP_S& capability)
{
    return withText(capability.timeFormats, capability.timeFormatNum, timeFormatText);
}

QList<uint32_t> fontStyles(const KAVRIX_OSD_CAP_S& capability)
{
    return withText(capability.fontStyles, capability.fontStyleNum, fontStyleText);
}

QString contentTypeText(uint32_t code)
{
    static const Texts texts{
        {1, QT_TRANSLATE_NOOP("CTableRowData", "<Custom>")},
        {2, QT_TRANSLATE_NOOP("CTableRowData", "<Date & Time>")},
        {3, QT_TRANSLATE_NOOP("CTableRowData", "<PTZ Controller>")},
        {4, QT_TRANSLATE_NOOP("CTableRowData", "<PTZ Coordinates>")},
        {5, QT_TRANSLATE_NOOP("CTableRowData", "<Patrol>")},
        {6, QT_TRANSLATE_NOOP("CTableRowData", "<Zoom>")},
        {7, QT_TRANSLATE_NOOP("CTableRowData", "<Preset>")},
        {8, QT_TRANSLATE_NOOP("CTableRowData", "<Alarm>")},
        {9, QT_TRANSLATE_NOOP("CTableRowData", "<Encode>")},
        {10, QT_TRANSLATE_NOOP("CTableRowData", "<Serial Port>")},
        {11, QT_TRANSLATE_NOOP("CTableRowData", "<Direction>")},
        {12, QT_TRANSLATE_NOOP("CTableRowData", "<Name>")},
        {13, QT_TRANSLATE_NOOP("CTableRowData", "<Debug>")},
        {14, QT_TRANSLATE_NOOP("CTableRowData", "<People Counting>")},
        {15, QT_TRANSLATE_NOOP("CTableRowData", "<Network Port>")},
        {16, QT_TRANSLATE_NOOP("CTableRowData", "<Time>")},
        {17, QT_TRANSLATE_NOOP("CTableRowData", "<Date>")},
        {18, QT_TRANSLATE_NOOP("CTableRowData", "<Smart Content>")},
        {19, QT_TRANSLATE_NOOP("CTableRowData", "<Battery>")},
        {20, QT_TRANSLATE_NOOP("CTableRowData", "<Scroll OSD>")},
        {21, QT_TRANSLATE_NOOP("CTableRowData", "<Picture Overlay>")},
        {22, QT_TRANSLATE_NOOP("CTableRowData", "<Vehicle Flow>")},
        {23, QT_TRANSLATE_NOOP("CTableRowData", "<Non-Vehicle Flow>")},
        {24, QT_TRANSLATE_NOOP("CTableRowData", "<Pedestrian Flow>")},
        {26, QT_TRANSLATE_NOOP("CTableRowData", "<Ambient Sound Volume>")},
        {27, QT_TRANSLATE_NOOP("CTableRowData", "<Device Latitude and Longitude Coordinates>")},
        {28, QT_TRANSLATE_NOOP("CTableRowData", "<Motor Vehicle&Non-Motor Vehicle&Pedestrian Count>")},
    };
    return translated("CTableRowData", texts, code);
}

QString dateFormatText(uint32_t code)
{
    static const Texts texts{
        {0, "yyyy-MM-dd"},
        {1, "MM-dd-yyyy"},
        {100, "dd/MM/yyyy"},
        {101, "MM/dd/yyyy"},
        {102, "dd MMMM, yyyy"},
        {103, "MMMM dd, yyyy"},
        {104, "dddd, dd MMMM, yyyy"},
        {105, "dddd, MMMM dd, yyyy"},
        {106, "yyyy/MM/dd"},
        {107, "yyyy, MMMM dd"},
        {108, "dddd, yy, MM dd"},
    };
    return QLatin1String(texts.value(code));
}

QString timeFormatText(uint32_t code)
{
    static const Texts texts{
        {0, "HH:mm:ss"},    {1, "hh:mm:ss t.t."}, {2, "hh:mm:ss tt"},
        {3, "tt hh:mm:ss"}, {5, "HH:mm:ss.xxx"},  {6, "hh:mm:ss.xxx tt"},
    };
    return QLatin1String(texts.value(code));
}

QString fontStyleText(uint32_t code)
{
    static const Texts texts{
        {0, QT_TRANSLATE_NOOP("CAdvOSDWgt", "Background")},
        {1, QT_TRANSLATE_NOOP("CAdvOSDWgt", "Stroke")},
        {2, QT_TRANSLATE_NOOP("CAdvOSDWgt", "Hollow")},
        {3, QT_TRANSLATE_NOOP("CAdvOSDWgt", "Normal")},
    };
    return translated("CAdvOSDWgt", texts, code);
}

} // namespace OsdRules
