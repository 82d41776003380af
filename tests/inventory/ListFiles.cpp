/*
 * Checks the CSV files that the program keeps or exchanges: the cached device list, the device
 * report, the failure report and the table of address changes. Each test first creates a
 * ProgramFolder, into which the program's files go, and then compares either the raw bytes or what
 * the reading functions return. For the cache both ways matter: the bytes must not show passwords,
 * yet reading must give them back. Saving the cache also takes account of what the file held
 * before, so the order of the saves in a test counts.
 */
#include "base/Csv.h"
#include "device/DeviceListFile.h"
#include "inventory/CDeviceCache.h"
#include "inventory/CDeviceRegistry.h"
#include "inventory/DeviceFiles.h"
#include "support/Files.h"
#include "support/ProgramFolder.h"

#include <QDir>
#include <QtTest>

static CUIDeviceBean device(qint64 id, const QString& ip, int type, const QString& mac = {})
{
    CUIDeviceBean dev;
    dev.m_lDevId = id;
    dev.m_strIp = ip;
    dev.m_nPort = 80;
    dev.m_strUserName = "admin";
    dev.m_strPassword = "secret";
    // The comma forces quotes in a CSV field, and the Chinese characters show whether the encoding
    // survives.
    dev.m_strDevName = "设备, 1";
    dev.m_strModel = "IPC-R4";
    dev.m_strMac = mac;
    dev.m_strSubnetMask = "255.255.255.0";
    dev.m_strGateway = "10.0.0.1";
    dev.m_lDevType = type;
    dev.m_enOperateStatus = OPERATE_STATUS_LOGIN_SUCCEED;
    return dev;
}

class ListFilesTest : public QObject
{
    Q_OBJECT
private slots:
    void keepsTheListWithWhatHangsOnItsDevices()
    {
        const ProgramFolder folder;
        CDeviceCache::Content content;
        // The first MAC address is given without colons and the second with them. In the file the
        // first one appears with colons, too.
        content.devices = {device(1, "10.0.0.5", DT_NVR_101, "0011223344AA"),
                           device(2, "10.0.0.6", DT_RPX_861, "00:11:22:33:44:BB"),
                           device(3, "10.0.0.7", DT_IPC_1)};
        CUIDeviceBean channel = device(-1, "10.0.0.5_Channel1", DT_UNKNOWN);
        channel.m_strParentIp = "10.0.0.5";
        content.channels[1] = {channel};
        // The platform knows one of the listed devices, too.
        content.platformDevices["10.0.0.6"] = {device(-1, "10.0.0.7", DT_IPC_1),
                                               device(-1, "10.0.0.70", DT_IPC_1)};
        QVERIFY(CDeviceCache::savePjtDevList(content));

        const QByteArray file = folder.read("UpgradeBag/DeviceListCache.csv");
        QVERIFY(!file.contains("secret"));
        // The literal is split because a hex escape takes in all hex digits that follow: "\xBF1"
        // would be read as a single escape.
        QVERIFY(file.startsWith("\xEF\xBB\xBF"
                                "1\nIP,"));
        const QList<QStringList> lines = readCsv(QString::fromUtf8(file));
        QCOMPARE(lines.size(), 8);
        QCOMPARE(lines[2].mid(4), (QStringList{"设备, 1", "IPC-R4", "", "00:11:22:33:44:AA", "",
                                               "255.255.255.0", "10.0.0.1", "101", "", "Login succeeded"}));
        // A channel's row has 13 fields, one fewer than the 14 of a device: the four skipped above
        // and the ten compared. Its user name and password stay empty.
        QCOMPARE(lines[3].size(), 13);
        QCOMPARE(lines[3].mid(1, 3), (QStringList{"80", "", ""}));

        const QList<CUIDeviceBean> read = CDeviceCache::readPjtDevList();
        QStringList rows;
        for (const CUIDeviceBean& dev : read)
            rows.append(dev.m_strIp + '<' + dev.m_strParentIp + ' ' + dev.m_strPassword);
        QCOMPARE(rows, (QStringList{"10.0.0.5< secret", "10.0.0.5_Channel1<10.0.0.5 ", "10.0.0.6< secret",
                                    "10.0.0.70<10.0.0.6 secret", "10.0.0.7<10.0.0.6 secret"}));
        QCOMPARE(read.last().m_strDevName, QStringLiteral("设备, 1"));
        QCOMPARE(read.last().m_enDevTask, int(DEV_TASK_CHANNEL_LIST));

        // Out of reach after the next start, they keep what hangs on them.
        content.channels.clear();
        // No device is marked as online yet, so the empty lists mean "not known" rather than
        // "none". The save must therefore carry over the channel and the platform's devices from
        // the existing file.
        content.platformDevices["10.0.0.6"].clear();
        QVERIFY(CDeviceCache::savePjtDevList(content));
        QCOMPARE(CDeviceCache::readPjtDevList(), read);
        for (CUIDeviceBean& dev : content.devices)
            dev.m_nLoginState = LOGIN_STATE_ONLINE;
        QVERIFY(CDeviceCache::savePjtDevList(content));
        QCOMPARE(CDeviceCache::readPjtDevList().size(), 3);
    }

