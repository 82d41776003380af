/*
 * Checks the helpers that the rest of the program leans on: its folders, the settings in
 * config.ini, IPv4 addresses, small conversions, the masking of secrets in text and the reading of
 * GBK or UTF-8 bytes. Tests that touch folders or settings first create a ProgramFolder, which
 * redirects getAppDir() to a folder of its own while it lives. The address and masking tests are
 * driven by tables of rows.
 */
#include "base/Common.h"

#include "base/LocalText.h"
#include "support/ProgramFolder.h"

#include <QFileInfo>
#include <QtTest>

class CommonTest : public QObject
{
    Q_OBJECT
private slots:
    void foldersAreSiblings()
    {
        // This has to come before the ProgramFolder, since afterwards getAppDir() answers with the
        // redirected path. Both paths end in a slash, so names can be appended directly.
        QCOMPARE(getAppDir(), QCoreApplication::applicationDirPath() + '/');
        const ProgramFolder folder;
        QCOMPARE(getAppDir(), folder.path());
        QCOMPARE(getAppDirStdString(), folder.path().toUtf8());
        QCOMPARE(getResourcesDir(), folder.resourcesPath());
        QVERIFY(QFileInfo(getResourcesDir()).isDir());

        // The result tells whether the folder was there already, not whether it is there now: the
        // first call creates it and returns false, the second finds it.
        QVERIFY(!ensureDirExists(folder.path() + "new"));
        QVERIFY(ensureDirExists(folder.path() + "new"));
    }

    void keepsSettings()
    {
        const ProgramFolder folder;
        QVERIFY(!getConfigValue("EnableHighDPI").isValid());
        QVERIFY(setConfigValue("EnableHighDPI", true));
        // The comma and the umlaut matter: in an INI file an unquoted comma separates list items,
        // so the path must be written in a way that brings it back as one string.
        QVERIFY(setConfigValue("UpgradeOnlinePath", QStringLiteral("/home/\u00e4, b/UpgradeBag")));
        QVERIFY(setConfigValue("Empty", ""));
        // Each key is stored in a section of the same name, which matters to code that opens the
        // INI file itself.
        QVERIFY(folder.read("res/config.ini").contains("[EnableHighDPI]\nEnableHighDPI=true\n"));
        QCOMPARE(getConfigValue("UpgradeOnlinePath").toString(),
                 QStringLiteral("/home/\u00e4, b/UpgradeBag"));
        // An empty value can be written, but reads back as if the key had never been set.
        QVERIFY(!getConfigValue("Empty").isValid());
    }

    void checksAddresses_data()
    {
        QTest::addColumn<bool>("device");
        QTest::addColumn<bool>("server"); // may end in 0
        // The address doubles as the name of its row, and checksAddresses() takes it from there
        // instead of from a column.
        const auto row = [](const char* text, bool device, bool server) {
            QTest::newRow(text) << device << server;
        };
        row("192.168.1.10", true, true);
        row("010.001.001.009", true, true);
        row("223.255.255.255", true, true);
        row("192.168.1.0", false, true);
        // The first number decides here: 0, 127 and 224 or more are refused by both checks, while
        // 223 above is still accepted.
        row("0.1.2.3", false, false);
        row("224.0.0.1", false, false);
        row("127.0.0.1", false, false);
        row("255.255.255.255", false, false);
        row("", false, false);
        row("256.1.1.1", false, false);
        row("1.2.3", false, true);
        row("1.2.3.4\n", false, true);
        row("1.2.3.4.5", false, true);
    }

    void checksAddresses()
    {
        const QString text = QTest::currentDataTag();
        QTEST(isValidIPv4(text), "device");
        QTEST(isValidUnicastIp(text, false), "server");
    }

    void convertsAddresses()
    {
        // The first number is the highest byte: 1 * 16777216 + 2 * 65536 + 3 * 256 + 4 = 16909060.
        QCOMPARE(ipStrToUint("1.2.3.4"), 16909060U);
        // Text that is no address and a null pointer both give 4294967295, all 32 bits set.
        QCOMPARE(ipQStrToUint("abc"), 4294967295U);
        QCOMPARE(ipStrToUint(nullptr), 4294967295U);
        // A leading zero makes a number octal, so 010 turns into 8.
        QCOMPARE(uintToIpStr(ipStrToUint("010.001.001.007")), QByteArray("8.1.1.7"));
        QCOMPARE(uintToIpStr(16909060), QByteArray("1.2.3.4"));
    }

