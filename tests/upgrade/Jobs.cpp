/*
 * Runs upgrades from local firmware files against a simulated site and checks the states,
 * progress, locks and device calls they leave behind. Apart from one test of the locks alone, each
 * builds a WatchedEngine first, because SiteControl then configures the site given to it with
 * traits and faults. The test orders an upgrade through a slot of the engine and blocks in
 * WAIT_FOR until the wanted report or finish has come. Reports gather in run.results, which
 * steps(), last() and resultsOf() evaluate for one device.
 */
#include "WatchedEngine.h"
#include "device/CDeviceLocks.h"

#include <future>

// Makes Fault known to Qt's meta-type system, through which addColumn<Fault>() and QFETCH carry
// the value of a data row.
Q_DECLARE_METATYPE(Fault)

/// Upgrades from files: what one job does to its device, and which job runs when.
class JobsTest : public QObject
{
    Q_OBJECT

private slots:
    // Runs after each test function and each data row, when the test's local engine is already
    // gone. A login that was not closed therefore fails the test that left it open.
    void cleanup() { QCOMPARE(SiteControl::openSessions(), 0); }
    void cleanupTestCase() { KAVRIX_Cleanup(); }

    // Each row pairs one outcome or fault with the states that the job must report. A state that
    // repeats appears once in steps, so the polls of a long upgrade show as a single 20.
    void cameraEndsWithAFinalStatus_data()
    {
        QTest::addColumn<Fault>("fault");
        QTest::addColumn<int>("ends");
        QTest::addColumn<QString>("steps");
        QTest::addColumn<int>("calls"); // of the function that the fault meets
        const Fault none("none");
        QTest::newRow("success") << none << 8 << "14 15 17 20 7" << 0;
        QTest::newRow("failure") << none << 5 << "14 15 17 20 8" << 0;
        QTest::newRow("wrong model") << none << 10 << "14 15 17 20 10" << 0;
        QTest::newRow("device's time-out") << none << 12 << "14 15 17 20 9" << 0;
        // The fault ends after four calls, so the fifth login succeeds and the upgrade runs as
        // usual. Five is also the limit: in the next row all five fail and the job ends with 68.
        QTest::newRow("fifth login") << Fault("KAVRIX_Login_V30").next(4).failsWith(3) << 8 << "14 15 17 20 7"
                                     << 5;
        QTest::newRow("no login") << Fault("KAVRIX_Login_V30").failsWith(3) << 8 << "14 68" << 5;
        // A failing status query is repeated up to 20 times before the job ends with 16; the
        // failed upload below is not repeated.
        QTest::newRow("never ready") << Fault("KAVRIX_GetUpgradeStatus").failsWith(10) << 8 << "14 15 16"
                                     << 20;
        QTest::newRow("upload") << Fault("KAVRIX_UploadDeviceFirmware").failsWith(10) << 8 << "14 15 17 19"
                                << 1;
    }
    void cameraEndsWithAFinalStatus()
    {
        QFETCH(Fault, fault);
        QFETCH(int, ends);
        QFETCH(QString, steps);
        WatchedEngine run(cameraSite(1));
        SiteControl::inject(fault);
        SiteControl::device("10.64.0.1").setTrait("upgradeEnds", ends);
        CUIDeviceBean dev = cameras(1, run.firmware("Jörg.zip")).first();
        dev.m_nLastUpgStatus = OPERATE_STATUS_UPGRADING; // left from an earlier run
        run->slotLocalUpgrade({dev});
        WAIT_FOR(run.finishes == 1);
        QCOMPARE(run.steps(dev), steps);
        // The space in " 7" keeps a last step of 17 from passing as 7. The device has the new
        // version after success only.
        QCOMPARE(versionOf(dev), steps.endsWith(" 7") ? "X.9.9.D9" : "X.5.1.D1");
        QCOMPARE(run.last(dev).m_lProgress == 100, steps.endsWith(" 7"));
        QCOMPARE(run.last(dev).m_nLoginState, steps.endsWith("68") ? LOGIN_STATE_FAILED : LOGIN_STATE_ONLINE);
        QTEST(SiteControl::calls(fault.function), "calls");
    }

