/*
 * Exports device settings to a file, edits the file and imports it again, then checks the end
 * text, the device statuses and the records the simulated devices hold. run() starts a flow and
 * waits for its end text and for the logins to close. That text comes from sigExportEnd, or, for
 * imports of names and on-screen display, is made here by adding up sigImportResult until the
 * number expected from sigSetDevList is reached. The signal handlers and run() share m_ends and
 * m_kind, so run() prepares both before it starts a flow.
 */
#include "base/LocalText.h"
#include "batch/CSettingsFiles.h"
#include "batch/LineOwners.h"
#include "device/RecordText.h"
#include "support/Files.h"
#include "support/PageRun.h"

using Files = CSettingsFiles;
using Lines = QList<QStringList>;
using Statuses = QMap<qint64, int>;

/// Settings files to the devices of the simulated site and back.
class SettingsFilesTest : public QObject
{
    Q_OBJECT
private slots:
    void init()
    {
        // The page comes first because the files object is built on its runner and engine. Each
        // test gets a new pair, so statuses and injected settings are looked at from a fresh page.
        m_page = std::make_unique<PageRun>();
        m_path = m_page->folder.path() + "settings.csv";
        m_files = std::make_unique<Files>(m_page->runner, m_page->engine());
        connect(m_files.get(), &Files::sigUpdateDevState, m_page.get(), &PageRun::note);
        connect(m_files.get(), &Files::sigExportEnd, this, [this](const QString& text, ULONG kind) {
            // The text of completed(8, 0) contains ", 0 " and must come with EXPORT_END_NOTE; that
            // of completed(1, 1) does not and must come with another kind. A mismatch adds a
            // second text, so the joined result of run() no longer equals what the test expects.
            m_ends << text;
            // An end that is no error is shown in green.
            if ((kind == EXPORT_END_NOTE) != text.contains(", 0 "))
                m_ends << "in the wrong colour";
        });
        // The device list arrives before the results and sets how many to wait for: one per device
        // for names, one per channel for the on-screen display. A camera with one channel and one
        // with four give 5.
        connect(m_files.get(), &Files::sigSetDevList, this, [this](const QList<CUIDeviceBean>& devices) {
            m_expected = m_succeeded = m_failed = 0;
            for (const CUIDeviceBean& dev : devices)
                m_expected += m_kind == Files::OsdSettings ? int(dev.m_lChannelNum) : 1;
        });
        connect(m_files.get(), &Files::sigImportResult, this, [this](OPERATE_STATUS_E status, int count) {
            (status == OPERATE_STATUS_IMPORT_SUCCEED ? m_succeeded : m_failed) += count;
            // A result can carry a count above one, so the sum may jump past the expected number.
            // A result that arrives after the end adds another text, which makes run() return two
            // texts joined by a bar.
            if (m_succeeded + m_failed >= m_expected)
                m_ends << QString("%1 of %2").arg(m_succeeded).arg(m_succeeded + m_failed);
        });
    }
    void cleanup()
    {
        // The files object goes before the page whose runner and engine it was given.
        m_files.reset();
        m_page.reset();
    }

    void importsNames()
    {
        const auto devices = PageRun::devices({11, 12, 13, 14, 15, 16, 17, 31});
        QCOMPARE(run({Files::DeviceNames, true, m_path}, devices), completed(8, 0));
        Lines lines = read();
        QCOMPARE(lines[4][3], QString("Lobby, north"));
        lines[1][3] = QString(21, u'门');
        lines[2][3] = QString(22, u'门');
        // Device 15 loses its line through the foreign address, and device 16 through a filled
        // cell too many, as an unquoted comma in a name would cause. Both keep their names and get
        // status 29. The blank extra cells of the following line do no harm.
        lines[5][0] = "192.168.61.99";
        lines[6] << "rest of a name";
        lines[7] << ""
                 << "";
        // Device 31 now has two lines, of which the later one counts. The zero character in its
        // name arrives at the device as a space.
        lines << lines[8];
        lines.last()[3] = QString("The") + QChar(0) + "later line";
        // The cells are joined without quoting, so the one name with a comma gets its quotes by
        // hand. The text goes out in GBK with CRLF line ends, which the import has to recognise by
        // itself.
        QStringList text;
        for (const QStringList& line : lines)
            text << line.join(',').replace("Lobby, north", "\"Lobby, south\"");
        writeFile(m_path, toGbk(text.join("\r\n")));

        QCOMPARE(run({Files::DeviceNames, false, m_path}, devices), QString("5 of 8"));
        QStringList names;
        for (const CUIDeviceBean& dev : devices)
            names << PageRun::device(int(dev.m_lDevId)).name();
        QCOMPARE(names, (QStringList{QString(21, u'门'), "Gate 2", "大门", "Lobby, south", "Cellar", "Yard",
                                     "Loading bay", "The later line"}));
        // The map is sorted by device id, so the values stand in the order of the list: 28 for the
        // five imported names, 65 for the long one and 29 for the two devices without a usable
        // line.
        QCOMPARE(m_page->statuses.values(), (QList<int>{28, 65, 28, 28, 29, 29, 28, 28}));
    }

