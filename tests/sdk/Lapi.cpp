/*
 * Exercises the SDK's HTTP calls against simulated devices, on a site that is loaded again before
 * every test. A test logs in, passes path, method and JSON body to send(), and judges the envelope
 * that comes back, often through outcome(). Some tests reach the same setting from the other side
 * as well, through a device record or a configuration call, which shows that both ways share one
 * state. The login sits in a member so that cleanup() can end it after the test function has
 * returned.
 */
#include "KavrixSDK.h"
#include "SiteControl.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QtTest>

/// HTTP requests that travel over a login.
class LapiTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { QVERIFY(SiteControl::load()); }

    // Runs after each row of refuses() too, so a reply that a single row left unfreed is pinned to
    // that row.
    void cleanup()
    {
        QCOMPARE(SiteControl::openReplies(), 0);
        KAVRIX_Logout(m_login);
    }

    void sharesTheExposureRecord()
    {
        login("192.168.61.31");
        // The record is changed behind the SDK's back, with values chosen to be recognised in the
        // JSON: minGain 11 must turn up as GainInfo.MinGain, and meteringRight 777 as
        // Metering.Area.BottomRight.X.
        auto record = SiteControl::device("192.168.61.31")
                          .record<KAVRIX_IMAGE_EXPOSURE_S>(KAVRIX_GET_IMAGE_EXPOSURE, 3);
        record.meteringRight = 777;
        record.minGain = 11;
        SiteControl::device("192.168.61.31").setRecord(KAVRIX_GET_IMAGE_EXPOSURE, 3, record);

        // The body of a read says nothing.
        const QString path = "/LAPI/V1.0/Channels/3/Image/Advanced/Exposure";
        const QJsonObject data = send(path, KAVRIX_HTTP_READ, "a").value("Data").toObject();
        QCOMPARE(data.value("GainInfo").toObject().value("MinGain").toInt(), 11);
        const QJsonObject area = data.value("Metering").toObject().value("Area").toObject();
        QCOMPARE(area.value("BottomRight").toObject().value("X").toInt(), 777);

        // A write changes what it names, and nothing else.
        QCOMPARE(outcome(send(path, KAVRIX_HTTP_WRITE, R"({"Mode": 7, "GainInfo": {"Gain": 42}})")),
                 "Succeed");
        // Read afresh, because the write went to the device and not to this copy. minGain still
        // being 11 shows that GainInfo was merged and not replaced, although the body named just
        // Gain in it.
        record = SiteControl::device("192.168.61.31")
                     .record<KAVRIX_IMAGE_EXPOSURE_S>(KAVRIX_GET_IMAGE_EXPOSURE, 3);
        QCOMPARE(record.mode, 7);
        QCOMPARE(record.gain, 42);
        QCOMPARE(record.minGain, 11);
        // An empty object names nothing to change and still counts as a valid write, unlike the
        // body that is no JSON in refuses_data().
        QCOMPARE(outcome(send("/LAPI/V1.0/Channels/1/Image/WhiteBalance", KAVRIX_HTTP_WRITE, "{}")),
                 "Succeed");
    }

    void tellsWhetherThePlatformIsReached()
    {
        login("192.168.61.11");
        const QString path = "/LAPI/V1.0/Channel/1/System/DeviceStatus/ManagerServer";
        // A missing key or an empty list at any step falls through to -1, so a reply of the wrong
        // shape can't be mistaken for offline, which is 0.
        const auto online = [&] {
            const QJsonObject data = send(path, KAVRIX_HTTP_READ).value("Data").toObject();
            const QJsonObject status = data.value("StatusParam").toObject().value("ManagerServer").toObject();
            return status.value("ServerStatusList").toArray().at(0).toObject().value("Online").toInt(-1);
        };
        QCOMPARE(online(), 1);
        // All fields are zero, so the record names no server that could be reached, and Online
        // must drop from 1 to 0.
        KAVRIX_MANAGER_SERVER_S nowhere{};
        QCOMPARE(KAVRIX_SetDevConfig(m_login, 1, KAVRIX_SET_MANAGER_SERVER, &nowhere, sizeof nowhere), 1);
        QCOMPARE(online(), 0);
    }

    void aNewDisplayModeRestarts()
    {
        login("192.168.61.51");
        const QString path = "/LAPI/V1.0/Channels/System/Displayer/KVMStatus";
        QCOMPARE(send(path, KAVRIX_HTTP_READ).value("Data").toObject().value("Enabled").toInt(-1), 0);
        // Writing the value that is already set succeeds without a restart: the count of starts
        // stays at 1 and moves to 2 only with the real change below.
        QCOMPARE(outcome(send(path, KAVRIX_HTTP_WRITE, R"({"Enabled": 0})")), "Succeed");
        QCOMPARE(SiteControl::device("192.168.61.51").starts(), 1);
        QCOMPARE(outcome(send(path, KAVRIX_HTTP_WRITE, R"({"Enabled": 1})")), "Succeed");
        QCOMPARE(SiteControl::device("192.168.61.51").starts(), 2);
    }

    /// The call succeeds all the same: what the device thinks of it stands in the reply.
    void refuses_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<int>("method");
        QTest::addColumn<QByteArray>("body");
        QTest::newRow("unknown path") << "/LAPI/V1.0/Nothing" << 3 << QByteArray("{}");
        QTest::newRow("no such channel")
            << "/LAPI/V1.0/Channels/9/Image/WhiteBalance" << 3 << QByteArray("{}");
        QTest::newRow("no display") << "/LAPI/V1.0/System/Displayer/WEBCapabilities" << 3 << QByteArray("{}");
        QTest::newRow("a write without JSON")
            << "/LAPI/V1.0/Channels/1/Image/WhiteBalance" << 1 << QByteArray("a");
    }

    void refuses()
    {
        QFETCH(QString, path);
        QFETCH(int, method);
        QFETCH(QByteArray, body);
        login("192.168.61.11");
        const QJsonObject response = send(path, method, body);
        // An empty outcome would mean that the call failed or that the two texts differ. Ruling it
        // out first makes sure that the device itself answered with a refusal.
        QVERIFY(!outcome(response).isEmpty());
        QVERIFY(outcome(response) != "Succeed");
    }

    void faultsReachTheCaller()
    {
        login("192.168.61.11");
        const char* const path = "/LAPI/V1.0/Channels/1/Image/WhiteBalance";
        char* reply = nullptr;
        int32_t length = 0;
        // Malformed and contradictory replies have to arrive unchanged, since judging them is the
        // caller's business. The fault covers one call, hence a new one for every text.
        for (const char* text :
             {"", "no JSON", "{}", R"({"Response":[]})", R"({"Response":{"ResponseString":"succeed"}})",
              R"({"Response":{"ResponseString":1}})", R"({"Response":{"ResponseString":"Succeed"}})"}) {
            SiteControl::inject(Fault("KAVRIX_HttpSendWithWait").path("WhiteBalance").next(1).replies(text));
            QCOMPARE(KAVRIX_HttpSendWithWait(m_login, path, KAVRIX_HTTP_READ, "{}", &reply, &length), 1);
            QCOMPARE(reply, text);
            QCOMPARE(KAVRIX_HttpSendDataFree(reply), 1);
            // A reply can be given back once; the second attempt is reported with 0 and does no
            // harm to the count that cleanup() checks.
            QCOMPARE(KAVRIX_HttpSendDataFree(reply), 0);
        }
        // Here the call itself fails, in contrast to a refusal: it returns 0 and the injected
        // number becomes the last error.
        SiteControl::inject(Fault("KAVRIX_HttpSendWithWait").next(1).failsWith(10));
        QCOMPARE(KAVRIX_HttpSendWithWait(m_login, path, KAVRIX_HTTP_READ, "{}", &reply, &length), 0);
        QCOMPARE(KAVRIX_GetLastError(), 10);
    }

private:
    void login(const char* address)
    {
        m_login = KAVRIX_Login(address, 80, "admin", "870293", nullptr);
        QVERIFY(m_login);
    }

    /// What stands in the envelope.
    QJsonObject send(const QString& path, int method, const QByteArray& body = "{}")
    {
        char* reply = nullptr;
        int32_t length = 0;
        if (!KAVRIX_HttpSendWithWait(m_login, path.toUtf8(), method, body, &reply, &length))
            return {};
        // The byte array copies the reply, so the SDK's buffer can be freed before the document is
        // used. Text that is no JSON gives an empty object in the end, just as a failed call does.
        const QJsonDocument document = QJsonDocument::fromJson(QByteArray(reply, length));
        KAVRIX_HttpSendDataFree(reply);
        return document.object().value("Response").toObject();
    }

    /// Callers look at one of two texts; both say the same.
    static QString outcome(const QJsonObject& response)
    {
        // Returns the common text, or an empty one when the two differ. A "Succeed" in one field
        // alone therefore never passes as success.
        const QString text = response.value("ResponseString").toString();
        return text == response.value("StatusString").toString() ? text : QString();
    }

    void* m_login = nullptr;
};

QTEST_GUILESS_MAIN(LapiTest)
#include "Lapi.moc"
