/*
 * Checks the CSV files of the upgrade code by writing them into one temporary folder and comparing
 * exact bytes, or the devices that come back from reading them. Two sample devices, a camera and a
 * recorder with channels 1 and 3 chosen, go through templates, package lists, task files and
 * reports. Most tests reuse the same file name, and Qt Test runs the slots on one object, so a
 * file outlives the test that wrote it. Writing a package list also takes over rows of the list
 * already there, which is why tests that count on a fresh one remove it first.
 */
#include "WatchedEngine.h"
#include "upgrade/PackageList.h"
#include "upgrade/UpgradeFile.h"

using namespace UpgradeFile;

Q_DECLARE_METATYPE(Reading)

static const QByteArray Mark = "\xEF\xBB\xBF";
// Eight columns with the path last, against five in ChannelHead. Rows written by hand below need
// their path in the eighth or the fifth cell to match the head above them.
static const QByteArray DeviceHead =
    "2\nIP/Channel,Port,Model,Version,Serial No.,Device Prototype Name,Type,Path\n";
static const QByteArray ChannelHead = "2\nIP/Channel,Port,Model,Version,Path\n";

class UpgradeFilesTest : public QObject
{
    Q_OBJECT

private slots:
    void writesTemplates()
    {
        // The recorder brings one row per chosen channel and none for itself. Channel rows carry
        // the recorder's port and end after an empty version, even under the longer device head.
        QVERIFY(writeTemplate(path(), {camera(), recorder()}, DeviceTemplate));
        const QByteArray channels = "10.0.0.9_Channel1,80,,\n10.0.0.9_Channel3,80,,\n";
        QCOMPARE(readFile(path()), Mark + DeviceHead + "10.0.0.1,80,Cam,X.1,S1,S1JQ,1\n" + channels);
        QVERIFY(writeTemplate(path(), {camera(), recorder()}, ChannelTemplate));
        QCOMPARE(readFile(path()), Mark + ChannelHead + "10.0.0.1,80,Cam,X.1\n" + channels);
        CUIDeviceBean hostile = camera();
        // A cell that begins with = gets an apostrophe in front, so that a spreadsheet shows it as
        // text instead of calculating it.
        hostile.m_strSerialNum = "=1+1";
        QVERIFY(writeTemplate(path(), {hostile}, DeviceTemplate));
        QVERIFY(readFile(path()).contains(",X.1,'=1+1,"));
        // path() is a plain file by now, so nothing can be created beneath it and the writer has
        // to return false.
        QVERIFY(!writeTemplate(path() + "/below a file", {camera()}, DeviceTemplate));
    }