    void importsTheOnScreenDisplay()
    {
        // The second camera has four channels, one of them offline.
        const auto devices = PageRun::devices({11, 16});
        run({Files::OsdSettings, true, m_path}, devices);
        Lines lines = read();
        // The headers, one line for the first camera and three for the online channels of the
        // second make five.
        QCOMPARE(lines.size(), 5);
        // The first ten cells name the device and channel and hold the style; seven cells follow
        // for each text. Area 2 is index 1 in the record, and the last cell, 34, becomes a y of
        // 3400.
        lines[1] = lines[1].mid(0, 10) + QStringList{"2", "1", "1", "大门, east", "1", "12", "34"};
        QVERIFY(CListFile::write(m_path, lines, false));

        // The offline channel has no line but still counts as a failure: 1 + 3 succeed out of 1 +
        // 4.
        QCOMPARE(run({Files::OsdSettings, false, m_path}, devices), QString("4 of 5"));
        const auto area =
            PageRun::device(11).record<KAVRIX_OSD_CONTENT_S>(KAVRIX_GET_OSD_CONTENT_CFG, 1).areas[1];
        QCOMPARE(recordText(area.contents[0].text), QString("大门, east"));
        QCOMPARE(area.y, 3400u);
        // A second export must give back the edited line cell by cell, so what the import scales
        // or converts is undone exactly.
        run({Files::OsdSettings, true, m_path}, devices);
        QCOMPARE(read(), lines);

        // More lines than channels must not end the count early.
        QVERIFY(CListFile::write(m_path, {lines[0], lines[1], lines[1], lines[1]}, false));
        // Three lines for the first camera's single channel succeed, and the four channels of the
        // second camera, which have no line, fail: 3 of 3 + 4.
        QCOMPARE(run({Files::OsdSettings, false, m_path}, devices), QString("3 of 7"));
    }

    void theLaterLineForAChannelWins()
    {
        const auto devices = PageRun::devices({11});
        run({Files::OsdSettings, true, m_path}, devices);
        const Lines exported = read();
        Lines lines{exported[0]};
        for (const char* text : {"Earlier", "Later"})
            lines << exported[1].mid(0, 10) + QStringList{"2", "1", "1", text, "1", "12", "34"};
        QVERIFY(CListFile::write(m_path, lines, false));
        // Whichever line reaches the device first is written slowly.
        SiteControl::inject(Fault("KAVRIX_SetDevConfig").next(1).takes(5));

        // Both lines are sent and counted. If they were sent side by side, the delayed first write
        // could land last and leave "Earlier" on the device.
        QCOMPARE(run({Files::OsdSettings, false, m_path}, devices), QString("2 of 2"));
        const auto content = PageRun::device(11).record<KAVRIX_OSD_CONTENT_S>(KAVRIX_GET_OSD_CONTENT_CFG, 1);
        QCOMPARE(recordText(content.areas[1].contents[0].text), QString("Later"));
    }

    void sendsTheManyLinesOfOneDeviceInTurn()
    {
        const auto devices = PageRun::devices({11});
        run({Files::OsdSettings, true, m_path}, devices);
        const Lines lines = read();
        QVERIFY(
            CListFile::write(m_path, Lines{lines[0]} + QVector<QStringList>(200, lines[1]).toList(), false));
        // This counter runs on over both imports: it stands at 200 after the first, so a value
        // above 200 shows that the second has begun and one below 400 that it was cut short.
        const auto written = [] {
            return SiteControl::calls("KAVRIX_SetDevConfig", KAVRIX_SET_OSD_CONTENT_CFG);
        };
        QCOMPARE(run({Files::OsdSettings, false, m_path}, devices), QString("200 of 200"));
        QCOMPARE(written(), 200);

        // A stop behind the first lines leaves the rest unsent, and no login open.
        connect(
            m_files.get(), &Files::sigImportOSDCfg, this, [this] { m_files->stop(); }, Qt::QueuedConnection);
        // run() is of no use here, as it waits for an end text and a stopped import need not give
        // one. The stop itself is queued, so it runs from the event loop and not in the middle of
        // the signal's emission.
        m_files->start({Files::OsdSettings, false, m_path}, devices);
        QTRY_VERIFY_WITH_TIMEOUT(written() > 200 && SiteControl::openSessions() == 0, 30000);
        QVERIFY(written() < 400);
    }

    void countsDevicesThatFailTheFirstLogin()
    {
        auto devices = PageRun::devices({11, 16});
        // The login to this device fails, so its four channels can only be counted from the number
        // in the list. They appear as 4 failures in the export and as 4 of the 5 results in the
        // import.
        devices[1].m_strPassword = "wrong";
        devices[1].m_lChannelNum = 4;
        QCOMPARE(run({Files::DeviceNames, true, m_path}, devices), completed(1, 1));
        QCOMPARE(run({Files::DeviceNames, false, m_path}, devices), QString("1 of 2"));
        QCOMPARE(run({Files::OsdSettings, true, m_path}, devices),
                 completed(1, 4).replace("device", "channel"));
        QCOMPARE(run({Files::OsdSettings, false, m_path}, devices), QString("1 of 5"));
        QCOMPARE(m_page->statuses.values(), (QList<int>{28, 1}));
        // With the failing device gone the count starts anew; a remainder of the run before would
        // show up in the total.
        QCOMPARE(run({Files::OsdSettings, false, m_path}, devices.mid(0, 1)), QString("1 of 1"));
    }

