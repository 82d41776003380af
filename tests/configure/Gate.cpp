/*
 * Runs engine operations against simulated devices and checks whether a change gets through to the
 * device. Each operation is a plain function taking the engine and a device record, so one test
 * body serves a whole table of them. The yardstick is changes(), a running total of SDK calls,
 * which is read before and after an operation or compared with zero. One test varies what the
 * device answers about its identity; the others hold the device in CDeviceLocks, which is one
 * instance shared by all tests and therefore has to be emptied after each.
 */
#include "SiteControl.h"
#include "configure/DisplayControl.h"
#include "configure/Storage.h"
#include "device/CDeviceLocks.h"
#include "support/EngineTest.h"

#include <QTemporaryDir>
#include <QtTest>

using Engine = CCfgCenterThread;
using Operation = std::function<void(Engine& engine, CUIDeviceBean& dev)>;
// QTest columns and QFETCH carry values as meta types, so std::function has to be declared as one.
// The macro specialises a Qt template and must stay outside the unnamed namespace below.
Q_DECLARE_METATYPE(Operation)

namespace
{
const QString Camera = QStringLiteral("192.168.61.11"), Display = QStringLiteral("192.168.61.51");

void changePassword(Engine& engine, CUIDeviceBean& dev)
{
    engine.onReadyModifyPswd(QStringLiteral("Site#2025"), dev);
}
void formatCard(Engine& engine, CUIDeviceBean& dev)
{
    engine.onReadySDStorageFormat(dev);
}
void setPolicy(Engine& engine, CUIDeviceBean& dev)
{
    // The engine gets the address of this local, which is valid only until the function returns.
    StoragePolicy policy{StoragePolicy::ScheduledAndAlarm, 0};
    engine.onReadyModifyStorage(&policy, dev);
}
void useKvm(Engine& engine, CUIDeviceBean& dev)
{
    QList<CUIDeviceBean> devices{dev};
    // The mode is set in the list's copy, so the caller's record keeps its own action.
    devices.first().m_nXWCfgAction = DISPLAY_KVM_MODE;
    engine.slotReadyModifyXWCfg(devices);
}
void restart(Engine& engine, CUIDeviceBean& dev)
{
    engine.onReadyRebootDevice(dev);
}

/// Every call that has changed a device.
int changes()
{
    int count = 0;
    // Counts calls, not their success: a refused call adds to the total as well. An operation that
    // changes devices through another SDK function needs its name here, or the checks for zero
    // would miss it.
    for (const char* call : {"KAVRIX_ModifyPassword", "KAVRIX_FormatContainers", "KAVRIX_SetDevConfig",
                             "KAVRIX_HttpSendWithWait", "KAVRIX_Reboot", "KAVRIX_ModifyDeviceAddr"})
        count += SiteControl::calls(call);
    return count;
}
} // namespace

/// What keeps an operation from a device: another one answers, or it is being upgraded.
class GateTest : public EngineTest
{
    Q_OBJECT
private slots:
    void init() { begin(); }
    void cleanup()
    {
        // A failing QTest check leaves the test function at once and skips the releases at its
        // end. Both names are given back here so that no hold reaches the next test.
        CDeviceLocks::instance().release("first");
        CDeviceLocks::instance().release("second");
        end();
    }

    void onlyTheListedDeviceIsChanged_data()
    {
        QTest::addColumn<Operation>("operation");
        QTest::addColumn<QString>("address");
        // Taking an Operation turns the function name into the column's type; streamed directly, a
        // function pointer would not match the column.
        const auto row = [](const char* name, Operation operation, const QString& address = Camera) {
            QTest::newRow(name) << operation << address;
        };
        row("password", changePassword);
        row("card", formatCard);
        row("storage policy", setPolicy);
        row("display mode", useKvm, Display);
    }
    void onlyTheListedDeviceIsChanged()
    {
        QFETCH(Operation, operation);
        QFETCH(QString, address);
        // Performs the operation on a record with the given serial number and returns how many
        // changing calls that caused. An error of 0 injects no fault; any other makes the device's
        // identity question fail with it.
        const auto changesAfter = [&](const QString& serial, int errorOfTheQuestion = 0) {
            CUIDeviceBean dev = EngineRun::record(address);
            dev.m_strSerialNum = serial;
            const int fault = errorOfTheQuestion == 0
                                  ? -1
                                  : SiteControl::inject(Fault("KAVRIX_GetDevConfig")
                                                            .command(KAVRIX_GET_DEVICE_IDENTITY)
                                                            .failsWith(errorOfTheQuestion));
            // The total keeps growing over the three runs of one row, so only the difference
            // belongs to this run.
            const int before = changes();
            m_run->carryOut([&](Engine& engine) { operation(engine, dev); });
            // Taken away before the next run, which expects a different answer to the same
            // question.
            SiteControl::removeFault(fault);
            return changes() - before;
        };
        const QString serial = SiteControl::device(address).serial();
        QCOMPARE(changesAfter("Elsewhere"), 0);
        // The serial number is right here, but a refused question leaves it unconfirmed, and that
        // is enough to stop the change.
        QCOMPARE(changesAfter(serial, KAVRIX_ERROR_REFUSED), 0);
        // A device that does not know the question cannot be checked, so the change goes ahead.
        // Operations may need more than one call, hence no exact number.
        QVERIFY(changesAfter(serial, KAVRIX_ERROR_NOT_SUPPORTED) > 0);
    }