    void anUpgradeWaitsForAChangeAndFollowsIt_data()
    {
        // In the first row the change names the ordered record itself. In the second the id
        // differs, so what ties it to the order is the data copied from it, such as the address.
        QTest::addColumn<int>("changedId");
        QTest::addColumn<QString>("changedSerial");
        QTest::newRow("of the ordered record") << 1 << "";
        QTest::newRow("of another record of the device") << 77 << "S";
    }
    void anUpgradeWaitsForAChangeAndFollowsIt()
    {
        QFETCH(int, changedId);
        QFETCH(QString, changedSerial);
        WatchedEngine run(cameraSite(1));
        CUIDeviceBean dev = cameras(1, run.firmware("a.zip")).first();
        CUIDeviceBean changed = dev;
        changed.m_lDevId = changedId;
        changed.m_strSerialNum = changedSerial;
        auto change = std::make_unique<CDeviceLocks::Change>(changed);
        QVERIFY(*change);
        run->slotLocalUpgrade({dev});
        WAIT_FOR(run.steps(dev) == "14");
        QTest::qWait(100); // many seconds for the job
        QCOMPARE(SiteControl::calls("KAVRIX_Login_V30"), 0);
        SiteControl::device("10.64.0.1").setPassword("Site#2025");
        // Device and changed record get the new password while the change is still held. The order
        // in the job carries the old one, so the job succeeds only if it takes over the login from
        // the change once it may go on.
        changed.m_strPassword = "Site#2025";
        change.reset();
        WAIT_FOR(run.finishes == 1);
        QCOMPARE(run.steps(dev), "14 15 17 20 7");
        QVERIFY(CDeviceLocks::Change(changed));
    }

    /// Both are known by their address only, and one comes after the other.
    void anUpgradeDoesNotFollowTheDeviceThatHadItsAddressBefore()
    {
        CDeviceLocks& locks = CDeviceLocks::instance();
        CUIDeviceBean first;
        first.m_lDevId = 1;
        first.m_strIp = "10.64.0.1";
        CUIDeviceBean next = first;
        next.m_lDevId = 2;
        CUIDeviceBean changed = first;
        auto change = std::make_unique<CDeviceLocks::Change>(changed);
        locks.hold("first", first);
        changed.m_strIp = "10.64.0.2";
        // The first job asked for the device while the change was open, so followChange() gives it
        // the new address, ending in 2. The next job asks only after the change has ended and
        // keeps the address ending in 1, although both records began with the same one.
        change.reset();
        locks.hold("next", next);
        locks.followChange(first);
        locks.followChange(next);
        locks.release("first");
        locks.release("next");
        QCOMPARE(first.m_strIp, "10.64.0.2");
        QCOMPARE(next.m_strIp, "10.64.0.1");
    }

    void anUpgradeDoesNotTakeTheLoginOfAChangeThatFailed()
    {
        WatchedEngine run(cameraSite(1));
        const CUIDeviceBean dev = cameras(1, run.firmware("a.zip")).first();
        CUIDeviceBean mistyped = dev;
        mistyped.m_strPassword = "mistyped";
        auto change = std::make_unique<CDeviceLocks::Change>(mistyped);
        run->slotLocalUpgrade({dev});
        WAIT_FOR(run.steps(dev) == "14");
        QTest::qWait(100);
        change.reset();
        WAIT_FOR(run.finishes == 1);
        QCOMPARE(run.steps(dev), "14 15 17 20 7");
    }

    void aRecorderWaitsForAChangeOfTheCameraThatItUpgrades()
    {
        WatchedEngine run;
        CUIDeviceBean dev = recorder("192.168.61.31", {1}, {run.firmware("a.zip")});
        CUIDeviceBean camera; // as it is listed itself
        camera.m_lDevId = 77;
        camera.m_strSerialNum = "Behind";
        CUIDeviceBean channel;
        channel.m_lChannelId = 1;
        channel.m_strSerialNum = camera.m_strSerialNum;
        // The channel's serial number is what links the camera's record to this order; that record
        // has no address at all. The job has to consider its channels before it logs in.
        dev.m_lstChannel = {channel};
        auto change = std::make_unique<CDeviceLocks::Change>(camera);
        run->slotLocalUpgrade({dev});
        WAIT_FOR(run.steps(dev) == "14");
        QTest::qWait(100);
        QCOMPARE(SiteControl::calls("KAVRIX_Login_V30"), 0);
        change.reset();
        WAIT_FOR(run.finishes == 1);
    }

