/*
 * Puts the engine under load, ends it in the middle of work and fills the disk, to check that
 * operations stay apart and each device gets its result. Most tests start slow calls on purpose,
 * wait until these are running and then look at the counts kept by SiteControl and the results
 * collected by EngineRun. Ending the engine has to settle what is under way, report what will not
 * happen and close the logins that the workers opened.
 */
#include "SiteControl.h"
#include "support/EngineRun.h"
#include "support/FullDisk.h"
#include "support/WarningGuard.h"

#include <QSet>
#include <QTemporaryDir>
#include <QtTest>

#include <memory>

static const char* const ManyCameras = R"({"generate": [{"count": 120, "from": "10.64.0.1", "type": 1,
    "model": "IPC-R4", "profile": "rich", "name": "Camera %n"}]})";

static QString camera(int number)
{
    return QStringLiteral("10.64.0.%1").arg(number);
}

/// What holds for the engine as a whole, whatever the operation.
class EngineTest : public QObject
{
    Q_OBJECT
private slots:
    void init() { m_guard = std::make_unique<WarningGuard>(); }
    void cleanup() { m_guard.reset(); }

    // Starts 45 restarts, one restore and one address change together. The different operations
    // must neither exceed the limit on simultaneous calls nor mix up their devices and results.
    void keepsOperationsApartWhileTheyWait()
    {
        EngineRun run(ManyCameras);
        SiteControl::inject(Fault("KAVRIX_Reboot").takes(1));
        QList<CUIDeviceBean> devices;
        for (int i = 1; i <= 46; ++i)
            devices.append(EngineRun::loggedIn(camera(i)));
        // Camera 46 leaves the list, so 45 remain for restarting and this one is restored.
        CUIDeviceBean restored = devices.takeLast();

        CBatchEditNetAddrBean row;
        // Camera 100 is outside the 46 used above, so the address change cannot disturb their
        // operations.
        row.m_strOldIp = camera(100);
        row.m_strNewIp = QStringLiteral("10.64.1.100");
        row.m_strSubnetMask = QStringLiteral("255.255.0.0");
        row.m_strGateway = QStringLiteral("10.64.0.254");
        row.m_strUserName = SiteControl::device(camera(100)).userName();
        row.m_strPassword = SiteControl::device(camera(100)).password();
        row.m_strSerialNum = SiteControl::device(camera(100)).serial();

        run.call([&](CCfgCenterThread& engine) {
            for (CUIDeviceBean& dev : devices)
                engine.onReadyRebootDevice(dev);
            engine.onReadyResetDevice(0, restored);
            QList<CBatchEditNetAddrBean> rows{row};
            engine.onReadyBasicModifyIP(rows, false);
        });
        QVERIFY(run.waitForResults(46));
        QTRY_COMPARE(run.rows.size(), 1);

        // At most 40 calls may run at once although 47 operations were started, so some have to
        // wait their turn.
        QVERIFY2(SiteControl::peakOfCalls() <= 40, qPrintable(QString::number(SiteControl::peakOfCalls())));
        QCOMPARE(SiteControl::calls("KAVRIX_Reboot"), 45);
        QCOMPARE(SiteControl::calls("KAVRIX_RestoreConfig_V30"), 1);
        // The total alone would not tell which device was restored, so the count is also taken on
        // camera 46 itself.
        QCOMPARE(SiteControl::device(camera(46)).calls("KAVRIX_RestoreConfig_V30"), 1);
        QCOMPARE(run.rows.first().m_enStatus, qint64(OPERATE_STATUS_MODIFY_SUCCEED));
        QCOMPARE(run.results.size(), 46);
        for (const EngineRun::Result& result : qAsConst(run.results)) {
            const bool restart = result.dev.m_strIp != camera(46);
            QCOMPARE(result.dev.m_enOperateStatus,
                     qint64(restart ? OPERATE_STATUS_RESTART_SUCCEED : OPERATE_STATUS_RESTORE_SUCCEED));
        }
        QVERIFY(run.leavesNothingOpen());
    }

