/*
 * Exports names and on-screen displays to CSV files and compares their text, then imports single
 * entries and asks the device what it kept. An export goes through exported(), which waits for the
 * engine to report the end before it reads the file; the summary text and the statuses are then
 * taken from m_run. An import goes through carryOut and is judged by its status and by the
 * device's records. Wrong passwords and faults are prepared before the engine is called, so one
 * export meets good and bad devices together.
 */
#include "KavrixSDK.h"
#include "SiteControl.h"
#include "device/RecordText.h"
#include "support/EngineTest.h"
#include "support/Files.h"

#include <QFile>
#include <QTemporaryDir>
#include <QtTest>

#include <memory>

using Engine = CCfgCenterThread;

/// The lists of names and of on-screen displays that users edit and import again.
class SettingsFilesTest : public EngineTest
{
    Q_OBJECT
private slots:
    void init()
    {
        // The tests work on m_run from the base class, so begin and end have to enclose each of
        // them.
        begin();
        // Replacing the pointer deletes the former folder with its file, so no row can read the
        // export of an earlier one.
        m_folder = std::make_unique<QTemporaryDir>();
    }
    void cleanup() { end(); }

    void writesNames()
    {
        QList<CUIDeviceBean> devs;
        for (int host : {13, 14, 18, 12})
            devs.append(EngineRun::record(QStringLiteral("192.168.61.%1").arg(host)));
        // The expected line still has a serial number, which the engine must then have got from
        // the device.
        devs[0].m_strSerialNum.clear(); // added by its address
        devs[2].m_strPassword = QStringLiteral("wrong");
        // The last one logs in, but can't tell anything more of itself.
        devs[3].m_strModel = QStringLiteral("IPC-R4");
        // With the identity refused, the file falls back on this name. The device keeps its line
        // but counts as failed.
        devs[3].m_strDevName = QStringLiteral("As known before");
        SiteControl::inject(Fault("KAVRIX_GetDevConfig")
                                .of("192.168.61.12")
                                .command(KAVRIX_GET_DEVICE_IDENTITY)
                                .failsWith(KAVRIX_ERROR_NOT_SUPPORTED));

        QCOMPARE(exported([&](Engine& engine, const QString& path) { engine.slotExportDevName(path, devs); }),
                 "\xEF\xBB\xBFIP(*),Serial No.(*),Device Type,Device Name\n"
                 "192.168.61.13," +
                     SiteControl::device("192.168.61.13").serial().toUtf8() +
                     ",IPC-R4,大门\n"
                     "192.168.61.14," +
                     devs.at(1).m_strSerialNum.toUtf8() +
                     ",IPC-R4,\"Lobby, north\"\n"
                     "192.168.61.12," +
                     devs.at(3).m_strSerialNum.toUtf8() + ",IPC-R4,As known before\n");
        QCOMPARE(m_run->exportEnds.last().first,
                 QStringLiteral("Completed. 2 device(s) succeeded, 2 device(s) failed."));
        // Three statuses for four devices, while the summary counts all four: the number of
        // results isn't the number of devices.
        QCOMPARE(statuses(), (QList<qint64>{OPERATE_STATUS_EXPORT_SUCCEED, OPERATE_STATUS_EXPORT_SUCCEED,
                                            OPERATE_STATUS_EXPORT_FAILED}));
    }

