#include "device/CDevDiscovery.h"

#include "SiteControl.h"
#include "base/CVTLogThread.h"
#include "device/CDevThread.h"
#include "device/LoginHelpers.h"
#include "support/ProgramFolder.h"

#include <QDir>
#include <QtTest>

#include <mutex>

namespace
{

/// Keeps what is found.
class Answers : public IObserver<stDiscoveryBean>
{
public:
    Answers() { CDevDiscovery::instance()->m_oSubject.attach(this); }
    ~Answers() { CDevDiscovery::instance()->m_oSubject.detach(this); }

    void update(stDiscoveryBean& answer) override
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_answers.append(answer);
    }
    QStringList addresses() const
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        QStringList list;
        for (const stDiscoveryBean& answer : m_answers)
            list << answer.m_strDevIp;
        return list;
    }
    stDiscoveryBean last() const
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        return m_answers.isEmpty() ? stDiscoveryBean() : m_answers.last();
    }

private:
    mutable std::mutex m_mutex;
    QList<stDiscoveryBean> m_answers;
};

} // namespace

class DiscoveryTest : public QObject
{
    Q_OBJECT
private slots:
    void findsTheDevicesOfARange()
    {
        const ProgramFolder folder;
        QVERIFY(SiteControl::load(R"({"devices": [
            {"address": "10.4.0.9", "local": false},
            {"address": "10.4.0.10", "port": 8081, "type": 101, "model": "REC 8", "name": "Tor 1", "serial": "S 1",
             "mac": "0200AA", "version": "V1"},
            {"address": "10.4.0.11"}]})"));
        CDevDiscovery::instance()->init();
        QVERIFY(QDir(folder.path() + "log").exists());

        Answers answers;
        QCOMPARE(CDevDiscovery::instance()->startDiscovery("0.0.0.0", "0.0.0.0"), 1);
        QTRY_COMPARE(answers.addresses(), QStringList({"10.4.0.10", "10.4.0.11"}));
        QCOMPARE(CDevDiscovery::instance()->startDiscovery("10.4.0.9", "10.4.0.10"), 1);
        QTRY_COMPARE(answers.addresses().size(), 4);

        const stDiscoveryBean found = answers.last();
        QCOMPARE(found.m_strDevIp, QString("10.4.0.10"));
        QCOMPARE(found.m_nDevPort, 8081);
        QCOMPARE(found.m_ulDevType, ULONG(DT_NVR_101));
        QCOMPARE(found.m_strDevModel, QString("REC 8"));
        QCOMPARE(found.m_strDevName, QString("Tor 1"));
        QCOMPARE(found.m_strVersion, QString("V1"));
        QCOMPARE(found.m_strDevKey, QString("S 110.4.0.100200AA8081"));
    }

    void readsFullFieldsAndNoFurther()
    {
        // On the heap, so that reading past the record is noticed.
        const auto record = std::make_unique<KAVRIX_DISCOVERY_S>();
        memset(record.get(), 'x', sizeof *record);
        record->port = 80;
        qstrcpy(record->address, "10.4.0.1");
        Answers answers;
        CDevDiscovery::discoveryCallBack(record.get(), CDevDiscovery::instance());
        const stDiscoveryBean found = answers.last();
        const QString full(64, 'x');
        for (const QString& text : {found.m_strDevModel, found.m_strSerialNum, found.m_strMac,
                                    found.m_strDevName, found.m_strVersion, found.m_strExtInfo})
            QCOMPARE(text, full);

        *record = {};
        qstrcpy(record->address, "10.4.0.1");
        CDevDiscovery::discoveryCallBack(record.get(), CDevDiscovery::instance());
        QCOMPARE(answers.last().m_strDevKey, QString("10.4.0.10"));

        CDevDiscovery::discoveryCallBack(nullptr, CDevDiscovery::instance());
        CDevDiscovery::discoveryCallBack(record.get(), nullptr);
        QCOMPARE(answers.addresses().size(), 2);
    }

    void logsOutUnlessTheDeviceIsUpgraded()
    {
        QVERIFY(SiteControl::load());
        CDevThread worker;
        CUIDeviceBean dev;
        QCOMPARE(worker.devLogoutSlot(dev), ULONG(0));

        dev.m_strIp = "192.168.61.11";
        dev.m_nPort = 80;
        dev.m_strUserName = "admin";
        dev.m_strPassword = "870293";
        dev.m_lpUserID = loginDevice(dev);
        dev.m_nLastUpgStatus = OPERATE_STATUS_UPLOADING;
        QCOMPARE(worker.devLogoutSlot(dev), ~ULONG(0));
        QCOMPARE(SiteControl::openSessions(), 1);
        dev.m_nLastUpgStatus = OPERATE_STATUS_UPLOAD_FAILED;
        QCOMPARE(worker.devLogoutSlot(dev), ULONG(0));
        QVERIFY(!dev.m_lpUserID);
        QCOMPARE(SiteControl::openSessions(), 0);

        // The platform's login is none of the SDK's.
        dev.m_lpUserID = platformLogin();
        const int logouts = SiteControl::calls("KAVRIX_Logout");
        QCOMPARE(worker.devLogoutSlot(dev), ULONG(0));
        QVERIFY(!dev.m_lpUserID);
        QCOMPARE(SiteControl::calls("KAVRIX_Logout"), logouts);
    }

    void takesNothingFromAnAnswerThatCouldBreakALine()
    {
        const ProgramFolder folder;
        QVERIFY(SiteControl::load(R"({"devices": [{"address": "10.4.0.10"}, {"address": "10.4.0.11"}]})"));
        const auto alter = [](const char* address, const std::function<void(KAVRIX_DISCOVERY_S&)>& change) {
            SiteControl::inject(Fault("KAVRIX_Discovery").of(address).alters<KAVRIX_DISCOVERY_S>(change));
        };
        alter("10.4.0.10", [](KAVRIX_DISCOVERY_S& answer) { qstrcpy(answer.address, "evil.example"); });
        alter("10.4.0.11", [](KAVRIX_DISCOVERY_S& answer) { qstrcpy(answer.serial, "S\nERROR"); });
        CDevDiscovery::instance()->init();
        Answers answers;
        CDevDiscovery::instance()->startDiscovery("0.0.0.0", "0.0.0.0");
        QTRY_VERIFY(answers.addresses().contains("10.4.0.11"));
        QCOMPARE(answers.addresses().size(), 1);
        QCOMPARE(answers.last().m_strSerialNum, QString("S ERROR"));
    }
};

QTEST_GUILESS_MAIN(DiscoveryTest)
#include "Discovery.moc"
