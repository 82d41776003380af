/*
 * Runs the platform login worker on a thread of its own against a simulated site that answers over
 * HTTP. A Page passes it lists of platforms by signal and gathers one result for each, while the
 * devices found are read from the worker's map under the platform's address. Both directions are
 * queued between threads, so the argument types must be registered before the first Page sends
 * anything. The site is loaded anew before each test, and faults are injected after that.
 */
#include "device/CRPXDevLogin.h"

#include "SiteControl.h"
#include "base/CVTLogThread.h"
#include "device/LoginHelpers.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"

#include <QSignalSpy>
#include <QThread>
#include <QtTest>

namespace
{

const char Site[] = R"({"devices": [
    {"address": "10.2.0.1", "port": 8080, "type": 861, "userName": "Operator", "password": "Ger\u00e4t 7",
     "platform": {"webPort": 8443, "devices": [
        {"address": "10.2.0.11"}, {"address": "10.2.0.12", "port": 8081},
        {"address": "10.2.0.13", "subtype": 3, "password": "no cipher"}]}},
    {"address": "10.2.0.2", "port": 80, "type": 861, "platform": {"webPort": 443, "devices": [
        {"address": "10.2.0.11"}]}},
    {"address": "10.2.0.3", "port": 80, "type": 861, "platform": {"webPort": 8000, "devices": []}},
    {"address": "10.2.0.11", "model": "CAM-1", "name": "T\u00fcr", "version": "V2", "serial": "S11"},
    {"address": "10.2.0.12", "port": 8081, "type": 102, "serial": "S12"}
]})";

// Takes the login data from the site, so it fits unless a test changes it. The site looks a device
// up by address and port, and QByteArray makes the comparison one of text instead of pointers.
CUIDeviceBean platform(const char* address)
{
    const DeviceControl control = SiteControl::device(address, address == QByteArray("10.2.0.1") ? 8080 : 80);
    CUIDeviceBean dev;
    dev.m_strIp = address;
    dev.m_nPort = control.port();
    dev.m_strUserName = control.userName();
    dev.m_strPassword = control.password();
    dev.m_lDevType = DT_RPX_861;
    return dev;
}

/// The worker on its thread, as a page has it.
class Page : public QObject
{
    Q_OBJECT
public:
    // The worker's slot runs on m_thread, while the lambda runs on the thread of this Page, its
    // context object. So results is touched by the test's thread alone and needs no lock, but it
    // fills only while events are processed.
    Page()
    {
        worker.moveToThread(&m_thread);
        connect(this, &Page::sigRpxLogin, &worker, &CRPXDevLogin::slotStartLogin);
        connect(&worker, &CRPXDevLogin::sigRpxLoginResult, this,
                [this](CUIDeviceBean& result) { results.append(result); });
        m_thread.start();
    }
    // The thread must have ended before the members are destroyed: a QThread may not go while it
    // runs, and the worker may still be in its slot. quit() lets a running slot finish first.
    ~Page() override
    {
        m_thread.quit();
        m_thread.wait();
    }
    // Takes the list by value, because the signal wants a reference that is not const and callers
    // pass temporaries.
    void login(QList<CUIDeviceBean> platforms) { emit sigRpxLogin(platforms); }

    CRPXDevLogin worker;
    QList<CUIDeviceBean> results;

signals:
    void sigRpxLogin(QList<CUIDeviceBean>& platforms);

private:
    QThread m_thread;
};

} // namespace

class PlatformLoginTest : public QObject
{
    Q_OBJECT
private slots:
    // The names must be spelled as in the signals, with the ampersand, or Qt cannot queue the
    // arguments and drops the call.
    void initTestCase()
    {
        qRegisterMetaType<CUIDeviceBean>("CUIDeviceBean&");
        qRegisterMetaType<QList<CUIDeviceBean>>("QList<CUIDeviceBean>&");
        KAVRIX_Init();
    }
    void init() { QVERIFY(SiteControl::load(Site)); }

