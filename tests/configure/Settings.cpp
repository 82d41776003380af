/*
 * Sends settings through the engine to devices that SiteControl can inspect and make fail, then
 * compares the engine's report with what the device holds. A shared table pairs a write with a
 * check and a fault: one test runs its rows as they are, another injects the fault first. An
 * EngineRun carries the write out and hands back a result whose bean serves for the later checks.
 * The remaining tests deal with the login port after a change of ports, the NTP mode, choices the
 * engine doesn't know, and a login that fails. A fault must be injected after the test's own
 * preparing calls and before the engine's, or it would hit the wrong one.
 */
#include "SiteControl.h"
#include "configure/DeviceCalls.h"
#include "configure/Network.h"
#include "configure/Storage.h"
#include "configure/Time.h"
#include "device/LapiRequest.h"
#include "device/RecordText.h"
#include "support/EngineRun.h"
#include "support/WarningGuard.h"

#include <QtTest>

#include <memory>

namespace
{

using Engine = CCfgCenterThread;

/// A settings write, how the device shows that it has taken it, and a call whose refusal spoils it.
struct Setting {
    // Runs long after settings() has returned, so whatever it refers to has to outlive that
    // function.
    std::function<void(Engine& engine, CUIDeviceBean& dev)> send;
    // Asks the device anew through the login of the bean it gets, so it needs the bean that came
    // back from the run and is still logged in.
    std::function<bool(const CUIDeviceBean& dev)> holds;
    // Used by the refusal test alone. Where a setting takes more than one write, it names just one
    // of them, and the whole setting must still be reported as failed.
    Fault refusal;
};

// The record type can't be deduced from the arguments, so the caller names it and must pick the
// one that belongs to the command.
template <typename Record>
Record current(const CUIDeviceBean& dev, KAVRIX_COMMAND_E command)
{
    Record record;
    readConfig(dev, 0, command, record);
    return record;
}

// The records are static because the returned functions go on using them by pointer or reference.
// Both table tests call this, and the second call assigns the same values again. QMap sorts by
// key, so the rows run in the order of their names and not as listed here.
QMap<QString, Setting> settings()
{
    static KAVRIX_DST_CFG_S dst{};
    // The check for this row looks for the 4 as startMonth, so the two have to change together.
    dst = {1, 4, 2, 0, 2, 9, 5, 0, 3, 60, {}};
    static DeviceTimes times{};
    // The check reads back 13, 2031 and 5 as time zone, year and month. It doesn't compare the day
    // or the clock.
    times.time = {13, 2031, 5, 6, 7, 8, 9, {}};
    static DeviceTimes withNtp{};
    // A copy, so the two time rows differ in the NTP part alone and the plain row keeps filled at
    // 0.
    withNtp = times;
    withNtp.ntp.filled = 1;
    withNtp.ntp.enabled = 1;
    setRecordText(withNtp.ntp.ipAddress, QStringLiteral("10.1.2.3"));
    static KAVRIX_DNS_CFG_S dns{};
    setRecordText(dns.preferredServer, QStringLiteral("10.1.2.4"));
    static KAVRIX_DEVICE_PORT_S ports{};
    ports = {80, 8443, {}};
    static KAVRIX_VRP_CFG_S vrp{};
    vrp.enabled = 1;
    vrp.serverPort = 5060;
    static KAVRIX_SNMP_INFO_S snmp{};
    snmp.enabled = 1;
    setRecordText(snmp.readCommunity, QStringLiteral("site"));
    // Both policies end as record mode 1 on the device. They are told apart by the stream, 1
    // against 0, and by the week plan, which is on for this one and off for the next.
    static const StoragePolicy scheduled{StoragePolicy::ScheduledAndAlarm, 1};
    static const StoragePolicy alarmOnly{StoragePolicy::AlarmOnly, -1};

    // The inner function refers to the caller's object and not to the parameter, so it stays valid
    // for as long as that object lives.
    const auto time = [](DeviceTimes& wanted) {
        return [&wanted](Engine& engine, CUIDeviceBean& dev) { engine.onReadyModifyTime(0, &wanted, dev); };
    };
    // Copies the kind and the pointer but not the record behind it, which is first read when the
    // setting is sent.
    const auto network = [](ULONG kind, void* record) {
        return [=](Engine& engine, CUIDeviceBean& dev) { engine.onReadyModifyNet(kind, record, dev); };
    };
    // A temporary would bind to this parameter and be gone before the setting is sent, so pass
    // only objects that last. The engine takes a plain pointer, hence the cast; as the policies
    // are const objects, the engine must not write through it.
    const auto storage = [](const StoragePolicy& wanted) {
        return [&wanted](Engine& engine, CUIDeviceBean& dev) {
            engine.onReadyModifyStorage(const_cast<StoragePolicy*>(&wanted), dev);
        };
    };
    // Recording is kept in two places, a strategy record and a week plan behind an HTTP path, and
    // a policy has arrived only when both agree. Alarm recording, for example, has to show mode 1,
    // stream 0 and plan 0.
    const auto storageHolds = [](int mode, int stream, int plan) {
        return [=](const CUIDeviceBean& dev) {
            const auto strategy =
                current<KAVRIX_CHL_STORAGE_STRATEGY_S>(dev, KAVRIX_GET_CHL_STORAGE_STRATEGY);
            QJsonObject data;
            SendLapiRequestData(dev.m_lpUserID,
                                QStringLiteral("/LAPI/V1.0/Channel/0/Plan/WeekPlanStatus/SDStorage"),
                                KAVRIX_HTTP_READ, {}, data);
            // An answer without Enable reads as -1, which equals neither 0 nor 1, so a missing
            // answer can't pass for a plan that is switched off.
            return strategy.recordMode == mode && strategy.scheduledStream == stream &&
                   data.value(QStringLiteral("Enable")).toInt(-1) == plan;
        };
    };
    // Bound to one command, so other writes that go through the same SDK function still succeed
    // and could hide the refusal.
    const auto refused = [](int command) {
        return Fault("KAVRIX_SetDevConfig").command(command).failsWith(10);
    };

    return {
        {QStringLiteral("time"),
         {time(times),
          [](const CUIDeviceBean& dev) {
              // The time has its own SDK call and doesn't go through readConfig. If the call
              // fails, the fields are not looked at.
              ORMIX_MW_SYSTEM_TIME_INFO now{};
              return KAVRIX_GetSystemTimeCfg(dev.m_lpUserID, &now) && now.timeZone == 13 &&
                     now.year == 2031 && now.month == 5;
          },
          Fault("KAVRIX_SetSystemTimeCfg").failsWith(10)}},
        {QStringLiteral("time with NTP"),
         {time(withNtp),
          [](const CUIDeviceBean& dev) {
              // The engine has to write two records here, the server's address and mode 3. The
              // refusal below hits the address alone.
              return recordText(current<KAVRIX_NTP_CFG_S>(dev, KAVRIX_GET_NTP_CFG).ipAddress) == "10.1.2.3" &&
                     current<KAVRIX_NTP_MODE_S>(dev, KAVRIX_GET_NTP_MODE).mode == 3;
          },
          refused(KAVRIX_SET_NTP_CFG)}},
        {QStringLiteral("daylight saving"),
         {[](Engine& engine, CUIDeviceBean& dev) { engine.onReadyModifyTime(2, &dst, dev); },
          [](const CUIDeviceBean& dev) {
              return current<KAVRIX_DST_CFG_S>(dev, KAVRIX_GET_DST_CFG).startMonth == 4;
          },
          refused(KAVRIX_SET_DST_CFG)}},
        {QStringLiteral("DNS"),
         {network(NETWORK_SERVICE_DNS, &dns),
          [](const CUIDeviceBean& dev) {
              return recordText(current<KAVRIX_DNS_CFG_S>(dev, KAVRIX_GET_DNS_CFG).preferredServer) ==
                     "10.1.2.4";
          },
          refused(KAVRIX_SET_DNS_CFG)}},
        {QStringLiteral("ports"),
         {network(NETWORK_SERVICE_PORTS, &ports),
          [](const CUIDeviceBean& dev) {
              return current<KAVRIX_DEVICE_PORT_S>(dev, KAVRIX_GET_DEVICE_PORT).httpsPort == 8443;
          },
          refused(KAVRIX_SET_DEVICE_PORT)}},
        {QStringLiteral("VRP"),
         {network(NETWORK_SERVICE_VRP, &vrp),
          [](const CUIDeviceBean& dev) {
              return current<KAVRIX_VRP_CFG_S>(dev, KAVRIX_GET_VRP_CFG).serverPort == 5060;
          },
          refused(KAVRIX_SET_VRP_CFG)}},
        {QStringLiteral("SNMP"),
         {[](Engine& engine, CUIDeviceBean& dev) { engine.onReadyModifySNMP(&snmp, dev); },
          [](const CUIDeviceBean& dev) {
              KAVRIX_SNMP_INFO_S info{};
              return KAVRIX_GetSNMPInfo(dev.m_lpUserID, &info) && recordText(info.readCommunity) == "site";
          },
          Fault("KAVRIX_SetSNMPInfo").failsWith(10)}},
        {QStringLiteral("ONVIF authentication"),
         {[](Engine& engine, CUIDeviceBean& dev) { engine.onReadyModifyOnvif(1, dev); },
          [](const CUIDeviceBean& dev) {
              // Starts at a value other than the expected 1, so a call that succeeds without
              // filling it in can't pass.
              int32_t mode = 0;
              return KAVRIX_GetAuthModeInfo(dev.m_lpUserID, 0, &mode) && mode == 1;
          },
          Fault("KAVRIX_SetAuthModeInfo").failsWith(10)}},
        {QStringLiteral("scheduled recording"),
         {storage(scheduled), storageHolds(1, 1, 1), refused(KAVRIX_SET_CHL_STORAGE_STRATEGY)}},
        {QStringLiteral("alarm recording"),
         {storage(alarmOnly), storageHolds(1, 0, 0),
          Fault("KAVRIX_HttpSendWithWait").path("SDStorage").failsWith(10)}},
        {QStringLiteral("card format"),
         {[](Engine& engine, CUIDeviceBean& dev) { engine.onReadySDStorageFormat(dev); },
          [](const CUIDeviceBean& dev) {
              // The card may still be busy when the engine reports success, so this asks again
              // until the status is 3 and all space is free. qWaitFor gives up after its default
              // of five seconds, and the row then fails.
              return QTest::qWaitFor([&] {
                  const auto card = std::make_unique<KAVRIX_STORAGE_INFO_S>(
                      current<KAVRIX_STORAGE_INFO_S>(dev, KAVRIX_GET_STORAGE_INFO));
                  return card->status == 3 && card->remainMB == card->totalMB;
              });
          },
          Fault("KAVRIX_FormatContainers").failsWith(10)}},
    };
}

} // namespace

