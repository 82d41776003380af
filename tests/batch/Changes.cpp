/*
 * Tests one change sent to many devices, first with CChangeRun alone and then through
 * CSettingsSession, which keeps one device logged in for a dialog and saves to the others.
 * Requests are collected in m_sent instead of going to an engine, and answerAll later reports them
 * to the runner as succeeded. A login may end only after its answers are in, so the tests compare
 * the open sessions with what is still unanswered. waitFor drives the runner while it waits.
 */
#include "batch/CSettingsSession.h"
#include "device/LoginHelpers.h"
#include "support/Devices.h"

#include <QtTest>

/// One change on many devices, alone and behind a settings dialog. The test stands in for the engine.
class ChangesTest : public QObject
{
    Q_OBJECT
private slots:
    void init()
    {
        SiteControl::load(cameraSite(60));
        m_sent.clear();
        m_runner = std::make_unique<CBatchRunner>();
        connect(m_runner.get(), &CBatchRunner::sigLogout, this, [](CUIDeviceBean dev) { logoutDevice(dev); });
    }
    void cleanup()
    {
        // The runner is still there: it must not need its own end to log devices out.
        QVERIFY(waitFor([] { return SiteControl::openSessions() == 0; }));
        // Comes after the check, since waitFor calls handleLogins on the runner.
        m_runner.reset();
    }

    void countsEachDeviceOnce()
    {
        QList<CUIDeviceBean> devices = siteCameras(60);
        // The first device has id 1. Of the 60 devices three fail: 1 cannot log in, 2 is sent
        // nothing and 3 gets a bad first answer. That leaves 57.
        devices[0].m_strPassword = "wrong";
        const auto run = std::make_shared<CChangeRun>(*m_runner, [&](CUIDeviceBean& dev) {
            if (dev.m_lDevId == 2)
                return 0;
            // The first answer comes at once, and fails for one device. The second succeeds, later.
            m_runner->takeAnswer(dev, dev.m_lDevId != 3);
            m_sent.append(dev);
            // The number of answers to expect. One has already come, before this return, and must
            // count all the same; the other follows from answerAll.
            return 2;
        });
        QMap<qint64, CChangeRun::Outcome> outcomes;
        QList<ChangeTally> ends;
        run->onDeviceDone = [&](CUIDeviceBean& dev, CChangeRun::Outcome outcome) {
            outcomes[dev.m_lDevId] = outcome;
        };
        run->onDone = [&](const ChangeTally& tally) { ends.append(tally); };
        run->start(devices);
        // Nothing has been answered beyond the first answers, so sending stops at the limit. No
        // device may be logged out while its second answer is outstanding.
        QVERIFY(waitFor([&] { return m_sent.size() == CBatchRunner::MostInProgress; }));
        QVERIFY(SiteControl::openSessions() >= m_sent.size());

        QVERIFY(waitFor([&] { return answerAll(), !ends.isEmpty(); }));
        QCOMPARE(ends.size(), 1);
        QCOMPARE(ends[0].succeeded, 57);
        QCOMPARE(ends[0].failed, 3);
        // The map is sorted by id, so the first four values belong to devices 1 to 4. Device 3
        // stays failed although its second answer succeeds.
        QCOMPARE(outcomes.values().mid(0, 4), (QList{CChangeRun::NoLogin, CChangeRun::NothingSent,
                                                     CChangeRun::Failed, CChangeRun::Succeeded}));
    }

