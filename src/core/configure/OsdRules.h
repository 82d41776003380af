#pragma once

#include "KavrixSDK.h"

#include <QList>
#include <QPoint>
#include <QString>
#include <QVector>

#include <array>

/// The three records of a channel's on-screen display.
struct stOSDInfo {
    KAVRIX_OSD_CAP_S capability;
    KAVRIX_OSD_CONTENT_S content;
    KAVRIX_OSD_CONTENT_STYLE_S style;
};

/// How the contents of an on-screen display become the rows of its table, and the rows a record again.
namespace OsdRules
{

constexpr int MostAreas = 8;
constexpr int MostRows = 8;
/// Positions are in 1/10000 of the picture; an area further out would show nothing.
constexpr int LastPosition = 9900;

/// The types of content that are treated specially.
enum ContentType : uint32_t {
    NoContent = 0,
    Custom = 1,
    DateAndTime = 2,
    Name = 12,
    PeopleCounting = 14,
    Picture = 21,
};

struct Row {
    bool checked = false;
    int area = -1;
    uint32_t type = NoContent;
    QString text;        ///< the custom text, or the transparency of a picture
    bool locked = false; ///< area and type are the recorder's own
};

using Positions = std::array<QPoint, MostAreas>;

/// Recorders of these types reserve their first areas and have neither effects nor pictures.
bool reservesAreas(qint64 devType);

/// One row for each content that the channel offers. Contents beyond them are not shown.
QVector<Row> rowsOf(const stOSDInfo& info, qint64 devType);
Positions positionsOf(const KAVRIX_OSD_CONTENT_S& content);
/// A checked row without an area or a content says nothing.
bool isComplete(const Row& row);
/// The record that the checked rows make. Of the record before it only the areas' number, ids and room stay.
KAVRIX_OSD_CONTENT_S collect(const stOSDInfo& before, qint64 devType, const QVector<Row>& rows,
                             const Positions& positions, const QString& channelName);

// What a capability offers, in its own order, without the codes that have no text.

QList<uint32_t> contentTypes(const KAVRIX_OSD_CAP_S& capability);
QList<uint32_t> dateFormats(const KAVRIX_OSD_CAP_S& capability);
QList<uint32_t> timeFormats(const KAVRIX_OSD_CAP_S& capability);
QList<uint32_t> fontStyles(const KAVRIX_OSD_CAP_S& capability);

QString contentTypeText(uint32_t code);
QString dateFormatText(uint32_t code);
QString timeFormatText(uint32_t code);
QString fontStyleText(uint32_t code);

} // namespace OsdRules