    void nothingIsChangedDuringAnUpgrade_data()
    {
        QTest::addColumn<Operation>("operation");
        QTest::newRow("restart") << Operation(restart);
        QTest::newRow("password") << Operation(changePassword);
        QTest::newRow("card") << Operation(formatCard);
    }
    void nothingIsChangedDuringAnUpgrade()
    {
        QFETCH(Operation, operation);
        CUIDeviceBean dev = EngineRun::loggedIn(Camera);
        dev.m_lDevId = 1;
        dev.m_strSerialNum = SiteControl::device(Camera).serial();
        CUIDeviceBean again = dev; // the same device, listed twice
        again.m_lDevId = 2;
        CDeviceLocks& locks = CDeviceLocks::instance();
        locks.hold("first", dev);
        locks.hold("second", again);
        // Two holders had the same device. With the first gone, the second must still keep the
        // operation away, although it was listed under id 2 and the operation uses id 1.
        locks.release("first");

        const auto refused = m_run->carryOut([&](Engine& engine) { operation(engine, dev); });
        QCOMPARE(changes(), 0);
        // Each operation reports failure with a status of its own kind, so any of the three will
        // do.
        QVERIFY(refused.dev.m_enOperateStatus == OPERATE_STATUS_OPERATE_FAILED ||
                refused.dev.m_enOperateStatus == OPERATE_STATUS_MODIFY_FAILED ||
                refused.dev.m_enOperateStatus == OPERATE_STATUS_RESTART_FAILED);
        locks.release("second");
        // The same call succeeds once the last holder is gone, which shows that the hold alone had
        // stopped it.
        m_run->carryOut([&](Engine& engine) { operation(engine, dev); });
        QVERIFY(changes() > 0);
    }

    /// A refresh only ever tells whether the device could be logged in.
    void aRefreshDuringAnUpgradeIsNoFailedChange()
    {
        QList<CUIDeviceBean> devices{EngineRun::record(Display)};
        devices.first().m_lDevId = 1;
        devices.first().m_nXWCfgAction = DISPLAY_REFRESH;
        CDeviceLocks::instance().hold("first", devices.first());
        const auto refused = m_run->carryOut([&](Engine& engine) { engine.slotReadyModifyXWCfg(devices); });
        QCOMPARE(refused.dev.m_enOperateStatus, qint64(OPERATE_STATUS_LOGIN_FAILED));
    }

    void anAddressIsNotChangedDuringAnUpgrade()
    {
        const CUIDeviceBean dev = EngineRun::record(Camera);
        CBatchEditNetAddrBean row;
        row.m_lDevId = 1;
        row.m_strOldIp = Camera;
        row.m_strNewIp = QStringLiteral("192.168.61.200");
        row.m_strSubnetMask = QStringLiteral("255.255.255.0");
        row.m_strGateway = QStringLiteral("192.168.61.1");
        row.m_strUserName = dev.m_strUserName;
        row.m_strPassword = dev.m_strPassword;
        row.m_strSerialNum = SiteControl::device(Camera).serial();
        CUIDeviceBean upgrading = dev;
        upgrading.m_strSerialNum = row.m_strSerialNum;
        // The hold is taken with a device record, while the change arrives as an address row. Both
        // carry the same serial number and address.
        CDeviceLocks::instance().hold("first", upgrading);
        // The order matters: the first pass meets the hold and releases it at its end, and the
        // second finds the device free.
        for (const bool isUpgrading : {true, false}) {
            m_run->call([&](Engine& engine) {
                QList<CBatchEditNetAddrBean> rows{row};
                engine.onReadyBasicModifyIP(rows, false);
            });
            // Rows pile up over both passes, so the second waits for two. Waiting is needed
            // because call() does not wait for the outcome.
            QTRY_COMPARE(m_run->rows.size(), isUpgrading ? 1 : 2);
            QCOMPARE(m_run->rows.last().m_enStatus,
                     qint64(isUpgrading ? OPERATE_STATUS_MODIFY_FAILED : OPERATE_STATUS_MODIFY_SUCCEED));
            // Asks whether a device still answers at the old address: yes after the refusal, no
            // once it has moved.
            QTRY_COMPARE(bool(SiteControl::device(Camera)), isUpgrading);
            CDeviceLocks::instance().release("first");
        }
    }
};

QTEST_GUILESS_MAIN(GateTest)
#include "Gate.moc"
