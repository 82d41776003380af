/*
 * Exports and imports the management and intelligent server settings through the engine. An export
 * answers by signal with a success flag, the bean, an untyped record that the receiver must
 * delete, and an online state; a helper gathers these into one struct. Imports report through the
 * run's ordinary results, and the tests read the settings back from the simulated device. Both
 * ways must leave no session open.
 */
#include "configure/ServerSettings.h"
#include "SiteControl.h"
#include "device/RecordText.h"
#include "support/EngineRun.h"
#include "support/WarningGuard.h"

#include <QMap>
#include <QtTest>

#include <memory>

using Engine = CCfgCenterThread;

class ServerSettingsTest : public QObject
{
    Q_OBJECT
private slots:
    // Runs are local to the tests, so the guard outlives each of them.
    void init() { m_guard = std::make_unique<WarningGuard>(); }
    void cleanup() { m_guard.reset(); }

    void readsOnlineStates_data()
    {
        QTest::addColumn<QByteArray>("servers"); ///< what the device says; nothing for its own answer
        QTest::addColumn<int>("online");
        QTest::newRow("online") << QByteArray() << 1;
        // Index 0 decides, not the order of the list: the 1 belongs to index 1, so the state is 0.
        QTest::newRow("offline") << QByteArray(
                                        R"({"Num": 2, "ServerStatusList": [{"Index": 1, "Online": 1},
                                            {"Index": 0, "Online": 0}]})")
                                 << 0;
        // A single entry without an index counts as well.
        QTest::newRow("without an index")
            << QByteArray(R"({"Num": 1, "ServerStatusList": [{"Online": 1}]})") << 1;
        // One index beyond the number spoils the whole list: the state is -1, although index 0
        // says 1.
        QTest::newRow("beyond the number")
            << QByteArray(
                   R"({"Num": 1, "ServerStatusList": [{"Index": 1, "Online": 1},
                                                      {"Index": 0, "Online": 1}]})")
            << -1;
        QTest::newRow("none") << QByteArray(R"({"Num": 3, "ServerStatusList": []})") << -1;
        QTest::newRow("no answer") << QByteArray("fails") << -1;
    }
    void readsOnlineStates()
    {
        QFETCH(QByteArray, servers);
        EngineRun run;
        Fault fault("KAVRIX_HttpSendWithWait");
        // The word is a marker of the table and not an answer to send; here the request itself
        // fails.
        if (servers == "fails")
            SiteControl::inject(fault.failsWith(114));
        else if (!servers.isEmpty())
            SiteControl::inject(
                fault.replies(R"({"Response": {"StatusString": "Succeed", "Data": {"StatusParam": )"
                              R"({"ManagerServer": )" +
                              servers + "}}}}"));
        const Answer answer = exportFrom(run, DEV_TASK_EXPORT_MANAGER_SERVER);
        // The export succeeds in every row: an online state that can't be told gives -1 but
        // doesn't spoil the settings.
        QVERIFY(answer.succeeded);
        QTEST(answer.online, "online");
        QCOMPARE(answer.dev.m_enOperateStatus, qint64(OPERATE_STATUS_EXPORT_SUCCEED));
        // Deleting needs the real type, so the cast must name the one that belongs to the exported
        // task.
        const std::unique_ptr<KAVRIX_MANAGER_SERVER_S> server(
            static_cast<KAVRIX_MANAGER_SERVER_S*>(answer.record));
        QCOMPARE(recordText(server->serverId), QStringLiteral("34020000002000000001"));
        QVERIFY(run.leavesNothingOpen());
    }

    void exportsIntelligentServers()
    {
        EngineRun run;
        Answer answer = exportFrom(run, DEV_TASK_EXPORT_INTELLIGENT_SERVER);
        QVERIFY(answer.succeeded);
        QCOMPARE(answer.online, -1);
        const std::unique_ptr<KAVRIX_INTELLIGENT_SERVER_S> server(
            static_cast<KAVRIX_INTELLIGENT_SERVER_S*>(answer.record));
        QCOMPARE(server->serverPort, 5073u);

        SiteControl::inject(Fault("KAVRIX_GetDevConfig").failsWith(10));
        answer = exportFrom(run, DEV_TASK_EXPORT_INTELLIGENT_SERVER);
        QVERIFY(!answer.succeeded);
        // A failed export hands over no record, so there is nothing to delete.
        QVERIFY(!answer.record);
        QCOMPARE(answer.dev.m_enOperateStatus, qint64(OPERATE_STATUS_GET_CFG_FAILED));
        QCOMPARE(answer.dev.m_nLoginState, int(LOGIN_STATE_FAILED));
        QVERIFY(run.leavesNothingOpen());
    }

    /// Many at once, so that some wait, and all behind one address: each gets its own settings.
    void importsToEachCameraItsOwn_data()
    {
        QTest::addColumn<int>("task");
        QTest::newRow("intelligent") << int(DEV_TASK_IMPORT_INTELLIGENT_SERVER);
        QTest::newRow("management") << int(DEV_TASK_IMPORT_MANAGER_SERVER);
    }
    void importsToEachCameraItsOwn()
    {
        QFETCH(int, task);
        constexpr int count = 45;
        EngineRun run(R"({"generate": [{"count": 45, "from": "10.64.0.1", "type": 1, "profile": "rich"}]})");
        SiteControl::inject(Fault("KAVRIX_SetDevConfig").takes(1));
        QList<CUIDeviceBean> devs;
        for (int i = 1; i <= count; ++i) {
            devs.append(EngineRun::loggedIn(QStringLiteral("10.64.0.%1").arg(i)));
            // Set after the login, so all 45 beans show the same address and it can't tell the
            // cameras apart.
            devs.last().m_strIp = QStringLiteral("10.0.0.1");
            devs.last().m_enDevTask = task;
        }
        run.call([&](Engine& engine) {
            stServerImportCfg servers{};
            for (int i = 0; i < count; ++i) {
                servers.m_stIntelligent.serverPort = servers.m_stManager.serverPort = uint32_t(6001 + i);
                engine.onReadyImportServerCfg(devs[i], &servers);
            }
        });
        QVERIFY(run.waitForResults(count));
        for (int i = 1; i <= count; ++i) {
            const DeviceControl device = SiteControl::device(QStringLiteral("10.64.0.%1").arg(i));
            const bool intelligent = task == DEV_TASK_IMPORT_INTELLIGENT_SERVER;
            // Only the record of the chosen task may change; the other keeps its preset port, 5073
            // or 5060.
            QCOMPARE(device.record<KAVRIX_INTELLIGENT_SERVER_S>(KAVRIX_GET_INTELLIGENT_SERVER).serverPort,
                     intelligent ? uint32_t(6000 + i) : 5073u);
            QCOMPARE(device.record<KAVRIX_MANAGER_SERVER_S>(KAVRIX_GET_MANAGER_SERVER).serverPort,
                     intelligent ? 5060u : uint32_t(6000 + i));
        }
        for (const EngineRun::Result& result : qAsConst(run.results)) {
            QVERIFY(result.flag);
            QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_OPERATE_SUCCEED));
        }
        QVERIFY(run.leavesNothingOpen());
    }

    void saysWhenAnImportIsRefused_data()
    {
        QTest::addColumn<int>("task");
        QTest::addColumn<int>("status");
        QTest::addColumn<int>("loginState");
        QTest::newRow("intelligent") << int(DEV_TASK_IMPORT_INTELLIGENT_SERVER)
                                     << int(OPERATE_STATUS_OPERATE_FAILED) << int(LOGIN_STATE_FAILED);
        QTest::newRow("management") << int(DEV_TASK_IMPORT_MANAGER_SERVER)
                                    << int(OPERATE_STATUS_OPERATE_FAILED) << int(LOGIN_STATE_FAILED);
        // A task that is no import is answered with a false flag, but status and login state stay
        // as the test sets them below.
        QTest::newRow("another task")
            << int(DEV_TASK_EXPORT_MANAGER_SERVER) << int(OPERATE_STATUS_IDLE) << int(LOGIN_STATE_ONLINE);
    }
    void saysWhenAnImportIsRefused()
    {
        QFETCH(int, task);
        EngineRun run;
        SiteControl::inject(Fault("KAVRIX_SetDevConfig").failsWith(10));
        CUIDeviceBean dev = EngineRun::loggedIn("192.168.61.11");
        dev.m_enDevTask = task;
        dev.m_enOperateStatus = OPERATE_STATUS_IDLE;
        dev.m_nLoginState = LOGIN_STATE_ONLINE;
        stServerImportCfg servers{};
        const auto result =
            run.carryOut([&](Engine& engine) { engine.onReadyImportServerCfg(dev, &servers); });
        QVERIFY(!result.flag);
        QTEST(int(result.dev.m_enOperateStatus), "status");
        QTEST(result.dev.m_nLoginState, "loginState");
        QVERIFY(run.leavesNothingOpen());
    }