    void readsTemplates_data()
    {
        QTest::addColumn<QByteArray>("rows");
        QTest::addColumn<QStringList>("chosen");
        // An expected entry is address, target, device path and channel files, with ~ for the
        // temporary folder and | between channels. Target 1 is the device, 2 its channels, 3 both.
        // An empty device path leaves two spaces in a row.
        const auto row = [](const char* name, const char* rows, const QStringList& chosen) {
            QTest::newRow(name) << QByteArray(rows) << chosen;
        };
        row("bare name, Windows", "10.0.0.1,80,,,a.zip\r\n", {"10.0.0.1 1 ~/a.zip "});
        row("no path", "10.0.0.1,80\n", {"10.0.0.1 1  "});
        row("only the first row counts", "10.0.0.1,80,,,/a\n10.0.0.1,80,,,/b\n", {"10.0.0.1 1 /a "});
        // These miss by port 81, by the space after 80, by having no port and by an unknown
        // address. Reading still succeeds, with no devices.
        row("unknown devices", "10.0.0.1,81,,,/a\n10.0.0.1,80 ,,,/a\n10.0.0.1\n10.0.0.2_Channel1,80,,,/a\n",
            {});
        // Files follow the order of the chosen channels, 1 then 3, not that of the rows.
        row("channels", "10.0.0.9_Channel3,80,,,c\n10.0.0.9_Channel1,80,,,/a\n", {"10.0.0.9 2  /a|~/c"});
        // The row still selects the recorder with target 2, but channels 1 and 3 both get an empty
        // file, hence the lone |.
        row("channel not chosen", "10.0.0.9_Channel2,80,,,/b\n", {"10.0.0.9 2  |"});
        row("recorder and channel", "10.0.0.9,80,,,/r\n10.0.0.9_Channel3,80,,,/c\n", {"10.0.0.9 3 /r |/c"});
        row("channel and recorder", "10.0.0.9_Channel3,80,,,/c\n10.0.0.9,80,,,/r\n", {"10.0.0.9 3 /r |/c"});
        // The channel row adds nothing to a device without chosen channels: the target stays 1
        // here, and in the next case the device is not returned at all.
        row("no channel was chosen", "10.0.0.1,80,,,/a\n10.0.0.1_Channel1,80,,,/c\n", {"10.0.0.1 1 /a "});
        row("nor is the device named", "10.0.0.1_Channel1,80,,,/c\n", {});
        // The file has no mark and B4 F3 is not valid UTF-8, so the bytes have to be read as GBK.
        row("GBK", "10.0.0.1,80,,,/\xB4\xF3\n", {"10.0.0.1 1 /大 "});
    }
    void readsTemplates()
    {
        QFETCH(QByteArray, rows);
        writeFile(path(), ChannelHead + rows);
        QList<CUIDeviceBean> devs;
        // recorder() arrives with a device path of its own, so the cases that expect an empty one
        // also show that the reader drops the old path.
        QCOMPARE(readTemplate(path(), {camera(), recorder()}, devs), Reading::Ok);
        QStringList chosen;
        for (const CUIDeviceBean& dev : devs) {
            QCOMPARE(dev.m_enDevTask, DEV_TASK_LOCAL_UPGRADE);
            chosen << QStringList{dev.m_strIp, QString::number(dev.m_nUpgradeTarget),
                                  dev.m_strUpgradeFilePath, dev.m_lstUpgChnFile.join('|')}
                          .join(' ')
                          .replace(m_folder.path(), "~");
        }
        QTEST(chosen, "chosen");
    }

    void refusesOtherFiles()
    {
        // Starts filled, so that the check for emptiness shows that a failed open clears the list.
        QList<CUIDeviceBean> devs{camera()};
        QCOMPARE(readTemplate(m_folder.filePath("missing"), {camera()}, devs), Reading::CannotOpen);
        QVERIFY(devs.isEmpty());
        // In turn: nothing, no head, a wrong first line above five columns, a head of only four
        // columns, and stray bytes with an unclosed quote.
        for (const QByteArray text :
             {"", "2\n", "3\na,b,c,d,e\n", "2\na,b,c,d\n10.0.0.1,80,,/a\n", "\xFF\x01\"\n\x80,"}) {
            writeFile(path(), text);
            QCOMPARE(readTemplate(path(), {camera()}, devs), Reading::Invalid);
        }
    }

    void packageListIsGbkWithoutAMark()
    {
        CUIDeviceBean dev = camera();
        dev.m_strUpgradeFilePath = "/packages/大.zip";
        // Only the file name of the package is stored, without its folder.
        QVERIFY(writeUpgradeFileList(path(), {dev, recorder()}));
        QCOMPARE(readFile(path()), DeviceHead + "10.0.0.1,80,Cam,X.1,S1,S1JQ,1,\xB4\xF3.zip\n"
                                                "10.0.0.9_Channel1,80,,\n10.0.0.9_Channel3,80,,\n");
    }

    void aPackageListGrows()
    {
        QFile::remove(path());
        // The package has to exist beside the list, because a later write drops earlier rows whose
        // file is gone.
        const auto list = [this](CUIDeviceBean dev, const char* package) {
            writeFile(m_folder.filePath(package), "firmware");
            dev.m_strUpgradeFilePath = package;
            return writeUpgradeFileList(path(), {dev});
        };
        CUIDeviceBean second = camera();
        second.m_nPort = 81;
        // Three writes leave two rows: c.zip replaces b.zip for port 81, and the row for port 80
        // is kept below it.
        QVERIFY(list(camera(), "a.zip") && list(second, "b.zip") && list(second, "c.zip"));
        const QByteArray row = ",Cam,X.1,S1,S1JQ,1,";
        QCOMPARE(readFile(path()), DeviceHead + "10.0.0.1,81" + row + "c.zip\n10.0.0.1,80" + row + "a.zip\n");
        // A write for port 81 alone now removes the row of port 80 too.
        QFile::remove(m_folder.filePath("a.zip"));
        QVERIFY(list(second, "c.zip"));
        QVERIFY(!readFile(path()).contains("a.zip"));
    }