    /// The order came from a project that knows only its address. Others may list it by its serial number.
    void aDeviceIsLockedByWhatItTells()
    {
        WatchedEngine run(cameraSite(1));
        SiteControl::device("10.64.0.1").setTrait("upgradeEnds", 0);
        const CUIDeviceBean dev = cameras(1, run.firmware("a.zip")).first();
        CUIDeviceBean sameDevice = dev;
        sameDevice.m_lDevId = 77;
        sameDevice.m_strSerialNum = SiteControl::device("10.64.0.1").serial();
        run->slotLocalUpgrade({dev});
        WAIT_FOR(run.last(dev).m_enUpgradeStatus == OPERATE_STATUS_UPGRADING);
        // A refused change converts to false. It is a temporary, so the attempt leaves no claim
        // behind that the later check could meet.
        QVERIFY(!CDeviceLocks::Change(sameDevice));
        SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").failsWith(114));
        WAIT_FOR(run.finishes == 1);
        QVERIFY(CDeviceLocks::Change(sameDevice));
    }

    void firmwareNeedsADeviceThatConfirmsWhoItIs_data()
    {
        QTest::addColumn<int>("error");
        QTest::addColumn<QString>("steps");
        // A device that refuses the identity query or does not answer gets no firmware: 8 follows
        // 14 directly. One that does not know the command is upgraded as usual.
        QTest::newRow("refused") << int(KAVRIX_ERROR_REFUSED) << "14 8";
        QTest::newRow("silent") << int(KAVRIX_ERROR_TIMEOUT) << "14 8";
        QTest::newRow("unknown command") << int(KAVRIX_ERROR_NOT_SUPPORTED) << "14 15 17 20 7";
    }
    void firmwareNeedsADeviceThatConfirmsWhoItIs()
    {
        QFETCH(int, error);
        WatchedEngine run(cameraSite(1));
        CUIDeviceBean dev = cameras(1, run.firmware("a.zip")).first();
        dev.m_strSerialNum = SiteControl::device("10.64.0.1").serial();
        SiteControl::inject(
            Fault("KAVRIX_GetDevConfig").command(KAVRIX_GET_DEVICE_IDENTITY).next(1).failsWith(error));
        run->slotLocalUpgrade({dev});
        WAIT_FOR(run.finishes == 1);
        QTEST(run.steps(dev), "steps");
    }

    void progressStopsAt98AndAVanishedDeviceFails()
    {
        WatchedEngine run(cameraSite(1));
        SiteControl::device("10.64.0.1").setTrait("upgradeEnds", 0);
        const CUIDeviceBean dev = cameras(1, run.firmware("a.zip")).first();
        run->slotLocalUpgrade({dev});
        WAIT_FOR(run.last(dev).m_lProgress == 98);
        SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").failsWith(114));
        WAIT_FOR(run.finishes == 1);

        QList<qint64> seen, expected;
        for (const CUIDeviceBean& result : run.results) {
            if (result.m_enUpgradeStatus == OPERATE_STATUS_UPGRADING)
                seen << result.m_lProgress;
        }
        // The climb takes 29 reports, from 50 to 90 by twos and on to 98 by ones. More than 300
        // therefore means that reports went on long after 98 was reached.
        QVERIFY(seen.size() > 300);
        for (qint64 progress = 50; progress <= 98; progress += progress < 90 ? 2 : 1)
            expected << progress;
        QCOMPARE(seen.mid(0, expected.size()), expected);
        QCOMPARE(seen.last(), 98);
        QCOMPARE(run.steps(dev), "14 15 17 20 8");
    }

    void slowProgressQueryDoesNotOutliveTheJob()
    {
        WatchedEngine run(cameraSite(1));
        const CUIDeviceBean dev = cameras(1, run.firmware("a.zip")).first();
        SiteControl::inject(Fault("KAVRIX_UploadDeviceFirmware").takes(40).failsWith(10));
        SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").takes(100));
        run->slotLocalUpgrade({dev});
        WAIT_FOR(run.finishes == 1);
        // The upload fails after 40 while the status query needs 100. The finish may be reported
        // only once that query has returned, or it would run on for a job that is gone.
        QCOMPARE(SiteControl::runningCalls(), 0);
        QCOMPARE(run.steps(dev), "14 15 17 19");
    }