    // Devices 1 and 4 of the five have a wrong password. An ordinary save reaches 2, 3 and 5; if
    // the dialog sent nothing to its own device 2, that one counts as failed.
    void savesOnTheFirstDeviceThatLogsInAndThenOnTheOthers_data()
    {
        QTest::addColumn<bool>("all");
        QTest::addColumn<bool>("ownSent");
        QTest::addColumn<int>("succeeded");
        QTest::newRow("a save") << false << true << 3;
        QTest::newRow("nothing was sent to the dialog's device") << false << false << 2;
        QTest::newRow("a copy to all") << true << false << 3;
    }
    void savesOnTheFirstDeviceThatLogsInAndThenOnTheOthers()
    {
        QFETCH(bool, all);
        QFETCH(bool, ownSent);
        QFETCH(int, succeeded);
        QList<CUIDeviceBean> devices = siteCameras(5);
        devices[0].m_strPassword = devices[3].m_strPassword = "wrong";
        CSettingsSession session(*m_runner, devices);
        QList<qint64> refused;
        QList<ChangeTally> saves;
        connect(&session, &CSettingsSession::sigLoginFailed,
                [&](CUIDeviceBean& dev) { refused.append(dev.m_lDevId); });
        connect(&session, &CSettingsSession::sigSaved,
                [&](const ChangeTally& tally) { saves.append(tally); });
        session.open();
        QVERIFY(waitFor([&] { return session.device().m_lpUserID != nullptr; }));
        QCOMPARE(session.device().m_lDevId, 2);

        for (int save = 1; save <= 2; ++save) {
            // The dialog sends to its own device before it calls save, and the session has to
            // include this answer in the tally.
            if (ownSent)
                send(session, session.device());
            session.save([&](CUIDeviceBean& dev) { send(session, dev); },
                         all ? CSettingsSession::AllDevices : CSettingsSession::OtherDevices);
            QVERIFY(waitFor([&] { return answerAll(), saves.size() == save; }));
            QCOMPARE(saves.last().succeeded, succeeded);
            // A copy goes to targets that were chosen without the device that failed at the opening.
            QCOMPARE(saves.last().failed, (all ? 4 : 5) - succeeded);
            // The logins of the other devices are closed after each save, while the dialog's own
            // stays open for the next one.
            QCOMPARE(SiteControl::openSessions(), 1);
        }
        // Device 1 is refused once, at the opening, and not tried again; device 4 is refused in
        // both saves.
        QCOMPARE(refused, (QList<qint64>{1, 4, 4}));
    }

    void saysWhenNobodyLogsIn()
    {
        QList<CUIDeviceBean> devices = siteCameras(2);
        devices[0].m_strPassword = devices[1].m_strPassword = "wrong";
        CSettingsSession session(*m_runner, devices);
        const QSignalSpy nobody(&session, &CSettingsSession::sigNobodyLoggedIn);
        session.open();
        QVERIFY(waitFor([&] { return nobody.size() == 1; }));
    }

    void endsInTheMiddleOfASave()
    {
        auto session = std::make_unique<CSettingsSession>(*m_runner, siteCameras(60));
        session->open();
        QVERIFY(waitFor([&] { return session->device().m_lpUserID != nullptr; }));
        send(*session, session->device());
        session->save([&](CUIDeviceBean& dev) { send(*session, dev); });
        // More than one entry means that the save has gone beyond the dialog's own device.
        QVERIFY(waitFor([&] { return m_sent.size() > 1; }));
        session.reset();
        // The engine still works over these logins.
        QVERIFY(SiteControl::openSessions() >= m_sent.size());
        // With the session gone, these answers go to the runner, which must still log the devices
        // out.
        answerAll();
        QVERIFY(waitFor([] { return SiteControl::openSessions() == 0; }));
        QVERIFY(m_sent.isEmpty());
    }

private:
    // Hands out logins before each look at the condition; without this no callback would run and
    // the tests would wait in vain.
    bool waitFor(const std::function<bool()>& condition)
    {
        return QTest::qWaitFor([&] { return m_runner->handleLogins(), condition(); }, 30000);
    }
    // Announces the request to the session before it can be answered, so that the session waits
    // for it.
    void send(CSettingsSession& session, const CUIDeviceBean& dev)
    {
        session.countRequest(dev);
        m_sent.append(dev);
    }
    // Answers the latest request first, so the order of sending is not what makes the tests pass.
    void answerAll()
    {
        while (!m_sent.isEmpty()) {
            CUIDeviceBean dev = m_sent.takeLast();
            m_runner->takeAnswer(dev, true);
        }
    }

    std::unique_ptr<CBatchRunner> m_runner;
    QList<CUIDeviceBean> m_sent;
};

QTEST_GUILESS_MAIN(ChangesTest)
#include "Changes.moc"