    /// The solution has a newer version by now, whose package has not come.
    void aPackageListLosesWhatIsOutOfDate_data()
    {
        QTest::addColumn<QString>("package");
        QTest::addColumn<bool>("isKept");
        // Against the ordered X.2.4.D1, X.2.3.D9 is older because 3 is below 4, whatever the D
        // numbers say. The suffix _2 changes nothing. A version of another family, or none at all,
        // cannot be ranked, so such rows stay.
        QTest::newRow("older") << "Cam_X.2.3.D9.zip" << false;
        QTest::newRow("older, one of two") << "Cam_X.2.3.D9_2.zip" << false;
        QTest::newRow("the ordered one") << "Cam_X.2.4.D1.zip" << true;
        QTest::newRow("another family") << "Cam_Y.2.3.D9.zip" << true;
        QTest::newRow("unknown") << "firmware.zip" << true;
    }
    void aPackageListLosesWhatIsOutOfDate()
    {
        QFETCH(QString, package);
        QFile::remove(path());
        writeFile(m_folder.filePath(package), "firmware");
        CUIDeviceBean first = camera();
        first.m_strVersion = "X.2.1.D1";
        // The copies are taken before the target version is set, so only first carries the order.
        // The other model is what spares the row of port 82.
        CUIDeviceBean neighbour = first, other = first;
        neighbour.m_nPort = 81;
        other.m_nPort = 82;
        other.m_strModel = "Dome";
        for (CUIDeviceBean* const dev : {&first, &neighbour, &other})
            dev->m_strUpgradeFilePath = package;
        QVERIFY(writeUpgradeFileList(path(), {first, neighbour, other}));
        first.m_strTargetVersion = "X.2.4.D1";
        // Nothing was fetched for this write; the devices with an ordered version in the second
        // list are enough to drop outdated rows.
        QVERIFY(writeUpgradeFileList(path(), {}, {first}));
        QFETCH(bool, isKept);
        const QByteArray list = readFile(path());
        QCOMPARE(list.contains("10.0.0.1,80,"), isKept);
        QCOMPARE(list.contains("10.0.0.1,81,"), isKept); // the solution means the same for it
        QVERIFY(list.contains("10.0.0.1,82,"));
    }

    /// One after the other, two projects with the same solution and the same addresses fetch their packages.
    void aPackageListKeepsWhatAnotherSiteHasFetchedForTheSameAddress()
    {
        QFile::remove(path());
        CUIDeviceBean here = camera(), there = camera();
        there.m_strSerialNum = "S2";
        // Address, port and model are equal, so only the serial number keeps the second write from
        // replacing the first row.
        for (CUIDeviceBean* const dev : {&here, &there}) {
            dev->m_strUpgradeFilePath = dev->m_strSerialNum + ".zip";
            writeFile(m_folder.filePath(dev->m_strUpgradeFilePath), "firmware");
            QVERIFY(writeUpgradeFileList(path(), {*dev}));
        }
        QList<CUIDeviceBean> chosen;
        for (const CUIDeviceBean& dev : {there, here}) {
            QCOMPARE(readTemplate(path(), {dev}, chosen), Reading::Ok);
            QCOMPARE(chosen.value(0).m_strUpgradeFilePath, m_folder.filePath(dev.m_strUpgradeFilePath));
        }
        here.m_strSerialNum.clear(); // may be either
        QCOMPARE(readTemplate(path(), {here}, chosen), Reading::Ok);
        QVERIFY(chosen.isEmpty());
    }

