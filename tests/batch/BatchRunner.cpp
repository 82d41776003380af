/*
 * Tests how CBatchRunner logs in to the devices of several batches at once, hands each login to
 * the onLogin of its batch and takes it back through finish. Results are handed out when
 * handleLogins is called, so the tests call it in a loop until their condition holds. The runner
 * itself merely signals that a device is to be logged out; the connection made in init does it.
 * After each test, cleanup checks that no call is running and no session is open.
 */
#include "SiteControl.h"
#include "batch/CBatchRunner.h"
#include "device/CDevLoginMgr.h"
#include "device/LoginHelpers.h"
#include "support/Devices.h"
#include "support/Eventually.h"

#include <QtTest>

class BatchRunnerTest : public QObject
{
    Q_OBJECT
private slots:
    void init()
    {
        SiteControl::load(cameraSite(200));
        m_runner = std::make_unique<CBatchRunner>();
        // Without this connection sessions would stay open and cleanup would fail. The logout
        // works on a copy, so the runner's own record is not changed.
        connect(m_runner.get(), &CBatchRunner::sigLogout, this, [](CUIDeviceBean& dev) {
            CUIDeviceBean copy = dev;
            logoutDevice(copy);
        });
    }
    // The runner goes first, so the check also covers logins that were under way when it was
    // destroyed. These may end a little later, hence the waiting.
    void cleanup()
    {
        m_runner.reset();
        QVERIFY(
            eventually([] { return SiteControl::runningCalls() == 0 && SiteControl::openSessions() == 0; }));
    }

    // Both batches name the same 60 devices but for different tasks, and a login is not shared
    // between them: 2 x 60 gives the 120 calls expected at the end.
    void runsBatchesSideBySide()
    {
        // The same devices, asked for by two pages for two reasons.
        int finished[2] = {};
        int ended[2] = {};
        int most = 0;
        QList<CUIDeviceBean> working;
        for (int i : {0, 1}) {
            const auto batch = std::make_shared<DeviceBatch>();
            batch->onLogin = [&, i](DeviceBatch&, CUIDeviceBean& dev) {
                ++finished[i];
                // Holds the devices handed out and not yet finished, over both batches. Its
                // largest size shows that the limit applies to the runner as a whole and not to
                // one batch.
                working.append(dev);
                most = qMax(most, working.size());
            };
            batch->onEnd = [&, i](DeviceBatch&) { ++ended[i]; };
            m_runner->start(batch, siteCameras(60, i ? DEV_TASK_RESTART : DEV_TASK_CHECK_UPGRADE));
        }
        QVERIFY(waitFor([&] {
            m_runner->handleLogins();
            // Results come in any order.
            while (!working.isEmpty()) {
                // Takes from the middle, so with five entries the one at index 2 goes first.
                CUIDeviceBean dev = working.takeAt(working.size() / 2);
                m_runner->finish(dev);
            }
            return ended[0] + ended[1] == 2;
        }));
        QCOMPARE(finished[0], 60);
        QCOMPARE(finished[1], 60);
        QVERIFY(most <= CBatchRunner::MostInProgress);
        QCOMPARE(SiteControl::calls("KAVRIX_Login_V30"), 120);
    }

    void leavesNoLoginBehind_data()
    {
        QTest::addColumn<QString>("how");
        QTest::newRow("cancelled") << "cancel";
        QTest::newRow("abandoned") << "abandon";
        QTest::newRow("the runner goes") << "delete";
    }
    /// In the middle: some devices wait, some log in, some logins are known and some devices are worked on.
    void leavesNoLoginBehind()
    {
        QFETCH(QString, how);
        // Slow enough that part of the 200 logins has not begun when the batch is stopped.
        SiteControl::inject(Fault("KAVRIX_Login_V30").takes(0.05));
        int ended = 0;
        QList<CUIDeviceBean> working;
        auto batch = std::make_shared<DeviceBatch>();
        batch->onLogin = [&](DeviceBatch&, CUIDeviceBean& dev) { working.append(dev); };
        batch->onEnd = [&](DeviceBatch&) { ++ended; };
        m_runner->start(batch, siteCameras(200, DEV_TASK_RESTART));
        // The first condition makes sure that logins have been handed out, the second that more
        // are still with the runner.
        QVERIFY(waitFor([&] { return m_runner->handleLogins() > 0; }));
        QTRY_VERIFY(m_runner->hasLogins());

        if (how == "delete") {
            // The devices in working are not finished here. Whether their sessions end as well is
            // left to cleanup.
            m_runner.reset();
            return;
        }
        how == "cancel" ? m_runner->cancel(batch) : m_runner->abandonAll();
        // Stopping a batch does not release what has already been handed out, so those devices
        // still have to be finished before devicesLeft reaches 0.
        QVERIFY(waitFor([&] {
            while (!working.isEmpty()) {
                CUIDeviceBean dev = working.takeFirst();
                m_runner->finish(dev);
            }
            m_runner->handleLogins();
            return batch->devicesLeft() == 0;
        }));
        // Whoever cancels still hears how it ended.
        QCOMPARE(ended, how == "cancel" ? 1 : 0);
        // Fewer calls than devices shows that those still waiting were dropped without a login.
        QVERIFY(SiteControl::calls("KAVRIX_Login_V30") < 200);
    }

