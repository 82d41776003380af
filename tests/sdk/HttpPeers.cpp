/*
 * Sends plain HTTP requests with Qt's network classes and checks what simulated devices, a
 * management platform and a version service answer. get(), post() and ask() build the request and
 * hand the reply to finish(), which waits for its end and returns the body. The error and the
 * redirection target of the latest request stay in members, so a test must read them before it
 * sends another. Faults are injected ahead of the request they are to hit.
 */
#include "KavrixSDK.h"
#include "SiteControl.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QtTest>

// Lets a Fault travel in a QVariant, which QTest needs for a data column of this type.
Q_DECLARE_METATYPE(Fault)

/// What answers plain HTTP for simulated addresses and for the maker's cloud.
class HttpPeersTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        QVERIFY(SiteControl::load());
        // Repeated before each test and each data row, which also makes up for the
        // KAVRIX_Cleanup() in cleanupEndsRequests().
        QCOMPARE(KAVRIX_Init(), 1);
    }

    void capabilityFile_data()
    {
        QTest::addColumn<QString>("address");
        QTest::addColumn<QNetworkReply::NetworkError>("error");
        QTest::addColumn<bool>("managerServer");
        QTest::addColumn<bool>("intelligentServer");
        QTest::newRow("both servers") << "192.168.61.11" << QNetworkReply::NoError << true << true;
        QTest::newRow("one") << "192.168.61.12" << QNetworkReply::NoError << true << false;
        QTest::newRow("none") << "192.168.61.13" << QNetworkReply::NoError << false << false;
        // Both flags are false here because the body that comes with the error names neither
        // server.
        QTest::newRow("no file") << "192.168.61.15" << QNetworkReply::ContentNotFoundError << false << false;
    }

    void capabilityFile()
    {
        QFETCH(QString, address);
        const QByteArray file = get("http://" + address + "/device_cap.xml");
        QTEST(m_error, "error");
        QTEST(file.contains("VMServer"), "managerServer");
        QTEST(file.contains("SmartTms"), "intelligentServer");
    }

    /// From the login to the imported devices, as a program goes through it.
    void platform()
    {
        const QString login = "http://192.168.61.70:8088/VIID/login";
        const QJsonObject wrong{{"AccessCode", "7F3A90"}, {"LoginSignature", "0"}, {"UserName", "admin"}};
        QVERIFY(post(login, wrong).contains("ErrMsg"));
        post("http://192.168.61.70:8080/VIID/login", {});
        QCOMPARE(m_error, QNetworkReply::ContentNotFoundError); // logins have a port of their own

        // The login takes two steps: an empty request brings the access code, and a second one
        // sends it back with the signature and the user name. Only then is there a token.
        QCOMPARE(post(login, {}).value("AccessCode").toString(), QString("7F3A90"));
        const QJsonObject right{{"AccessCode", "7F3A90"},
                                {"LoginSignature", "b3b8d62c5cd3b30c4fefb5b241ff4314"},
                                {"UserName", "admin"}};
        QVERIFY(!post(login, right).value("AccessToken").toString().isEmpty());

        const QString root = "http://192.168.61.70:8080/private/";
        QCOMPARE(post(root + "config/product/get", {}).value("data").toObject().value("webPort").toInt(),
                 8443);
        // The list of ids is passed on unchanged as the question for the device records.
        const QJsonArray ids =
            post(root + "devicemanage/device/id/list", {{"deviceType", 0}}).value("data").toArray();
        QCOMPARE(ids.size(), 3);
        const QJsonArray devices = post(root + "devicemanage/device/list", {{"deviceIdList", ids}})
                                       .value("data")
                                       .toObject()
                                       .value("deviceList")
                                       .toArray();
        QCOMPARE(devices.size(), 3);
        // Picked by position, so this relies on the order in which the platform lists its devices.
        const QJsonObject recorder = devices.at(1).toObject();
        QCOMPARE(recorder.value("deviceIp").toString(), QString("192.168.61.31"));
        QCOMPARE(recorder.value("deviceSubType").toInt(), 2);
        QCOMPARE(recorder.value("devicePassword").toString(), QString("aKyxklNLIQ+cIR4df6aE0P=="));
        QCOMPARE(devices.at(2).toObject().value("deviceSubType").toInt(), 3);
    }

    // Asks with a model and an installed version and is told whether there is an update. If so,
    // the answer carries the new version, a URL and a size, and the package behind the URL must
    // fit them.
    void versionService()
    {
        const QByteArray query = ask("<root><t>Query</t><sn>0123</sn></root>");
        QVERIFY(query.contains("<sn>0123</sn>"));
        QVERIFY(query.contains("<ua>cloud.example</ua>"));

        const QByteArray latest = ask("<root><t>Update</t><sn>1</sn><dt>IPC-R4</dt><ev>X.5.4.D2</ev></root>");
        QVERIFY(latest.contains("<uf>false</uf>"));
        // Version parts count as numbers: X.5.10.D1 is newer than X.5.4.D2, so there is nothing to
        // update. Compared as text, 10 would come before 4 and look older.
        QVERIFY(
            ask("<root><t>Update</t><dt>IPC-R4</dt><ev>X.5.10.D1</ev></root>").contains("<uf>false</uf>"));
        SiteControl::setTimeScale(100);
        const QByteArray update =
            ask("<root><t>Update</t><sn>1</sn><dt>IPC-Q4@WIDE</dt><ev>X.5.1.D1</ev></root>");
        QVERIFY(update.contains("<ev>X.5.4.D3</ev>"));
        // The 5 is the length of the opening tag, so the slice taken below holds just the address
        // between the two tags.
        const int begin = update.indexOf("<url>") + 5;
        const QByteArray package = get(update.mid(begin, update.indexOf("</url>") - begin));
        QVERIFY(package.startsWith("KXFW model=IPC-Q4 version=X.5.4.D3\n"));
        QVERIFY(update.contains("<size>" + QByteArray::number(package.size()) + "</size>"));
    }

    void faults_data()
    {
        QTest::addColumn<Fault>("fault");
        QTest::addColumn<QNetworkReply::NetworkError>("error");
        QTest::newRow("status") << Fault("HTTP").failsWith(500) << QNetworkReply::InternalServerError;
        QTest::newRow("half the bytes") << Fault("HTTP").breaksOff() << QNetworkReply::RemoteHostClosedError;
        // This error comes from the test's own side: nothing answers, and the timer in finish()
        // aborts the request.
        QTest::newRow("silence") << Fault("HTTP").timesOut() << QNetworkReply::OperationCanceledError;
        QTest::newRow("another text") << Fault("HTTP").replies("not XML") << QNetworkReply::NoError;
    }

    void faults()
    {
        QFETCH(Fault, fault);
        // The fault is for one request only. The first one below meets it, and the second must
        // succeed, which shows that nothing lingers.
        SiteControl::inject(fault.of("192.168.61.11").path("device_cap").next(1));
        // A silent peer would use up the full 30 seconds, so that row waits just 300 ms.
        m_patience = fault.silent ? 300 : 30000;
        get("http://192.168.61.11/device_cap.xml");
        QTEST(m_error, "error");
        m_patience = 30000;
        get("http://192.168.61.11/device_cap.xml");
        QCOMPARE(m_error, QNetworkReply::NoError);
    }

    void redirection()
    {
        // Without of() the fault is tied to no address. Its target needs no peer, as only the
        // address kept by finish() is compared.
        SiteControl::inject(Fault("HTTP").redirectsTo("http://other.example/a").next(1));
        get("http://192.168.61.11/device_cap.xml");
        QCOMPARE(m_location, QUrl("http://other.example/a"));
    }

    /// The program's exit can come in the middle of a request.
    void cleanupEndsRequests()
    {
        SiteControl::inject(Fault("HTTP").timesOut());
        // Does not go through finish(), so no timer aborts this request and only the cleanup can
        // end it.
        QNetworkReply* const reply =
            m_manager.get(QNetworkRequest(QUrl("http://192.168.61.11/device_cap.xml")));
        // The request must have arrived before the cleanup, or there would be nothing under way to
        // end.
        QTRY_COMPARE(SiteControl::calls("HTTP"), 1);
        QCOMPARE(KAVRIX_Cleanup(), 1);
        QTRY_VERIFY(reply->isFinished());
        delete reply;
    }