    void endsInTheMiddleWithAResultForEveryDevice()
    {
        EngineRun run(ManyCameras);
        SiteControl::inject(Fault("KAVRIX_Reboot").takes(10));
        QList<CUIDeviceBean> devices;
        for (int i = 1; i <= 100; ++i)
            devices.append(EngineRun::loggedIn(camera(i)));
        run.call([&](CCfgCenterThread& engine) {
            for (CUIDeviceBean& dev : devices)
                engine.onReadyRebootDevice(dev);
        });
        // Waits until all 40 places are taken; of the 100 restarts, 60 are then still waiting when
        // the engine is ended.
        QTRY_COMPARE(SiteControl::runningCalls(), 40);
        bool ended = false;
        int disturbances = 0;
        connect(run.engine(), &QObject::destroyed, this, [&] { ended = true; });
        // Adds one for a result delivered before the engine's destruction has been seen. The sum
        // must stay 0 while the engine is being ended.
        connect(run.engine(), &CCfgCenterThread::sigFinishedResult, this, [&] { disturbances += !ended; });
        run.end();
        QCOMPARE(disturbances, 0);

        QSet<QString> reported;
        int restarted = 0;
        for (const EngineRun::Result& result : qAsConst(run.results)) {
            restarted += result.dev.m_enOperateStatus == OPERATE_STATUS_RESTART_SUCCEED;
            reported.insert(result.dev.m_strIp);
        }
        // Who was on the way is waited for; the others are told that nothing will come of it.
        QCOMPARE(restarted, SiteControl::calls("KAVRIX_Reboot"));
        QVERIFY(restarted < 100);
        QCOMPARE(run.results.size(), 100);
        // A hundred results with a hundred different addresses mean that no device was left out
        // and none was reported twice.
        QCOMPARE(reported.size(), 100);
        QVERIFY(run.leavesNothingOpen());
    }

    void doesNotWaitForLongTransfers()
    {
        EngineRun run(ManyCameras);
        SiteControl::inject(Fault("KAVRIX_GetConfigFile").takes(20 * 250));
        QTemporaryDir folder;
        CUIDeviceBean dev = EngineRun::loggedIn(camera(1));
        run.call([&](CCfgCenterThread& engine) { engine.onReadyDeviceMtnExport(folder.path(), dev); });
        // The transfer has to be running before the engine is ended, or the test would cover an
        // export that had not begun.
        QTRY_COMPARE(SiteControl::runningCalls(), 1);
        run.end();
        // The cut-off export is reported as failed. value(0) yields an empty result if none came,
        // so the comparison fails instead of reading past the list.
        QCOMPARE(run.results.value(0).dev.m_enOperateStatus, qint64(OPERATE_STATUS_EXPORT_FAILED));
        QVERIFY(run.leavesNothingOpen());
    }

    // Both records come without a login, so the workers log in for themselves, and those logins
    // must be closed although the engine is ended during slow calls.
    void endsTheLoginsThatWorkersMadeForThemselves()
    {
        EngineRun run;
        SiteControl::inject(Fault("KAVRIX_ModifyPassword").takes(5000));
        SiteControl::inject(
            Fault("KAVRIX_GetDevConfig").command(KAVRIX_GET_OSD_CONTENT_STYLE_CFG).takes(5000));
        QTemporaryDir folder;
        CUIDeviceBean camera = EngineRun::record("192.168.61.11");
        QList<CUIDeviceBean> recorders{EngineRun::record("192.168.61.32")};
        run.call([&](CCfgCenterThread& engine) {
            engine.onReadyModifyPswd("Another#1", camera);
            engine.slotExportOSDCfg(folder.filePath("osd.csv"), recorders);
        });
        // Waits until the password change and the style request have both been called, so that
        // both workers hold a login by then.
        QTRY_COMPARE(SiteControl::calls("KAVRIX_ModifyPassword") +
                         SiteControl::calls("KAVRIX_GetDevConfig", KAVRIX_GET_OSD_CONTENT_STYLE_CFG),
                     2);
        run.end();
        QCOMPARE(run.results.size(), 2);
        // Still one request after the end: the export does not go on to ask for more, and it
        // leaves no file behind.
        QCOMPARE(SiteControl::calls("KAVRIX_GetDevConfig", KAVRIX_GET_OSD_CONTENT_STYLE_CFG), 1);
        QVERIFY(!QFile::exists(folder.filePath("osd.csv")));
        QVERIFY(run.leavesNothingOpen());
    }

    void reportsNoDeviceAsExportedWhenTheDiskIsFull()
    {
        EngineRun run;
        QList<CUIDeviceBean> devices{EngineRun::record("192.168.61.11"), EngineRun::record("192.168.61.12")};
        const QTemporaryDir folder;
        {
            const FullDisk full;
            run.call([&](CCfgCenterThread& engine) {
                engine.slotExportDevName(folder.filePath("names.csv"), devices);
            });
            QTRY_COMPARE(run.exportEnds.size(), 1);
        }
        QCOMPARE(run.exportEnds.first().first, "Unable to export.");
        // Reading the names is not enough: both devices are reported as failed because the file
        // with their names could not be written.
        QCOMPARE(run.results.size(), 2);
        for (const EngineRun::Result& result : qAsConst(run.results))
            QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_EXPORT_FAILED));
    }

private:
    std::unique_ptr<WarningGuard> m_guard;
};

QTEST_GUILESS_MAIN(EngineTest)
#include "Engine.moc"