// Lets a Setting travel through a test column. It has to stand outside the unnamed namespace and
// before the first use in addColumn and QFETCH.
Q_DECLARE_METATYPE(Setting)

class SettingsTest : public QObject
{
    Q_OBJECT
private slots:
    // Qt Test calls this before each row and cleanup after it, even after a failed one, so a guard
    // spans exactly one row.
    void init() { m_guard = std::make_unique<WarningGuard>(); }
    void cleanup() { m_guard.reset(); }

    void reachesTheDevice_data() { addSettings(); }
    void reachesTheDevice()
    {
        QFETCH(Setting, setting);
        EngineRun run;
        CUIDeviceBean dev = EngineRun::loggedIn(QStringLiteral("192.168.61.11"));
        const EngineRun::Result result = run.carryOut([&](Engine& engine) { setting.send(engine, dev); });
        // QCOMPARE wants the same type on both sides, hence the cast of the status constant.
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_OPERATE_SUCCEED));
        QVERIFY(result.flag);
        QVERIFY(setting.holds(result.dev));
        QVERIFY(run.leavesNothingOpen());
    }

    /// Also when a later write of the same setting goes well.
    void saysWhenTheDeviceRefuses_data() { addSettings(); }
    void saysWhenTheDeviceRefuses()
    {
        QFETCH(Setting, setting);
        EngineRun run;
        CUIDeviceBean dev = EngineRun::loggedIn(QStringLiteral("192.168.61.11"));
        // Comes after the login, which therefore goes through untouched. What the device holds
        // afterwards isn't checked, since the parts that weren't refused may have been written.
        SiteControl::inject(setting.refusal);
        const EngineRun::Result result = run.carryOut([&](Engine& engine) { setting.send(engine, dev); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_OPERATE_FAILED));
        QVERIFY(!result.flag);
        QVERIFY(run.leavesNothingOpen());
    }

    // A row without a failing call expects the write to succeed. The forwarded row is the one
    // where the write succeeds and the login port stays all the same.
    void movesTheLoginPortOnlyWithTheHttpPort_data()
    {
        QTest::addColumn<bool>("forwarded");
        QTest::addColumn<QByteArray>("failingCall");
        QTest::addColumn<int>("error");
        QTest::addColumn<bool>("moves");
        QTest::newRow("logged in at the HTTP port") << false << QByteArray() << 0 << true;
        QTest::newRow("reached through a forwarded port") << true << QByteArray() << 0 << false;
        QTest::newRow("refused") << false << QByteArray("KAVRIX_SetDevConfig") << int(KAVRIX_ERROR_REFUSED)
                                 << false;
        // It would be written, and nobody would know where the device takes its next login.
        QTest::newRow("silent before")
            << false << QByteArray("KAVRIX_GetDevConfig") << int(KAVRIX_ERROR_TIMEOUT) << false;
        QTest::newRow("present port not told")
            << false << QByteArray("KAVRIX_GetDevConfig") << int(KAVRIX_ERROR_REFUSED) << false;
    }
    // The bean's port follows a new HTTP port only if the device was logged in at the old one.
    // Logged in directly, a write of 8080 makes the bean's port 8080; behind a forwarded port the
    // device's own port goes from 88 to 8080 while the bean keeps the port it came with.
    void movesTheLoginPortOnlyWithTheHttpPort()
    {
        QFETCH(bool, forwarded);
        QFETCH(QByteArray, failingCall);
        QFETCH(int, error);
        QFETCH(bool, moves);
        EngineRun run;
        CUIDeviceBean dev = EngineRun::loggedIn(QStringLiteral("192.168.61.11"));
        // Read before any fault is injected, and used as the base for the write, so that the ports
        // besides HTTP go back as they were.
        auto ports = current<KAVRIX_DEVICE_PORT_S>(dev, KAVRIX_GET_DEVICE_PORT);
        if (forwarded) {
            DeviceControl device = SiteControl::device(dev.m_strIp);
            device.setTrait("keepsLoginPort", true);
            ports.httpPort = 88;
            // Gives the device an HTTP port that isn't the one of the login, which is how the
            // engine can tell that the port is forwarded.
            device.setRecord(KAVRIX_GET_DEVICE_PORT, -1, ports);
        }
        // The ports have been read by now, so the fault is left for the engine. In the two rows
        // where reading fails, the engine must give up before it writes.
        if (!failingCall.isEmpty())
            SiteControl::inject(Fault(failingCall).next(1).failsWith(error));
        ports.httpPort = 8080;
        const auto result = run.carryOut(
            [&](Engine& engine) { engine.onReadyModifyNet(NETWORK_SERVICE_PORTS, &ports, dev); });
        QCOMPARE(result.flag, failingCall.isEmpty());
        QCOMPARE(result.dev.m_nPort, moves ? 8080 : dev.m_nPort);
        // The port in the result has to be one at which the device is really found, whether it
        // moved or not.
        QVERIFY(SiteControl::device(dev.m_strIp, result.dev.m_nPort));
        QVERIFY(run.leavesNothingOpen());
    }

    void sendsTheNtpModeOnlyToFrontEndDevices()
    {
        EngineRun run;
        CUIDeviceBean recorder = EngineRun::loggedIn(QStringLiteral("192.168.61.31"));
        DeviceTimes times{};
        times.time = {13, 2031, 5, 6, 7, 8, 9, {}};
        // This alone makes the engine write the NTP record; enabled stays 0. A recorder then gets
        // the address record and no mode, while the camera of the table above gets both.
        times.ntp.filled = 1;
        const auto result =
            run.carryOut([&](Engine& engine) { engine.onReadyModifyTime(0, &times, recorder); });
        QVERIFY(result.flag);
        QCOMPARE(SiteControl::calls("KAVRIX_SetDevConfig", KAVRIX_SET_NTP_CFG), 1);
        QCOMPARE(SiteControl::calls("KAVRIX_SetDevConfig", KAVRIX_SET_NTP_MODE), 0);
        QVERIFY(run.leavesNothingOpen());
    }

    // Three cases end in three ways. An unknown storage policy is reported as failed, an unknown
    // kind of network service comes back with its status unchanged, and a null policy brings no
    // result. The last one therefore uses call, which doesn't wait for a result as carryOut does,
    // and two results remain for three calls.
    void writesNothingForAnUnknownChoice()
    {
        EngineRun run;
        CUIDeviceBean dev = EngineRun::loggedIn(QStringLiteral("192.168.61.11"));
        StoragePolicy none{-1, -1};
        auto result = run.carryOut([&](Engine& engine) { engine.onReadyModifyStorage(&none, dev); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_OPERATE_FAILED));
        result = run.carryOut([&](Engine& engine) { engine.onReadyModifyNet(5, nullptr, dev); });
        QCOMPARE(result.dev.m_enOperateStatus, dev.m_enOperateStatus);
        QVERIFY(!result.flag);
        run.call([&](Engine& engine) { engine.onReadyModifyStorage(nullptr, dev); });
        QCOMPARE(SiteControl::calls("KAVRIX_SetDevConfig") + SiteControl::calls("KAVRIX_HttpSendWithWait"),
                 0);
        run.leavesNothingOpen();
        QCOMPARE(run.results.size(), 2);
    }

    void tellsAFailedLoginFromAFailedWrite()
    {
        EngineRun run;
        // Not logged in beforehand, so the engine has to log in by itself and meets the wrong
        // password. The status must then name the login and not the write.
        CUIDeviceBean dev = EngineRun::record(QStringLiteral("192.168.61.11"));
        dev.m_strPassword = QStringLiteral("wrong");
        StoragePolicy policy{StoragePolicy::AlarmOnly, 0};
        const auto result = run.carryOut([&](Engine& engine) { engine.onReadyModifyStorage(&policy, dev); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_LOGIN_FAILED));
        QVERIFY(!result.flag);
        QVERIFY(run.leavesNothingOpen());
    }

private:
    static void addSettings()
    {
        QTest::addColumn<Setting>("setting");
        // Kept in a variable because begin and end must belong to the same map, and settings()
        // builds a new one at each call.
        const QMap<QString, Setting> all = settings();
        for (auto setting = all.begin(); setting != all.end(); ++setting)
            QTest::newRow(qPrintable(setting.key())) << setting.value();
    }

    std::unique_ptr<WarningGuard> m_guard;
};

// Runs without a window system. The moc output is included below because a class with Q_OBJECT is
// defined in a source file.
QTEST_GUILESS_MAIN(SettingsTest)
#include "Settings.moc"