    void everyPollEndsAfterTheTimeOut()
    {
        WatchedEngine run({}, 10, 60);
        const QString file = run.firmware("a.zip");
        CUIDeviceBean camera = siteDevice("192.168.61.11");
        CUIDeviceBean channel = recorder("192.168.61.31", {1}, {file});
        CUIDeviceBean itself = recorder("192.168.61.32", {}, {}, file);
        camera.m_strUpgradeFilePath = file;
        // None of the three ends by itself, so the engine's time-out has to end the camera's
        // upgrade, the upgrade of a recorder's channel and that of a recorder itself.
        for (const CUIDeviceBean& dev : {camera, channel, itself})
            SiteControl::device(dev.m_strIp).setTrait("upgradeEnds", 0);
        run->slotLocalUpgrade({camera, channel, itself});
        WAIT_FOR(run.finishes == 1);
        QCOMPARE(run.last(camera).m_enUpgradeStatus, 9);
        QCOMPARE(run.last(itself).m_enUpgradeStatus, 9);
        QCOMPARE(run.last(channel).m_enUpgradeStatus, 13);
        QCOMPARE(run.last(channel).m_lstChnUpgResult, QList<int>{9});
    }

    void recorderGetsOneCallForEachFile()
    {
        WatchedEngine run;
        // The second byte of this character is a backslash in GBK.
        const QString first = run.firmware("診.zip", "IPC-R4", "X.7.0.D1");
        const QString second = run.firmware("b.zip", "IPC-P1", "X.7.0.D2");
        // Channels 1 and 3 share the first file and channel 9 has the second. That makes three
        // requests: {1, 3}, {9}, and one without channels for the recorder's own file, which comes
        // last.
        const CUIDeviceBean dev = recorder("192.168.61.32", {1, 9, 3}, {first, second, first},
                                           run.firmware("c.zip", "REC-16", "X.7.0.D3"));
        run->slotLocalUpgrade({dev});
        WAIT_FOR(run.finishes == 1);

        QList<QList<int>> calls;
        for (const KAVRIX_UPGRADE_CHANNELS_S& call : SiteControl::channelUpgrades()) {
            calls << QList<int>(call.channels, call.channels + call.channelCount);
            QVERIFY(!QByteArray(call.path).contains('/'));
        }
        QCOMPARE(calls, (QList<QList<int>>{{1, 3}, {9}, {}}));
        const DeviceControl device = SiteControl::device(dev.m_strIp);
        QCOMPARE(device.channelVersion(1), "X.7.0.D1");
        QCOMPARE(device.channelVersion(2), "X.5.1.D1");
        QCOMPARE(device.channelVersion(3), "X.7.0.D1");
        QCOMPARE(device.channelVersion(9), "X.7.0.D2");
        // device reads the current state at each call, and the new version may show only after the
        // job has finished.
        WAIT_FOR(device.version() == "X.7.0.D3");
        QCOMPARE(run.last(dev).m_lstChnUpgResult, (QList<int>{7, 7, 7}));
        QCOMPARE(run.last(dev).m_enUpgradeStatus, 7);
        QCOMPARE(run.last(dev).m_nLoginState, LOGIN_STATE_FAILED);
    }

    void recorderStaysBusyBetweenItsChannels()
    {
        WatchedEngine run;
        const QString file = run.firmware("a.zip");
        const CUIDeviceBean dev = recorder("192.168.61.32", {1, 3, 2, 4},
                                           {file, file, run.firmware("b.zip"), run.firmware("c.zip")});
        // Skips the first request, for channels 1 and 3, and fails the second, which carries b.zip
        // for channel 2.
        SiteControl::inject(Fault("KAVRIX_UpgradeDeviceChl").after(1).next(1).failsWith(1));
        run->slotLocalUpgrade({dev});
        WAIT_FOR(run.finishes == 1);
        QStringList afterChannel;
        for (int i = 1; i < run.results.size(); ++i) {
            const CUIDeviceBean& next = run.results[i];
            // A report that is not busy marks the end of a channel, and this notes what follows
            // it. After channel 1 comes 21 for the next channel of the same request, after 3 and 2
            // comes 15 for a new request, and after 4 the result of the whole.
            if (!isUpgradeBusy(run.results[i - 1].m_enUpgradeStatus))
                afterChannel << QString("%1 at %2%").arg(next.m_enUpgradeStatus).arg(next.m_lProgress);
        }
        // The third one comes after a file that the recorder has refused.
        QCOMPARE(afterChannel, (QStringList{"21 at 1%", "15 at 100%", "15 at 1%", "12 at 100%"}));
    }

