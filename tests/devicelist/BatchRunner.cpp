/*
 * Checks how the batch runner shares out logins among batches and that it leaves no session open.
 * A batch gets its devices through start(); the test then polls handleLogins(), which passes known
 * logins to onLogin, and calls finish() for each device it is done with, until onEnd tells that
 * the batch is over. After each test the runner is destroyed and the number of open sessions must
 * fall to zero.
 */
#include "SiteControl.h"
#include "device/CDevLoginMgr.h"
#include "device/LoginHelpers.h"
#include "devicelist/CBatchRunner.h"

#include <QtTest>

static const char* const Cameras = R"({"generate": [{"count": 200, "from": "10.64.0.1", "type": 1}]})";

static QList<CUIDeviceBean> cameras(int count, int task)
{
    QList<CUIDeviceBean> devices;
    for (int i = 1; i <= count; ++i) {
        const DeviceControl device = SiteControl::device(QStringLiteral("10.64.0.%1").arg(i));
        CUIDeviceBean dev;
        dev.m_lDevId = i;
        dev.m_strIp = device.address();
        dev.m_nPort = device.port();
        dev.m_strUserName = device.userName();
        dev.m_strPassword = device.password();
        dev.m_enDevTask = task;
        devices.append(dev);
    }
    return devices;
}

class BatchRunnerTest : public QObject
{
    Q_OBJECT
private slots:
    void init()
    {
        SiteControl::load(Cameras);
        m_runner = std::make_unique<CBatchRunner>();
        // The runner only signals that a session is to be closed. Without this connection the
        // sessions would stay open and cleanup() would fail.
        connect(m_runner.get(), &CBatchRunner::sigLogout, this, [](CUIDeviceBean& dev) {
            CUIDeviceBean copy = dev;
            logoutDevice(copy);
        });
    }
    // The runner goes first, since its end may still close sessions. The check is repeated for a
    // while, because logins under way end later.
    void cleanup()
    {
        m_runner.reset();
        QTRY_COMPARE(SiteControl::openSessions(), 0);
    }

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
                working.append(dev);
                // Devices stay in the list until handleLogins() has returned, so its length shows
                // how many are worked on at once, over both batches together.
                most = qMax(most, working.size());
            };
            batch->onEnd = [&, i](DeviceBatch&) { ++ended[i]; };
            m_runner->start(batch, cameras(60, i ? DEV_TASK_RESTART : DEV_TASK_CHECK_UPGRADE));
        }
        QVERIFY(waitFor([&] {
            m_runner->handleLogins();
            // Results come in any order.
            while (!working.isEmpty()) {
                CUIDeviceBean dev = working.takeAt(working.size() / 2);
                m_runner->finish(dev);
            }
            return ended[0] + ended[1] == 2;
        }));
        QCOMPARE(finished[0], 60);
        QCOMPARE(finished[1], 60);
        QVERIFY(most <= CBatchRunner::MostInProgress);
        // 2 * 60: a device asked for by both batches is logged in once for each.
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
        SiteControl::inject(Fault("KAVRIX_Login_V30").takes(0.05));
        int ended = 0;
        QList<CUIDeviceBean> working;
        auto batch = std::make_shared<DeviceBatch>();
        batch->onLogin = [&](DeviceBatch&, CUIDeviceBean& dev) { working.append(dev); };
        batch->onEnd = [&](DeviceBatch&) { ++ended; };
        m_runner->start(batch, cameras(200, DEV_TASK_RESTART));
        // Nothing is finished yet, so the devices handed over so far stay in progress while
        // further logins become known.
        QVERIFY(waitFor([&] { return m_runner->handleLogins() > 0; }));
        QTRY_VERIFY(m_runner->hasLogins());

        if (how == "delete") {
            // The check is in cleanup(), which waits until no session is open.
            m_runner.reset();
            return;
        }
        how == "cancel" ? m_runner->cancel(batch) : m_runner->abandonAll();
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
        // Devices that still waited were not logged in at all.
        QVERIFY(SiteControl::calls("KAVRIX_Login_V30") < 200);
    }

    // The first login puts its own batch on hold, as a dialog would. 20 more devices then join
    // that batch and have to wait, while another batch of 20 runs to its end. Once released, the
    // count goes from 1 to 1 + 20.
    void keepsLoginsWaitingWhileADialogAsks()
    {
        int asked = 0;
        const auto batch = std::make_shared<DeviceBatch>();
        batch->onLogin = [&](DeviceBatch& self, CUIDeviceBean& dev) {
            if (++asked == 1)
                m_runner->hold(self, true);
            m_runner->finish(dev);
        };
        m_runner->start(batch, cameras(1, DEV_TASK_PASSWORD));
        QVERIFY(waitFor([&] { return m_runner->handleLogins() == 1; }));
        m_runner->start(batch, cameras(20, DEV_TASK_PASSWORD));

        int others = 0;
        const auto other = std::make_shared<DeviceBatch>();
        other->onLogin = [&](DeviceBatch&, CUIDeviceBean& dev) {
            ++others;
            m_runner->finish(dev);
        };
        m_runner->start(other, cameras(20, DEV_TASK_REFRESH));
        // The comma runs handleLogins() for its effect and makes the comparison the result.
        QVERIFY(waitFor([&] { return m_runner->handleLogins(), others == 20; }));
        QCOMPARE(asked, 1);
        m_runner->hold(*batch, false);
        QVERIFY(waitFor([&] { return m_runner->handleLogins(), asked == 21; }));
    }

    // Starts a login directly at the manager, with the test as owner. The runner sees that there
    // is a login but must neither handle it nor close its session.
    void leavesLoginsOfOtherPagesAlone()
    {
        QList<CUIDeviceBean> devices = cameras(1, DEV_TASK_DETAILS);
        CDevLoginMgr::instance()->startLogin(devices, this);
        QTRY_VERIFY(m_runner->hasLogins());
        QCOMPARE(m_runner->handleLogins(), 0);
        QCOMPARE(SiteControl::openSessions(), 1);
        // Loading the site again drops the session that nobody here logs out; otherwise cleanup()
        // would wait for it in vain.
        SiteControl::load(Cameras);
    }

private:
    // Processes events between the tries, which signals from other threads need to arrive.
    static bool waitFor(const std::function<bool()>& condition) { return QTest::qWaitFor(condition, 30000); }

    std::unique_ptr<CBatchRunner> m_runner;
};

QTEST_GUILESS_MAIN(BatchRunnerTest)
#include "BatchRunner.moc"
