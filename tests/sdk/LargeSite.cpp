/*
 * Measures how the simulation copes with a site of 10000 generated devices: time and memory for
 * loading, the speed of discovery, and many threads that log in, write and read at once. There is
 * no init() here, so the site loaded by the first test serves the later ones too, and the order of
 * the tests matters. Worker threads and callbacks merely count in atomics; the comparisons are
 * made on the test's own thread.
 */
#include "SiteControl.h"
#include "support/SdkLogin.h"

#include <QElapsedTimer>
#include <QtTest>

#include <atomic>
#include <thread>
#include <vector>

/// Ten thousand devices, the most that the program lists.
class LargeSiteTest : public QObject
{
    Q_OBJECT

private slots:
    void startsFastAndSmall()
    {
        const qint64 before = memoryInUse();
        qint64 best = -1;
        // Stops at the first load under 1000 ms and gives up after five. The -1 stands for no
        // measurement yet.
        for (int i = 0; i < 5 && (best < 0 || best >= 1000); ++i) {
            QElapsedTimer timer;
            timer.start();
            QVERIFY(SiteControl::load(site));
            best = best < 0 ? timer.elapsed() : qMin(best, timer.elapsed());
        }
        QCOMPARE(SiteControl::deviceCount(), 10000);
        // The last address shows how they are handed out: 254 to a block, leaving out 0 and 255.
        // 39 full blocks make 9906 devices, and the remaining 94 end at 10.64.39.94.
        QCOMPARE(SiteControl::device("10.64.39.94").name(), QString("Camera 10000"));
        QVERIFY2(best < 1000, qPrintable(QString("%1 ms").arg(best)));
        const qint64 used = (memoryInUse() - before) >> 20;
        QVERIFY2(used < 200, qPrintable(QString("%1 MB").arg(used)));
    }

    void answersAsFastAsTheCallerTakesIt()
    {
        std::atomic<int> answers{0};
        KAVRIX_SetDiscoveryCallBack(
            [](const KAVRIX_DISCOVERY_S*, void* user) { ++*static_cast<std::atomic<int>*>(user); }, &answers);
        QElapsedTimer timer;
        timer.start();
        KAVRIX_Discovery("0.0.0.0", "0.0.0.0");
        QTRY_COMPARE(answers.load(), 10000);
        qInfo("10000 answers in %lld ms", timer.elapsed());
        // The callback holds a pointer to the local counter, so it is taken back before the
        // counter goes.
        KAVRIX_SetDiscoveryCallBack(nullptr, nullptr);
    }

    /// As many as the login pool and two engines together have at work.
    void manyCallersWorkAtOnce()
    {
        SiteControl::setTimeScale(10);
        std::atomic<int> failures{0};
        std::vector<std::thread> callers;
        for (int n = 0; n < 120; ++n) {
            callers.emplace_back([n, &failures] {
                for (int round = 0; round < 20; ++round) {
                    // Neighbours share a device, each with a login of its own.
                    const SdkLogin login(QByteArray("10.64.0.") + QByteArray::number(1 + n / 2));
                    KAVRIX_MOTION_GRID_S grid{};
                    KAVRIX_DEVICE_IDENTITY_S identity{};
                    // When the write fails the read is skipped, so a round adds at most one
                    // failure.
                    if (!KAVRIX_SetDevConfig(login, 1, KAVRIX_SET_MOTION_GRID, &grid, sizeof grid) ||
                        !KAVRIX_GetDevConfig(login, 0, KAVRIX_GET_DEVICE_IDENTITY, &identity, sizeof identity,
                                             nullptr))
                        ++failures;
                }
            });
        }
        for (std::thread& caller : callers)
            caller.join();
        QCOMPARE(failures.load(), 0);
        QCOMPARE(SiteControl::openSessions(), 0);
        QCOMPARE(SiteControl::runningCalls(), 0);
        QVERIFY(SiteControl::peakOfCalls() > 1);
    }

private:
    static qint64 memoryInUse()
    {
        // The second number is the resident size in pages, taken here as 4096 bytes each. Without
        // the file the result is 0.
        QFile file("/proc/self/statm");
        return file.open(QIODevice::ReadOnly) ? file.readAll().split(' ').value(1).toLongLong() * 4096 : 0;
    }

    const QString site = R"({"generate": [{"count": 10000, "from": "10.64.0.1", "type": 1, "model": "IPC-R4",
                              "profile": "rich", "name": "Camera %n", "loginTakes": 0.02}]})";
};

QTEST_GUILESS_MAIN(LargeSiteTest)
#include "LargeSite.moc"