    void keepsOsdLinesInsideTheirRecords()
    {
        const QStringList style{"ip", "serial", "1", "", "1", "2", "255", "x", "", "5"};
        // Builds the seven cells of one text: the area number comes first, the text fourth and the
        // position last.
        const auto group = [](const char* area, const QString& text, const char* x = "1") {
            return QStringList{area, "7", "1", text, "1", x, "2"};
        };
        // Both groups for area 3 are kept as its first and second text, and the later position
        // wins: x is 50 times 100, not 1 times 100. The text of 23 characters is cut to 22. Area
        // numbers 0, 9, -1, blank and 4294967295 must not turn into an index, and the group for
        // area 1 is the ninth, one more than is read.
        const stOSDImportInfo info =
            osdOfLine(style + group("3", "first") + group("3", QString(23, u'门'), "50") +
                      group("0", "none") + group("9", "none") + group("-1", "none") + group("", "") +
                      group("8", "eighth") + group("4294967295", "none") + group("1", "ninth"));
        QCOMPARE(info.m_stStyle.dateFormat, 100u);
        QCOMPARE(info.m_stStyle.minMargin, 0u);
        QCOMPARE(info.m_stStyle.timeFormat, 5u);
        const KAVRIX_OSD_AREA_S* areas = info.m_stContent.areas;
        QCOMPARE(recordText(areas[2].contents[0].text), QString("first"));
        QCOMPARE(recordText(areas[2].contents[1].text), QString(22, u'门'));
        QCOMPARE(areas[2].x, 5000u);
        QList<int> enabled;
        for (const KAVRIX_OSD_AREA_S& area : info.m_stContent.areas)
            enabled << area.enabled;
        // Index 2 is area 3 and index 7 is area 8. Index 8 exists in the record, yet the group for
        // area 9 has not enabled it.
        QCOMPARE(enabled.mid(0, 9), (QList<int>{0, 0, 1, 0, 0, 0, 0, 1, 0}));
        // The first line is passed over as the headers and the second has nine cells where ten are
        // needed, so one line remains under the address and serial number.
        QCOMPARE(osdLinesByDevice({style, style.mid(0, 9), style}).value({"ip", "serial"}).size(), 1);
    }

    void takesServersThereAndBack_data()
    {
        // "cell" is the column the test overwrites with a text of its own, for instance 4 for
        // "Camera No." under KRT. "protocolCode" is what the camera's record must hold after the
        // import.
        QTest::addColumn<int>("protocol");
        QTest::addColumn<QByteArray>("exported");
        QTest::addColumn<int>("cell");
        QTest::addColumn<int>("protocolCode");
        QTest::newRow("KRT") << 0
                             << QByteArray(
                                    "Intelligent Server:Platform Communication Type KRT\n"
                                    "IP(*),Serial No.(*),Server IP,Server Port,Camera No.,Device No.\n"
                                    "192.168.61.11,SIM00001,192.168.61.1,5073,\"\t0\",\"\tSIM00001\"\n")
                             << 4 << 1;
        QTest::newRow("GA/T1400")
            << 1
            << QByteArray(
                   "Intelligent Server:Platform Communication Type GA/T1400\n"
                   "IP(*),Serial No.(*),Server IP,Server Port,Device ID,Username,Platform Access Code,"
                   "Coordinate Mode,Connection Mode,Report Data Type\n"
                   "192.168.61.11,SIM00001,192.168.61.1,5073,\"\t34020000001190000001\",admin,,0,0,5\n")
            << 4 << 51;
        QTest::newRow("GB/T28181")
            << 2
            << QByteArray(
                   "Management Server:Protocol GB/T28181\n"
                   "IP(*),Serial No.(*),Device ID,Password,Video Channel ID,Audio Channel ID,"
                   "Device Name,Server ID,Server IP,Server Port,Expiration Date(s),Status\n"
                   "192.168.61.11,SIM00001,\"\t34020000001320000001\",,\"\t34020000001310000001\","
                   "\"\t34020000001370000001\",Kamera Süd,\"\t34020000002000000001\",192.168.61.1,5060,3600,"
                   "Online\n")
            << 2 << 1;
        QTest::newRow("ORMIX") << 3
                               << QByteArray(
                                      "Management Server:Protocol ORMIX\n"
                                      "IP(*),Serial No.(*),Device ID,Server IP,Server Port,Status\n"
                                      "192.168.61.11,SIM00001,\"\t34020000001320000001\",192.168.61.1,5060,"
                                      "Online\n")
                               << 2 << 0;
    }
    void takesServersThereAndBack()
    {
        QFETCH(int, protocol);
        QFETCH(QByteArray, exported);
        QFETCH(int, cell);
        const bool intelligent = ServerFile::isIntelligent(protocol);
        const Files::Kind kind = intelligent ? Files::IntelligentServer : Files::ManagementServer;
        const Files::Kind otherKind = intelligent ? Files::ManagementServer : Files::IntelligentServer;
        // The protocol is given for the export alone; an import finds it in the first line of the
        // file.
        const Files::Request exportIt{kind, true, m_path, ServerFile::Protocol(protocol)};
        QCOMPARE(run(exportIt, PageRun::devices({11})), completed(1, 0));
        // The byte order mark in front lets a reader recognise UTF-8, which "Kamera Süd" needs.
        // The permissions matter because these files have columns for passwords and access codes.
        QCOMPARE(readFile(m_path), "\xEF\xBB\xBF" + exported);
        QVERIFY(!(QFile::permissions(m_path) & (QFile::ReadGroup | QFile::ReadOther)));

        Lines lines = read();
        // The import drops the leading tab and the quotes around the text, while the comma stays.
        // The export below puts the tab back but not the quotes, which is why the expected cell
        // differs from this one.
        lines[2][cell] = "\t\"大门, 7\"";
        QVERIFY(CListFile::write(m_path, lines, false));
        // A file of the other kind of server is refused for the device as a whole. With the right
        // kind, device 11 succeeds with status 4, and device 14, which has no line, fails with
        // status 5.
        QCOMPARE(run({otherKind, false, m_path}, PageRun::devices({11})), completed(0, 1));
        QCOMPARE(run({kind, false, m_path}, PageRun::devices({11, 14})), completed(1, 1));
        QCOMPARE(m_page->statuses, (Statuses{{11, 4}, {14, 5}}));
        const DeviceControl camera = PageRun::device(11);
        QTEST(int(intelligent
                      ? camera.record<KAVRIX_INTELLIGENT_SERVER_S>(KAVRIX_GET_INTELLIGENT_SERVER, 1)
                            .platformType
                      : camera.record<KAVRIX_MANAGER_SERVER_S>(KAVRIX_GET_MANAGER_SERVER, 1).protocol),
              "protocolCode");
        run(exportIt, PageRun::devices({11}));
        lines[2][cell] = "\t大门, 7";
        QCOMPARE(read(), lines);
    }

