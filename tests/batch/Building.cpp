/*
 * Follows a building template, a CSV file with one line per station, to what the simulated
 * intercom stations then hold: their location, the stations they call and their IP address. Two
 * tests look at ImportBackground alone; the others write a file to m_path, let run carry out a
 * CBuildingSetup and compare the text it makes from the signals, such as "relations 2/3, addresses
 * 2/2" for succeeded and failed. Afterwards they ask the devices themselves. Lines are matched to
 * stations by serial number, or by address if the file has no serial number at all.
 */
#include "batch/CBuildingSetup.h"
#include "batch/ImportBackground.h"
#include "device/RecordText.h"
#include "support/Files.h"
#include "support/PageRun.h"

/// From a building template to the intercom stations of the simulated site.
class BuildingTest : public QObject
{
    Q_OBJECT
private slots:
    // The path lies in the folder of the new PageRun, so the file does not exist until a test
    // writes it.
    void init()
    {
        m_page = std::make_unique<PageRun>();
        m_path = m_page->folder.path() + "building.csv";
    }
    void cleanup() { m_page.reset(); }

    void writesTheTemplate()
    {
        QVERIFY(ImportBackground::writeTemplate(m_path));
        // The text begins with the UTF-8 byte order mark. The heading of the device type contains
        // quotation marks itself, which CSV writes doubled inside a quoted field.
        QCOMPARE(readFile(m_path),
                 QByteArray("\xEF\xBB\xBFSerial No.,IP(*),Subnet Mask(*),Gateway(*),\"\"\"Device Type(Indoor "
                            "Station Door Station Zone Station Management Station)(*)\"\"\",Residential "
                            "Compound(0 to 21 characters),Phase,Building,Unit,Room,Extension Station,Linked "
                            "Door Station Button No.\n"));
        // The template now exists as a file, so no folder can lie below that path and writing has
        // to fail.
        QVERIFY(!ImportBackground::writeTemplate(m_path + "/no/folder"));
    }

    void findsRelatedStations()
    {
        writeFile(m_path, "header\n"
                          ",10.0.0.1,,,Indoor Station,A,1,2,3,101\n" // the line as a door station holds
                          ",10.0.0.1,,,Door Station,A,1,2,3\n"
                          ",10.0.0.2,,,An Indoor Station here,A,1,2,3,102,4,5\n"
                          ",10.0.0.3,,,Indoor Station,A,1,2,4,101\n"
                          ",10.0.0.4,,,Zone Station,A,1\n"
                          ",10.0.0.5,,,Management Station,A,1\n"
                          ",10.0.0.6,,,Management Station,A,2\n"
                          ",10.0.0.7,,,Indoor Station,B,1,2,3,101\n"
                          ",10.0.0.8,,,indoor station,A,1,2,3,103\n"
                          ",10.0.0.9,,,Indoor Station,A,,,,,1,1\n"
                          ",10.0.0.300,,,Indoor Station,A,1,2,3,104\n"
                          ",10.0.0.301,,,Management Station,A,1\n");
        QList<CUIDeviceBean> devices;
        // Hosts 1 to 9 exist as devices. The lines for 300 and 301 therefore have no station in
        // the list.
        for (int host = 1; host <= 9; ++host) {
            devices.append(CUIDeviceBean());
            devices.last().m_strIp = QString("10.0.0.%1").arg(host);
        }
        ImportBackground reader;
        QStringList found;
        QList<int> left;
        connect(
            &reader, &ImportBackground::sigStartConfig, this,
            [&](QList<CUIDeviceBean>& stations, int byIp, int unmatched, int unreachable) {
                // No line has a serial number, so the reader must report that it matched by
                // address.
                QVERIFY(byIp);
                left << unmatched << unreachable;
                for (const CUIDeviceBean& station : stations) {
                    // Cuts off the seven characters "10.0.0." and keeps the host, which makes the
                    // expected lists short.
                    found << QString("%1 ext %2:").arg(station.m_strIp.mid(7)).arg(station.m_nExtensionNo);
                    for (const CUIDeviceBean& related : station.m_vecRelatedDev)
                        found.last() += ' ' + related.m_strRelationIp.mid(7);
                }
            });
        reader.setDevList(devices);
        reader.slotImportFile(m_path);
        // Door station 1 gets the indoor stations 1 and 2 of its unit and management station 5 of
        // its phase. Indoor station 2 gets zone station 4, door station 1 and management station
        // 5; station 3 lives in another unit and has no door station. Zone station 4 gets the
        // indoor stations of the whole phase. Station 7 is alone in compound B. Station 8 drops
        // out because its type is written in small letters.
        QCOMPARE(found, (QStringList{"1 ext -1: 1 2 5", "2 ext 4: 4 1 5", "3 ext -1: 4 5",
                                     "4 ext -1: 1 2 3 5", "7 ext -1:"}));
        QCOMPARE(left, (QList<int>{2, 1}));
    }

