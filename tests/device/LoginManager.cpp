/*
 * Runs the login manager against a simulated site and checks which logins it starts, what it
 * announces and when it reports that all are over. A test loads its site, attaches an
 * Announcements observer and a signal spy, and only then calls startLogin, so that no result is
 * missed. Results reach the observer while the test's thread sleeps, but the finish signal needs
 * that thread's event loop. The manager and the site are shared by all tests, so a test lets its
 * logins end before it returns.
 */
#include "device/CDevLoginMgr.h"
#include "support/Devices.h"

#include "SiteControl.h"
#include "device/LoginHelpers.h"

#include <QElapsedTimer>
#include <QSignalSpy>
#include <QtTest>

#include <mutex>
#include <thread>

namespace
{

// Only the addresses matter: startLogin and stopTask get pointers to tell owners apart, so two
// equal values still make two owners.
const int Owner = 0;
const int OtherOwner = 0;

/// Keeps what is announced, in its order.
class Announcements : public IObserver<CUIDeviceBean>
{
public:
    Announcements() { CDevLoginMgr::instance()->m_oSubject.attach(this); }
    ~Announcements() { CDevLoginMgr::instance()->m_oSubject.detach(this); }

    // Called on other threads, even while the test's thread sleeps, hence the lock. The stored
    // copy keeps the state the device had when it was announced.
    void update(CUIDeviceBean& dev) override
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_devices.push_back(dev);
    }
    QList<CUIDeviceBean> devices() const
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        return {m_devices.begin(), m_devices.end()};
    }
    int size() const { return devices().size(); }
    // Counts in a snapshot. devices() takes the lock itself and the mutex is not recursive, so it
    // must not be held here.
    int count(int status) const
    {
        const QList<CUIDeviceBean> all = devices();
        return int(std::count_if(all.begin(), all.end(), [status](const CUIDeviceBean& dev) {
            return dev.m_enOperateStatus == status;
        }));
    }

private:
    mutable std::mutex m_mutex;
    std::vector<CUIDeviceBean> m_devices;
};

/// Cameras from 10.1.0.1 on, whose logins take so many seconds.
void loadCameras(int count, double loginTakes)
{
    QVERIFY(SiteControl::load(
        QStringLiteral(R"({"generate": [{"count": %1, "from": "10.1.0.1", "loginTakes": %2}]})")
            .arg(count)
            .arg(loginTakes)));
}

// The number is both the id and the last part of the address, so results can be traced: camera(7)
// has id 7 and address 10.1.0.7.
CUIDeviceBean camera(int number, int task = DEV_TASK_RESTART)
{
    CUIDeviceBean dev;
    dev.m_lDevId = number;
    dev.m_strIp = QStringLiteral("10.1.0.%1").arg(number);
    dev.m_nPort = 80;
    dev.m_strUserName = "admin";
    dev.m_strPassword = "870293";
    dev.m_enDevTask = task;
    return dev;
}

QList<CUIDeviceBean> cameras(int first, int last)
{
    QList<CUIDeviceBean> devices;
    for (int number = first; number <= last; ++number)
        devices.append(camera(number));
    return devices;
}

// Looks at the count first, because the signal may have come during an earlier QTRY or wait, and
// wait() alone would then hold out for a second one. Gives up after 60 seconds.
bool allLoginsEnd(QSignalSpy& finished)
{
    return finished.count() > 0 || finished.wait(60000);
}

} // namespace