    void bringsInTheDevicesOfAPlatform()
    {
        const ProgramFolder folder;
        const WarningGuard guard;
        CVTLogThread::instance()->init();
        Page page;
        page.login({platform("10.2.0.1")});
        QTRY_COMPARE(page.results.size(), 1);

        const CUIDeviceBean& result = page.results[0];
        QCOMPARE(result.m_lpUserID, platformLogin());
        QCOMPARE(result.m_enOperateStatus, qint64(OPERATE_STATUS_LOGIN_SUCCEED));
        QCOMPARE(result.m_nLoginState, int(LOGIN_STATE_ONLINE));
        // The port comes from webPort in the platform's settings, not from the port used to log
        // in.
        QCOMPARE(result.m_nHttpPort, 8443);

        const QList<CUIDeviceBean> devices = page.worker.getDevMap().value("10.2.0.1");
        QCOMPARE(devices.size(), 3);
        const CUIDeviceBean& camera = devices[0];
        QCOMPARE(camera.m_strIp, QString("10.2.0.11"));
        QCOMPARE(camera.m_nPort, 80);
        QCOMPARE(camera.m_strModel, QString("CAM-1"));
        QCOMPARE(camera.m_strDevName, QStringLiteral("T\u00fcr"));
        QCOMPARE(camera.m_strSerialNum, QString("S11"));
        QCOMPARE(camera.m_strVersion, QString("V2"));
        QCOMPARE(camera.m_lDevType, qint64(DT_IPC_1));
        QCOMPARE(camera.m_strUserName, QString("admin"));
        QCOMPARE(camera.m_strPassword, QString("870293"));
        // The key is the serial number followed by the address: S11 and 10.2.0.11.
        QCOMPARE(camera.m_strDevKey, QString("S1110.2.0.11"));
        QCOMPARE(devices[1].m_lDevType, qint64(DT_NVR_101));
        QCOMPARE(devices[1].m_nPort, 8081);
        // A device that the site does not describe stays in the list, with its type unknown.
        QCOMPARE(devices[2].m_lDevType, qint64(DT_UNKNOWN));

        CVTLogThread::instance()->stop();
        const QString log = QString::fromUtf8(folder.read("log/client.log"));
        // These two show that the log was written at all; with an empty log the search for secrets
        // below would prove nothing.
        QVERIFY(log.contains("getRPXDeviceList request url is http://10.2.0.1:8080/"));
        QVERIFY(log.contains("10.2.0.12"));
        for (const QString& secret :
             {QString("7F3A90"), QString("870293"), QString("aKygpaZNYW"), result.m_strPassword})
            QVERIFY2(!log.contains(secret), qPrintable(secret));
    }

    void aPlatformThatFailsKeepsNobodyWaiting_data()
    {
        QTest::addColumn<QByteArray>("path");
        QTest::addColumn<QByteArray>("reply");
        QTest::newRow("login is no JSON") << QByteArray("/VIID/login") << QByteArray("<html/>");
        QTest::newRow("login says nothing") << QByteArray("/VIID/login") << QByteArray("{}");
        QTest::newRow("login refused")
            << QByteArray("/VIID/login") << QByteArray(R"({"ErrMsg":"locked","AccessToken":"t"})");
        QTest::newRow("codes without end")
            << QByteArray("/VIID/login") << QByteArray(R"({"AccessCode":"again"})");
        QTest::newRow("settings are no JSON") << QByteArray("/product/get") << QByteArray("no");
        QTest::newRow("an error after the login")
            << QByteArray("/id/list") << QByteArray(R"({"ErrMsg":"busy"})");
        // 40 << 20 is 41943040 letters. The reply is well-formed JSON with an empty list, which a
        // platform without devices may send too, so only its size can make the login fail.
        QTest::newRow("a reply without end")
            << QByteArray("/id/list") << "{\"data\":[],\"more\":\"" + QByteArray(40 << 20, 'a') + "\"}";
        QTest::newRow("ids are cut off") << QByteArray("/id/list") << QByteArray(R"({"data":["1")");
        QTest::newRow("devices are empty text") << QByteArray("/device/list") << QByteArray();
    }