    void keepsLoginsWaitingWhileADialogAsks()
    {
        int asked = 0;
        const auto batch = std::make_shared<DeviceBatch>();
        batch->onLogin = [&](DeviceBatch& self, CUIDeviceBean& dev) {
            // Holds the batch from inside its own callback, as a dialog opened there would need.
            // The device at hand is still finished.
            if (++asked == 1)
                m_runner->hold(self, true);
            m_runner->finish(dev);
        };
        m_runner->start(batch, siteCameras(1, DEV_TASK_PASSWORD));
        QVERIFY(waitFor([&] { return m_runner->handleLogins() == 1; }));
        // Adds 20 devices to a batch that is already held. Starting with a single device made sure
        // that the hold came before these.
        m_runner->start(batch, siteCameras(20, DEV_TASK_PASSWORD));

        int others = 0;
        const auto other = std::make_shared<DeviceBatch>();
        other->onLogin = [&](DeviceBatch&, CUIDeviceBean& dev) {
            ++others;
            m_runner->finish(dev);
        };
        m_runner->start(other, siteCameras(20, DEV_TASK_REFRESH));
        // The other batch runs to its end while asked stays at 1, so a held batch does not block
        // the runner. After the release the 20 waiting logins follow, 21 in all.
        QVERIFY(waitFor([&] { return m_runner->handleLogins(), others == 20; }));
        QCOMPARE(asked, 1);
        m_runner->hold(*batch, false);
        QVERIFY(waitFor([&] { return m_runner->handleLogins(), asked == 21; }));
    }

    // This login is started past the runner, which must neither report it nor close its session.
    void leavesLoginsOfOtherPagesAlone()
    {
        CDevLoginMgr::instance()->startLogin(siteCameras(1, DEV_TASK_DETAILS), this);
        QTRY_COMPARE(SiteControl::openSessions(), 1);
        // Gives the login result time to arrive, so that the runner has a chance to take it by
        // mistake.
        QTest::qWait(50);
        QCOMPARE(m_runner->handleLogins(), 0);
        QCOMPARE(SiteControl::openSessions(), 1);
        // No runner will log this device out, so loading the site anew clears the session that
        // cleanup would otherwise wait for.
        SiteControl::load(cameraSite(200));
    }

    void sharesDevicesWithAnotherRunner_data()
    {
        QTest::addColumn<int>("task");
        QTest::newRow("details") << int(DEV_TASK_DETAILS);
        QTest::newRow("basic settings") << int(DEV_TASK_BASIC_BATCH);
    }
    void sharesDevicesWithAnotherRunner()
    {
        QFETCH(int, task);
        CBatchRunner second;
        // Passes the second runner's signal on to the first, so the logout connected in init
        // serves both.
        connect(&second, &CBatchRunner::sigLogout, m_runner.get(), &CBatchRunner::sigLogout);
        int ended = 0;
        QSet<void*> handles;
        for (CBatchRunner* runner : {m_runner.get(), &second}) {
            const auto batch = std::make_shared<DeviceBatch>();
            // The runner is captured by value, as the loop variable changes; a login has to be
            // finished by the runner that handed it out.
            batch->onLogin = [&, runner](DeviceBatch&, CUIDeviceBean& dev) {
                handles.insert(dev.m_lpUserID);
                runner->finish(dev);
            };
            batch->onEnd = [&](DeviceBatch&) { ++ended; };
            runner->start(batch, siteCameras(30, task));
        }
        QVERIFY(waitFor([&] { return m_runner->handleLogins(), second.handleLogins(), ended == 2; }));
        // Two runners with 30 devices each and the same task must get 60 different handles, so
        // neither receives a login of the other.
        QCOMPARE(handles.size(), 60);
        QTRY_COMPARE(SiteControl::openSessions(), 0);
    }

    void letsAwaitedLoginsGoFirst_data()
    {
        QTest::addColumn<bool>("slow");
        QTest::newRow("in the tick") << false;
        QTest::newRow("in the login pool") << true;
    }
    // A batch in the background must let a later one overtake it. In the quick case all logins are
    // ready and wait to be handed out; in the slow case they still queue for the login itself.
    void letsAwaitedLoginsGoFirst()
    {
        QFETCH(bool, slow);
        if (slow)
            SiteControl::inject(Fault("KAVRIX_Login_V30").takes(0.2));
        const auto search = std::make_shared<DeviceBatch>();
        search->inBackground = true;
        search->onLogin = [&](DeviceBatch&, CUIDeviceBean& dev) { m_runner->finish(dev); };
        m_runner->start(search, siteCameras(200, DEV_TASK_REFRESH));
        if (!slow)
            QTRY_COMPARE(SiteControl::openSessions(), 200);

        int searchedBefore = -1;
        const auto restart = std::make_shared<DeviceBatch>();
        restart->onLogin = [&](DeviceBatch&, CUIDeviceBean& dev) {
            // How many background devices were finished when the awaited login was handed out. In
            // strict order of arrival this would be 200, far above the 120 allowed below.
            searchedBefore = search->done;
            m_runner->finish(dev);
        };
        m_runner->start(restart, siteCameras(1, DEV_TASK_RESTART));
        if (!slow)
            QTRY_COMPARE(SiteControl::openSessions(), 201);
        QVERIFY(waitFor([&] { return m_runner->handleLogins(), searchedBefore >= 0; }));
        QVERIFY2(searchedBefore <= 120, qPrintable(QString::number(searchedBefore)));
    }

private:
    // The condition is evaluated again and again and often does the work itself, such as calling
    // handleLogins. The limit is 30 seconds.
    static bool waitFor(const std::function<bool()>& condition) { return QTest::qWaitFor(condition, 30000); }

    std::unique_ptr<CBatchRunner> m_runner;
};

QTEST_GUILESS_MAIN(BatchRunnerTest)
#include "BatchRunner.moc"