    void leavesEachCameraWhatAServerFileHasNoColumnFor_data()
    {
        QTest::addColumn<int>("protocol");
        QTest::newRow("KRT") << int(ServerFile::Krt);
        QTest::newRow("GA/T1400") << int(ServerFile::Gat1400);
        QTest::newRow("GB/T28181") << int(ServerFile::Gbt28181);
        QTest::newRow("ORMIX") << int(ServerFile::Ormix);
    }
    void leavesEachCameraWhatAServerFileHasNoColumnFor()
    {
        QFETCH(int, protocol);
        const bool intelligent = ServerFile::isIntelligent(protocol);
        const int command = intelligent ? KAVRIX_GET_INTELLIGENT_SERVER : KAVRIX_GET_MANAGER_SERVER;
        const Files::Kind kind = intelligent ? Files::IntelligentServer : Files::ManagementServer;
        const QList<int> hosts{11, 12, 13};
        SiteControl::load(R"({"devices": [
            {"address": "192.168.61.11", "capabilityFile": ["VMServer", "SmartTms"]},
            {"address": "192.168.61.12", "capabilityFile": ["VMServer", "SmartTms"]},
            {"address": "192.168.61.13", "capabilityFile": ["VMServer", "SmartTms"]}]})");
        // Compares the raw bytes of the records, so that fields without a name in the test are
        // covered too.
        const auto records = [&] {
            QList<QByteArray> all;
            for (const int host : hosts)
                all << PageRun::device(host).record(command, 1);
            return all;
        };
        // Each camera gets values of its own, reserved bytes included. A field that an import
        // clears, or fills from another camera's record, then changes the bytes.
        for (const int host : hosts) {
            DeviceControl camera = PageRun::device(host);
            KAVRIX_INTELLIGENT_SERVER_S server{};
            server.value1 = server.value2 = 1;
            // The type and, further down, the manager's protocol already match the file to be
            // imported, since the import sets them and would otherwise change the record rightly.
            server.platformType = protocol == ServerFile::Krt ? OwnProtocol : ImageDatabase;
            setRecordText(server.cameraNo, QString("camera %1").arg(host));
            setRecordText(server.deviceNo, QString("device %1").arg(host));
            setRecordText(server.deviceId, QString::number(host));
            setRecordText(server.userName, QString("user %1").arg(host));
            server.reserved6[0] = uint8_t(host);
            camera.setRecord(KAVRIX_GET_INTELLIGENT_SERVER, 1, server);
            auto manager = camera.record<KAVRIX_MANAGER_SERVER_S>(KAVRIX_GET_MANAGER_SERVER, 1);
            manager.protocol = protocol == ServerFile::Gbt28181;
            manager.serverId[0] = char('0' + host % 10);
            manager.reserved2[0] = uint8_t(host);
            camera.setRecord(KAVRIX_GET_MANAGER_SERVER, 1, manager);
        }
        const QList<QByteArray> before = records();
        // The second round exports what the first import wrote, so a loss that shows only after a
        // full pass is found as well.
        for (int round = 0; round < 2; ++round) {
            const Files::Request exportIt{kind, true, m_path, ServerFile::Protocol(protocol)};
            QCOMPARE(run(exportIt, PageRun::devices(hosts)), completed(3, 0));
            QCOMPARE(run({kind, false, m_path}, PageRun::devices(hosts)), completed(3, 0));
            QVERIFY(records() == before);
        }

        const int written = SiteControl::writtenRecords().size();
        // The fields without a column come from the camera's present record. If that cannot be
        // read, nothing may be written to the camera, so just two of the three writes take place.
        SiteControl::inject(Fault("KAVRIX_GetDevConfig").of("192.168.61.12").command(command).failsWith(10));
        QCOMPARE(run({kind, false, m_path}, PageRun::devices(hosts)), completed(2, 1));
        QCOMPARE(SiteControl::writtenRecords().size(), written + 2);
    }

    void readsOnlyWholeServerLines()
    {
        // Gives a line of exactly the stated number of cells: for 10, the address and serial
        // number and eight times "1". The extra cells come on top.
        const auto line = [](const char* serial, int cells, const QStringList& more = {}) {
            return QStringList{"ip", serial} + QString("1,").repeated(cells - 2).chopped(1).split(',') + more;
        };
        // After the two heading lines, GB/T28181 takes 11 cells without the status or 12 with it.
        // Ten are too few and 13 too many, but the 14 of "padded" pass because the surplus cells
        // are blank.
        const Lines lines{{"GB/T28181", "", ""}, {"headers"},         line("short", 10),
                          line("no status", 11), line("shifted", 13), line("padded", 12, {"", ""})};
        QCOMPARE(ServerFile::linesByCamera(lines, false).size(), 2);
        QVERIFY(ServerFile::linesByCamera(lines, false).contains({"ip", "padded"}));
        QVERIFY(ServerFile::linesByCamera(lines, false).contains({"ip", "no status"}));

        QStringList cells = line("", 10);
        // Cell 6 is the access code. It is cut from 130 to 128 characters and leaves the reserved
        // byte at zero. A blank cell is marked as no code given, which the record can thus tell
        // from a code.
        cells[6] = QString(130, 'x');
        KAVRIX_INTELLIGENT_SERVER_S server = ServerFile::recordOf(ServerFile::Gat1400, cells).m_stIntelligent;
        QCOMPARE(recordText(server.accessCode).size(), 128);
        QVERIFY(server.accessCodeGiven && !server.reserved4[0]);
        cells[6].clear();
        QVERIFY(!ServerFile::recordOf(ServerFile::Gat1400, cells).m_stIntelligent.accessCodeGiven);
    }

    void findsADeviceWhoseSerialNumberASpreadsheetHasRounded_data() { alwaysEnds_data(); }
    void findsADeviceWhoseSerialNumberASpreadsheetHasRounded()
    {
        QFETCH(int, kind);
        const QString camera =
            R"({"address": "192.168.61.%1", "port": %2, "mac": "0600000000%2", "serial": "%3",
            "capabilityFile": ["VMServer", "SmartTms"]})";
        // A spreadsheet keeps 15 digits of a number. The second and third serial number agree in
        // these and differ in the last five, so both become 21023580000012400000, while the first
        // stays distinct.
        const QStringList serials{"21023580000012310001", "21023580000012410001", "21023580000012410002"};
        SiteControl::load(R"({"devices": [)" + camera.arg(11).arg(80).arg(serials[0]) + ',' +
                          camera.arg(12).arg(81).arg(serials[1]) + ',' +
                          camera.arg(12).arg(82).arg(serials[2]) + "]}");
        QList<CUIDeviceBean> cameras{siteDevice("192.168.61.11"), siteDevice("192.168.61.12", 81),
                                     siteDevice("192.168.61.12", 82)};
        for (int i = 0; i < cameras.size(); ++i) {
            // The ids start at 0, so statuses[0] below is that of the first camera.
            cameras[i].m_lDevId = i;
            cameras[i].m_strSerialNum = serials[i];
        }
        const auto protocol = kind == 4 ? ServerFile::Ormix : ServerFile::Krt;
        run({Files::Kind(kind), true, m_path, protocol}, cameras);
        const QByteArray exported = readFile(m_path);
        QCOMPARE(exported.count(",2102358000001"), 3);

        // Six digits can be those of another site's camera at the address.
        QByteArray text = exported;
        for (const QString& serial : serials)
            text.replace(',' + serial.toUtf8(), ",2.10236E+19");
        writeFile(m_path, text);
        QCOMPARE(run({Files::Kind(kind), false, m_path}, cameras),
                 kind <= 2 ? QString("0 of 3") : completed(0, 3));

        text = exported;
        // The last five digits become zeros, as a spreadsheet would save them:
        // 21023580000012310001 turns into 21023580000012300000.
        for (const QString& serial : serials)
            text.replace(serial.mid(15).toUtf8(), "00000");
        writeFile(m_path, text);

        // The number can be that of either device at the second address, whether or not both are chosen.
        m_page->runner.setListed({}, [cameras] { return cameras; });
        // The first camera alone can be told from its rounded number, so one device succeeds and
        // the one or two chosen at the second address fail.
        for (const auto& chosen : {cameras, cameras.mid(0, 2)}) {
            const int others = chosen.size() - 1;
            QCOMPARE(run({Files::Kind(kind), false, m_path}, chosen),
                     kind <= 2 ? QString("1 of %1").arg(chosen.size()) : completed(1, others));
            QCOMPARE(m_page->statuses[0],
                     int(kind <= 2 ? OPERATE_STATUS_IMPORT_SUCCEED : OPERATE_STATUS_OPERATE_SUCCEED));
        }
        // Also when the file has only one of them.
        Lines lines = read();
        lines.removeLast();
        QVERIFY(CListFile::write(m_path, lines, false));
        QCOMPARE(run({Files::Kind(kind), false, m_path}, cameras.mid(1, 1)),
                 kind <= 2 ? QString("0 of 1") : completed(0, 1));
    }

    void knowsWhoseLineItIs_data()
    {
        QTest::addColumn<QStringList>("serials"); // of the listed devices
        QTest::addColumn<QStringList>("cells");
        QTest::addColumn<QStringList>("restored");
        // All three have 16 digits and share the first 15, so "whole" and "neighbour" both round
        // to "even". A "?" in the expected cells marks a line that could belong to more than one
        // listed device.
        const QString whole = "2102358000001234", neighbour = "2102358000001239", even = "2102358000001230";
        const auto row = [](const char* name, const QStringList& serials, const QStringList& cells,
                            const QStringList& restored) {
            QTest::newRow(name) << serials << cells << restored;
        };
        row("rounded", {whole, "SIM1"}, {even, "SIM1", "SIM2"}, {whole, "SIM1", "SIM2"});
        row("to six digits", {whole}, {"2.10236E+15"}, {"2.10236E+15"});
        row("one of two", {whole, neighbour}, {even}, {"?"});
        // The neighbour is accounted for by its own line, which leaves one device for the rounded
        // number.
        row("the other has a line", {whole, neighbour}, {even, neighbour}, {whole, neighbour});
        // The device already has its full number in the file, so the rounded line must come from a
        // device that is not listed and stays as it is. Two rounded lines for one device are
        // likewise left alone, since only one could be its own.
        row("another device's line", {whole}, {even, whole}, {even, whole});
        row("two lines for one device", {whole}, {even, even}, {even, even});
        row("looks rounded", {even, whole}, {even, whole}, {even, whole});
        // One listed number really ends in 0 and the other rounds to it, so neither line can be
        // assigned. In the row before, the full number of the second device has a line and settles
        // both.
        row("looks rounded, beside one that is", {even, whole}, {even, even}, {"?", "?"});
        // The same serial number listed twice is one candidate, not two.
        row("listed twice", {whole, whole}, {even}, {whole});
    }
    void knowsWhoseLineItIs()
    {
        QFETCH(QStringList, serials);
        QFETCH(QStringList, cells);
        QList<CUIDeviceBean> listed;
        for (const QString& serial : serials) {
            listed.append(CUIDeviceBean());
            listed.last().m_strSerialNum = serial;
        }
        Lines lines;
        for (const QString& cell : cells)
            lines.append({cell});
        // restoreSerials changes the lines in place, so they are read back from the same list.
        restoreSerials(lines, {}, listed);
        QStringList restored;
        for (const QStringList& line : qAsConst(lines))
            restored << line.first();
        QTEST(restored, "restored");
    }

    void takesNoOtherLineThanThatWithTheWholeSerialNumber()
    {
        SiteControl::load(R"({"devices": [{"address": "192.168.61.11", "serial": "2102358000001234",
            "capabilityFile": ["VMServer"]}]})");
        CUIDeviceBean camera = siteDevice("192.168.61.11");
        camera.m_strSerialNum = "2102358000001234";
        run({Files::ManagementServer, true, m_path, ServerFile::Ormix}, {camera});
        Lines lines = read();
        // A camera behind the same address has a serial number that looks rounded.
        lines.insert(2, lines.value(2));
        lines[2].replace(1, "2102358000001230");
        lines[2].replace(4, "5061");
        lines.append({camera.m_strIp});
        QVERIFY(CListFile::write(m_path, lines, false));
        QCOMPARE(run({Files::ManagementServer, false, m_path}, {camera}), completed(1, 0));
        QCOMPARE(SiteControl::device("192.168.61.11")
                     .record<KAVRIX_MANAGER_SERVER_S>(KAVRIX_GET_MANAGER_SERVER, 1)
                     .serverPort,
                 5060U);

        // The last line has no serial number, which may not be taken for a blank one.
        camera.m_strSerialNum = " ";
        QCOMPARE(run({Files::ManagementServer, false, m_path}, {camera}), completed(0, 1));
    }

    void readsABlankChoiceAsTheUsualOne()
    {
        const Files::Request exportIt{Files::IntelligentServer, true, m_path, ServerFile::Gat1400};
        QCOMPARE(run(exportIt, PageRun::devices({11})), completed(1, 0));
        const QByteArray exported = readFile(m_path);
        const auto import = [&](const char* choices) {
            // The replaced cells are the last three: coordinate mode, connection mode and report
            // data type. A letter in one of them fails the whole line, while blank or space reads
            // as 0, so the exported 5 becomes 0.
            writeFile(m_path, QByteArray(exported).replace(",0,0,5", choices));
            return run({Files::IntelligentServer, false, m_path}, PageRun::devices({11}));
        };
        QCOMPARE(import(",0,x,5"), completed(0, 1));
        QCOMPARE(import(",, ,"), completed(1, 0));
        const auto server =
            PageRun::device(11).record<KAVRIX_INTELLIGENT_SERVER_S>(KAVRIX_GET_INTELLIGENT_SERVER, 1);
        QCOMPARE(server.reportDataTypes, 0U);
        // The port shows that the rest of the line was still imported.
        QCOMPARE(server.serverPort, 5073U);
    }

    void sendsNoPortThatIsNoNumber()
    {
        const Files::Request exportIt{Files::ManagementServer, true, m_path, ServerFile::Ormix};
        QCOMPARE(run(exportIt, PageRun::devices({11})), completed(1, 0));
        const QByteArray exported = readFile(m_path);
        const DeviceControl camera = SiteControl::device("192.168.61.11");
        const auto port = [&] {
            return camera.record<KAVRIX_MANAGER_SERVER_S>(KAVRIX_GET_MANAGER_SERVER, 1).serverPort;
        };
        QCOMPARE(port(), 5060U);
        for (const char* typed : {"506O", "5,060", "-1", ""}) {
            // The quotes keep "5,060" in one cell; without them it would shift the columns. "506O"
            // ends in a letter. Unlike a choice, a blank port is refused too, and the camera keeps
            // 5060.
            writeFile(m_path, QByteArray(exported).replace(",5060,", QByteArray(",\"") + typed + "\","));
            QCOMPARE(run({Files::ManagementServer, false, m_path}, PageRun::devices({11})), completed(0, 1));
            QCOMPARE(port(), 5060U);
        }
    }

    void exportsTheServersOfDevicesThatHaveThem()
    {
        auto devices = PageRun::devices({11, 13, 14, 15, 17, 21, 41});
        devices[2].m_strPassword = "wrong";
        SiteControl::inject(Fault("KAVRIX_GetDevConfig")
                                .of("192.168.61.17")
                                .command(KAVRIX_GET_MANAGER_SERVER)
                                .failsWith(10));
        Files::Request request{Files::ManagementServer, true, m_path, ServerFile::Ormix};
        QCOMPARE(run(request, devices), completed(3, 4));
        // In the order of the ids: 25 for the three exported devices, 43 for 13 and 15, 1 for the
        // failed login of 14 and 70 for 17, whose record cannot be read. Device 13 is turned down
        // without a login.
        QCOMPARE(m_page->statuses.values(), (QList<int>{25, 43, 1, 43, 70, 25, 25}));
        QCOMPARE(PageRun::device(13).calls("KAVRIX_Login_V30"), 0);
        QCOMPARE(readFile(m_path).count("Offline"), 1);

        QCOMPARE(run(request, PageRun::devices({13})), completed(0, 1));
        // An export without a single success leaves the former file in place: title, headers and
        // three devices. Without the status column each line then has five cells instead of six.
        QCOMPARE(read().size(), 5);
        request.withStatus = false;
        run(request, PageRun::devices({11}));
        QCOMPARE(read()[1].size(), 5);
        QCOMPARE(read()[2].size(), 5);
    }

    void tellsTwoDevicesBehindOneAddressApart()
    {
        QList<CUIDeviceBean> devices = PageRun::devices({20});
        devices << siteDevice("192.168.61.20", 8081);
        devices[1].m_strSerialNum = SiteControl::device("192.168.61.20", 8081).serial();
        const Files::Request servers{Files::ManagementServer, true, m_path, ServerFile::Ormix};
        SiteControl::device("192.168.61.20", 8081).setTrait("capabilityFile", QJsonArray{"VMServer"});
        // The capability is looked up per port: at first just the device at 8081 has it, so the
        // other fails.
        QCOMPARE(run(servers, devices), completed(1, 1));
        PageRun::device(20).setTrait("capabilityFile", QJsonArray{"VMServer"});
        QCOMPARE(run(servers, devices), completed(2, 0));

        run({Files::DeviceNames, true, m_path}, devices);
        // Both names are changed by the same replacement, and the letters A and B show that each
        // device got its own line and not the other's.
        writeFile(m_path, readFile(m_path).replace("Stairs", "Lift"));
        QCOMPARE(run({Files::DeviceNames, false, m_path}, devices), QString("2 of 2"));
        QCOMPARE(PageRun::device(20).name(), QString("Lift A"));
        QCOMPARE(SiteControl::device("192.168.61.20", 8081).name(), QString("Lift B"));
    }

    void givesNoDeviceTheSettingsOfAnother_data() { alwaysEnds_data(); }
    void givesNoDeviceTheSettingsOfAnother()
    {
        QFETCH(int, kind);
        const auto protocol = kind == 4 ? ServerFile::Ormix : ServerFile::Krt;
        auto devices = PageRun::devices({11, 14});
        QCOMPARE(run({Files::Kind(kind), true, m_path, protocol}, devices).contains(" 0 "), true);
        // The two exchange their addresses after they were listed and the file was made.
        const QString first = devices[0].m_strSerialNum;
        const QString second = devices[1].m_strSerialNum;
        // The swap goes through the placeholder "first"; two direct replacements would leave the
        // same number in both lines. File and list now agree with each other, so just the serial
        // number the device itself reports can reveal the exchange, and nothing may be written.
        writeFile(m_path, readFile(m_path)
                              .replace(first.toUtf8(), "first")
                              .replace(second.toUtf8(), first.toUtf8())
                              .replace("first", second.toUtf8()));
        std::swap(devices[0].m_strSerialNum, devices[1].m_strSerialNum);
        const int written = SiteControl::writtenRecords().size();
        QCOMPARE(run({Files::Kind(kind), false, m_path}, devices),
                 kind <= 2 ? QString("Import failed.") : completed(0, 2));
        QCOMPARE(SiteControl::writtenRecords().size(), written);
        QCOMPARE(m_page->statuses.values(), (QList<int>{5, 5}));
    }

    void alwaysEnds_data()
    {
        QTest::addColumn<int>("kind");
        QTest::newRow("names") << 1;
        QTest::newRow("on-screen display") << 2;
        QTest::newRow("intelligent server") << 3;
        QTest::newRow("management server") << 4;
    }
    void alwaysEnds()
    {
        QFETCH(int, kind);
        auto devices = PageRun::devices({11, 14});
        const Files::Request import{Files::Kind(kind), false, m_path};
        // The file does not exist yet, so both devices get status 29 and the flow still ends.
        QCOMPARE(run(import, devices), QString("Import failed."));
        QCOMPARE(m_page->statuses.values(), (QList<int>{29, 29}));
        const auto protocol = kind == 4 ? ServerFile::Ormix : ServerFile::Krt;
        // The path leads through "settings.csv" as if it were a folder, so the export cannot
        // create its file. No device may be left with the success status.
        QCOMPARE(run({Files::Kind(kind), true, m_path + "/no/folder", protocol}, devices),
                 QString("Unable to export."));
        QVERIFY(!m_page->statuses.values().contains(OPERATE_STATUS_EXPORT_SUCCEED));
        QCOMPARE(run(import, {}), QString("Import failed."));

        // A file that can be opened but has no usable line ends in a count of failures, not in
        // "Import failed.".
        const QString nobody = kind <= 2 ? QString("0 of 2") : completed(0, 2);
        QByteArray noise(50000, 0);
        // The fixed seed gives the same noise in each run, so a failure can be repeated.
        QRandomGenerator random(7);
        std::generate(noise.begin(), noise.end(), [&] { return char(random()); });
        for (const QByteArray& content :
             {QByteArray(), noise, QByteArray("1,2,3,4,5,6,7,8,9,0\n").repeated(10000)}) {
            writeFile(m_path, content);
            QCOMPARE(run(import, devices), nobody);
        }
        devices[0].m_strPassword = devices[1].m_strPassword = "wrong";
        QCOMPARE(run(import, devices), kind <= 2 ? QString("Import failed.") : nobody);
    }

