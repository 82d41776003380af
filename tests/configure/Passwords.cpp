/*
 * Changes device passwords through the engine and checks the bean handed back, the password the
 * simulated device then holds, and that no session stays open. One form of the call also writes a
 * recovery address. Single changes wait for their result with carryOut, while the batch test
 * starts several in one call and counts the summary signals.
 */
#include "SiteControl.h"
#include "device/RecordText.h"
#include "support/EngineRun.h"
#include "support/WarningGuard.h"

#include <QtTest>

#include <memory>

using Engine = CCfgCenterThread;

class PasswordsTest : public QObject
{
    Q_OBJECT
private slots:
    // Each run is local to its test function, so it is gone before cleanup drops the guard.
    void init() { m_guard = std::make_unique<WarningGuard>(); }
    void cleanup() { m_guard.reset(); }

    void changesThePassword()
    {
        EngineRun run;
        // Umlaut, #, space and Chinese characters show whether the password survives the
        // conversions on its way.
        const QString password = QStringLiteral("Tür#2024 大门");
        CUIDeviceBean dev = EngineRun::loggedIn(QStringLiteral("192.168.61.11"));
        auto result = run.carryOut([&](Engine& engine) { engine.onReadyModifyPswd(password, dev); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_MODIFY_SUCCEED));
        QCOMPARE(result.dev.m_strPassword, password);
        QCOMPARE(SiteControl::device(dev.m_strIp).password(), password);

        // From here on the device wants the new one, which travels as it was set.
        dev = result.dev;
        result =
            run.carryOut([&](Engine& engine) { engine.onReadyModifyPswd(QStringLiteral("plain"), dev); });
        QCOMPARE(SiteControl::device(dev.m_strIp).password(), QStringLiteral("plain"));
        QVERIFY(run.leavesNothingOpen());
    }

    void writesTheRecoveryAddress_data()
    {
        QTest::addColumn<bool>("refused");
        QTest::newRow("accepted") << false;
        QTest::newRow("refused") << true;
    }
    void writesTheRecoveryAddress()
    {
        QFETCH(bool, refused);
        EngineRun run;
        const QString password = QStringLiteral("Site#2025");
        CUIDeviceBean dev = EngineRun::loggedIn(QStringLiteral("192.168.61.11"));
        // Only the command for the address is refused, so the password change itself still takes
        // effect.
        if (refused)
            SiteControl::inject(Fault().command(KAVRIX_SET_RESET_PWD_EMAIL).failsWith(10));
        const auto result = run.carryOut([&](Engine& engine) {
            engine.onReadyModifyPswd(password, QStringLiteral("a@example.org"), dev);
        });
        QCOMPARE(result.dev.m_enOperateStatus,
                 qint64(refused ? OPERATE_STATUS_MODIFY_FAILED : OPERATE_STATUS_MODIFY_SUCCEED));
        // Changed either way: whoever stores the record must get the password that holds.
        QCOMPARE(result.dev.m_strPassword, password);
        const DeviceControl device = SiteControl::device(dev.m_strIp);
        QCOMPARE(device.password(), password);
        const auto email = device.record<KAVRIX_RESET_PWD_EMAIL_S>(KAVRIX_GET_RESET_PWD_EMAIL);
        // When refused, it is enough that the record doesn't hold the new address; what it held
        // before doesn't matter.
        QCOMPARE(recordText(email.address) == QLatin1String("a@example.org"), !refused);
        QVERIFY(run.leavesNothingOpen());
    }

    void sumsUpABatch()
    {
        EngineRun run;
        QList<QPair<bool, ULONG>> sums;
        connect(run.engine(), &Engine::sigMdfPswdFinished, &run,
                [&](bool any, const QString& password, ULONG type) {
                    // A failing QCOMPARE returns from this lambda before the append, so the count
                    // below would stay short as well.
                    QCOMPARE(password, QStringLiteral("Site#2025"));
                    sums.append({any, type});
                });
        QList<CUIDeviceBean> devs;
        for (int host : {11, 12, 13})
            devs.append(EngineRun::loggedIn(QStringLiteral("192.168.61.%1").arg(host)));
        devs.append(EngineRun::loggedIn(QStringLiteral("192.168.61.31")));
        SiteControl::inject(Fault("KAVRIX_ModifyPassword").of("192.168.61.31").failsWith(10));
        run.call([&](Engine& engine) {
            for (CUIDeviceBean& dev : devs)
                engine.onReadyModifyPswd(QStringLiteral("Site#2025"), dev);
        });
        // Four devices give four summaries. Their order is left open, so the checks below only
        // look for a success of the cameras and the failure of the recorder.
        QTRY_COMPARE(sums.size(), 4);
        // A refused recorder doesn't make the cameras' new password the one of recorders.
        QVERIFY(sums.contains({true, ULONG(DT_IPC_1)}));
        QVERIFY(sums.contains({false, ULONG(DT_NVR_101)}));
        QVERIFY(run.leavesNothingOpen());
    }

    void saysWhenTheOldPasswordIsWrong()
    {
        EngineRun run;
        CUIDeviceBean dev = EngineRun::record(QStringLiteral("192.168.61.11"));
        // The bean comes from record() and not from loggedIn(), so the engine has to get by with
        // this wrong password.
        dev.m_strPassword = QStringLiteral("wrong");
        const auto result =
            run.carryOut([&](Engine& engine) { engine.onReadyModifyPswd(QStringLiteral("Site#2025"), dev); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_MODIFY_FAILED));
        // A failed change must not put the new password into the bean, or it would be stored
        // although the device never took it.
        QCOMPARE(result.dev.m_strPassword, QStringLiteral("wrong"));
        QVERIFY(run.leavesNothingOpen());
    }

private:
    std::unique_ptr<WarningGuard> m_guard;
};

QTEST_GUILESS_MAIN(PasswordsTest)
#include "Passwords.moc"
