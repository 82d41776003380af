#include "KavrixSDK.h"
#include "SiteControl.h"
#include "device/LapiRequest.h"
#include "device/LoginHelpers.h"

#include <QtTest>

static const QString KvmPath = QStringLiteral("/LAPI/V1.0/Channels/System/Displayer/KVMStatus");

class LapiTest : public QObject
{
    Q_OBJECT
private slots:
    void init()
    {
        SiteControl::load();
        m_dev = CUIDeviceBean();
        m_dev.m_strIp = QStringLiteral("192.168.61.51");
        m_dev.m_nPort = 80;
        m_dev.m_strUserName = QStringLiteral("admin");
        m_dev.m_strPassword = QStringLiteral("870293");
        m_dev.m_lpUserID = loginDevice(m_dev);
        QVERIFY(m_dev.m_lpUserID);
    }
    void cleanup()
    {
        logoutDevice(m_dev);
        QCOMPARE(SiteControl::openReplies(), 0);
    }

    void judgesReplies_data()
    {
        QTest::addColumn<QByteArray>("reply");
        QTest::addColumn<int>("byResponseString");
        QTest::addColumn<int>("byStatusString");
        const auto row = [](const char* name, const QByteArray& reply, int first, int second) {
            QTest::newRow(name) << reply << first << second;
        };
        row("success", R"({"Response": {"ResponseString": "Succeed", "StatusString": "Succeed"}})", 0,
            LAPI_SUCCEED);
        row("an error code decides nothing",
            R"({"Response": {"ResponseString": "Succeed", "StatusString": "Succeed", "StatusCode": 7}})", 0,
            LAPI_SUCCEED);
        row("other case", R"({"Response": {"ResponseString": "succeed", "StatusString": "succeed"}})", -1,
            LAPI_REFUSED);
        row("trailing blank", R"({"Response": {"ResponseString": "Succeed ", "StatusString": "Succeed "}})",
            -1, LAPI_REFUSED);
        row("numbers", R"({"Response": {"ResponseString": 1, "StatusString": 1}})", -1, LAPI_REFUSED);
        row("no outcome", R"({"Response": {}})", -1, LAPI_REFUSED);
        row("list", R"({"Response": []})", -1, LAPI_NO_RESPONSE);
        row("no response", R"({"Answer": 1})", -1, LAPI_NO_RESPONSE);
        row("no JSON", "<html>", -1, LAPI_REFUSED);
        row("empty", "", -1, LAPI_REFUSED);
    }
    void judgesReplies()
    {
        QFETCH(QByteArray, reply);
        SiteControl::inject(Fault("KAVRIX_HttpSendWithWait").replies(reply));
        const stLapiRequest request{m_dev.m_lpUserID, KvmPath, KAVRIX_HTTP_READ, {}};
        QTEST(int(SendLapiRequest(request)), "byResponseString");
        QJsonObject data;
        const int result = SendLapiRequestData(m_dev.m_lpUserID, KvmPath, KAVRIX_HTTP_READ, {}, data);
        QTEST(result, "byStatusString");
        QCOMPARE(sendNamedLapiRequest(QStringLiteral("GetKVMStatus"), request), result == LAPI_SUCCEED);
    }

    void handsBackWhatADeviceSays()
    {
        QJsonObject data;
        QCOMPARE(SendLapiRequestData(m_dev.m_lpUserID, KvmPath, KAVRIX_HTTP_READ, {}, data), LAPI_SUCCEED);
        QCOMPARE(data, (QJsonObject{{QStringLiteral("Enabled"), 0}}));

        SiteControl::inject(
            Fault("KAVRIX_HttpSendWithWait").replies(R"({"Response": {"StatusString": "Succeed"}})"));
        QCOMPARE(SendLapiRequestData(m_dev.m_lpUserID, KvmPath, KAVRIX_HTTP_READ, {}, data), LAPI_SUCCEED);
        QCOMPARE(data, (QJsonObject{{QStringLiteral("StatusString"), QStringLiteral("Succeed")}}));
    }

    void saysWhenNothingWasSent()
    {
        const stLapiRequest request{nullptr, KvmPath, KAVRIX_HTTP_READ, {}};
        QCOMPARE(SendLapiRequest(request), -1);
        QJsonObject data{{QStringLiteral("kept"), 1}};
        QCOMPARE(SendLapiRequestData(nullptr, KvmPath, KAVRIX_HTTP_READ, {}, data), LAPI_NOT_SENT);
        QCOMPARE(data.size(), 1);
        QVERIFY(!sendNamedLapiRequest(QStringLiteral("GetKVMStatus"), request));
    }

    void closesAuthentication()
    {
        QVERIFY(CloseHttpAuth(m_dev));
        QVERIFY(CloseRtspAuth(m_dev));
    }

private:
    CUIDeviceBean m_dev;
};

QTEST_GUILESS_MAIN(LapiTest)
#include "Lapi.moc"