class LoginManagerTest : public QObject
{
    Q_OBJECT
private:
    CDevLoginMgr* const m_manager = CDevLoginMgr::instance();

private slots:
    // Of 100 devices, 10 have a wrong password and 10 time out, which leaves 80 successes. With 40
    // at once the waves hold 40, 40 and 20 logins, so they need 900 ms and the limit of 990 ms
    // leaves 90 ms for everything else.
    void logsAHundredDevicesIn()
    {
        // Three waves of forty, of 300 ms each. Other programs may take the processor: the best try counts.
        qint64 best = 1000000;
        for (int attempt = 0; attempt < 10 && best > 990; ++attempt) {
            loadCameras(100, 0.3);
            QList<CUIDeviceBean> devices = cameras(1, 100);
            // Indexes 10 to 19 are cameras 11 to 20 and get the wrong password; 30 further on,
            // cameras 41 to 50 time out. A timeout lasts 0.3 seconds like a normal login, so it
            // does not stretch its wave.
            for (int i = 10; i < 20; ++i) {
                devices[i].m_strPassword = "wrong";
                SiteControl::inject(Fault("KAVRIX_Login_V30")
                                        .of(devices[i + 30].m_strIp.toLatin1())
                                        .takes(0.3)
                                        .failsWith(KAVRIX_ERROR_TIMEOUT));
            }
            Announcements announced;
            QSignalSpy finished(m_manager, &CDevLoginMgr::sigTaskFinished);
            QElapsedTimer timer;
            timer.start();
            m_manager->startLogin(devices, &Owner);
            QVERIFY(allLoginsEnd(finished));
            best = qMin(best, timer.elapsed());

            QCOMPARE(announced.size(), 100);
            QCOMPARE(announced.count(OPERATE_STATUS_LOGIN_SUCCEED), 80);
            QCOMPARE(announced.count(OPERATE_STATUS_LOGIN_FAILED), 10);
            QCOMPARE(announced.count(OPERATE_STATUS_LOGIN_TIMEOUT), 10);
            QCOMPARE(SiteControl::peakOfCalls(), 40);
            QCOMPARE(SiteControl::calls("KAVRIX_Login_V30"), 100); // nobody is asked twice
            QCOMPARE(SiteControl::openSessions(), 80);
            QVERIFY(!finished.wait(50));
            for (const CUIDeviceBean& dev : announced.devices()) {
                const bool in = dev.m_enOperateStatus == OPERATE_STATUS_LOGIN_SUCCEED;
                // Only a success carries a session handle. Refused and timed-out logins differ in
                // the operate status but share the failed login state.
                QCOMPARE(dev.m_lpUserID != nullptr, in);
                QCOMPARE(dev.m_nLoginState, int(in ? LOGIN_STATE_ONLINE : LOGIN_STATE_FAILED));
            }
        }
        QVERIFY2(best <= 990, qPrintable(QString::number(best)));
    }

    // Stops a batch of 100 while 40 logins run: the 60 that wait come back to the caller and are
    // not announced, the 40 go on to their end. The same owner can start anew at once, so 40 + 5
    // results are expected.
    void aStopLeavesOutOnlyWhatWaits()
    {
        loadCameras(105, 1);
        Announcements announced;
        QSignalSpy finished(m_manager, &CDevLoginMgr::sigTaskFinished);
        m_manager->startLogin(cameras(1, 100), &Owner);
        // All 40 places must be taken before the stop; earlier, some of the first forty would
        // still wait and come back too. Logins of one second leave time for this.
        QTRY_COMPARE(SiteControl::calls("KAVRIX_Login_V30"), 40);
        QCOMPARE(idsOf(m_manager->stopTask(&Owner)), idsOf(cameras(41, 100)));
        m_manager->startLogin(cameras(101, 105), &Owner);

        QVERIFY(allLoginsEnd(finished));
        QList<qint64> ids = idsOf(announced.devices());
        std::sort(ids.begin(), ids.end());
        QCOMPARE(ids, idsOf(cameras(1, 40) + cameras(101, 105)));
        QVERIFY(!finished.wait(50));
        QVERIFY(m_manager->stopTask(&Owner).isEmpty());
    }

    // While 40 logins run, cameras 41 to 50 of one owner wait, then 51 to 60 of the other, then 61
    // of the first. The stop takes 10 + 1 devices from around the other owner's and leaves 40 + 10
    // results to come.
    void nobodyStopsTheLoginsOfOthers()
    {
        loadCameras(100, 0.5);
        Announcements announced;
        QSignalSpy finished(m_manager, &CDevLoginMgr::sigTaskFinished);
        m_manager->startLogin(cameras(1, 50), &Owner);
        QTRY_COMPARE(SiteControl::calls("KAVRIX_Login_V30"), 40);
        m_manager->startLogin(cameras(51, 60), &OtherOwner);
        m_manager->startLogin(camera(61), &Owner);
        QCOMPARE(idsOf(m_manager->stopTask(&Owner)), idsOf(cameras(41, 50) + cameras(61, 61)));
        QVERIFY(allLoginsEnd(finished));
        const QList<qint64> ids = idsOf(announced.devices());
        QCOMPARE(ids.size(), 50);
        for (int number = 51; number <= 60; ++number)
            QVERIFY(ids.contains(number));
    }