    /// An installer adds the devices of another computer's list to a project, and then searches the site.
    void aDeviceFromTheFileIsKnownToASearch()
    {
        const ProgramFolder folder;
        CUIDeviceBean dev = device(1, "10.0.0.5", DT_IPC_1, "0011223344AA");
        dev.m_strSerialNum = "S1";
        // The three parts of the content are the devices, the channels and the platform devices.
        QVERIFY(CDeviceCache::savePjtDevList({{dev}, {}, {}}));

        CDeviceRegistry registry;
        // The project is chosen before anything is added. The devices then pass through admit(),
        // and what it returns is added.
        registry.showProject(3);
        for (const CUIDeviceBean& added : registry.admit(readDeviceListFile(CDeviceCache::path()).devices))
            registry.add(added);
        stDiscoveryBean answer;
        answer.m_strDevIp = "10.0.0.9"; // it has moved since
        answer.m_nDevPort = dev.m_nPort;
        answer.m_strSerialNum = dev.m_strSerialNum;
        answer.m_strMac = dev.m_strMac;
        answer.m_strDevKey = "S110.0.0.90011223344AA80";
        registry.merge(answer, {});
        // One entry means that the answer was matched to the device from the file in spite of the
        // new address. It takes over that address and keeps the password, which an answer doesn't
        // carry.
        QCOMPARE(registry.count(), 1);
        QCOMPARE(registry.list().first().m_strIp, answer.m_strDevIp);
        QCOMPARE(registry.list().first().m_strPassword, dev.m_strPassword);
    }

    void replacesTheFileWholeByTheLatestList()
    {
        const ProgramFolder folder;
        {
            // The inner block destroys the cache before the file is read. Its destructor has to
            // finish the last save, as the checks below don't wait.
            CDeviceCache cache;
            CDeviceCache::Content content;
            for (int i = 0; i < 50; ++i) {
                content.devices.append(device(i, QStringLiteral("10.0.0.%1").arg(i), DT_IPC_1));
                cache.save(content);
            }
        }
        QCOMPARE(CDeviceCache::readPjtDevList().size(), 50);
        // Fifty saves must leave the list itself and no temporary file beside it.
        QCOMPARE(QDir(folder.path() + "UpgradeBag").entryList(QDir::Files).size(), 1);
    }

    void refusesOtherFiles_data()
    {
        QTest::addColumn<QByteArray>("content");
        // The header has enough columns here, but the first line says 2 instead of 1. The next row
        // has the right kind and too few columns.
        QTest::newRow("kind") << QByteArray("2\nIP,Port,Username,Password,a,b,c,d,e,f,g,h,i,j\n1,2,3,4\n");
        QTest::newRow("header") << QByteArray("1\nIP,Port,Username,Password\n10.0.0.1,80,a,b\n");
        QTest::newRow("nothing") << QByteArray();
    }
    void refusesOtherFiles()
    {
        QFETCH(QByteArray, content);
        const ProgramFolder folder;
        // A file that doesn't exist yet gives an empty list, just like one that is refused.
        QVERIFY(CDeviceCache::readPjtDevList().isEmpty());
        folder.write("UpgradeBag/DeviceListCache.csv", content);
        QVERIFY(CDeviceCache::readPjtDevList().isEmpty());
    }

