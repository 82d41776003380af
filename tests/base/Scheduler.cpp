/*
 * Checks how many entries CWorkScheduler runs at once under each rule, and how it reports, groups,
 * gives back and stops them. Most tests add entries through Bench, whose work blocks on a
 * semaphore, so that the number running stands still until the test releases permits. Work and
 * reports may run on other threads, so the counters are atomic and are awaited with QTRY_COMPARE.
 * Sums of done and dropped show that an entry is reported once, whether or not its work ran.
 */
#include "base/CWorkScheduler.h"

#include <QSemaphore>
#include <QThreadPool>
#include <QtTest>

#include <atomic>

namespace
{

using Rule = CWorkScheduler::Rule;

/// Entries whose work lasts until the test lets it go on.
struct Bench {
    std::atomic<int> running{0};
    // The highest value that running has reached.
    std::atomic<int> peak{0};
    std::atomic<int> done{0};
    std::atomic<int> dropped{0};
    QSemaphore gate;
    // Members are destroyed in reverse order, so the counters and the gate outlive the scheduler
    // whose entries use them.
    CWorkScheduler scheduler; // last, so that it ends first

    // The body of a destructor runs before the members go, so blocked work can finish before the
    // scheduler is destroyed. 1000 is more than the number of entries in any test here.
    ~Bench() { gate.release(1000); }

    CWorkScheduler::Entry entry(Rule rule = CWorkScheduler::Shared, int group = 0)
    {
        CWorkScheduler::Entry entry;
        entry.rule = rule;
        entry.group = group;
        entry.work = [this] {
            const int now = ++running;
            // Raises peak to now unless another thread has put it higher. A failed exchange loads
            // the current value into seen: with now at 5, a 4 set meanwhile means another try, and
            // a 6 ends the loop.
            for (int seen = peak; seen < now && !peak.compare_exchange_weak(seen, now);) {
            }
            // One permit lets one entry go on, so release(n) ends the work of n entries.
            gate.acquire();
            --running;
        };
        entry.report = [this](const CWorkScheduler::Ending& ending) { ++(ending.worked ? done : dropped); };
        return entry;
    }

    void add(int count, Rule rule = CWorkScheduler::Shared, int group = 0)
    {
        for (int i = 0; i < count; ++i)
            scheduler.add(entry(rule, group));
    }
};

} // namespace

class SchedulerTest : public QObject
{
    Q_OBJECT
private slots:
    // More threads than the 50 entries of the limit test, so that the numbers seen there are those
    // of the scheduler and not of the pool.
    void initTestCase() { QThreadPool::globalInstance()->setMaxThreadCount(64); }

    void keepsTheLimitOfEachRule_data()
    {
        QTest::addColumn<int>("rule");
        QTest::addColumn<int>("atOnce");
        QTest::newRow("shared") << int(CWorkScheduler::Shared) << 40;
        QTest::newRow("copies to channels") << int(CWorkScheduler::ChannelCopy) << 41;
        QTest::newRow("alone") << int(CWorkScheduler::Alone) << 1;
        // 50 is also the number of entries added, so these two rows say that the rule holds none
        // of them back.
        QTest::newRow("at once") << int(CWorkScheduler::AtOnce) << 50;
        QTest::newRow("aside") << int(CWorkScheduler::Aside) << 50;
    }
    void keepsTheLimitOfEachRule()
    {
        QFETCH(int, rule);
        QFETCH(int, atOnce);
        Bench bench;
        bench.add(50, Rule(rule));
        QTRY_COMPARE(bench.running.load(), atOnce);
        bench.gate.release(50);
        QTRY_COMPARE(bench.done.load(), 50);
        // The peak is checked again at the end, because places become free during the release and
        // too many entries could start then.
        QCOMPARE(bench.peak.load(), atOnce);
    }

    void startsWaitingEntriesOfEveryKind()
    {
        Bench bench;
        bench.add(40);
        bench.add(2, CWorkScheduler::Alone);
        bench.add(5);
        bench.add(3, CWorkScheduler::ChannelCopy);
        // The 40 shared entries reach the limit of their rule, and one more runs in the extra
        // place that copies to channels have. The other nine must start later, whatever their
        // rule.
        QTRY_COMPARE(bench.running.load(), 41);
        bench.gate.release(50);
        QTRY_COMPARE(bench.done.load(), 50);
    }

    void freesThePlaceBeforeItReports()
    {
        Bench bench;
        QSemaphore lastHasBegun;
        for (int i = 0; i < CWorkScheduler::MaxRunning; ++i) {
            CWorkScheduler::Entry entry = bench.entry();
            // Each report blocks until the last entry has begun, and that entry needs a free
            // place. If places were freed after the report, no report could go on. The time limit
            // turns that into a failed count instead of a hang.
            entry.report = [&](const CWorkScheduler::Ending&) {
                if (lastHasBegun.tryAcquire(1, 20000))
                    ++bench.done;
                // Hands the single permit on to the next report.
                lastHasBegun.release();
            };
            bench.scheduler.add(entry);
        }
        CWorkScheduler::Entry last = bench.entry();
        // Does not wait at the gate, so no permit is needed for it. Its report is still the one of
        // Bench, which adds the 1 to MaxRunning.
        last.work = [&] { lastHasBegun.release(); };
        bench.scheduler.add(last);
        bench.gate.release(CWorkScheduler::MaxRunning);
        QTRY_COMPARE(bench.done.load(), CWorkScheduler::MaxRunning + 1);
    }

