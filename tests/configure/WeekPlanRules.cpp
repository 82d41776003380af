/*
 * Tests how week plans are edited, sent, compared and typed in. The longest test makes the same
 * random edits to a WeekPlan day and to a plain set of quarter hours, and compares the two after
 * each step; runsOf and textsOf turn both into the same kind of text for that. The others work on
 * fixed plans: a day that starts untidy, the record for three device types, the comparison of
 * whole plans, and rows as a user types them.
 */
#include "configure/WeekPlan.h"
#include "model/Codes.h"

#include <QtTest>

#include <bitset>

namespace
{
// The two belong together: 96 cells of 900 seconds make the 86,400 seconds of a day.
constexpr int Cells = 96;
constexpr int Cell = 900;

/// The periods of a day that is kept as one flag for each quarter hour.
QStringList runsOf(const std::bitset<Cells>& armed)
{
    QStringList runs;
    for (int cell = 0; cell < Cells; ++cell) {
        // The inner loop carries the cell past the end of a run, and the outer step then skips the
        // clear cell that ended it. Cells 2 and 3 give 00:30:00-01:00:00, as the end is the start
        // of the first clear cell.
        const int first = cell;
        while (cell < Cells && armed[size_t(cell)])
            ++cell;
        if (cell > first)
            runs << secToTimeStr(first * Cell) + '-' + secToTimeStr(cell * Cell);
    }
    return runs;
}

/// An unset period before a set one shows as such.
QStringList textsOf(stPlanDayInfo day)
{
    // Works on a copy, so the caller's day keeps all its places.
    while (!day.isEmpty() && !WeekPlan::isSet(day.last()))
        day.removeLast();
    QStringList texts;
    for (const stPlanTimeSection& period : day)
        texts << period.start + '-' + period.end;
    return texts;
}
} // namespace

class WeekPlanRules : public QObject
{
    Q_OBJECT

private slots:
    void agreesWithADayOfCells()
    {
        // The fixed seed gives the same edits in each run, so a failure can be repeated.
        QRandomGenerator random(96);
        for (const qint64 type : {DT_IPC_1, DT_NVR_101}) {
            stPlanDayInfo day = WeekPlan::emptyPlan(type).days.first();
            std::bitset<Cells> armed;
            int refusals = 0;
            for (int drag = 0; drag < 3000; ++drag) {
                const bool arms = random.bounded(2);
                const int step = random.bounded(2) ? 1 : -1;
                int cell = random.bounded(Cells);
                // A drag covers 1 to 12 neighbouring cells in one direction and stops at the edge
                // of the day.
                for (int left = random.bounded(12); left >= 0 && cell >= 0 && cell < Cells;
                     --left, cell += step) {
                    const auto wanted = std::bitset<Cells>(armed).set(size_t(cell), arms);
                    // The day has a fixed number of places, and an edit fits if the periods after
                    // it don't outnumber them. Removing a cell can fail as well, since it may
                    // split one period in two.
                    const bool fits = runsOf(wanted).size() <= day.size();
                    const auto edit = arms ? WeekPlan::insertPeriod : WeekPlan::removePeriod;
                    QCOMPARE(edit(day, cell * Cell, (cell + 1) * Cell), fits);
                    armed = fits ? wanted : armed;
                    refusals += !fits;
                    // After a refusal the cells stay as they were, so this also checks that a
                    // refused edit leaves the day unchanged.
                    QCOMPARE(textsOf(day), runsOf(armed));
                    QCOMPARE(WeekPlan::isInPeriod(day, cell * Cell), armed.test(size_t(cell)));
                }
            }
            // Makes sure that the edits did reach the limit; otherwise the refusals would have
            // gone untested.
            QVERIFY(refusals > 0);
        }
    }

    void tidiesADayAtItsFirstEdit()
    {
        // Out of order, with a gap and an overlap. Removing the last quarter hour, from 95 * 900
        // seconds or 23:45, also sorts the day, joins 08:10:05-09:00:00 with 08:30:00-10:00:00 and
        // closes the gap.
        stPlanDayInfo day{{"20:00:00", "23:59:59"}, {}, {"08:10:05", "09:00:00"}, {"08:30:00", "10:00:00"}};
        QVERIFY(WeekPlan::removePeriod(day, 95 * Cell, 96 * Cell));
        QCOMPARE(textsOf(day), (QStringList{"08:10:05-10:00:00", "20:00:00-23:45:00"}));
    }