    void saysWhyNothingWasSent()
    {
        const auto stations = PageRun::devices({41});
        QCOMPARE(run({}), QString("failure 0"));
        // The file has not been written yet. A missing file and one with nothing but a header give
        // the same failure.
        QCOMPARE(run(stations), QString("failure 1"));
        writeFile(m_path, "header\n");
        QCOMPARE(run(stations), QString("failure 1"));
        // One serial number anywhere, and addresses no longer find a station.
        writeFile(m_path, "header\n,192.168.61.41,,,Door Station,A,1\nX,10.0.0.1,,,Management Station,A,1\n");
        QCOMPARE(run(stations), QString("failure 2"));
    }

    // With no serial number in the file an address says which station is meant, not where it
    // should move. The result then has no part about addresses, and no address is written.
    void leavesAddressesAloneWithoutSerialNumbers()
    {
        writeFile(m_path, "header\n,192.168.61.41,,,Door Station,A,1,2,3\n"
                          ",192.168.61.43,,,Indoor Station,A,1,2,3,101\n"
                          ",192.168.61.44,,,Indoor Station,A,1,2,3,102\n");
        // Station 42 is chosen but has no line; it counts neither as succeeded nor as failed.
        QCOMPARE(run(PageRun::devices({41, 42, 43, 44})), QString("relations 3/0"));
        // The last two values are 20 plus one third and two thirds of the remaining 80, cut to
        // whole numbers: 46 and 73.
        QCOMPARE(m_progress, (QList<int>{20, 20, 46, 73}));
        QCOMPARE(PageRun::device(41).relatedStations().size(), 2);
        QCOMPARE(PageRun::device(44).location().location.room, 102);
        QCOMPARE(SiteControl::calls("KAVRIX_ModifyDeviceAddr"), 0);
    }

    // Each line tests something else: 41 moves, 42 has a subnet mask with a gap, 43 fails to store
    // its location, 44 asks for an address it cannot get, and the last line has an incomplete
    // address and no station.
    void movesEveryStationWithAUsableLine()
    {
        auto stations = PageRun::devices({41, 42, 43, 44});
        for (CUIDeviceBean& station : stations)
            station.m_lDevType = DT_INDOOR_STATION_6;
        m_page->runner.setListed({}, [stations] { return stations; });
        writeFile(m_path, QString("header\n"
                                  "%1,192.168.61.141,255.255.255.0,192.168.61.1,Door Station,A,1,2,3\n"
                                  "%2,192.168.61.142,255.0.255.0,192.168.61.1,Zone Station,A,1\n"
                                  "%3,192.168.61.143,255.255.255.0,192.168.61.1,Indoor Station,A,1,2,3,101\n"
                                  "%4,192.168.61.11,255.255.255.0,192.168.61.1,Indoor Station,A,1,2,3,102\n"
                                  "M,192.168.61,255.255.255.0,192.168.61.1,Management Station,A,1\n")
                              .arg(stations[0].m_strSerialNum, stations[1].m_strSerialNum,
                                   stations[2].m_strSerialNum, stations[3].m_strSerialNum)
                              .toUtf8());
        // Affects the location of one station. Its relations count as failed, yet its address
        // still changes to 143: the two steps are counted separately.
        SiteControl::inject(Fault("KAVRIX_SetDeviceLocationInfo").of("192.168.61.43").failsWith(10));
        // Relations succeed for 41 and 44 and fail for 42, 43 and the line without a station.
        // Addresses succeed for 41 and 43 and fail for 42 and 44.
        QCOMPARE(run(stations), QString("relations 2/3, addresses 2/2"));
        // The others go on calling the zone station, which keeps its address.
        QStringList called;
        for (const KeptRelation& relation : PageRun::device(44).relatedStations())
            called << recordText(relation.station.address);
        // Station 44 is told the new address of the door station, 141, but the old one of the zone
        // station, because that one does not move.
        QCOMPARE(called, (QStringList{"192.168.61.42", "192.168.61.141"}));
        // Looks the stations up by serial number, since their addresses are what changes. mid(11)
        // keeps the host part.
        const auto hosts = [&] {
            QStringList hosts;
            for (const CUIDeviceBean& station : stations)
                hosts << SiteControl::deviceWithSerial(station.m_strSerialNum).address().mid(11);
            return hosts;
        };
        QTRY_COMPARE_WITH_TIMEOUT(hosts(), (QStringList{"141", "42", "143", "44"}), 30000);
        // The line with the bad mask is refused before anything is sent, so there is not even a
        // login.
        QCOMPARE(PageRun::device(42).calls("KAVRIX_Login_V30"), 0);
        QCOMPARE(m_page->statuses.values(), (QList<int>{72, 37, 73, OPERATE_STATUS_MODIFY_IP_CONFLICT}));
        // The two failed relations are this station and the line without a station. Lines of
        // listed stations that were not chosen are not counted as failed.
        QCOMPARE(run({stations[1]}), QString("relations 0/2, addresses 0/1"));
    }

