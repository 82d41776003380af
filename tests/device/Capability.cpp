#include "device/CDevCap.h"

#include "KavrixSDK.h"
#include "SiteControl.h"

#include <QElapsedTimer>
#include <QSignalSpy>
#include <QTcpServer>
#include <QTcpSocket>
#include <QtTest>

namespace
{

const char Site[] = R"({"devices": [
    {"address": "10.3.0.1", "capabilityFile": ["VMServer", "SmartTms"]},
    {"address": "10.3.0.2", "capabilityFile": ["VMServer"]},
    {"address": "10.3.0.3", "capabilityFile": null}
]})";

using Answer = QPair<QString, bool>;

} // namespace

class CapabilityTest : public QObject
{
    Q_OBJECT
private slots:
    void initTestCase()
    {
        qRegisterMetaType<Answer>("QPair<QString,bool>");
        KAVRIX_Init();
    }
    void init() { QVERIFY(SiteControl::load(Site)); }

    void answersForEachDevice()
    {
        SiteControl::inject(Fault("HTTP").of("10.3.0.2").path("device_cap.xml").takes(0.5));
        CDevCap probe;
        QSignalSpy answers(&probe, &CDevCap::sigGetDevCapFinished);
        QElapsedTimer timer;
        timer.start();
        probe.getDevCap("10.3.0.1", "SmartTms");
        probe.getDevCap("10.3.0.2", "SmartTms");
        probe.getDevCap("10.3.0.3", "SmartTms");
        QTRY_COMPARE(answers.count(), 4);
        QVERIFY(timer.elapsed() >= 300); // one request every 100 ms

        QCOMPARE(answers[0][0].toString(), QString("10.3.0.1"));
        QCOMPARE(answers[0][1].value<Answer>(), Answer("SmartTms", true));
        QCOMPARE(answers[1][0].toString(), QString("10.3.0.3"));
        QCOMPARE(answers[1][1].value<Answer>(), Answer("", false));
        QCOMPARE(answers[2][0].toString(), QString("10.3.0.2"));
        QCOMPARE(answers[2][1].value<Answer>(), Answer("SmartTms", false));
        QCOMPARE(answers[3][0].toString(), QString("255"));
        QCOMPARE(answers[3][1].value<Answer>(), Answer("SmartTms", false));
    }

    void whatIsNoXmlHasNoElement()
    {
        SiteControl::inject(Fault("HTTP").of("10.3.0.1").replies("<VMServer> is what this text says"));
        CDevCap probe;
        QSignalSpy answers(&probe, &CDevCap::sigGetDevCapFinished);
        probe.getDevCap("10.3.0.1", "VMServer");
        QTRY_COMPARE(answers.count(), 2);
        QCOMPARE(answers[0][1].value<Answer>(), Answer("VMServer", false));
    }

    /// Unpacked, a small answer could take all memory.
    void unpacksNoAnswer()
    {
        const QByteArray packed = qCompress("<Caps><VMServer/></Caps>").mid(4);
        QByteArray request;
        QTcpServer server;
        QVERIFY(server.listen(QHostAddress::LocalHost));
        connect(&server, &QTcpServer::newConnection, [&] {
            QTcpSocket* const socket = server.nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, [&, socket] {
                request += socket->readAll();
                if (!request.endsWith("\r\n\r\n"))
                    return;
                socket->write("HTTP/1.1 200 OK\r\nContent-Encoding: deflate\r\nContent-Length: " +
                              QByteArray::number(packed.size()) + "\r\n\r\n" + packed);
                socket->disconnectFromHost();
            });
        });
        CDevCap probe;
        QSignalSpy answers(&probe, &CDevCap::sigGetDevCapFinished);
        probe.getDevCap(QString("127.0.0.1:%1").arg(server.serverPort()), "VMServer");
        QTRY_COMPARE(answers.count(), 2);
        QVERIFY(request.contains("Accept-Encoding: identity"));
        QCOMPARE(answers[0][1].value<Answer>(), Answer("VMServer", false));
    }

    void theFirstAnswerRemovesTheQuestion()
    {
        CDevCap probe;
        QSignalSpy answers(&probe, &CDevCap::sigGetDevCapFinished);
        probe.getDevCap("10.3.0.2", "SmartTms");
        probe.getDevCap("10.3.0.2", "VMServer");
        QTRY_COMPARE(answers.count(), 3);
        QCOMPARE(answers[0][1].value<Answer>(), Answer("VMServer", true));
        QCOMPARE(answers[1][0].toString(), QString("255"));
        QCOMPARE(answers[2][0].toString(), QString("255"));
        QCOMPARE(answers[2][1].value<Answer>(), Answer("", false));
    }
};

QTEST_GUILESS_MAIN(CapabilityTest)
#include "Capability.moc"