    // The character takes three bytes in UTF-8, so 21 of them make 63 bytes and 22 make 66. The
    // longer name has to be refused whole and not cut to fit.
    void importsAName_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<bool>("succeeded");
        QTest::newRow("short") << QStringLiteral("Tür 大门") << true;
        QTest::newRow("longest") << QString(21, QChar(0x5927)) << true;
        QTest::newRow("too long") << QString(22, QChar(0x5927)) << false;
    }
    void importsAName()
    {
        QFETCH(QString, name);
        QFETCH(bool, succeeded);
        CUIDeviceBean dev = EngineRun::loggedIn("192.168.61.11");
        dev.m_strDevName = name;
        const auto result = m_run->carryOut([&](Engine& engine) { engine.slotImportDevName(dev); });
        // An import leaves the flag down even when it succeeds, so the status alone tells the
        // outcome.
        QVERIFY(!result.flag);
        QCOMPARE(result.dev.m_enOperateStatus,
                 qint64(succeeded ? OPERATE_STATUS_IMPORT_SUCCEED : OPERATE_STATUS_IMPORT_FAILED));
        // Gate 1 is the name the device has from the start, and a refused import must leave it in
        // place.
        QCOMPARE(SiteControl::device("192.168.61.11").name(), succeeded ? name : QStringLiteral("Gate 1"));
    }

    void writesOnScreenDisplays()
    {
        DeviceControl camera = SiteControl::device("192.168.61.11");
        // The colour appears in the file as a decimal number: 0xFF8000 becomes 16744448.
        KAVRIX_OSD_CONTENT_STYLE_S style{2, 1, 0xFF8000, 104, 5, {1, 0, 1, 0, 0, 0, 0, 1}, 2};
        camera.setRecord(KAVRIX_SET_OSD_CONTENT_STYLE_CFG, 1, style);
        KAVRIX_OSD_CONTENT_S osd{};
        osd.areaNum = 12; // 8 count
        // One area can fill several column groups. The entry of type 0 is skipped, and the one of
        // type 2 gets a group of its own with a blank in place of its text.
        osd.areas[0] = {1, 0, 10, 1234, 9999, {{1, "Gate, 大门"}, {0, "not shown"}, {2, "no text"}}};
        osd.areas[1] = {0, 1, 1, 0, 0, {{2, ""}}};
        // Area numbers count from 1 in the file, so 7 becomes 8. The area at index 1, which begins
        // with 0, is left out, but -1 counts as shown. The area at index 8 lies past the eighth
        // and is ignored although areaNum says 12.
        osd.areas[7] = {-1, 7, 1, 50, 100, {{16, ""}}};
        osd.areas[8] = {1, 8, 1, 0, 0, {{2, ""}}};
        camera.setRecord(KAVRIX_SET_OSD_CONTENT_CFG, 1, osd);

        QList<CUIDeviceBean> devs;
        for (int host : {11, 53, 18, 34, 16, 12})
            devs.append(EngineRun::record(QStringLiteral("192.168.61.%1").arg(host)));
        for (CUIDeviceBean& dev : devs)
            dev.m_strModel = QStringLiteral("M");
        devs[2].m_strPassword = QStringLiteral("wrong");
        // Just channel 2 is refused; the export goes on with this device, as the line for its
        // channel 4 shows.
        SiteControl::inject(Fault("KAVRIX_GetDevConfig").of("192.168.61.16").channel(2).failsWith(10));
        // The last camera drops out right after its login.
        SiteControl::inject(Fault("KAVRIX_QueryVideoChlDetailListEx").of("192.168.61.12").failsWith(10));
        const QByteArray file =
            exported([&](Engine& engine, const QString& path) { engine.slotExportOSDCfg(path, devs); });

        // A header, five channels and the empty rest after the last line break make seven.
        const QList<QByteArray> lines = file.split('\n');
        QCOMPARE(lines.size(), 7);
        QCOMPARE(lines.last(), QByteArray());
        const QList<QByteArray> header = lines.first().split(',');
        // Ten columns come first, then seven for each of the eight displays: 10 + 8 * 7 = 66. The
        // eighth display thus starts at 10 + 7 * 7 = 59.
        QCOMPARE(header.size(), 66);
        QCOMPARE(header.first(), QByteArray("\xEF\xBB\xBFIP(*)"));
        QCOMPARE(header.at(8), QByteArray("Date Format(0:yyyy-MM-dd 1:MM-dd-yyyy  100:dd/MM/yyyy  "
                                          "101:MM/dd/yyyy  102:dd MMMM yyyy  103:MMMM dd yyyy  104:dddd dd "
                                          "MMMM yyyy  105:dddd MMMM dd yyyy  106:yyyy/MM/dd  107:yyyy MMMM "
                                          "dd  108:dddd yy MM dd)"));
        QCOMPARE(header.at(59), QByteArray("OSD8 Area(1 to 8)"));
        QCOMPARE(header.last(), QByteArray("OSD8 Y Axis(0 to 9999)"));

        // Positions are divided by 100 and cut: 1234 gives 12, 9999 gives 99 and 50 gives 0. Three
        // groups are filled here, and the line ends after them without padding for the other
        // displays.
        QCOMPARE(lines.at(1), "192.168.61.11," + devs.at(0).m_strSerialNum.toUtf8() +
                                  ",1,M,2,1,16744448,2,104,5,1,1,1,\"Gate, 大门\",1,12,99,1,1,2, ,1,12,99,"
                                  "8,-1,16, ,1,0,1");
        // Of a display controller the channels are places, the second one is off.
        QVERIFY(lines.at(2).startsWith("192.168.61.53," + devs.at(1).m_strSerialNum.toUtf8() + ",0,M,"));
        QVERIFY(lines.at(3).startsWith("192.168.61.53," + devs.at(1).m_strSerialNum.toUtf8() + ",2,M,"));
        QVERIFY(lines.at(4).startsWith("192.168.61.16," + devs.at(4).m_strSerialNum.toUtf8() + ",1,M,"));
        QVERIFY(lines.at(5).startsWith("192.168.61.16," + devs.at(4).m_strSerialNum.toUtf8() + ",4,M,"));
        QCOMPARE(m_run->exportEnds.last().first,
                 QStringLiteral("Completed. 5 channel(s) succeeded, 3 channel(s) failed."));
        // A recorder without cameras has nothing to export.
        QCOMPARE(statuses(), (QList<qint64>{OPERATE_STATUS_EXPORT_SUCCEED, OPERATE_STATUS_EXPORT_SUCCEED,
                                            OPERATE_STATUS_EXPORT_FAILED, OPERATE_STATUS_EXPORT_FAILED,
                                            OPERATE_STATUS_EXPORT_FAILED}));
    }

    void importsAnOnScreenDisplay_data()
    {
        // Holds the command to refuse, with 0 for none, so it also serves as a truth value below.
        QTest::addColumn<int>("refused");
        QTest::newRow("accepted") << 0;
        QTest::newRow("content refused") << int(KAVRIX_SET_OSD_CONTENT_CFG);
        QTest::newRow("style refused") << int(KAVRIX_SET_OSD_CONTENT_STYLE_CFG);
    }
    void importsAnOnScreenDisplay()
    {
        QFETCH(int, refused);
        CUIDeviceBean dev = EngineRun::loggedIn("192.168.61.16");
        // Names the channel to import into, the same one whose records are read back afterwards.
        dev.m_lChannelId = 2;
        KAVRIX_OSD_CONTENT_S osd{};
        osd.areaNum = 1;
        setRecordText(osd.areas[0].contents[0].text, QStringLiteral("Yard"));
        KAVRIX_OSD_CONTENT_STYLE_S style{};
        style.fontColor = 0x123456;
        if (refused)
            SiteControl::inject(Fault("KAVRIX_SetDevConfig").command(refused).failsWith(10));
        const auto result =
            m_run->carryOut([&](Engine& engine) { engine.slotImportOSDCfg(dev, osd, style); });
        QVERIFY(!result.flag);
        QCOMPARE(result.dev.m_enOperateStatus,
                 qint64(refused ? OPERATE_STATUS_IMPORT_FAILED : OPERATE_STATUS_IMPORT_SUCCEED));
        const DeviceControl device = SiteControl::device("192.168.61.16");
        const auto kept = device.record<KAVRIX_OSD_CONTENT_S>(KAVRIX_GET_OSD_CONTENT_CFG, 2);
        // Content and style are written independently: the part that wasn't refused must arrive
        // although the import as a whole counts as failed. With the content refused, for example,
        // the colour is still 0x123456.
        QCOMPARE(recordText(kept.areas[0].contents[0].text) == QLatin1String("Yard"),
                 refused != KAVRIX_SET_OSD_CONTENT_CFG);
        QCOMPARE(device.record<KAVRIX_OSD_CONTENT_STYLE_S>(KAVRIX_GET_OSD_CONTENT_STYLE_CFG, 2).fontColor ==
                     0x123456,
                 refused != KAVRIX_SET_OSD_CONTENT_STYLE_CFG);
    }

private:
    /// What stands in the file after an export.
    QByteArray exported(const std::function<void(Engine& engine, const QString& path)>& send)
    {
        const QString path = m_folder->filePath(QStringLiteral("list.csv"));
        m_run->call([&](Engine& engine) { send(engine, path); });
        // The file is complete only once the end has been reported. The wait is for exactly one
        // end, so a test can export just once in a run.
        const bool ended = QTest::qWaitFor([this] { return m_run->exportEnds.size() == 1; }, 30000);
        // Without an end, the caller gets a text that no expected file has, so the comparison
        // fails and shows why.
        return ended ? readFile(path) : QByteArray("no end");
    }
    QList<qint64> statuses() const
    {
        // Keeps the order of the results, so the comparisons check that order too.
        QList<qint64> statuses;
        for (const EngineRun::Result& result : m_run->results)
            statuses.append(result.dev.m_enOperateStatus);
        return statuses;
    }

    std::unique_ptr<QTemporaryDir> m_folder;
};

QTEST_GUILESS_MAIN(SettingsFilesTest)
#include "SettingsFiles.moc"
