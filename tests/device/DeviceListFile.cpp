#include "device/DeviceListFile.h"

#include "base/LocalText.h"
#include "base/Scramble.h"
#include "device/HostRange.h"
#include "support/ProgramFolder.h"

#include <QTextCodec>
#include <QtTest>

#include <memory>

class DeviceListFileTest : public QObject
{
    Q_OBJECT
private:
    std::unique_ptr<ProgramFolder> m_folder;

    DeviceListFile read(const QByteArray& content)
    {
        m_folder->write("list.csv", content);
        return readDeviceListFile(m_folder->path() + "list.csv");
    }

private slots:
    void init() { m_folder = std::make_unique<ProgramFolder>(); }

    void refusesOtherFiles_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<int>("problem");
        QTest::newRow("empty") << QByteArray() << int(DeviceListFile::UnknownKind);
        QTest::newRow("text") << QByteArray("IP,a,b,c\nIP,a,b,c") << int(DeviceListFile::UnknownKind);
        QTest::newRow("kind 4") << QByteArray("4\nIP,a,b,c") << int(DeviceListFile::UnknownKind);
        QTest::newRow("three columns") << QByteArray("3\nIP,a,b") << int(DeviceListFile::ShortHeader);
        QTest::newRow("no header") << QByteArray("3") << int(DeviceListFile::ShortHeader);
        QTest::newRow("no rows") << QByteArray("3,,,\r\nIP,a,b,c") << int(DeviceListFile::None);
    }

    void refusesOtherFiles()
    {
        QFETCH(QByteArray, content);
        const DeviceListFile list = read(content);
        QTEST(int(list.problem), "problem");
        QVERIFY(list.devices.isEmpty());
        QCOMPARE(int(readDeviceListFile("/nowhere").problem), int(DeviceListFile::Unreadable));
    }

    void theTemplateCanBeImported()
    {
        const QString path = m_folder->path() + "devSearch.csv";
        QVERIFY(writeTemplate(path));
        QCOMPARE(m_folder->read("devSearch.csv"),
                 QByteArray("\xEF\xBB\xBF"
                            "3\n"
                            "IP,Port,Username,Password,note:Up to 10000 devices are allowed.\n"
                            "192.168.2.1,80,admin,870293\n"));
        const DeviceListFile list = readDeviceListFile(path);
        QCOMPARE(list.devices.size(), 1);
        QVERIFY(list.refused.isEmpty());
        const CUIDeviceBean& dev = list.devices[0];
        QCOMPARE(dev.m_strIp, QString("192.168.2.1"));
        QCOMPARE(dev.m_nPort, 80);
        QCOMPARE(dev.m_strUserName, QString("admin"));
        QCOMPARE(dev.m_strPassword, QString("870293"));
        QCOMPARE(dev.m_enOperateStatus, qint64(OPERATE_STATUS_IDLE));
        QCOMPARE(dev.m_nLoginState, int(LOGIN_STATE_FAILED));
        QCOMPARE(dev.m_enDevTask, int(DEV_TASK_MANUAL_ADD));
        QVERIFY(!writeTemplate("/nowhere/devSearch.csv"));
    }

    void tellsWhyRowsAreRefused()
    {
        QByteArray scrambled;
        encryptMarkedText("Pass 1", scrambled);
        const DeviceListFile list = read("3\r\nIP,Port,Username,Password\r\n"
                                         "192.168.1.0,80,admin," +
                                         scrambled +
                                         "\r\n"
                                         "\r\n"
                                         "192.168.1.2,,admin,x\r\n"
                                         "192.168.1.3,80,,x\r\n"
                                         "192.168.1.4,81,admin," +
                                         scrambled +
                                         "\r\n"
                                         "192.168.1.5,70000,admin,x\r\n"
                                         "192.168.1.6,80,admin\r\n"
                                         "192.168.1.7,80,admin," +
                                         scrambled + "\r\n");
        QStringList refused;
        for (const stAddDevInfo& row : list.refused)
            refused << row.m_strIp + '|' + QString::number(row.m_nPort) + '|' + row.m_strUserName + '|' +
                           row.m_strFailInfo;
        QCOMPARE(refused, QStringList({"192.168.1.0|80|admin|Invalid IP Address",
                                       "192.168.1.2|0|admin|The port cannot be empty",
                                       "192.168.1.3|80||The username cannot be empty",
                                       "192.168.1.4|81|admin|The port 81 is disabled",
                                       "192.168.1.5|0|admin|The port cannot be empty"}));
        QCOMPARE(list.refused[0].m_strPassword, QString(scrambled)); // as it stands in the file
        QCOMPARE(list.refused[3].m_strPassword, QString("Pass 1"));
        QCOMPARE(list.devices.size(), 1);
        QCOMPARE(list.devices[0].m_strPassword, QString("Pass 1"));
    }

    void readsTheEncodingsOfSpreadsheets()
    {
        const QString text = QStringLiteral("1\nIP,,,\n10.0.0.1,80,a,b,T\u00fcr \u5927\u95e8\n");
        for (const char* codec : {"GBK", "UTF-8", "UTF-16LE", "UTF-16BE"}) {
            QByteArray bytes = QTextCodec::codecForName(codec)->fromUnicode(text);
            if (codec == QByteArray("UTF-8")) // the UTF-16 codecs write a byte-order mark by themselves
                bytes.prepend("\xEF\xBB\xBF");
            QCOMPARE(read(bytes).devices.value(0).m_strDevName, QStringLiteral("T\u00fcr \u5927\u95e8"));
        }
    }

    void tellsDevicesApartByAddressAndPort()
    {
        const DeviceListFile list = read("3\nIP,Port,Username,Password\n"
                                         "192.168.1.11,8080,a,\n"
                                         "192.168.1.1,18080,b,\n"
                                         "192.168.1.1,80,c,\n"
                                         "192.168.1.11,8080,d,\n");
        QStringList devices;
        for (const CUIDeviceBean& dev : list.devices)
            devices << dev.m_strIp + ':' + QString::number(dev.m_nPort) + dev.m_strUserName;
        QCOMPARE(devices, QStringList({"192.168.1.11:8080d", "192.168.1.1:18080b", "192.168.1.1:80c"}));
    }

    void takesTenThousandDevices()
    {
        QByteArray content = "3\nIP,Port,Username,Password\n";
        for (int i = 0; i < 10050; ++i)
            content += "10.0." + QByteArray::number(i / 200) + '.' + QByteArray::number(i % 200 + 1) +
                       ",80,admin,\n";
        const DeviceListFile list = read(content);
        QCOMPARE(list.devices.size(), 10000);
        QVERIFY(list.refused.isEmpty());
        for (const CUIDeviceBean& dev : list.devices)
            QVERIFY(dev.m_strIp != "10.0.50.1");
    }

    void readsTheDeviceCache_data()
    {
        QTest::addColumn<int>("cells");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("mask");
        QTest::addColumn<qint64>("type");
        QTest::addColumn<QString>("owner");
        QTest::newRow("login only") << 4 << ""
                                    << "0.0.0.0" << qint64(0) << "";
        QTest::newRow("with a name") << 5 << "Tür 大门"
                                     << "0.0.0.0" << qint64(0) << "";
        QTest::newRow("without owner") << 12 << "Tür 大门"
                                       << "255.0.0.0" << qint64(101) << "";
        QTest::newRow("child") << 13 << "Tür 大门"
                               << "255.0.0.0" << qint64(101) << "10.0.0.9";
        QTest::newRow("device") << 14 << "Tür 大门"
                                << "255.0.0.0" << qint64(101) << "10.0.0.9";
        QTest::newRow("with a comma somewhere") << 15 << ""
                                                << "0.0.0.0" << qint64(0) << "";
    }

    void readsTheDeviceCache()
    {
        QFETCH(int, cells);
        const QStringList row{"10.0.0.1",   "80",  "admin",    "secret",    "Tür 大门",
                              "CAM-1",      "V1",  "02:00",    "S1",        "255.0.0.0",
                              "10.0.0.254", "101", "10.0.0.9", "Logged in", "more"};
        const QByteArray line = toGbk(row.mid(0, cells).join(',')) + '\n';
        const DeviceListFile list = read("1\nIP,Port,Username,Password\n" + line + line);
        QCOMPARE(list.devices.size(), 2); // the same device twice
        const CUIDeviceBean& dev = list.devices[1];
        QCOMPARE(dev.m_strPassword, QString("secret"));
        QTEST(dev.m_strDevName, "name");
        QTEST(dev.m_strSubnetMask, "mask");
        QTEST(dev.m_lDevType, "type");
        QTEST(dev.m_strParentIp, "owner");
        QCOMPARE(dev.m_strSerialNum, QString(cells > 8 && cells < 15 ? "S1" : ""));
    }

    void readsUpgradeTemplates()
    {
        const DeviceListFile list = read("2\nIP,Port,Model,Version\n"
                                         "192.168.1.5,80,M1,V2,S3,P4,101,/tmp/a.bin\n"
                                         "192.168.1.6,80,M2,V3\n"
                                         "192.168.1.7,80,M1,V2,S3,P4,101,/tmp/a.bin,more\n");
        QCOMPARE(list.devices.size(), 3);
        const CUIDeviceBean& full = list.devices[0];
        QCOMPARE(QStringList({full.m_strModel, full.m_strVersion, full.m_strSerialNum, full.m_strProtoName,
                              full.m_strUpgradeFilePath, full.m_strUserName, full.m_strPassword}),
                 QStringList({"M1", "V2", "S3", "P4", "/tmp/a.bin", "", ""}));
        QCOMPARE(full.m_lDevType, qint64(101));
        QCOMPARE(list.devices[1].m_strModel, QString("M2"));
        QCOMPARE(list.devices[1].m_strSerialNum, QString());
        QCOMPARE(list.devices[1].m_lDevType, qint64(0));
        QCOMPARE(list.devices[2].m_strModel, QString());
    }

    void rangesLeaveOutNetworkAddresses()
    {
        const auto count = [](quint32 first, quint32 last) {
            int hosts = 0;
            for (const HostRun& run : hostRuns(first, last))
                hosts += run.last - run.first + 1;
            return hosts;
        };
        QCOMPARE(count(0xC0A801FA, 0xC0A80302), 263); // 192.168.1.250 to 192.168.3.2
        QCOMPARE(count(0x0A000001, 0x0A000001), 1);
        QCOMPARE(count(0, 0), 1);
        QCOMPARE(count(5, 4), 0);
        QCOMPARE(count(0xFFFFFF00, 0xFFFFFFFF), 256);
    }
};

QTEST_GUILESS_MAIN(DeviceListFileTest)
#include "DeviceListFile.moc"
