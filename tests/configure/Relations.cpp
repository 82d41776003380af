/*
 * Has the engine tell a station its own place and the stations around it, then reads back what the
 * simulated device keeps. One helper fills station beans whose address and extension follow from
 * their kind, and two others turn the device's records into single lines, so that a whole list can
 * be compared at once. The tests cover the translation for different kinds, long lists sent in
 * several calls, and which refusals count as a failure.
 */
#include "Configuration.h"
#include "KavrixSDK.h"
#include "SiteControl.h"
#include "configure/Relation.h"
#include "device/RecordText.h"
#include "support/EngineTest.h"

#include <QtTest>

using Engine = CCfgCenterThread;

/// Everything of a location in one line: compound, phase/building/unit/room, extension, class.
static QString place(const KAVRIX_DEVICE_LOCATION_S& location, const KAVRIX_LOCATION_UNIT_S& unit)
{
    // The unit shows as - unless the location has exactly one. Passing all values to one arg call
    // replaces the markers in a single pass, so a % inside a device text is left alone.
    return QStringLiteral("%1 %2/%3/%4/%5 %6 %7")
        .arg(recordText(location.compound), QString::number(location.phase),
             QString::number(location.building),
             location.unitCount == 1 ? QString::number(unit.unit) : QStringLiteral("-"),
             QString::number(location.room), QString::number(location.extension),
             recordText(location.deviceClass));
}

/// The whole entry: number, address, class, protocol, button and place.
static QString entry(const KeptRelation& relation)
{
    return QStringLiteral("%1 %2 %3 %4 %5 | %6")
        .arg(QString::number(relation.station.sequence), recordText(relation.station.address),
             recordText(relation.station.deviceClass), recordText(relation.station.protocol),
             QString::number(relation.station.linkedButton), place(relation.station.location, relation.unit));
}

// The kind marks each station: kind 1 gets extension 11 and address 10.0.0.1. The other values are
// the same for all, so a number missing from a result was left out on the way.
static CUIDeviceBean station(int kind, CUIDeviceBean dev = {})
{
    dev.m_nStationType = kind;
    dev.m_strCommunity = QStringLiteral("Park");
    dev.m_nPhaseNo = 1;
    dev.m_nBuildingNo = 2;
    dev.m_nUnitNo = 3;
    dev.m_nRoomNo = 101;
    dev.m_nExtensionNo = 10 + kind;
    dev.m_nDoorButtonNo = 4;
    dev.m_strRelationIp = QStringLiteral("10.0.0.%1").arg(kind);
    return dev;
}

class RelationsTest : public EngineTest
{
    Q_OBJECT
private slots:
    void init() { begin(); }
    void cleanup()
    {
        // The engine has logged the stations out itself.
        QCOMPARE(SiteControl::openSessions(), 0);
        end();
    }

