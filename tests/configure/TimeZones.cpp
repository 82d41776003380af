/*
 * Checks the step from a zone's wall clock to the standard time and back. Zone names are compared
 * with their offsets first; then three cities are followed hour by hour against Qt's own time
 * zones; last come rules that can't be applied and moments that are hard to judge. The conversion
 * gets the present time and a function that asks the device's clock, so the tests decide both.
 */
#include "configure/TimeZones.h"
#include "support/ProgramFolder.h"

#include <QtTest>

namespace
{
constexpr int NewYork = 7;
// Month, week, weekday and hour of start and end: the second Sunday of March and the first of
// November, both at 2:00, with a shift of 60 minutes. A week of 5 means the last one, as in the
// Berlin row.
const CDevTimeCfg American{{3, 2, 7, 2}, {11, 1, 7, 2}, true, 60};

QDateTime utc(const QString& text)
{
    // The added seconds and Z make this a UTC time, so the computer's own zone has no influence.
    return QDateTime::fromString(text + ":00Z", Qt::ISODate);
}
} // namespace

Q_DECLARE_METATYPE(CDevTimeCfg)

class TimeZones : public QObject
{
    Q_OBJECT

private slots:
    void namesStateTheirOffsets()
    {
        for (int zone = 0; zone < TimeZoneCount; ++zone) {
            // Six characters from the fifth on have to be an offset as ISO 8601 writes it, such as
            // +05:30, so the names can't change their form freely.
            const QString stated = timeZoneName(zone).mid(4, 6);
            QCOMPARE(QDateTime::fromString("2024-01-01T00:00:00" + stated, Qt::ISODate).offsetFromUtc(),
                     timeZoneOffset(zone));
            QCOMPARE(timeZoneOfOffset(timeZoneOffset(zone)), zone);
        }
        // Offsets such as +10:30 or +14:00 have no zone of their own here and fall back to 27. The
        // 213 minutes below, 3 hours 33, land on 18 and not on that fallback.
        for (const int minutes : {630, 765, -570, 840})
            QCOMPARE(timeZoneOfOffset(minutes * 60), 27);
        QCOMPARE(timeZoneOfOffset(213 * 60), 18);
    }

    void agreesWithTheSystemsZones_data()
    {
        QTest::addColumn<QByteArray>("city");
        QTest::addColumn<int>("zone");
        QTest::addColumn<CDevTimeCfg>("rule");
        QTest::newRow("second and first Sunday") << QByteArray("America/New_York") << NewYork << American;
        QTest::newRow("last Sundays")
            << QByteArray("Europe/Berlin") << 15 << CDevTimeCfg{{3, 5, 7, 2}, {10, 5, 7, 3}, true, 60};
        QTest::newRow("over the new year")
            << QByteArray("Australia/Adelaide") << 29 << CDevTimeCfg{{10, 1, 7, 2}, {4, 1, 7, 3}, true, 60};
    }
    void agreesWithTheSystemsZones()
    {
        QFETCH(QByteArray, city);
        QFETCH(int, zone);
        QFETCH(CDevTimeCfg, rule);
        const QTimeZone witness(city);
        // An invalid zone would make the comparison below worthless, for instance where the system
        // has no zone data.
        QVERIFY(witness.isValid());
        // Three years in steps of an hour, ten minutes past the hour so that no step falls on the
        // very moment of a change.
        for (QDateTime now = utc("2023-01-01T00:10"); now.date().year() < 2026; now = now.addSecs(3600)) {
            const QDateTime wall = now.addSecs(witness.offsetFromUtc(now));
            // When the clocks go back, one wall clock reading fits two moments, and the device's
            // own clock settles which one is meant.
            const auto clock = [&now] { return now.toSecsSinceEpoch(); };
            QCOMPARE(getStandardDateTime(wall, zone, rule, now, clock), now);
            QCOMPARE(getWallClock(zone, rule, now).time(), wall.time());
        }
    }

    void judgesOddCases_data()
    {
        QTest::addColumn<CDevTimeCfg>("rule");
        QTest::addColumn<QString>("shown");
        QTest::addColumn<QString>("sent");
        const auto row = [](const char* name, const CDevTimeCfg& rule, const char* shown, const char* sent) {
            QTest::newRow(name) << rule << shown << sent;
        };
        // The rows up to the one that ends as it starts hold rules that can't be applied, and the
        // time is sent as shown. With an end at midnight, 22:59 on the evening before is still
        // summer time and becomes 21:59, while 00:00 is past the end and stays.
        const stDstTime start = American.start;
        const stDstTime end = American.end;
        row("switched off", {start, end, false, 60}, "2024-07-01T12:00", "12:00");
        row("no offset", {start, end, true, 255}, "2024-07-01T12:00", "12:00");
        row("month 13", {start, {13, 1, 7, 2}, true, 60}, "2024-07-01T12:00", "12:00");
        row("ends as it starts", {start, {3, 2, 7, 3}, true, 60}, "2024-07-01T12:00", "12:00");
        row("before an end at midnight", {start, {11, 1, 7, 0}, true, 60}, "2024-11-02T22:59", "21:59");
        row("after an end at midnight", {start, {11, 1, 7, 0}, true, 60}, "2024-11-03T00:00", "00:00");
        row("doubled hour, silent device", American, "2024-11-03T01:30", "01:30");
        row("another year", American, "2025-07-01T12:00", "12:00");
    }
    void judgesOddCases()
    {
        QFETCH(CDevTimeCfg, rule);
        QFETCH(QString, shown);
        const ProgramFolder folder;
        // The present is in 2024, so the row for July 2025 lies in another year and isn't shifted.
        // The clock gives no answer, which matters for the doubled hour: 01:30 is then taken as
        // standard time.
        const QDateTime sent = getStandardDateTime(utc(shown), NewYork, rule, utc("2024-05-05T05:05"),
                                                   [] { return std::nullopt; });
        QTEST(sent.toString("HH:mm"), "sent");
    }
};

QTEST_GUILESS_MAIN(TimeZones)
#include "TimeZones.moc"