    void batchesThatOverlapFinishOnce()
    {
        loadCameras(10, 0.05);
        Announcements announced;
        QSignalSpy finished(m_manager, &CDevLoginMgr::sigTaskFinished);
        m_manager->startLogin(QList<CUIDeviceBean>(), &Owner);
        QVERIFY(!finished.wait(50));

        m_manager->startLogin(cameras(1, 5), &Owner);
        // Until control returns to the main thread, nobody can tell that the first batch is over.
        while (announced.size() < 5)
            QThread::msleep(1);
        // Gives the login threads time for what follows the last announcement. It has to be a
        // plain sleep: QTest::qWait would run the event loop and could deliver the end of the
        // first batch too early.
        QThread::msleep(20);
        m_manager->startLogin(cameras(6, 10), &Owner);
        QVERIFY(allLoginsEnd(finished));
        QCOMPARE(announced.size(), 10);
        QVERIFY(!finished.wait(50));
    }

    // Keeps 39 of the 40 places busy, so the rest pass through a single place and the order of the
    // results shows the order of the starts. Expected are 61 results, camera 40 and then 41 to
    // 100, compared without sorting.
    void waitingDevicesStartInTheirOrder()
    {
        loadCameras(100, 0.02);
        // With one slow login each, the first forty end in their order and let the others follow in theirs.
        for (int number = 1; number <= 40; ++number)
            SiteControl::inject(Fault("KAVRIX_Login_V30")
                                    .of(camera(number).m_strIp.toLatin1())
                                    .takes(number <= 39 ? 10000 : 0.1));
        Announcements announced;
        QSignalSpy finished(m_manager, &CDevLoginMgr::sigTaskFinished);
        m_manager->startLogin(cameras(1, 100), &Owner);
        QTRY_COMPARE_WITH_TIMEOUT(announced.size(), 61, 30000);
        QCOMPARE(idsOf(announced.devices()), idsOf(cameras(40, 100)));
        SiteControl::load(); // ends the slow ones
        QVERIFY(allLoginsEnd(finished));
    }

    void readsWhatTheTaskNeeds_data()
    {
        QTest::addColumn<int>("task");
        QTest::addColumn<bool>("reads");
        const QList<int> reading{13, 21, 25, 27, 30, 31, 38, 39, 40, 43};
        for (int task = 0; task <= 48; ++task)
            QTest::newRow(qPrintable(QString::number(task))) << task << reading.contains(task);
    }