    void tellsAStationItsPlaceAndItsNeighbours_data()
    {
        QTest::addColumn<QString>("device");
        QTest::addColumn<int>("kind");
        QTest::addColumn<QString>("ownPlace");
        QTest::addColumn<QString>("management");
        QTest::addColumn<bool>("getsProtocol");
        // The %1 is filled in later with the extension of the station under test. The stations at
        // .41 and .42 keep the older class and protocol names, the one at .43 the newer.
        const QString older = "3 10.0.0.3 ManagerStation VLR-V1 0 | Park 1/0/-/0 %1 ManagerStation";
        const QString newer = "3 10.0.0.3 VIC-ManagerStation VLR-V3 0 | Park 1/0/-/0 %1 VIC-ManagerStation";
        QTest::newRow("door station")
            << "192.168.61.41" << int(STATION_DOOR) << "Park 1/2/3/0 10 VIC-OutDoorStation" << older << true;
        QTest::newRow("indoor station") << "192.168.61.43" << int(STATION_INDOOR)
                                        << "Park 1/2/3/101 11 VIC-InDoorStation" << newer << false;
        QTest::newRow("zone station") << "192.168.61.42" << int(STATION_ZONE)
                                      << "Park 1/0/-/0 12 VIC-ResidentialDoorStation" << older << true;
        // Of the whole place, a management station keeps just the compound; even the phase is 0.
        QTest::newRow("management station")
            << "192.168.61.43" << int(STATION_MANAGEMENT) << "Park 0/0/-/0 0 " << newer << false;
    }
    void tellsAStationItsPlaceAndItsNeighbours()
    {
        QFETCH(QString, device);
        QFETCH(int, kind);
        QFETCH(QString, management);
        QFETCH(bool, getsProtocol);
        CUIDeviceBean dev = station(kind, EngineRun::loggedIn(device));
        for (int related = STATION_DOOR; related <= STATION_UNKNOWN; ++related)
            dev.m_vecRelatedDev.append(station(related));
        const auto result = m_run->carryOut([&](Engine& engine) { engine.slotConfigRelation(dev); });

        QCOMPARE(m_run->running.value(0).m_enOperateStatus, qint64(OPERATE_STATUS_RELATION_CONFIGURING));
        // The flag is false even on success here; the status tells the outcome.
        QVERIFY(!result.flag);
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_RELATION_CFG_SUCCEED));
        // The bean comes back without a session, so whoever uses the station next has to log in
        // again.
        QCOMPARE(result.dev.m_nLoginState, int(LOGIN_STATE_FAILED));
        QVERIFY(!result.dev.m_lpUserID);

        const DeviceControl control = SiteControl::device(device);
        QTEST(place(control.location().location, control.location().unit), "ownPlace");
        QStringList entries;
        for (const KeptRelation& relation : control.relatedStations())
            entries.append(entry(relation));
        // The zone and management entries carry this extension in place of their own 12 and 13:
        // for an indoor station, kind 1, both show 11. Only the indoor entry keeps its button 4,
        // and the unknown kind keeps just number and address.
        const int own = 10 + kind;
        const QStringList expected{
            "0 10.0.0.0 VIC-OutDoorStation VLR-V3 0 | Park 1/2/3/0 10 VIC-OutDoorStation",
            "1 10.0.0.1 VIC-InDoorStation VLR-V3 4 | Park 1/2/3/101 11 VIC-InDoorStation",
            QStringLiteral("2 10.0.0.2 VIC-OutDoorStation VLR-V3 0 | Park 1/0/-/0 %1 "
                           "VIC-ResidentialDoorStation")
                .arg(own),
            management.arg(own), "4 10.0.0.4   0 |  0/0/-/0 0 "};
        QCOMPARE(entries, expected);
        QCOMPARE(control.record(IntercomProtocolRecord).contains("VLR-V1"), getsProtocol);
    }

    void sendsManyNeighboursInPortions()
    {
        CUIDeviceBean dev = station(STATION_DOOR, EngineRun::loggedIn("192.168.61.41"));
        // The device keeps 63 of these 70 characters. The 65 neighbours need two calls, and their
        // numbers run on from 0 to 64 across both.
        dev.m_strCommunity = QString(70, QChar('x'));
        dev.m_vecRelatedDev.fill(station(STATION_INDOOR), 65);
        for (int round = 1; round <= 2; ++round) {
            // The first round ends with its session logged out, so the second needs a new one.
            CUIDeviceBean copy = dev;
            if (round == 2)
                copy.m_lpUserID = EngineRun::loggedIn("192.168.61.41").m_lpUserID;
            const auto result = m_run->carryOut([&](Engine& engine) { engine.slotConfigRelation(copy); });
            QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_RELATION_CFG_SUCCEED));
            // The calls add up over the rounds: 2 after the first, 4 after the second.
            QCOMPARE(SiteControl::calls("KAVRIX_AddRelatedDeviceInfo"), 2 * round);
            const DeviceControl control = SiteControl::device("192.168.61.41");
            // The second round replaces what the first has left.
            QCOMPARE(control.relatedStations().size(), 65);
            QCOMPARE(control.relatedStations().last().station.sequence, 64);
            QCOMPARE(recordText(control.location().location.compound), QString(63, QChar('x')));
        }
    }

    void saysWhatAStationHasNotTaken_data()
    {
        QTest::addColumn<QString>("function");
        QTest::addColumn<bool>("single"); ///< one entry among many instead of the whole call
        QTest::addColumn<int>("related");
        QTest::addColumn<int>("status");
        QTest::addColumn<int>("additions");
        const int done = OPERATE_STATUS_RELATION_CFG_SUCCEED;
        const int failed = OPERATE_STATUS_RELATION_CFG_FAILED;
        QTest::newRow("nothing to add") << "" << false << 0 << done << 0;
        // A refused removal or protocol doesn't spoil the result. A refused place keeps any entry
        // from being added, a refused first portion stops the second, and a single refused entry
        // still lets both go out but counts as a failure.
        QTest::newRow("removal") << "KAVRIX_DelAllRelatedDeviceInfo" << false << 1 << done << 1;
        QTest::newRow("place") << "KAVRIX_SetDeviceLocationInfo" << false << 1 << failed << 0;
        QTest::newRow("first portion") << "KAVRIX_AddRelatedDeviceInfo" << false << 65 << failed << 1;
        QTest::newRow("one entry") << "KAVRIX_AddRelatedDeviceInfo" << true << 65 << failed << 2;
        QTest::newRow("protocol") << "KAVRIX_HttpSendWithWait" << false << 1 << done << 1;
    }
    void saysWhatAStationHasNotTaken()
    {
        QFETCH(QString, function);
        QFETCH(bool, single);
        QFETCH(int, related);
        QFETCH(int, status);
        const QByteArray name = function.toLatin1();
        Fault fault(name.constData());
        // Instead of failing the call, the first branch rewrites its results so that only entry 30
        // reports code 7.
        if (single)
            fault.next(1).alters(
                [](void* results, int) { static_cast<KAVRIX_RELATED_RESULT_S*>(results)[30].code = 7; });
        else
            fault.failsWith(10);
        CUIDeviceBean dev = station(STATION_DOOR, EngineRun::loggedIn("192.168.61.41"));
        dev.m_vecRelatedDev.fill(station(STATION_INDOOR), related);
        if (!function.isEmpty())
            SiteControl::inject(fault);
        const auto result = m_run->carryOut([&](Engine& engine) { engine.slotConfigRelation(dev); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(status));
        QTEST(SiteControl::calls("KAVRIX_AddRelatedDeviceInfo"), "additions");
        // The HTTP request goes out once in every row, even after the place or an entry was
        // refused.
        QCOMPARE(SiteControl::calls("KAVRIX_HttpSendWithWait"), 1);
    }
};

QTEST_GUILESS_MAIN(RelationsTest)
#include "Relations.moc"