    // One platform fails at the step given by the path, and the next one in the list must still
    // succeed.
    void aPlatformThatFailsKeepsNobodyWaiting()
    {
        QFETCH(QByteArray, path);
        QFETCH(QByteArray, reply);
        SiteControl::inject(Fault("HTTP").of("10.2.0.1").path(path).replies(reply));
        Page page;
        // Puts an old device in the map, so that the empty list checked below shows that a failure
        // clears it. Without this the list would be empty anyway.
        page.worker.addDevMap({{"10.2.0.1", {CUIDeviceBean()}}});
        page.login({platform("10.2.0.1"), platform("10.2.0.2")});
        QTRY_COMPARE(page.results.size(), 2);
        QCOMPARE(page.results[0].m_strIp, QString("10.2.0.1"));
        QCOMPARE(page.results[0].m_enOperateStatus, qint64(OPERATE_STATUS_LOGIN_FAILED));
        QCOMPARE(page.results[0].m_nLoginState, int(LOGIN_STATE_FAILED));
        QVERIFY(!page.results[0].m_lpUserID);
        QVERIFY(page.worker.getDevMap().value("10.2.0.1").isEmpty());
        QCOMPARE(page.results[1].m_enOperateStatus, qint64(OPERATE_STATUS_LOGIN_SUCCEED));
        QCOMPARE(page.worker.getDevMap().value("10.2.0.2").size(), 1);
    }

    void aWrongPasswordFails()
    {
        CUIDeviceBean dev = platform("10.2.0.2");
        dev.m_strPassword = "wrong";
        Page page;
        page.login({dev});
        QTRY_COMPARE(page.results.size(), 1);
        QVERIFY(!page.results[0].m_lpUserID);
    }

    void aSilentPlatformIsGivenUp()
    {
        // One platform is silent from the start, the other only after its login, when its ids are
        // asked for. In both pages the platform that follows must still get its turn.
        SiteControl::inject(Fault("HTTP").of("10.2.0.1").timesOut());
        SiteControl::inject(Fault("HTTP").of("10.2.0.2").path("/id/list").timesOut());
        Page first;
        Page second;
        first.login({platform("10.2.0.1"), platform("10.2.0.3")});
        second.login({platform("10.2.0.2"), platform("10.2.0.3")});
        for (const Page* page : {&first, &second}) {
            QTRY_COMPARE_WITH_TIMEOUT(page->results.size(), 2, 20000);
            QVERIFY(!page->results[0].m_lpUserID);
            QVERIFY(page->results[1].m_lpUserID);
        }
    }

    void aHandOverWaitsForItsTurn()
    {
        Page page;
        // Only the first login is slow, which leaves 0.3 seconds to hand over two more lists while
        // the worker is busy.
        SiteControl::inject(Fault("HTTP").of("10.2.0.1").path("/VIID/login").next(1).takes(0.3));
        page.login({platform("10.2.0.1")});
        QTRY_COMPARE(SiteControl::calls("HTTP"), 1);
        page.login({platform("10.2.0.3")});
        page.login({platform("10.2.0.2")});
        QTRY_COMPARE(page.results.size(), 3);
        QStringList order;
        for (const CUIDeviceBean& result : page.results) {
            QVERIFY(result.m_lpUserID);
            order << result.m_strIp;
        }
        QCOMPARE(order, QStringList({"10.2.0.1", "10.2.0.3", "10.2.0.2"}));
        QCOMPARE(SiteControl::calls("HTTP"), 14); // five steps each; the one without devices has four
        // A platform without devices has an entry as well, with an empty list.
        QVERIFY(page.worker.getDevMap().contains("10.2.0.3"));
        page.worker.setDevMap({{"10.2.0.9", {}}});
        QCOMPARE(page.worker.getDevMap().keys(), QStringList{"10.2.0.9"});
    }
};

QTEST_GUILESS_MAIN(PlatformLoginTest)
#include "PlatformLogin.moc"