private:
    /// How the flow has ended; more than one text when it ended twice.
    QString run(const Files::Request& request, const QList<CUIDeviceBean>& devices)
    {
        // The old texts go and the kind is set before start(), because the handlers use both as
        // soon as the flow emits a signal.
        m_ends.clear();
        m_kind = request.kind;
        m_files->start(request, devices);
        // Waiting for the sessions as well keeps a login of this flow from running into the next
        // one. The wait processes events, which the flow needs to go on, and a timeout gives a
        // text that no test expects.
        if (!QTest::qWaitFor([this] { return !m_ends.isEmpty() && SiteControl::openSessions() == 0; }, 30000))
            return "no end";
        return m_ends.join(" | ");
    }
    static QString completed(int succeeded, int failed)
    {
        return QString("Completed. %1 device(s) succeeded, %2 device(s) failed.").arg(succeeded).arg(failed);
    }
    // A file that cannot be read gives no lines, so a comparison with expected lines or their
    // number fails.
    Lines read() const { return CListFile::read(m_path).value_or(Lines()); }

    // Members are destroyed in reverse order, so the files object goes before the page here as
    // well.
    std::unique_ptr<PageRun> m_page;
    std::unique_ptr<Files> m_files;
    QString m_path;
    QStringList m_ends;
    Files::Kind m_kind = Files::DeviceNames;
    int m_expected = 0;
    int m_succeeded = 0;
    int m_failed = 0;
};

QTEST_GUILESS_MAIN(SettingsFilesTest)
#include "SettingsFiles.moc"