    // The camera gets four sections, the unused ones filled with 24:00:00, and a period that lasts
    // to midnight ends at 23:59:59. The other two get just the used sections and keep 24:00:00.
    // The recorder has an eighth day.
    void sendsWhatTheDeviceExpects_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<QString>("monday");
        QTest::addColumn<uint>("days");
        QTest::newRow("camera") << 2 << "4: 00:00:00-06:30:00 08:00:00-23:59:59 24:00:00-24:00:00" << 7u;
        QTest::newRow("door station") << 4 << "2: 00:00:00-06:30:00 08:00:00-24:00:00 -" << 7u;
        QTest::newRow("recorder") << 103 << "2: 00:00:00-06:30:00 08:00:00-24:00:00 -" << 8u;
    }
    void sendsWhatTheDeviceExpects()
    {
        QFETCH(int, type);
        stPlanInfo plan = WeekPlan::emptyPlan(type);
        plan.days[0][0] = {"00:00:00", "06:30:00"};
        plan.days[0][1] = {"08:00:00", "24:00:00"};
        const KAVRIX_WEEK_PLAN_S record = WeekPlan::toRecord(plan, type);
        // Shows the third place even when the count is 2, so that the filling of unused places is
        // compared too.
        QString monday = QString::number(record.days[0].sectionNum) + ':';
        for (int place = 0; place < 3; ++place)
            monday += QString(" %1-%2").arg(record.days[0].sections[place].startTime,
                                            record.days[0].sections[place].endTime);
        QTEST(monday, "monday");
        QTEST(record.dayNum, "days");
        QCOMPARE(record.enabled, 1u);
        QCOMPARE(record.days[7].day, record.dayNum == 8 ? 8u : 0u);

        // On the way back, the filling must not turn into periods: two remain on the first day and
        // none on the seventh.
        const stPlanInfo loaded = WeekPlan::fromRecord(record, type);
        QCOMPARE(textsOf(loaded.days[0]).size(), 2);
        QCOMPARE(textsOf(loaded.days[6]), QStringList());
    }

    void comparesAndJudgesWholePlans()
    {
        using namespace WeekPlan;
        const stPlanInfo empty = emptyPlan(DT_NVR_101);
        QVERIFY(isEmpty(empty) && isSameEveryDay(empty) && isWellFormed(empty));

        stPlanInfo plan = empty;
        // The very last place of the eighth day, so a comparison that stops early would miss it.
        // Without a kind the period makes the plan ill-formed; a kind of 1 mends that and also
        // makes the plans unequal.
        plan.days[7][7] = {"08:00:00", "09:00:00"};
        QVERIFY(plan != empty && !isEmpty(plan) && !isSameEveryDay(plan) && !isWellFormed(plan));
        const stPlanInfo withoutKind = plan;
        plan.days[7][7].kind = 1;
        QVERIFY(plan != withoutKind && isWellFormed(plan));

        plan = empty;
        // A named day counts when plans are compared, checked for being empty or judged, but not
        // when the days of the week are compared with each other.
        plan.namedDays.append({"Fair", withoutKind.days[7]});
        QVERIFY(plan != empty && !isEmpty(plan) && isSameEveryDay(plan) && !isWellFormed(plan));
        const stNamedPlan named{1, "Summer", plan};
        QVERIFY((named == stNamedPlan{1, "Summer", plan}) && !(named == stNamedPlan{2, "Summer", plan}));
    }

    void checksAndOrdersTypedRows()
    {
        using namespace WeekPlan;
        // A row of two zeros is unset and passes anywhere, but 60 to 60 is a fault. Two periods
        // overlap from one shared second on, 0 to 61 with 60 to 120, while an end at 60 may touch
        // a start at 60.
        QCOMPARE(checkPeriods({{0, 0}, {60, 0}}), StartNotBeforeEnd);
        QCOMPARE(checkPeriods({{60, 60}, {0, 0}}), StartNotBeforeEnd);
        QCOMPARE(checkPeriods({{0, 61}, {0, 0}, {60, 120}}), Overlap);
        const QVector<Row> touching{{0, 0}, {60, 120}, {0, 60}};
        QCOMPARE(checkPeriods(touching), NoFault);
        // Saving sorts the rows and moves the unset one to the end but keeps their number. Periods
        // that touch aren't joined.
        QCOMPARE(savePeriods(touching).size(), 3);
        QCOMPARE(textsOf(savePeriods(touching)), (QStringList{"00:00:00-00:01:00", "00:01:00-00:02:00"}));
        // An end at midnight is loaded as the last second of the day, 86,399. A period that ends
        // before it starts is loaded with its start at 0.
        QCOMPARE(loadPeriod({"08:00:00", "24:00:00"}).end, DaySeconds - 1);
        QCOMPARE(loadPeriod({"08:00:00", "07:00:00"}).start, 0);
    }
};

QTEST_GUILESS_MAIN(WeekPlanRules)
#include "WeekPlanRules.moc"
