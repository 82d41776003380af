#include "device/LoginHelpers.h"

#include "KavrixSDK.h"
#include "SiteControl.h"
#include "support/Devices.h"

#include <QtTest>

namespace
{

const char Site[] = R"(
{'devices': [
  {'address': '10.0.0.1', 'type': 101, 'model': 'REC-4@EAST', 'version': 'V1', 'name': 'Empfang \u00fc',
   'serial': 'R1', 'mac': '0200AABBCC01', 'protocolName': 'KRP-4', 'gateway': '10.0.0.254', 'password': 'geheim\u00fc',
   'channels': [{'name': 'Tor'}, {'status': 0}, {'model': 'CAM-X', 'version': 'V9'}, {}]},
  {'address': '10.0.0.2', 'type': 1, 'model': 'CAM-1', 'serial': 'C1', 'channels': 1}
]})";

CUIDeviceBean loggedIn(const char* address)
{
    CUIDeviceBean dev = siteDevice(address);
    dev.m_lpUserID = loginDevice(dev);
    getDevTypeAndChnNum(dev);
    return dev;
}

} // namespace

class LoginHelpersTest : public QObject
{
    Q_OBJECT
private slots:
    void init() { QVERIFY(SiteControl::load(QString(Site).replace('\'', '"'))); }

    void logsInAndOut()
    {
        CUIDeviceBean dev = siteDevice("10.0.0.1");
        dev.m_strPassword = "870293";
        QVERIFY(!loginDevice(dev));

        dev = loggedIn("10.0.0.1");
        QVERIFY(dev.m_lpUserID);
        QCOMPARE(dev.m_lDevType, qint64(DT_NVR_101));
        QCOMPARE(dev.m_lChannelNum, qint64(4));
        QCOMPARE(SiteControl::openSessions(), 1);

        dev.m_nLastUpgStatus = OPERATE_STATUS_UPGRADING;
        QVERIFY(!logoutDevice(dev));
        QVERIFY(dev.m_lpUserID);
        QCOMPARE(SiteControl::openSessions(), 1);

        dev.m_nLastUpgStatus = OPERATE_STATUS_UPLOAD_FAILED;
        QVERIFY(logoutDevice(dev));
        QVERIFY(!dev.m_lpUserID);
        QCOMPARE(SiteControl::openSessions(), 0);
        QVERIFY(!logoutDevice(dev));
    }

    void failedLogoutClearsTheHandle()
    {
        CUIDeviceBean dev = loggedIn("10.0.0.2");
        SiteControl::inject(Fault("KAVRIX_Logout").failsWith(KAVRIX_ERROR_REFUSED));
        QVERIFY(!logoutDevice(dev));
        QVERIFY(!dev.m_lpUserID);
    }

    void listsOnlineChannels()
    {
        CUIDeviceBean dev = loggedIn("10.0.0.1");
        dev.m_lDevId = 12;
        fillNvrChnList(dev);
        QCOMPARE(dev.m_strProtoName, QString("S1JQLTQ="));
        QCOMPARE(dev.m_lstChannel.size(), 3);
        QStringList addresses;
        for (const CUIDeviceBean& channel : dev.m_lstChannel)
            addresses << channel.m_strIp;
        QCOMPARE(addresses, QStringList({"10.0.0.1_Channel1", "10.0.0.1_Channel3", "10.0.0.1_Channel4"}));

        const CUIDeviceBean& third = dev.m_lstChannel[1];
        QCOMPARE(third.m_lChannelId, qint64(3));
        QCOMPARE(third.m_strDevClass, QString("Channel"));
        QCOMPARE(third.m_strModel, QString("CAM-X"));
        QCOMPARE(third.m_strVersion, QString("V9"));
        QVERIFY(!third.m_strSerialNum.isEmpty());
        QCOMPARE(third.m_lParentDevId, qint64(12));
        QCOMPARE(third.m_strParentIp, QString("10.0.0.1"));
        QCOMPARE(third.m_lstParentKey, QStringList("10.0.0.1_80"));
        QCOMPARE(third.m_lpUserID, dev.m_lpUserID);
        QCOMPARE(third.m_nPort, 80);
        QCOMPARE(third.m_nLoginState, int(LOGIN_STATE_ONLINE));
        QCOMPARE(third.m_enOperateStatus, qint64(69));
        QCOMPARE(dev.m_lstChannel[0].m_strDevName, QString("Tor"));
        QVERIFY(dev.m_lstParentKey.isEmpty());
    }

    void keepsChannelsWhenTheListFails()
    {
        CUIDeviceBean dev = loggedIn("10.0.0.1");
        fillNvrChnList(dev);
        const int fault = SiteControl::inject(Fault("KAVRIX_QueryVideoChlDetailList").failsWith(5));
        fillNvrChnList(dev);
        QCOMPARE(dev.m_lstChannel.size(), 3);
        SiteControl::removeFault(fault);

        SiteControl::inject(Fault("KAVRIX_GetDevChlBasicInfo").channel(3).failsWith(5));
        fillNvrChnList(dev);
        QCOMPARE(dev.m_lstChannel.size(), 2);
    }