    // The file keeps the first 15 digits of a long serial number and has zeros after them, as
    // spreadsheets do: ...12310001 becomes ...12300000. The two long numbers still differ in the
    // fifteenth digit, 3 against 4, so each line finds one station. A serial number with letters
    // is not rounded and matches as it is.
    void findsStationsWhoseSerialNumbersASpreadsheetHasRounded()
    {
        SiteControl::load(R"({"devices": [
            {"address": "192.168.61.41", "type": 4, "serial": "21023580000012310001", "profile": "door"},
            {"address": "192.168.61.43", "type": 6, "serial": "21023580000012410001", "profile": "door"},
            {"address": "192.168.61.44", "type": 6, "serial": "SIM00060", "profile": "door"}]})");
        writeFile(
            m_path,
            "header\n"
            "21023580000012300000,192.168.61.141,255.255.255.0,192.168.61.1,Door Station,A,1,2,3\n"
            "21023580000012400000,192.168.61.143,255.255.255.0,192.168.61.1,Indoor Station,A,1,2,3,101\n"
            "SIM00060,192.168.61.144,255.255.255.0,192.168.61.1,Indoor Station,A,1,2,3,102\n");
        QCOMPARE(run(PageRun::devices({41, 43, 44})), QString("relations 3/0, addresses 3/0"));
        QTRY_VERIFY_WITH_TIMEOUT(PageRun::device(141) && PageRun::device(143) && PageRun::device(144), 30000);
    }

    void saysHowManyLinesHaveNoStation()
    {
        auto stations = PageRun::devices({41, 43, 44});
        stations[2].m_lDevType = DT_INDOOR_STATION_6;
        const QString line = "%1,192.168.61.%2,255.255.255.0,192.168.61.1,%3,A,1,2,3,%4\n";
        const QString door = line.arg(stations[0].m_strSerialNum, "141", "Door Station", "");
        // Chained arg calls fill the lowest placeholder left, so host serves twice: as the last
        // part of the address and as the room number.
        const auto indoor = [&](const QString& serial, int host) {
            return line.arg(serial).arg(host).arg("Indoor Station").arg(host);
        };
        // The runner's list is longer than the choice passed to run, so the setup can tell a
        // station that was not chosen from a serial number nobody has.
        m_page->runner.setListed({}, [listed = stations + PageRun::devices({34})] { return listed; });
        // One station has two lines, a line has lost its serial number, and the last station is not chosen.
        writeFile(m_path,
                  ("header\n" + door + indoor(stations[1].m_strSerialNum, 143) +
                   indoor(stations[1].m_strSerialNum, 145) + indoor("2.10236E+14", 146) +
                   indoor(stations[2].m_strSerialNum, 144) + ",192.168.61.140,,,Management Station,A,1\n")
                      .toUtf8());
        QCOMPARE(run(stations.mid(0, 2)), QString("relations 2/2, addresses 2/2"));
        // The station of the lost serial number has not moved, so nobody is told to call its new address.
        QStringList called;
        for (const KeptRelation& relation :
             SiteControl::deviceWithSerial(stations[0].m_strSerialNum).relatedStations())
            called << recordText(relation.station.address).mid(11);
        // Host 146 is missing, while 144 is present although its station was not among those
        // chosen.
        QCOMPARE(called, (QStringList{"143", "145", "144", "140"}));

        // At the other address is a recorder.
        writeFile(m_path, "header\n,192.168.61.42,,,Door Station,A,1,2,3\n"
                          ",192.168.61.34,,,Indoor Station,A,1,2,3,101\n");
        // Host 34 is in the list but is no intercom station, so its line counts as failed and the
        // door station alone succeeds.
        QCOMPARE(run(PageRun::devices({42})), QString("relations 1/1"));
    }

private:
    // Runs one setup to its end and returns its outcome as text. Both kinds of ending append to
    // the same string, so a setup that reported twice would show it. The part about addresses
    // appears only if the setup reports a tally for them, and "no end" means that it was still
    // running after 30 seconds.
    QString run(const QList<CUIDeviceBean>& stations)
    {
        CBuildingSetup setup(m_page->runner, m_page->engine());
        QString end;
        m_progress.clear();
        // The engine's address results reach the setup through this connection; it has to be made
        // before start, like the others.
        connect(m_page->engine(), &CCfgCenterThread::sigDevCfgMdfIPResult, &setup,
                &CBuildingSetup::takeAddressResult);
        connect(&setup, &CBuildingSetup::sigUpdateDevState, m_page.get(), &PageRun::note);
        connect(&setup, &CBuildingSetup::sigProgress, this, [&](int percent) { m_progress << percent; });
        connect(&setup, &CBuildingSetup::sigImportFaild, this,
                [&](int failure) { end += QString("failure %1").arg(failure); });
        connect(&setup, &CBuildingSetup::sigFinished, this,
                [&](const ChangeTally& relations, const std::optional<ChangeTally>& addresses) {
                    end += QString("relations %1/%2").arg(relations.succeeded).arg(relations.failed);
                    if (addresses)
                        end += QString(", addresses %1/%2").arg(addresses->succeeded).arg(addresses->failed);
                });
        setup.start(m_path, stations);
        return QTest::qWaitFor([&] { return !setup.isRunning(); }, 30000) ? end : "no end";
    }

    std::unique_ptr<PageRun> m_page;
    QString m_path;
    QList<int> m_progress;
};

QTEST_GUILESS_MAIN(BuildingTest)
#include "Building.moc"