    /// A list of an earlier download may come from another site with the same addresses.
    void aPackageIsForTheDeviceThatItWasFetchedFor()
    {
        CUIDeviceBean other = camera(), number = camera(), next = camera();
        other.m_strSerialNum = "S2";
        number.m_strSerialNum = "210235800000";
        next.m_strSerialNum = "210235800001";
        // 210235800000 and 210235800001 both round to 2.10236E+11, yet the row goes only to the
        // first of them. S1 has no row, and the number ending in 2 has no device.
        writeFile(path(), DeviceHead + "10.0.0.1,80,,,S2,,,/b\n10.0.0.1,80,,,2.10236E+11,,,/c\n"
                                       "10.0.0.1,80,,,210235800002,,,/d\n");
        QList<CUIDeviceBean> chosen;
        readTemplate(path(), {camera(), other, number, next}, chosen);
        QStringList files;
        for (const CUIDeviceBean& dev : qAsConst(chosen))
            files << dev.m_strSerialNum + dev.m_strUpgradeFilePath;
        QCOMPARE(files, QStringList({"S2/b", "210235800000/c"})); // a spreadsheet has saved this row
    }

    /// Of what the program has fetched itself, nothing takes a device back.
    void aPackageListTellsWhatTheProgramHasFetched_data()
    {
        QTest::addColumn<QByteArray>("package");
        QTest::addColumn<QString>("version");
        // An empty version means that no target is set. The comparison is with X.2.3.D1 from the
        // row, not with X.1 from camera(): X.2.2.D1 is older only than the former.
        QTest::newRow("newer") << QByteArray("Cam_X.2.4.D1_2.zip") << "X.2.4.D1";
        QTest::newRow("another build") << QByteArray("Cam_X.2.3.D9.zip") << "X.2.3.D9";
        QTest::newRow("older, so by the user") << QByteArray("Cam_X.2.2.D1.zip") << "";
        QTest::newRow("elsewhere, so by the user") << QByteArray("/usb/Cam_X.2.4.D1.zip") << "";
        QTest::newRow("of unknown version") << QByteArray("firmware.zip") << "";
    }
    void aPackageListTellsWhatTheProgramHasFetched()
    {
        QFETCH(QByteArray, package);
        const QString list = m_folder.filePath("UpgradeFile.csv");
        const QByteArray cells = ",80,Cam,X.2.3.D1,,,1," + package + '\n';
        writeFile(list, DeviceHead + "10.0.0.1" + cells + "10.0.0.9_Channel3" + cells);
        QList<CUIDeviceBean> chosen;
        QCOMPARE(readTemplate(list, {camera(), recorder()}, chosen), Reading::Ok);
        QTEST(chosen.value(0).m_strTargetVersion, "version");
        QTEST(orderedChannel(chosen.value(1), 3).m_strTargetVersion, "version");
    }