    void doesNotTrustReportedCounts_data()
    {
        QTest::addColumn<int>("reported");
        QTest::addColumn<int>("channels");
        QTest::newRow("none") << 0 << 0;
        QTest::newRow("negative") << -1 << 0;
        QTest::newRow("fewer than there are") << 1 << 1;
        QTest::newRow("absurdly many") << 0x7FFFFFFF << 3;
    }

    void doesNotTrustReportedCounts()
    {
        QFETCH(int, reported);
        CUIDeviceBean dev = loggedIn("10.0.0.1");
        SiteControl::inject(Fault("KAVRIX_GetDeviceInfo").alters<KAVRIX_DEVICE_INFO_S>([=](auto& info) {
            info.channelCount = reported;
        }));
        fillNvrChnList(dev);
        QTEST(dev.m_lstChannel.size(), "channels");
    }

    void camerasHaveNoChannelList()
    {
        CUIDeviceBean dev = loggedIn("10.0.0.2");
        const CUIDeviceBean before = dev;
        fillNvrChnList(dev);
        QCOMPARE(dev, before);
        QCOMPARE(SiteControl::calls("KAVRIX_GetDeviceBaseInfo"), 0);
    }

    void readsIdentity()
    {
        CUIDeviceBean dev = loggedIn("10.0.0.1");
        QCOMPARE(getDevBasicInfo(dev), 1);
        QCOMPARE(dev.m_strSerialNum, QString("R1"));
        QCOMPARE(dev.m_strVersion, QString("V1"));
        QCOMPARE(dev.m_strDevName, QStringLiteral("Empfang \u00fc"));
        QCOMPARE(dev.m_strMac, QString("0200AABBCC01"));
        QCOMPARE(dev.m_strDevKey, QString("R110.0.0.10200AABBCC0180"));
        QCOMPARE(dev.m_strModel, QString("REC-4@EAST"));
        QCOMPARE(dev.m_strDevModule, QString("REC-4@EAST"));
        QCOMPARE(dev.m_strModelExt, QString("EAST"));

        // A MAC address that is known stays, and so does the key.
        dev.m_strMac = "known";
        dev.m_strDevKey = "key";
        QCOMPARE(getDevBasicInfo(dev), 1);
        QCOMPARE(dev.m_strMac, QString("known"));
        QCOMPARE(dev.m_strDevKey, QString("key"));

        // Another serial number means another device, with a MAC address of its own.
        dev.m_strSerialNum = "other";
        QCOMPARE(getDevBasicInfo(dev), 1);
        QCOMPARE(dev.m_strMac, QString("0200AABBCC01"));
    }

    void readsTheNameAsUtf8AndTheOtherTextsAsLatin1()
    {
        SiteControl::load(R"({"devices": [{"address": "10.0.0.1", "model": "M\u00e9", "serial": "S\u00e9",
                                           "version": "V\u00e9\n1", "name": "N\u00e9"}]})");
        CUIDeviceBean dev = loggedIn("10.0.0.1");
        QCOMPARE(getDevBasicInfo(dev), 1);
        // The simulated device sends each of these letters as the two bytes of its UTF-8 form.
        QCOMPARE(dev.m_strModel, QStringLiteral("M\u00c3\u00a9"));
        QCOMPARE(dev.m_strSerialNum, QStringLiteral("S\u00c3\u00a9"));
        QCOMPARE(dev.m_strVersion, QStringLiteral("V\u00c3\u00a9 1"));
        QCOMPARE(dev.m_strDevName, QStringLiteral("N\u00e9"));
    }

    void keepsRecordOfAnotherFoundDevice()
    {
        CUIDeviceBean dev = loggedIn("10.0.0.2");
        dev.m_enDevTask = DEV_TASK_SEARCH;
        dev.m_strSerialNum = "other";
        const CUIDeviceBean before = dev;
        QCOMPARE(getDevBasicInfo(dev), 1);
        QCOMPARE(dev, before);

        dev.m_strSerialNum = "C1";
        QCOMPARE(getDevBasicInfo(dev), 1);
        QCOMPARE(dev.m_strModel, QString("CAM-1"));
    }

    void readsNetwork()
    {
        CUIDeviceBean dev = loggedIn("10.0.0.1");
        QCOMPARE(getDevNetworkInfo(dev), 1);
        QCOMPARE(dev.m_strGateway, QString("10.0.0.254"));
        QCOMPARE(dev.m_strSubnetMask, QString("255.255.255.0"));

        SiteControl::inject(Fault("KAVRIX_GetDevConfig").failsWith(KAVRIX_ERROR_REFUSED));
        QCOMPARE(getDevNetworkInfo(dev), 0);
        QCOMPARE(getDevBasicInfo(dev), 0);
        QCOMPARE(dev.m_strGateway, QString("10.0.0.254"));
    }

    void tellsUpgradingDevices()
    {
        QList<int> upgrading;
        CUIDeviceBean dev;
        for (int status = -1; status < 80; ++status) {
            dev.m_enUpgradeStatus = status;
            if (isDevUpgrading(dev))
                upgrading << status;
        }
        QCOMPARE(upgrading, QList<int>({14, 15, 17, 20, 21, 38, 39}));
    }
};

QTEST_GUILESS_MAIN(LoginHelpersTest)
#include "LoginHelpers.moc"