    void channelsEndEachInTheirOwnWay_data()
    {
        QTest::addColumn<QList<int>>("channels");
        QTest::addColumn<QList<int>>("results");
        QTest::addColumn<int>("status");
        // Alone, a channel decides the recorder's status: 7 gives 11, 8 or 10 gives 12, 9 gives 13
        // and 19 gives 19. In a mixture one success at the end does not hide the failures before
        // it, so the status is 12.
        QTest::newRow("success") << QList<int>{1} << QList<int>{7} << 11;
        QTest::newRow("failure") << QList<int>{2} << QList<int>{8} << 12;
        QTest::newRow("wrong model") << QList<int>{3} << QList<int>{10} << 12;
        QTest::newRow("time-out") << QList<int>{4} << QList<int>{9} << 13;
        QTest::newRow("only the last succeeds") << QList<int>{2, 3, 4, 1} << QList<int>{8, 10, 9, 7} << 12;
        QTest::newRow("offline") << QList<int>{5} << QList<int>{19} << 19;
    }
    void channelsEndEachInTheirOwnWay()
    {
        QFETCH(QList<int>, channels);
        WatchedEngine run(R"({"devices": [{"address": "10.64.0.1", "type": 103, "model": "REC-X4", "channels":
            [{}, {"upgradeEnds": 5}, {"model": "IPC-P1"}, {"upgradeEnds": 12}, {"status": 0}]}]})");
        const QString file = run.firmware("a.zip", "IPC-R4");
        CUIDeviceBean dev = recorder("10.64.0.1", channels, QVector<QString>(channels.size(), file).toList());
        dev.m_lDevType = DT_NVR_103;
        run->slotLocalUpgrade({dev});
        WAIT_FOR(run.finishes == 1);
        QTEST(run.last(dev).m_lstChnUpgResult, "results");
        QTEST(int(run.last(dev).m_enUpgradeStatus), "status");
        QCOMPARE(SiteControl::calls("KAVRIX_UploadDeviceFirmware"), 0);
    }

    void refusesWhatTheRequestCannotHold()
    {
        WatchedEngine run;
        const QString tooLong = run.firmware(QString(200, 'a') + '/' + QString(200, 'b'));
        const CUIDeviceBean some = recorder("192.168.61.32", {1, 2, 3}, {tooLong, "", run.firmware("a.zip")});
        CUIDeviceBean tooMany = recorder("192.168.61.31", {1}, {run.firmware("a.zip")});
        // Only the count is raised, not the list. The order is refused with 12 before a state such
        // as 14 is reported.
        tooMany.m_lUpgChnNum = 513;
        const CUIDeviceBean nothing = recorder("192.168.61.34", {}, {});
        run->slotLocalUpgrade({some, tooMany, nothing});
        WAIT_FOR(run.finishes == 1);
        QCOMPARE(run.last(some).m_lstChnUpgResult, (QList<int>{19, 66, 7}));
        QCOMPARE(run.last(some).m_enUpgradeStatus, 12);
        QCOMPARE(run.steps(tooMany), "12");
        QCOMPARE(run.steps(nothing), "66");
        QCOMPARE(SiteControl::channelUpgrades().size(), 1);
    }

    void slowFailingQueriesOfAChannelCountWithTheirTime()
    {
        WatchedEngine run;
        SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").timesOut());
        const CUIDeviceBean dev = recorder("192.168.61.32", {1}, {run.firmware("a.zip")});
        run->slotLocalUpgrade({dev});
        WAIT_FOR(run.finishes == 1);
        QCOMPARE(run.steps(dev), "14 15 17 8");
        QCOMPARE(run.last(dev).m_lstChnUpgResult, QList<int>{8});
        // A query that times out takes time of its own. Counting that time keeps the attempts few;
        // counting the pauses alone would stretch the wait.
        QVERIFY(SiteControl::calls("KAVRIX_GetUpgradeStatus") <= 31);
    }

    void waitingDevicesStartFileByFile()
    {
        WatchedEngine run(cameraSite(5), 1);
        QList<CUIDeviceBean> devs = cameras(5, run.firmware("b.zip"));
        // With one place, camera 1 starts at once with b.zip and the others wait. The waiting ones
        // are then taken by file, a.zip for 3 and 5 before b.zip for 2 and 4, which gives 1, 3, 5,
        // 2, 4.
        devs[2].m_strUpgradeFilePath = devs[4].m_strUpgradeFilePath = run.firmware("a.zip");
        run->slotLocalUpgrade(devs);
        QVERIFY(run->isUpgrading());
        WAIT_FOR(run.finishes > 0);

        QList<qint64> order;
        for (const CUIDeviceBean& result : run.results)
            order << result.m_lDevId;
        // Only neighbouring repeats are removed, so a device whose reports came back after
        // another's would appear twice and fail the comparison.
        order.erase(std::unique(order.begin(), order.end()), order.end());
        QCOMPARE(order, (QList<qint64>{1, 3, 5, 2, 4}));
        QCOMPARE(run.finishes, 1);
        QVERIFY(!run->isUpgrading());
    }

    void deviceNeverHasTwoJobsAtOnce()
    {
        WatchedEngine run(cameraSite(1));
        const CUIDeviceBean dev = siteCameras(1).first();
        run->on_devUpgradeThread(run.firmware("a.zip"), {dev});
        run->on_devUpgradeThread(run.firmware("b.zip", "*", "X.9.9.D10"), {dev});
        WAIT_FOR(run.finishes == 1);
        QCOMPARE(run.steps(dev), "14 15 17 20 7 14 15 17 20 7");
        QCOMPARE(versionOf(dev), "X.9.9.D10");
    }

    void morePlacesAreFilledWhenAJobEnds()
    {
        WatchedEngine run(cameraSite(4), 1);
        const QList<CUIDeviceBean> devs = cameras(4, run.firmware("a.zip"));
        for (const CUIDeviceBean& dev : devs.mid(1))
            SiteControl::device(dev.m_strIp).setTrait("upgradeEnds", 0);
        run->slotLocalUpgrade(devs);
        CUpgParamCfg params;
        params.m_nThreadCount = 2;
        // The new limit of 2 arrives while camera 1 still holds the only place. It is used when
        // that job ends: cameras 2 and 3 then run together and camera 4 keeps waiting.
        run->slotMaxUpThreadChanged(params);
        WAIT_FOR(run.steps(devs[1]).endsWith("20") && run.steps(devs[2]).endsWith("20"));
        // The size of the first camera's own list serves as an index into all reports. Its final 7
        // stands there only if nobody else reported before it was done.
        QCOMPARE(run.results[run.resultsOf(devs[0]).size() - 1].m_enUpgradeStatus, 7);
        QCOMPARE(run.steps(devs[3]), "");
    }

    void waitingDevicesCanBeDropped_data()
    {
        QTest::addColumn<QString>("how");
        for (const char* how : {"taken back", "cancelled", "window over"})
            QTest::newRow(how) << how;
    }
    void waitingDevicesCanBeDropped()
    {
        QFETCH(QString, how);
        WatchedEngine run(cameraSite(3), 1);
        const QList<CUIDeviceBean> devs = cameras(3, run.firmware("a.zip"));
        run->slotLocalUpgrade(devs);
        if (how == "taken back") {
            QList<CUIDeviceBean> taken;
            run->takeWaitingDevices(taken);
            QVERIFY(taken == devs.mid(1));
        } else if (how == "cancelled") {
            run->slotDelUpgradeDev(devs);
        } else {
            const QDateTime now = QDateTime::currentDateTime();
            // This upgrade window closed one second ago, so no waiting job may start any more.
            run->slotMaxUpThreadChanged({1, true, now.addSecs(-100), now.addSecs(-1), {}, false, false});
        }
        WAIT_FOR(run.finishes == 1);
        QCOMPARE(run.steps(devs[0]), "14 15 17 20 7");
        QCOMPARE(run.results.size(), run.resultsOf(devs[0]).size());
        QCOMPARE(SiteControl::calls("KAVRIX_Login_V30"), 1);
    }

    void quittingEndsEveryStep()
    {
        WatchedEngine run(cameraSite(7), 6);
        QList<CUIDeviceBean> devs = cameras(7, run.firmware("a.zip"));
        const char* const hanging[] = {"KAVRIX_UpgradeDevice", "KAVRIX_UploadDeviceFirmware",
                                       "KAVRIX_UpgradeDeviceChl"};
        // Each of the first three devices gets stuck in another library call, for practically
        // forever. The fourth never stops being polled, and the fifth's download stalls.
        for (int i = 0; i < 3; ++i)
            SiteControl::inject(Fault(hanging[i]).of(qPrintable(devs[i].m_strIp)).takes(1e7));
        devs[2].m_lDevType = DT_NVR_101;
        SiteControl::device(devs[3].m_strIp).setTrait("upgradeEnds", 0);
        devs[4].m_nUpgradeTarget = 1;
        devs[4].m_strDownloadUrl = "http://cloud.example/firmware/A_1.zip";
        SiteControl::inject(Fault("HTTP").stalls());
        run->slotLocalUpgrade(devs.mid(0, 4));
        run->slotDownload(devs[4]);
        // The upload is called twice, by devs[1], which hangs in it, and by devs[3], which gets
        // past it; devs[0] is stuck in another call.
        WAIT_FOR(SiteControl::calls(hanging[1]) == 2 && SiteControl::calls(hanging[2]) == 1 &&
                 run.steps(devs[3]).endsWith("20"));

        // From now on a wait that is not ended from outside lasts longer than the test may.
        WatchedEngine::setTimeScale(0.01);
        SiteControl::inject(Fault("KAVRIX_Login_V30").failsWith(3));
        // devs[5] is ordered twice, but its second job must wait for the first. Together with the
        // four earlier logins that makes 6, and both new jobs are then waiting to repeat a failed
        // login.
        run->slotLocalUpgrade({devs[5], devs[5], devs[6]});
        WAIT_FOR(SiteControl::calls("KAVRIX_Login_V30") == 6);
        run.engine.reset();
        QCOMPARE(SiteControl::runningCalls(), 0);
        QCOMPARE(SiteControl::calls("KAVRIX_Login_V30"), 6);
        QVERIFY(QDir(run.packages()).entryList({"*.zip*"}).isEmpty());
    }

    void quittingLogsAllDevicesOutAtOnce()
    {
        WatchedEngine run(cameraSite(3));
        SiteControl::inject(Fault("KAVRIX_UploadDeviceFirmware").takes(1e7));
        run->slotLocalUpgrade(cameras(3, run.firmware("a.zip")));
        WAIT_FOR(SiteControl::calls("KAVRIX_UploadDeviceFirmware") == 3);

        // No logout is answered before all three have been asked for.
        WatchedEngine::setTimeScale(0.001);
        SiteControl::inject(Fault("KAVRIX_Logout").takes(5));
        // reset() below blocks this thread, so another one has to watch the logouts. If they went
        // one after the other, the first would keep the others from being asked for and the
        // 20-second limit would expire.
        auto together = std::async(std::launch::async, [] {
            const QDeadlineTimer limit(20000);
            while (SiteControl::calls("KAVRIX_Logout") < 3 && !limit.hasExpired())
                QThread::msleep(5);
            // Speeds time up in either case, so that the logouts are answered and reset() can
            // return even if the test fails.
            WatchedEngine::setTimeScale(200);
            return !limit.hasExpired();
        });
        run.engine.reset();
        QVERIFY(together.get());
    }