    void tellsWhetherOthersWaitAndWhenAGroupHasEnded()
    {
        Bench bench;
        std::atomic<int> reported{0};
        std::atomic<int> withWaiting{0};
        std::atomic<int> ends{0};
        for (int i = 0; i < 45; ++i) {
            CWorkScheduler::Entry entry = bench.entry(CWorkScheduler::Shared, 7);
            entry.report = [&](const CWorkScheduler::Ending& ending) {
                withWaiting += ending.othersWait;
                ++reported;
            };
            // Adds 1 when the 45 reports are in and 100 when it comes too early. ends can thus be
            // 1 just after a single call in the right order.
            entry.groupEnd = [&] { ends += reported == 45 ? 1 : 100; };
            bench.scheduler.add(entry);
        }
        bench.add(3, CWorkScheduler::Shared, 8);
        QVERIFY(bench.scheduler.isWaiting(7));
        bench.gate.release(48);
        QTRY_COMPARE(ends.load(), 1);
        QTRY_COMPARE(bench.done.load(), 3);
        // 45 entries less the 40 that run at once leave 5 waiting in group 7. The 3 entries of
        // group 8 wait as well but are not counted.
        QCOMPARE(withWaiting.load(), 5);
        QVERIFY(!bench.scheduler.isWaiting(7));
    }

    void givesBackWhatWaitsInAGroup()
    {
        Bench bench;
        // A running shared entry keeps the Alone entries below in the queue, where takeBack() can
        // find them.
        bench.add(1);
        QTRY_COMPARE(bench.running.load(), 1);
        for (const char* subject : {"first", "second"}) {
            CWorkScheduler::Entry entry = bench.entry(CWorkScheduler::Alone, 7);
            entry.subject = QLatin1String(subject);
            bench.scheduler.add(entry);
        }
        bench.add(1, CWorkScheduler::Alone, 8);
        const std::vector<CWorkScheduler::Entry> taken = bench.scheduler.takeBack(7);
        QCOMPARE(taken.size(), std::size_t(2));
        QCOMPARE(taken.at(1).subject, QStringLiteral("second"));
        bench.gate.release(2);
        bench.scheduler.stop();
        // Counts the shared entry and the one of group 8. Entries that were taken back belong to
        // the caller and get no report.
        QCOMPARE(bench.done + bench.dropped, 2);
    }

    void stopReportsEveryEntryOnce()
    {
        Bench bench;
        bench.add(100);
        bench.add(3, CWorkScheduler::Alone);
        QTRY_COMPARE(bench.running.load(), 40);
        // Permits come before stop(), as the 40 entries that run can't end without them.
        bench.gate.release(200);
        bench.scheduler.stop();
        QVERIFY(bench.done >= 40);
        QCOMPARE(bench.done + bench.dropped, 103);
        bench.add(1);
        // Compared without waiting: an entry added after stop() must have been reported by the
        // time add() returns.
        QCOMPARE(bench.done + bench.dropped, 104);
        QCOMPARE(bench.running.load(), 0);
    }

    void stopDoesNotWaitForABusyPool()
    {
        QThreadPool* pool = QThreadPool::globalInstance();
        QSemaphore others;
        // Takes up the whole pool, so that no entry of the scheduler can begin its work.
        for (int i = 0; i < pool->maxThreadCount(); ++i)
            pool->start([&others] { others.acquire(); });
        {
            // The inner scope destroys the scheduler while the pool is still blocked, so its
            // destructor must not wait for the pool either.
            Bench bench;
            bench.add(10);
            bench.scheduler.stop();
            QCOMPARE(bench.dropped.load(), 10);
        }
        others.release(pool->maxThreadCount());
        // The blocked tasks hold a reference to others, so they must have ended before it goes out
        // of scope.
        QVERIFY(pool->waitForDone(20000));
    }

    void stopWakesPausedWorkers()
    {
        CWorkScheduler scheduler;
        QSemaphore begun;
        std::atomic<int> interrupted{0};
        CWorkScheduler::Entry entry;
        entry.work = [&] {
            begun.release();
            // pause() returns false when it is cut short. Ten minutes are far longer than the test
            // may take, so a pause that stop() doesn't end would show.
            interrupted += !scheduler.pause(600000);
        };
        entry.report = [](const CWorkScheduler::Ending&) {};
        scheduler.add(entry);
        // The entry must have begun, or stop() could drop it without ever running its work.
        begun.acquire();
        scheduler.stop();
        QCOMPARE(interrupted.load(), 1);
    }

    void stopAbortsWhatLastsTooLong()
    {
        CWorkScheduler scheduler;
        QSemaphore begun;
        QSemaphore aborted;
        int reports = 0;
        CWorkScheduler::Entry entry;
        entry.work = [&] {
            begun.release();
            aborted.acquire();
        };
        entry.report = [&](const CWorkScheduler::Ending& ending) { reports += ending.worked; };
        entry.abort = [&] { aborted.release(); };
        scheduler.add(entry);
        begun.acquire();
        // The work can't end by itself: its permit comes from abort, which stop() calls once the
        // given time is over. The entry still counts as worked.
        scheduler.stop(1);
        QCOMPARE(reports, 1);
    }
};

QTEST_GUILESS_MAIN(SchedulerTest)
#include "Scheduler.moc"