private:
    // Waits for the reply, records its outcome and deletes it, so the caller must not touch it
    // again. The timer aborts after m_patience, well before the 60 seconds allowed for waiting,
    // and an aborted reply ends as finished too.
    QByteArray finish(QNetworkReply* reply)
    {
        // With the reply as context object, the timer does nothing once the reply has been
        // deleted.
        QTimer::singleShot(m_patience, reply, &QNetworkReply::abort);
        QSignalSpy finished(reply, &QNetworkReply::finished);
        if (!reply->isFinished())
            finished.wait(60000);
        m_error = reply->error();
        m_location = reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
        // An aborted reply is closed and cannot be read; its body counts as empty.
        const QByteArray body = reply->isOpen() ? reply->readAll() : QByteArray();
        delete reply;
        return body;
    }

    QByteArray get(const QString& url) { return finish(m_manager.get(QNetworkRequest(QUrl(url)))); }

    // An answer that is not a JSON object comes back as an empty object, so a value looked up in
    // it is simply undefined.
    QJsonObject post(const QString& url, const QJsonObject& body)
    {
        QNetworkRequest request{QUrl(url)};
        request.setHeader(QNetworkRequest::ContentTypeHeader, "application/json");
        // An empty object is sent as no bytes at all rather than as a pair of braces.
        const QByteArray text = body.isEmpty() ? QByteArray() : QJsonDocument(body).toJson();
        return QJsonDocument::fromJson(finish(m_manager.post(request, text))).object();
    }

    // The question is XML, but it goes out with the content type of a form.
    QByteArray ask(const QByteArray& question)
    {
        QNetworkRequest request{QUrl("http://cloud.example/u")};
        request.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
        return finish(m_manager.post(request, question));
    }

    QNetworkAccessManager m_manager;
    int m_patience = 30000; ///< milliseconds
    QNetworkReply::NetworkError m_error = QNetworkReply::NoError;
    QUrl m_location;
};

QTEST_GUILESS_MAIN(HttpPeersTest)
#include "HttpPeers.moc"