private:
    static QList<CUIDeviceBean> cameras(int count, const QString& file)
    {
        QList<CUIDeviceBean> devs = siteCameras(count, DEV_TASK_LOCAL_UPGRADE);
        for (CUIDeviceBean& dev : devs) {
            dev.m_nUpgradeTarget = UPGRADE_TARGET_DEVICE;
            dev.m_strUpgradeFilePath = file;
        }
        return devs;
    }

    // files belongs to channels by position. Without ownFile just the channels are upgraded; with
    // it the recorder itself becomes a target as well.
    static CUIDeviceBean recorder(const QString& address, const QList<int>& channels,
                                  const QStringList& files, const QString& ownFile = {})
    {
        CUIDeviceBean dev = siteDevice(address);
        dev.m_lDevType = DT_NVR_102;
        dev.m_enDevTask = DEV_TASK_LOCAL_UPGRADE;
        dev.m_nUpgradeTarget = ownFile.isEmpty() ? 0 : UPGRADE_TARGET_DEVICE;
        dev.m_strUpgradeFilePath = ownFile;
        dev.m_lstUpgChnFile = files;
        if (!channels.isEmpty())
            choose(dev, channels);
        return dev;
    }
};

QTEST_GUILESS_MAIN(JobsTest)
#include "Jobs.moc"