private:
    struct Answer {
        bool succeeded;
        CUIDeviceBean dev;
        void* record;
        // 1 is online, 0 offline, -1 unknown, and -2 means that no answer came in time.
        int online;
    };
    // Sends the same device twice, first with a search task that must stay unanswered, then with
    // the wanted one. It waits up to 30 seconds for exactly one answer, and the caller owns its
    // record.
    static Answer exportFrom(EngineRun& run, int task)
    {
        QList<Answer> answers;
        const auto connection = connect(run.engine(), &Engine::sigServerExportResult, &run,
                                        [&](bool succeeded, CUIDeviceBean& dev, void* record, int online) {
                                            answers.append({succeeded, dev, record, online});
                                        });
        CUIDeviceBean dev = EngineRun::loggedIn("192.168.61.11");
        CUIDeviceBean stranger = dev;
        stranger.m_enDevTask = DEV_TASK_SEARCH;
        dev.m_enDevTask = task;
        run.call([&](Engine& engine) {
            engine.onReadyExportServerCfg(stranger);
            engine.onReadyExportServerCfg(dev);
        });
        const bool answered = QTest::qWaitFor([&] { return answers.size() == 1; }, 30000);
        // The handler refers to the local list, while the run lives on and may export again.
        disconnect(connection);
        // Both beans share the session taken above, so one logout ends it.
        KAVRIX_Logout(dev.m_lpUserID);
        return answered ? answers.first() : Answer{false, {}, nullptr, -2};
    }

    std::unique_ptr<WarningGuard> m_guard;
};

QTEST_GUILESS_MAIN(ServerSettingsTest)
#include "ServerSettings.moc"