    void writesTheReports()
    {
        const ProgramFolder folder;
        // The titles are written as they are passed, here two of them, while a row has its ten
        // fields regardless. The name is quoted for its comma.
        QVERIFY(exportDevInfo(folder.path() + "info.csv", {"Name", "IP"},
                              {device(1, "10.0.0.5", DT_IPC_1, "0011223344AA")}));
        QCOMPARE(
            folder.read("info.csv"),
            QByteArray("\xEF\xBB\xBFName,IP\n\"设备, 1\",10.0.0.5,IPC-R4,,00:11:22:33:44:AA,,255.255.255.0,"
                       "10.0.0.1,80,Login succeeded\n"));
        // The folder isn't created on the way: a path that can't be opened makes the export return
        // false.
        QVERIFY(!exportDevInfo(folder.path() + "missing/info.csv", {}, {}));

        QString path;
        // The function picks the file name itself and hands the path back through its second
        // argument.
        QVERIFY(exportFailureReport({{"10.0.0.9", 80, "admin", "secret", "No answer"}}, path));
        QVERIFY(path.startsWith(folder.path()));
        const QByteArray report = folder.read(path.mid(folder.path().size()));
        // The password field begins with the byte 0x7F instead of the plain password.
        QVERIFY(report.contains("\n10.0.0.9,80,admin,\x7F"));
        QVERIFY(report.endsWith(",No answer\n"));
        QVERIFY(!report.contains("secret"));
    }

    void readsAddressChanges()
    {
        const ProgramFolder folder;
        // The first row has one field more than the header, which is ignored, and a comma inside
        // the quoted password. The second row is too short and is skipped without failing the
        // whole file.
        folder.write(
            "change.csv",
            "IP(old),Serial No.,MAC,Device Type,Port,IP(new),Subnet Mask,Gateway,Username,Password\r\n"
            "10.0.0.5,SIM1,00:11:22:33:44:AA,1,80,10.0.0.6,255.0.0.0,10.0.0.1,admin,\"sec,ret\",more\r\n"
            "10.0.0.7,too short\r\n");
        QList<CBatchEditNetAddrBean> rows;
        QVERIFY(readMdfIpFile(folder.path() + "change.csv", rows));
        QCOMPARE(rows.size(), 1);
        // The colons are dropped on reading, which gives the form that the beans use elsewhere in
        // these tests.
        QCOMPARE(rows[0].m_strMac, QStringLiteral("0011223344AA"));
        QCOMPARE(rows[0].m_strNewIp, QStringLiteral("10.0.0.6"));
        QCOMPARE(rows[0].m_strPassword, QStringLiteral("sec,ret"));
        // A missing file returns false, unlike a row that can't be used.
        QVERIFY(!readMdfIpFile(folder.path() + "missing.csv", rows));
    }

    void keepsFormulasAndPasswordsFromOthers()
    {
        const ProgramFolder folder;
        CUIDeviceBean dev = device(1, "10.0.0.1", DT_IPC_1);
        // A spreadsheet takes a cell that starts with = or @ for a formula. The export therefore
        // puts an apostrophe in front, so =1+1 becomes '=1+1.
        dev.m_strDevName = "=1+1";
        dev.m_strModel = "@SUM(A1)";
        QVERIFY(exportDevInfo(folder.path() + "info.csv", {"Name"}, {dev}));
        QVERIFY(folder.read("info.csv").contains("\n'=1+1,10.0.0.1,'@SUM(A1),"));

        QString report;
        QVERIFY(exportFailureReport({{"10.0.0.1", 80, "admin", "secret", "offline"}}, report));
        CDeviceCache().save({{dev}, {}, {}});
        const QString cache = folder.path() + "UpgradeBag/DeviceListCache.csv";
        // The cache keeps the name without the apostrophe, since the program reads it back and the
        // name would otherwise change. The check also waits until the file is there before its
        // permissions are looked at.
        QTRY_VERIFY(readFile(cache).contains(",=1+1"));
        for (const QString& path : {report, cache})
            QCOMPARE(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
    }
};

QTEST_GUILESS_MAIN(ListFilesTest)
#include "ListFiles.moc"
