/*
 * Runs the engine's slotReadyModifyXWCfg against devices with a management service and a KVM mode.
 * Each test puts an action into a device record that has no login yet, lets EngineRun carry it out
 * and checks the record that comes back. The table covers refreshing, changing and having nothing
 * to change; the other tests cover a refused change, a device with another serial number and a
 * wrong password.
 */
#include "configure/DisplayControl.h"
#include "SiteControl.h"
#include "support/EngineRun.h"
#include "support/WarningGuard.h"

#include <QtTest>

#include <memory>

class DisplayControlTest : public QObject
{
    Q_OBJECT
private slots:
    void init() { m_guard = std::make_unique<WarningGuard>(); }
    void cleanup() { m_guard.reset(); }

    // The last three columns are what the returned record must say. An action that finds nothing
    // to change ends with the plain login status, and a real change ends with
    // OPERATE_STATUS_OPERATE_SUCCEED.
    void readsAndChanges_data()
    {
        QTest::addColumn<QString>("device");
        QTest::addColumn<int>("action");
        QTest::addColumn<int>("status");
        QTest::addColumn<bool>("managed");
        QTest::addColumn<bool>("kvm");
        const QString both = QStringLiteral("192.168.61.51");
        const QString kvmOnly = QStringLiteral("192.168.61.52");
        const int unchanged = OPERATE_STATUS_LOGIN_SUCCEED;
        const int changed = OPERATE_STATUS_OPERATE_SUCCEED;
        QTest::newRow("refresh") << both << int(DISPLAY_REFRESH) << unchanged << false << false;
        QTest::newRow("enable management")
            << both << int(DISPLAY_ENABLE_MANAGEMENT) << changed << true << false;
        // Both modes are off at the start, so switching management off, like choosing splicing
        // below, leaves nothing to do.
        QTest::newRow("disabled already")
            << both << int(DISPLAY_DISABLE_MANAGEMENT) << unchanged << false << false;
        QTest::newRow("KVM mode") << both << int(DISPLAY_KVM_MODE) << changed << false << true;
        QTest::newRow("splicing already")
            << both << int(DISPLAY_SPLICING_MODE) << unchanged << false << false;
        // This device has just the one mode, so asking for KVM changes nothing and is not an
        // error.
        QTest::newRow("only one is supported")
            << kvmOnly << int(DISPLAY_KVM_MODE) << unchanged << false << false;
        // An action that the engine does not know behaves like one with nothing to change.
        QTest::newRow("unknown action") << both << 9 << unchanged << false << false;
    }
    void readsAndChanges()
    {
        QFETCH(QString, device);
        QFETCH(int, action);
        QFETCH(int, status);
        EngineRun run;
        QList<CUIDeviceBean> devs{EngineRun::record(device)};
        devs.first().m_nXWCfgAction = action;
        const auto result =
            run.carryOut([&](CCfgCenterThread& engine) { engine.slotReadyModifyXWCfg(devs); });
        // The flag tells a refresh from a change, not success from failure: a KVM change that
        // works also comes back with false.
        QCOMPARE(result.flag, action == DISPLAY_REFRESH);
        QCOMPARE(result.dev.m_enOperateStatus, qint64(status));
        QTEST(result.dev.m_bMngSvcEnabled, "managed");
        QTEST(result.dev.m_bKvmEnabled, "kvm");
        QVERIFY(result.dev.m_bSupportKvm);
        // The two devices differ in port speed, 5 for the address ending in 51 and 3 for the
        // other, which shows that the value was read from the right one.
        QCOMPARE(result.dev.m_lNetPortSpeed, qint64(device.endsWith(QLatin1String("51")) ? 5 : 3));
        // The engine logged in by itself here, so the record must come back without a login
        // handle.
        QVERIFY(!result.dev.m_lpUserID);

        // What the device says by itself, once it has restarted.
        devs.first().m_nXWCfgAction = DISPLAY_REFRESH;
        // QTRY_VERIFY evaluates its expression again at each attempt, so each one is a complete
        // refresh, repeated until the login works again. The checks below therefore look at the
        // last result.
        QTRY_VERIFY(run.carryOut([&](CCfgCenterThread& engine) { engine.slotReadyModifyXWCfg(devs); })
                        .dev.m_enOperateStatus == OPERATE_STATUS_LOGIN_SUCCEED);
        QTEST(run.results.last().dev.m_bMngSvcEnabled, "managed");
        QTEST(run.results.last().dev.m_bKvmEnabled, "kvm");
        QVERIFY(run.leavesNothingOpen());
    }

    void keepsTheStateThatADeviceRefusesToChange()
    {
        EngineRun run;
        // The first KVMStatus request passes, so that the state can be read, and a later one gets
        // this reply. Its text says "succeed", yet the operation must fail and the record must
        // keep the old mode.
        SiteControl::inject(Fault("KAVRIX_HttpSendWithWait")
                                .path("KVMStatus")
                                .after(1)
                                .replies(R"({"Response": {"StatusString": "succeed"}})"));
        QList<CUIDeviceBean> devs{EngineRun::record(QStringLiteral("192.168.61.51"))};
        devs.first().m_nXWCfgAction = DISPLAY_KVM_MODE;
        const auto result =
            run.carryOut([&](CCfgCenterThread& engine) { engine.slotReadyModifyXWCfg(devs); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_OPERATE_FAILED));
        QVERIFY(!result.dev.m_bKvmEnabled);
        QVERIFY(run.leavesNothingOpen());
    }

    // The address and password fit but the serial number does not. That counts as a failed login,
    // because the change would otherwise land on a device that merely took over the address.
    void changesNothingOnAnotherDeviceAtTheAddress()
    {
        EngineRun run;
        QList<CUIDeviceBean> devs{EngineRun::record(QStringLiteral("192.168.61.51"))};
        devs.first().m_strSerialNum = QStringLiteral("Elsewhere");
        devs.first().m_nXWCfgAction = DISPLAY_KVM_MODE;
        const auto result =
            run.carryOut([&](CCfgCenterThread& engine) { engine.slotReadyModifyXWCfg(devs); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_LOGIN_FAILED));
        // No request at all may go out, so the serial number has to be compared before the state
        // is read.
        QCOMPARE(SiteControl::calls("KAVRIX_HttpSendWithWait"), 0);
        QVERIFY(run.leavesNothingOpen());
    }

    void saysWhenTheLoginFails()
    {
        EngineRun run;
        QList<CUIDeviceBean> devs{EngineRun::record(QStringLiteral("192.168.61.51"))};
        devs.first().m_strPassword = QStringLiteral("wrong");
        const auto result =
            run.carryOut([&](CCfgCenterThread& engine) { engine.slotReadyModifyXWCfg(devs); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_LOGIN_FAILED));
        // No action was set on the record, and the flag is true although the login failed, so
        // callers have to look at the status.
        QVERIFY(result.flag);
    }

private:
    std::unique_ptr<WarningGuard> m_guard;
};

QTEST_GUILESS_MAIN(DisplayControlTest)
#include "DisplayControl.moc"