    void convertsSmallThings()
    {
        QCOMPARE(formatUtcTime(86400 * 365), QByteArray("1971-01-01 00:00:00"));
        // Zero does not give 1970 but a date after 2020. Comparing as bytes works because the text
        // starts with the year.
        QVERIFY(formatUtcTime(0) > QByteArray("2020"));
        QCOMPARE(roundUpTo128(0), 0U);
        QCOMPARE(roundUpTo128(1), 128U);
        QCOMPARE(roundUpTo128(128), 128U);
        QCOMPARE(roundUpTo128(129), 256U);
        QString name = "IPC%20Camera%20%201";
        // Only the complete sequence %20 turns into a space: in "%2%200" the leading "%2" stays
        // and the last 0 is ordinary text.
        QString model = "%2%200";
        unescapeSpaces(name, model);
        QCOMPARE(name, QString("IPC Camera  1"));
        QCOMPARE(model, QString("%2 0"));
    }

    void masksSecrets_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("masked");
        // Lets the rows below write single quotes for the double quotes of JSON, so that they need
        // fewer escapes.
        const auto json = [](const char* text) { return QString(text).replace('\'', '"'); };
        // The escaped quote inside the first value must not end it, or the rest of the secret
        // would stay readable. The quotes of the value are replaced along with it.
        QTest::newRow("JSON")
            << json("{'UserName':'admin','AccessCode' : 'c\\'1','data':{'devicePassword':'p','n':1}}")
            << json("{'UserName':'admin','AccessCode' : ***,'data':{'devicePassword':***,'n':1}}");
        QTest::newRow("JSON, other values")
            << json("{'AccessToken':123,'Passwords':['a','b'],'ip':'1.2.3.4'}")
            << json("{'AccessToken':***,'Passwords':***,'ip':'1.2.3.4'}");
        // A value without its closing quote is masked up to the end of the text.
        QTest::newRow("JSON, cut off") << json("{'LoginSignature':'0123456") << json("{'LoginSignature':***");
        QTest::newRow("XML")
            << "<a><Password t=\"1\">p&amp;w</Password><Name>x</Name><Psw><![CDATA[<p>]]></Psw></a>"
            << "<a><Password t=\"1\">***</Password><Name>x</Name><Psw>***]]></Psw></a>";
        // The whole rest of the header line goes, not just one of its parameters, and the next
        // header stays.
        QTest::newRow("header") << "Host: x\r\nAuthorization: Digest username=\"a\", response=\"b\"\r\nAge: 1"
                                << "Host: x\r\nAuthorization: ***\r\nAge: 1";
        QTest::newRow("form") << "user=a&password=p%20w&token='t'&x=1"
                              << "user=a&password=***&token=***&x=1";
        QTest::newRow("nothing secret") << "KAVRIX_Login failed, ErrorCode:5"
                                        << "KAVRIX_Login failed, ErrorCode:5";
    }

    void masksSecrets()
    {
        QFETCH(QString, text);
        QTEST(maskSecrets(text), "masked");
    }

    void readsLocalText()
    {
        const QString chinese = QStringLiteral("\u6d4b\u8bd5,1");
        const QByteArray gbk("\xB2\xE2\xCA\xD4,1");
        QCOMPARE(toGbk(chinese), gbk);
        QCOMPARE(fromGbk(gbk), chinese);
        QCOMPARE(fromFileBytes(gbk), chinese);
        // The last one is valid UTF-8 also when it is written as GBK.
        for (const QString text : {"大门", "Café", "Ieșire", "Вход", "一楼", "Dome 360°", "200 m²", "50 m³",
                                   "5 µm", "§ 4", "£ 5", "Lift\u00a02", "כניסה", "مدخل", "Մուտք"})
            QCOMPARE(fromTableBytes(text.toUtf8()), text);
        // Short names are the hard case: the GBK bytes of 路 are C2 B7, which is also valid UTF-8
        // for a middle dot. Being valid UTF-8 is therefore not enough to decide the encoding.
        for (const QString text : {"大门", "一楼", "楼", "路", "园", "站", "2 号楼"})
            QCOMPARE(fromTableBytes(toGbk(text)), text);
        // The byte order mark settles that the text is UTF-8 and is not part of the result.
        QCOMPARE(fromFileBytes("\xEF\xBB\xBF" + chinese.toUtf8()), chinese);
    }

    void cutsALongTextBeforeMasking()
    {
        // The cut leaves the value without a closing quote, so it is masked to its end. The dots
        // stand after the mask, which would otherwise have swallowed them.
        const QString masked = maskSecrets("{\"password\":\"" + QString(500000, 's'));
        QCOMPARE(masked, R"({"password":***...)");
    }
};

QTEST_GUILESS_MAIN(CommonTest)
#include "Common.moc"