    void readsWhatTheTaskNeeds()
    {
        QFETCH(int, task);
        QFETCH(bool, reads);
        QVERIFY(SiteControl::load(R"({"devices": [{"address": "10.1.0.1", "type": 101, "serial": "R1",
            "gateway": "10.1.0.254", "channels": 2, "loginTakes": 0}]})"));
        Announcements announced;
        QSignalSpy finished(m_manager, &CDevLoginMgr::sigTaskFinished);
        CUIDeviceBean dev = camera(1, task);
        // Has to match the site, because many tasks fail when a device with another serial number
        // answers.
        dev.m_strSerialNum = "R1";
        m_manager->startLogin(dev, &Owner);
        QVERIFY(allLoginsEnd(finished));

        dev = announced.devices().value(0);
        QCOMPARE(dev.m_enDevTask, task);
        // A settings file needs no more than the type and the number of channels.
        QCOMPARE(dev.m_lDevType, qint64(reads || task == DEV_TASK_SETTINGS_FILE ? DT_NVR_101 : DT_UNKNOWN));
        QCOMPARE(dev.m_strModel.isEmpty(), !reads);
        QCOMPARE(dev.m_strGateway, QString(reads ? "10.1.0.254" : "0.0.0.0"));
        QCOMPARE(dev.m_lstChannel.size(), reads ? 2 : 0);
    }

    void keepsWhatIsMeantForOneDeviceFromAnother_data()
    {
        QTest::addColumn<int>("task");
        QTest::addColumn<bool>("isLoggedIn");
        // Those that find out who answers go on with whichever device that is.
        const QList<int> asking{DEV_TASK_REFRESH, DEV_TASK_SEARCH, DEV_TASK_MANUAL_ADD, DEV_TASK_EDIT};
        for (int task = 0; task <= 48; ++task)
            QTest::newRow(qPrintable(QString::number(task))) << task << asking.contains(task);
    }

    // The bean expects serial number C2, but C1 answers. Tasks that ask who is there adopt C1 and
    // stay logged in; the others end as a failed operation, keep C2 and leave no session open.
    void keepsWhatIsMeantForOneDeviceFromAnother()
    {
        QFETCH(int, task);
        QFETCH(bool, isLoggedIn);
        QVERIFY(
            SiteControl::load(R"({"devices": [{"address": "10.1.0.1", "serial": "C1", "loginTakes": 0}]})"));
        Announcements announced;
        QSignalSpy finished(m_manager, &CDevLoginMgr::sigTaskFinished);
        CUIDeviceBean dev = camera(1, task);
        dev.m_strSerialNum = "C2";
        m_manager->startLogin(dev, &Owner);
        QVERIFY(allLoginsEnd(finished));
        dev = announced.devices().value(0);
        QCOMPARE(dev.m_lpUserID != nullptr, isLoggedIn);
        QCOMPARE(dev.m_strSerialNum, isLoggedIn ? "C1" : "C2");
        QCOMPARE(SiteControl::openSessions(), isLoggedIn ? 1 : 0);
        QCOMPARE(int(dev.m_enOperateStatus),
                 int(isLoggedIn ? OPERATE_STATUS_LOGIN_SUCCEED : OPERATE_STATUS_OPERATE_FAILED));
    }

    /// Devices send the letters of a serial number in one way to a search and in another to a login.
    void aSearchTakesNoDeviceForAnotherBecauseOfItsLetters()
    {
        QVERIFY(SiteControl::load(R"({"devices": [{"address": "10.1.0.1", "serial": "S\u00e9",
            "mac": "060000000001", "loginTakes": 0}]})"));
        Announcements announced;
        QSignalSpy finished(m_manager, &CDevLoginMgr::sigTaskFinished);
        CUIDeviceBean dev = camera(1, DEV_TASK_SEARCH);
        dev.m_strSerialNum = QStringLiteral("S\u00e9");
        dev.m_strMac = "060000000001";
        m_manager->startLogin(dev, &Owner);
        QVERIFY(allLoginsEnd(finished));
        QCOMPARE(announced.devices().value(0).m_nLoginState, int(LOGIN_STATE_ONLINE));
        QCOMPARE(announced.devices().value(0).m_strSerialNum, dev.m_strSerialNum);
    }

    void givesUpTheOldLogin_data()
    {
        QTest::addColumn<int>("upgradeStatus");
        QTest::addColumn<int>("sessions");
        QTest::newRow("never upgraded") << int(OPERATE_STATUS_UNUPGRADED) << 1;
        QTest::newRow("being upgraded") << int(OPERATE_STATUS_UPGRADING) << 2;
    }

    // Opens one session outside the manager first. For a device never upgraded the old session is
    // closed, 1 - 1 + 1 = 1; during an upgrade it is kept, 1 + 1 = 2. Either way the result
    // carries a new handle.
    void givesUpTheOldLogin()
    {
        QFETCH(int, upgradeStatus);
        loadCameras(1, 0);
        CUIDeviceBean dev = camera(1);
        void* const old = dev.m_lpUserID = loginDevice(dev);
        dev.m_nLastUpgStatus = upgradeStatus;
        Announcements announced;
        QSignalSpy finished(m_manager, &CDevLoginMgr::sigTaskFinished);
        m_manager->startLogin(dev, &Owner);
        QVERIFY(allLoginsEnd(finished));
        QTEST(SiteControl::openSessions(), "sessions");
        QVERIFY(announced.devices().value(0).m_lpUserID != old);
    }

    // Four threads start 50 rounds of 25 logins each, 5000 in all, and take some back. A login
    // must end in just one way, announced or taken back, so the two counts add up to 5000.
    void everyLoginEndsOnceUnderLoad()
    {
        loadCameras(100, 0.001);
        constexpr int rounds = 50;
        Announcements announced;
        QSignalSpy finished(m_manager, &CDevLoginMgr::sigTaskFinished);
        std::atomic<int> takenBack{0};
        const auto page = [&](int first) {
            const int owner = first;
            for (int round = 0; round < rounds; ++round) {
                m_manager->startLogin(cameras(first, first + 24), &owner);
                // True in 17 of the 50 rounds: 0, 3 and so on up to 48.
                if (round % 3 == 0)
                    takenBack += m_manager->stopTask(&owner).size();
            }
        };
        std::thread pages[] = {std::thread(page, 1), std::thread(page, 26), std::thread(page, 51),
                               std::thread(page, 76)};
        for (std::thread& thread : pages)
            thread.join();
        constexpr int started = 4 * rounds * 25;
        // Waits for the sum and not for the signal, which could also come from a moment in between
        // when nothing was left to do.
        QTRY_COMPARE_WITH_TIMEOUT(announced.size() + takenBack, started, 60000);
        // Otherwise no stop would have met a waiting device, and the sum would say nothing about
        // stops.
        QVERIFY(takenBack > 0);
        QVERIFY(allLoginsEnd(finished));
        QVERIFY(!finished.wait(50));
        QCOMPARE(announced.size() + takenBack, started);
    }
};

QTEST_GUILESS_MAIN(LoginManagerTest)
#include "LoginManager.moc"
