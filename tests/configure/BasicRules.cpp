#include "configure/BasicRules.h"
#include "model/Codes.h"

#include <QtTest>

class BasicRules : public QObject
{
    Q_OBJECT

private slots:
    void judgesHostAddresses()
    {
        QVERIFY(isValidHostAddress("223.1.1.1"));
        for (const char* address : {"224.0.0.1", "127.0.0.1", "10.0.0.255", "0.0.0.0", "255.255.255.255", ""})
            QVERIFY2(!isValidHostAddress(address), address);
    }

    void reservesPortsByDeviceType()
    {
        const auto reserved = [](qint64 type, QList<uint> ports) {
            ports.erase(std::remove_if(ports.begin(), ports.end(),
                                       [type](uint port) { return !isReservedHttpPort(type, port); }),
                        ports.end());
            return ports;
        };
        const QList<uint> ports{80,    161,   7001,  9999,  10000, 20001, 20256,
                                20258, 30000, 30001, 50505, 50605, 60000};
        QCOMPARE(reserved(DT_DOOR_STATION_4, ports),
                 (QList<uint>{7001, 10000, 20001, 20256, 20258, 30000, 50505, 50605}));
        QCOMPARE(reserved(DT_NVR_102, ports), (QList<uint>{161, 20256, 60000}));
    }

    void judgesNtpServers()
    {
        const QList<QPair<NtpAddress, QStringList>> cases = {
            {NtpAddress::Ip, {"10.0.0.1", "01.2.3.4"}},
            {NtpAddress::Domain, {"time.example.org", "http://ntp.example/a", QString(55, 'a') + ".example"}},
            {NtpAddress::BadFirstField, {"127.0.0.1", "0.1.2.3", "224.1.1.1", "99999999999.1.1.1"}},
            {NtpAddress::BadIp, {"1.2.3.256", "1,2,3,4"}},
            {NtpAddress::BadDomain,
             {"", "1.2.3", "1.2.3.4.5", "10.0.0.1 ", "Time.example.org", QString(56, 'a') + ".example",
              QString(62, 'a') + "!"}},
        };
        for (const auto& [verdict, texts] : cases) {
            for (const QString& text : texts)
                QVERIFY2(judgeNtpAddress(text) == verdict, qPrintable(text));
        }
    }

    void roundsNtpIntervalsUp()
    {
        QList<int> places;
        for (const int seconds : {10, 45, 300, 301, 1800, 1801, 86400})
            places.append(ntpIntervalIndex(seconds));
        QCOMPARE(places, (QList<int>{-1, 0, 0, 1, 3, 4, 4}));
    }

    void listsNoCardOutsideTheRecord()
    {
        KAVRIX_NETWORK_CARDS_S record{};
        record.cardNum = 4000;
        record.cards[0].cardId = 9;
        record.cards[1].cardId = 2;
        record.cards[2].cardId = 3;
        record.cards[2].cardSelector = 1;
        record.cards[7].cardId = 8;
        QCOMPARE(editableCards(record), (QList<int>{1, 7}));
    }
};

QTEST_GUILESS_MAIN(BasicRules)
#include "BasicRules.moc"
