/*
 * Checks the rules that turn a device's on-screen content into editable rows, rows back into the
 * record to write, and a capability into the time formats on offer. They are called directly,
 * without an engine or a device. The tests alter a common channel description and compare the
 * outcome, partly as short text.
 */
#include "configure/OsdRules.h"
#include "model/Codes.h"

#include <QtTest>

using namespace OsdRules;

namespace
{
/// Three areas with room for two contents each, and eight rows.
stOSDInfo channel()
{
    stOSDInfo info{};
    info.capability.areaNum = info.content.areaNum = 3;
    info.capability.contentNum = 8;
    for (uint32_t index = 0; index < 3; ++index) {
        info.content.areas[index].areaId = index;
        info.content.areas[index].contentNum = 2;
    }
    return info;
}

// Writes a row as area:type, with a leading + when checked and a trailing ! when locked, so
// "+1:2!" is a checked, locked row of type 2 in area 1.
QString textOf(const QVector<Row>& rows)
{
    QStringList texts;
    for (const Row& row : rows)
        texts << QString("%1%2:%3%4")
                     .arg(row.checked ? "+" : "")
                     .arg(row.area)
                     .arg(row.type)
                     .arg(row.locked ? "!" : "");
    return texts.join(' ');
}
} // namespace

class OsdCollecting : public QObject
{
    Q_OBJECT

private slots:
    void showsContentsInTheOrderOfTheirAreas()
    {
        stOSDInfo info = channel();
        info.content.areas[0].contents[0].contentType = Name;
        info.content.areas[1] = {1, 1, 4, 0, 0, {{2, ""}, {12, ""}, {0, ""}, {16, ""}}};
        info.content.areas[2].contents[0].contentType = PeopleCounting;
        // The capability sets the number of rows: with 5 the list is padded with -1:0, with 1 a
        // single row is left.
        info.capability.contentNum = 5;
        QCOMPARE(textOf(rowsOf(info, DT_IPC_1)), "+1:2 +1:12 2:0 -1:0 -1:0");
        QCOMPARE(textOf(rowsOf(info, DT_NVR_101)), "0:12! +1:2! +1:12 -1:0 -1:0");
        // Type 14 gets its locked row only once the capability lists it; until then -1:0 stands
        // there.
        info.capability.contentTypes[2] = PeopleCounting;
        QCOMPARE(textOf(rowsOf(info, DT_NVR_102)), "0:12! +1:2! +1:12 -1:14! -1:0");
        info.capability.contentNum = 1;
        QCOMPARE(textOf(rowsOf(info, DT_NVR_103)), "+1:2");
    }

    void fillsTheFreePlacesOfAnArea()
    {
        stOSDInfo info = channel();
        info.content.areas[1].contents[0].contentType = DateAndTime;
        // Each of the 23 characters takes 3 bytes in UTF-8. The cut keeps 22 whole ones, 66 bytes,
        // and splits none.
        const QString longText(23, QChar(0x95E8));
        // Area 0 has room for two: the long text and the name fit, "third" is dropped. The empty
        // custom text, the unchecked row and the row with area -1 enable nothing, and the old date
        // in area 1 is cleared.
        const KAVRIX_OSD_CONTENT_S record = collect(info, DT_IPC_1,
                                                    {{true, 2, Custom, ""},
                                                     {true, 0, Custom, longText},
                                                     {false, 1, DateAndTime, ""},
                                                     {true, -1, Name, ""},
                                                     {true, 0, Name, ""},
                                                     {true, 0, Custom, "third"}},
                                                    {QPoint(9950, 120)}, "Gate");
        QCOMPARE(QString(record.areas[0].contents[0].text), longText.left(22));
        QCOMPARE(record.areas[0].contents[1].contentType, 12u);
        QCOMPARE(record.areas[0].contents[1].text, "");
        QCOMPARE(record.areas[0].contents[2].contentType, 0u);
        QCOMPARE(QPoint(int(record.areas[0].x), int(record.areas[0].y)), QPoint(9900, 120));
        QVERIFY(record.areas[0].enabled && !record.areas[1].enabled && !record.areas[2].enabled);
        QCOMPARE(record.areas[1].contents[0].contentType, 0u);
        QCOMPARE(record.areas[2].areaId, 2u);
    }

    void givesARecorderItsDefaults()
    {
        stOSDInfo info = channel();
        const auto types = [&info] {
            const KAVRIX_OSD_CONTENT_S record = collect(info, DT_NVR_101, {}, {}, "Gate");
            QString text;
            for (int index = 0; index < 3; ++index) {
                const KAVRIX_OSD_AREA_S& area = record.areas[index];
                text += QString("%1/%2%3 ")
                            .arg(area.enabled)
                            .arg(area.contents[0].contentType)
                            .arg(area.contents[0].text);
            }
            return text;
        };
        // Without rows the areas stay disabled but still get types: 12 with the device name, then
        // 2 and 1.
        QCOMPARE(types(), "0/12Gate 0/2 0/1 ");
        info.capability.contentTypes[3] = PeopleCounting;
        QCOMPARE(types(), "0/12Gate 0/2 0/1 ");
        // Only now does area 2 change from 1 to 14; the same type at index 3 had no effect.
        info.capability.contentTypes[0] = PeopleCounting;
        QCOMPARE(types(), "0/12Gate 0/2 0/14 ");
    }

    void offersOnlyCodesWithAText()
    {
        KAVRIX_OSD_CAP_S capability{};
        capability.timeFormatNum = 1000;
        // Numbers the entries 3, 4, 5, 6 and so on; 4 and whatever follows 6 drop out.
        std::iota(std::begin(capability.timeFormats), std::end(capability.timeFormats), 3u);
        QCOMPARE(timeFormats(capability), (QList<uint32_t>{3, 5, 6}));
    }
};

QTEST_GUILESS_MAIN(OsdCollecting)
#include "OsdCollecting.moc"
