/*
 * Starts discoveries over the local network or a range of addresses and checks which records come
 * back. KAVRIX_Discovery() returns before the answers are complete, so an Answers object has to be
 * registered first, and the tests poll its count. The callback and the test share the list of
 * records, which a mutex guards.
 */
#include "KavrixSDK.h"
#include "SiteControl.h"

#include <QElapsedTimer>
#include <QtTest>

#include <atomic>
#include <mutex>
#include <thread>

/// Keeps what a discovery brings.
class Answers
{
public:
    Answers() { KAVRIX_SetDiscoveryCallBack(&Answers::take, this); }
    // Runs before the members are destroyed, so the list and its mutex still exist for a callback
    // that is under way.
    ~Answers() { KAVRIX_SetDiscoveryCallBack(nullptr, this); }

    int count()
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        return m_records.size();
    }
    QList<KAVRIX_DISCOVERY_S> records()
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        return m_records;
    }
    // Milliseconds the callback waits before it stores a record. Atomic, because the test sets it
    // while the callback may be reading it.
    std::atomic<int> pause{0};

private:
    static void take(const KAVRIX_DISCOVERY_S* record, void* user)
    {
        auto* const self = static_cast<Answers*>(user);
        // Sleeps before taking the lock, so that count() is not held up meanwhile.
        std::this_thread::sleep_for(std::chrono::milliseconds(self->pause));
        const std::lock_guard<std::mutex> lock(self->m_mutex);
        self->m_records.append(*record);
    }

    std::mutex m_mutex;
    QList<KAVRIX_DISCOVERY_S> m_records;
};

class DiscoveryTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { QVERIFY(SiteControl::load()); }

    void asksTheNetworkOrARange_data()
    {
        QTest::addColumn<QByteArray>("first");
        QTest::addColumn<QByteArray>("last");
        QTest::addColumn<int>("answers");
        QTest::newRow("local network") << QByteArray("0.0.0.0") << QByteArray("0.0.0.0") << 25;
        QTest::newRow("other segment") << QByteArray("10.61.7.1") << QByteArray("10.61.7.40") << 5;
        QTest::newRow("two behind one address")
            << QByteArray("192.168.61.20") << QByteArray("192.168.61.20") << 2;
    }

    void asksTheNetworkOrARange()
    {
        QFETCH(QByteArray, first);
        QFETCH(QByteArray, last);
        QFETCH(int, answers);
        Answers found;
        QCOMPARE(KAVRIX_Discovery(first, last), 1);
        QTRY_COMPARE(found.count(), answers);
        // The expected number may be reached while more answers are coming; the extra wait lets a
        // surplus one show.
        QTest::qWait(50);
        QCOMPARE(found.count(), answers);
    }

    void refusesWhatIsNoAddress()
    {
        QCOMPARE(KAVRIX_Discovery("192.168.61", "192.168.61.9"), 0);
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_PARAMETER));
    }

    void tellsTheDeviceInItsOwnSpelling()
    {
        Answers found;
        KAVRIX_Discovery("192.168.61.11", "192.168.61.11");
        QTRY_COMPARE(found.count(), 1);
        const KAVRIX_DISCOVERY_S record = found.records().first();
        // The name comes percent-encoded, with %20 for the space, and the MAC address without
        // separators.
        QCOMPARE(QByteArray(record.name), QByteArray("Gate%201"));
        QCOMPARE(QByteArray(record.mac), QByteArray("0200C0A83D0B"));
        QCOMPARE(record.port, 80);
        QCOMPARE(record.type, 1u);
    }

    // With a pause of 50 ms a callback is probably asleep when the registration ends. The call
    // must wait for it: whatever is counted right afterwards has to be final, and 120 ms would be
    // enough for two more.
    void unregisteringWaitsForTheCallback()
    {
        Answers found;
        found.pause = 50;
        KAVRIX_Discovery("0.0.0.0", "0.0.0.0");
        QTRY_VERIFY(found.count() > 0);
        KAVRIX_SetDiscoveryCallBack(nullptr, nullptr);
        const int count = found.count();
        QTest::qWait(120);
        QCOMPARE(found.count(), count);
    }

    void faultsChangeTheAnswers()
    {
        SiteControl::inject(Fault("KAVRIX_Discovery").of("192.168.61.11").repeats(2));
        SiteControl::inject(Fault("KAVRIX_Discovery")
                                .of("192.168.61.12")
                                .alters<KAVRIX_DISCOVERY_S>([](KAVRIX_DISCOVERY_S& record) {
                                    memset(record.model, 'M', sizeof record.model);
                                }));
        SiteControl::inject(Fault("KAVRIX_Discovery").of("192.168.61.13").failsWith(KAVRIX_ERROR_REFUSED));
        Answers found;
        KAVRIX_Discovery("192.168.61.11", "192.168.61.14");
        // The first device answers twice, the second once, the third not at all and the last once,
        // which makes four.
        QTRY_COMPARE(found.count(), 4);
        QMap<QByteArray, int> answers;
        const QList<KAVRIX_DISCOVERY_S> records = found.records();
        for (const KAVRIX_DISCOVERY_S& record : records)
            ++answers[record.address];
        QCOMPARE(answers.value("192.168.61.11"), 2);
        QCOMPARE(answers.value("192.168.61.13"), 0);
        // Index 2 follows the two answers of the first device, so this relies on the order of the
        // addresses. The altered model is filled to its end and has no terminating zero.
        QCOMPARE(records.at(2).model[63], 'M');
    }
};

QTEST_GUILESS_MAIN(DiscoveryTest)
#include "Discovery.moc"
