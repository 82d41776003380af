/*
 * Sets the clock of a simulated device through the SDK and reads it back, as local wall clock and
 * as UTC seconds. A test logs in, stores a daylight saving rule or an NTP mode where it needs one,
 * gives a time with a numbered zone and compares what the device then tells. The clock runs on
 * between setting and reading, so the comparisons of seconds leave a margin of a minute.
 */
#include "SiteControl.h"
#include "support/SdkLogin.h"

#include <QDateTime>
#include <QtTest>

/// A device's calendar: zones, daylight saving, NTP.
class ClockTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { QVERIFY(SiteControl::load()); }

    /// Standard time in, wall clock out.
    void showsDaylightSaving_data()
    {
        QTest::addColumn<QString>("standard");
        QTest::addColumn<bool>("moved");
        QTest::newRow("winter") << "2024-02-01 12:00:00" << false;
        QTest::newRow("before it starts") << "2024-03-10 01:58:00" << false;
        QTest::newRow("once it has started") << "2024-03-10 02:00:00" << true;
        QTest::newRow("summer") << "2024-07-01 12:00:00" << true;
        // The rule ends at 2 o'clock as the moved clock shows it: 00:58 standard time reads 01:58
        // and is still moved, 01:00 would read 02:00 and is not.
        QTest::newRow("before it ends") << "2024-11-03 00:58:00" << true;
        QTest::newRow("once it has ended") << "2024-11-03 01:00:00" << false;
    }

    // Zone 7 lies five hours behind UTC. In the summer row 12:00:00 must read about 13:00:00 on
    // the wall and 17:00:00 in UTC.
    void showsDaylightSaving()
    {
        QFETCH(QString, standard);
        QFETCH(bool, moved);
        const SdkLogin login;
        // From the second Sunday of March to the first of November, 2 o'clock each.
        KAVRIX_DST_CFG_S rule{1, 3, 2, 0, 2, 11, 1, 0, 2, 60, {}};
        QCOMPARE(KAVRIX_SetDevConfig(login, 0, KAVRIX_SET_DST_CFG, &rule, sizeof rule), 1);
        QDateTime time = QDateTime::fromString(standard, "yyyy-MM-dd HH:mm:ss");
        // Keeps the parsed digits and only labels them UTC, as wallClock() does with its result,
        // so secsTo() compares digits and the host's own zone has no say.
        time.setTimeSpec(Qt::UTC);
        set(login, 7, time);
        const qint64 difference = time.secsTo(wallClock(login));
        QVERIFY2(difference >= (moved ? 3600 : 0) && difference < (moved ? 3660 : 60),
                 qPrintable(QString::number(difference)));
        // UTC knows neither zone nor daylight saving.
        QVERIFY(qAbs(utcClock(login) - time.toSecsSinceEpoch() - 5 * 3600) < 60);
    }

    void southernSummersSpanTheNewYear()
    {
        const SdkLogin login;
        // The start in month 10 comes later in the year than the end in month 4, so January has to
        // count as inside and June as outside.
        KAVRIX_DST_CFG_S rule{1, 10, 1, 0, 2, 4, 5, 0, 3, 60, {}};
        KAVRIX_SetDevConfig(login, 0, KAVRIX_SET_DST_CFG, &rule, sizeof rule);
        set(login, 30, QDateTime({2024, 1, 1}, {0, 0}));
        QCOMPARE(wallClock(login).time().hour(), 1);
        set(login, 30, QDateTime({2024, 6, 1}, {0, 0}));
        QCOMPARE(wallClock(login).time().hour(), 0);
    }

    void followsTheNetworkOrItsOwnTime()
    {
        const SdkLogin login;
        set(login, 14, QDateTime({2020, 1, 1}, {0, 0}));
        QVERIFY(qAbs(ahead(login)) > 100000);
        KAVRIX_NTP_MODE_S mode{3, {}};
        QCOMPARE(KAVRIX_SetDevConfig(login, 0, KAVRIX_SET_NTP_MODE, &mode, sizeof mode), 1);
        QVERIFY(qAbs(ahead(login)) < 60);
        mode.mode = 0;
        KAVRIX_SetDevConfig(login, 0, KAVRIX_SET_NTP_MODE, &mode, sizeof mode);
        QVERIFY(qAbs(ahead(login)) < 60); // it runs on from there
        SiteControl::device("192.168.61.11").shiftClock(86400);
        QVERIFY(qAbs(ahead(login) - 86400) < 60);
    }

    void refusesWhatIsNoTime()
    {
        const SdkLogin login;
        // 2023 is no leap year. Zone 14 is accepted in the test above, so the date alone is wrong
        // here; the second record has a real date, but zone 34.
        ORMIX_MW_SYSTEM_TIME_INFO time{14, 2023, 2, 29, 0, 0, 0, {}};
        QCOMPARE(KAVRIX_SetSystemTimeCfg(login, &time), 0);
        time = {34, 2023, 2, 28, 0, 0, 0, {}};
        QCOMPARE(KAVRIX_SetSystemTimeCfg(login, &time), 0);
    }

private:
    // A failing QCOMPARE returns from this helper only: the test is marked as failed, yet its
    // remaining lines still run.
    static void set(void* login, int zone, const QDateTime& time)
    {
        const QDate date = time.date();
        const QTime clock = time.time();
        const ORMIX_MW_SYSTEM_TIME_INFO record{zone,         date.year(),    date.month(),   date.day(),
                                               clock.hour(), clock.minute(), clock.second(), {}};
        QCOMPARE(KAVRIX_SetSystemTimeCfg(login, &record), 1);
    }
    static QDateTime wallClock(void* login)
    {
        ORMIX_MW_SYSTEM_TIME_INFO time{};
        KAVRIX_GetSystemTimeCfg(login, &time);
        return QDateTime({time.year, time.month, time.day}, {time.hour, time.minute, time.second}, Qt::UTC);
    }
    static qint64 utcClock(void* login)
    {
        KAVRIX_DEV_UTC_TIME_S time{};
        KAVRIX_GetDevConfig(login, KAVRIX_WHOLE_DEVICE, KAVRIX_GET_DEV_UTC_TIME, &time, sizeof time, nullptr);
        return time.seconds;
    }
    static qint64 ahead(void* login) { return utcClock(login) - QDateTime::currentSecsSinceEpoch(); }
};

QTEST_GUILESS_MAIN(ClockTest)
#include "Clock.moc"