    void taskComesBack_data()
    {
        QTest::addColumn<int>("code");
        // Code 12 brings back file paths; the other two bring back URLs in their place.
        QTest::newRow("local") << 12;
        QTest::newRow("online") << 13;
        QTest::newRow("solution") << 41;
    }
    void taskComesBack()
    {
        QFETCH(int, code);
        CUIDeviceBean both = recorder();
        both.m_enDevTask = code;
        both.m_nUpgradeTarget = 3;
        // The commas here and in the paths test the quoting. The later search is for the part
        // behind the comma, which would show up even in a quoted cell.
        both.m_strPassword = "se,cret";
        both.m_strUpgradeFilePath = "/a,b.zip";
        both.m_strDownloadUrl = "http://c/r";
        // One file for two chosen channels: it comes back with an empty string for channel 3.
        both.m_lstUpgChnFile = QStringList{"/c,d.zip"};
        both.m_lstChnDownloadUrl = QStringList{"http://c/1", "http://c/3"};
        CUIDeviceBean neighbour = recorder();
        neighbour.m_nPort = 81;
        neighbour.m_strPassword = "own se,cret"; // although only its channels are to be upgraded
        CUIDeviceBean camera;
        camera.m_lChannelId = 3;
        both.m_strTargetVersion = camera.m_strTargetVersion = "X.5.4.D2";
        both.m_lstChannel << camera;
        QVERIFY(writeTask(path(), {both, neighbour}));
        QVERIFY(!readFile(path()).contains("cret"));
        QVERIFY(!(QFile::permissions(path()) & (QFile::ReadGroup | QFile::ReadOther)));

        // Differs from the tested codes, so a reader that leaves it untouched fails.
        int readCode = 49;
        const QList<CUIDeviceBean> devs = readUpgradeTaskFile(path(), readCode);
        QCOMPARE(readCode, code);
        QCOMPARE(devs.size(), 2);
        QCOMPARE(devs[0].m_nUpgradeTarget, 3);
        QCOMPARE(devs[0].m_strPassword, both.m_strPassword);
        QCOMPARE(devs[0].m_strDownloadUrl, code == 12 ? "" : both.m_strDownloadUrl);
        QCOMPARE(devs[0].m_strUpgradeFilePath,
                 code == 12 ? both.m_strUpgradeFilePath : both.m_strDownloadUrl);
        QCOMPARE(devs[0].m_lstUpgChnFile, (code == 12 ? QStringList{"/c,d.zip", ""} : QStringList()));
        QCOMPARE(devs[0].m_lstChnDownloadUrl, code == 12 ? QStringList() : both.m_lstChnDownloadUrl);
        QCOMPARE(devs[0].m_strTargetVersion, both.m_strTargetVersion);
        QCOMPARE(orderedChannel(devs[0], 3).m_strTargetVersion, both.m_strTargetVersion);
        QCOMPARE(devs[1].m_strPassword, neighbour.m_strPassword);
        QCOMPARE(devs[1].m_nPort, 81);
        // recorder() chooses channels only, which gives target 2 and the ids 1 and 3.
        QCOMPARE(devs[1].m_nUpgradeTarget, 2);
        QCOMPARE(devs[1].m_lUpgChnNum, 2);
        QCOMPARE(devs[1].m_arrUpgChnId[1], 3);
    }

    void reportHasARowForEachUpgrade()
    {
        CUIDeviceBean upgraded = camera();
        upgraded.m_nUpgradeTarget = 1;
        upgraded.m_nLastUpgStatus = 7;
        upgraded.m_strModel = "=Cam";
        CUIDeviceBean channels = recorder();
        channels.m_lstChnUpgResult = {8, 9};
        // The first camera() has no target and gets no row. The writer hands the callback one
        // result at a time: status 7 with channel number 0 for the device, then 8 and 9 paired
        // with channels 1 and 3.
        QVERIFY(writeReport(path(), {camera(), upgraded, channels}, [](const CUIDeviceBean& dev) {
            return QString("%1 at %2").arg(dev.m_enUpgradeStatus).arg(dev.m_lUpgChnNo);
        }));
        QCOMPARE(readFile(path()), Mark +
                                       "IP/Channel,Port,Model,Version,Result\n10.0.0.1,80,'=Cam,X.1,7 at 0\n"
                                       "10.0.0.9_Channel1,80,,,8 at 1\n10.0.0.9_Channel3,80,,,9 at 3\n");
    }

private:
    QString path() const { return m_folder.filePath("file.csv"); }

    static CUIDeviceBean camera()
    {
        CUIDeviceBean dev;
        dev.m_strIp = "10.0.0.1";
        dev.m_nPort = 80;
        dev.m_lDevType = DT_IPC_1;
        dev.m_strModel = "Cam";
        dev.m_strVersion = "X.1";
        dev.m_strSerialNum = "S1";
        dev.m_strProtoName = "S1JQ";
        return dev;
    }

    // The old path must not turn up in what is written or read, since only channels 1 and 3 are
    // chosen.
    static CUIDeviceBean recorder()
    {
        CUIDeviceBean dev = camera();
        dev.m_strIp = "10.0.0.9";
        dev.m_strUpgradeFilePath = "/from an earlier upgrade";
        choose(dev, {1, 3});
        return dev;
    }

    // Lives as long as the test object and deletes its contents with it.
    QTemporaryDir m_folder;
};

// No window system is needed. The moc file is included below because the Q_OBJECT class is defined
// in a source file.
QTEST_GUILESS_MAIN(UpgradeFilesTest)
#include "UpgradeFiles.moc"
