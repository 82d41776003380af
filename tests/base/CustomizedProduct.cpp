/*
 * Checks how the product settings are put together at the start from product.xml, language.xml,
 * the translation files and config.ini. Each test creates a ProgramFolder, writes the files it
 * needs and calls load(), then looks at the product info or at the settings that were written
 * back. The product info belongs to a single shared instance, so the folder must be in place
 * before load(). Calling load() a second time plays the next start of the program.
 */
#include "base/CCustomizedProduct.h"

#include "base/Common.h"
#include "support/ProgramFolder.h"

#include <QDate>
#include <QFileInfo>
#include <QSettings>
#include <QtTest>

namespace
{

// The paths are relative to the program folder; the resources lie in a folder beside it.
const char ProductFile[] = "../Resources/res/product.xml";
const char LanguageFile[] = "../Resources/res/language.xml";
// An empty file under this name is enough for load() to go on to completing and repairing the
// settings. Tests that leave it out see config.ini without those repairs.
const char Translation[] = "../Resources/lang/lang_Eng.qm";

// Runs the start-up loading and returns the shared product info by reference. A reference kept
// from an earlier call therefore shows what later calls change.
const stProductInfo& load()
{
    CCustomizedProduct::instance()->load();
    return CCustomizedProduct::instance()->m_oProductInfo;
}

// Reads a key with its section straight from the INI file. getConfigValue() does not fit here, as
// it looks in a section named like the key. The settings object is new on each call and so sees
// what load() has just written.
QVariant stored(const QString& key)
{
    return QSettings(getConfigPath(), QSettings::IniFormat).value(key);
}

} // namespace

class CustomizedProductTest : public QObject
{
    Q_OBJECT
private slots:
    void defaultsWithoutFiles()
    {
        const ProgramFolder folder;
        const stProductInfo& info = load();
        QCOMPARE(info.m_strSoftware, QString());
        QCOMPARE(info.m_nCustomized, 0);
        QCOMPARE(info.m_nAutoUpdate, 1);
        QCOMPARE(info.m_nNvrModule, 1);
        // The port is a 64-bit number, and -1 says that none was given.
        QCOMPARE(info.m_lCloudPort, qint64(-1));
        // Without a translation the settings stay as they are.
        QVERIFY(!getConfigValue("ThreadCount").isValid());
    }

    void readsProductFile()
    {
        const ProgramFolder folder;
        // The customized element is found although it lies one level deeper, and "no" switches off
        // a setting that is on by default. The port is 2^32, which a 32-bit number could not hold.
        folder.write(ProductFile, "<product><software>Site Toolkit</software><more><customized>1</customized>"
                                  "</more><autoupdate>no</autoupdate><cloudport>4294967296</cloudport>"
                                  "<onlineupgrade>0</onlineupgrade></product>");
        const stProductInfo& info = load();
        QCOMPARE(info.m_strSoftware, QString("Site Toolkit"));
        QCOMPARE(info.m_nCustomized, 1);
        QCOMPARE(info.m_nAutoUpdate, 0);
        QCOMPARE(info.m_nOnlineUpgrade, 0);
        // The file does not mention this setting, so its default of 1 stays.
        QCOMPARE(info.m_nCloudService, 1);
        QCOMPARE(info.m_lCloudPort, Q_INT64_C(4294967296));
    }

    void remembersDefaultLoginScrambled()
    {
        const ProgramFolder folder;
        folder.write(ProductFile, "<product><defuser>admin</defuser><defpsw>Abc12345</defpsw>"
                                  "<nvrdefpsw>Nvr54321</nvrdefpsw></product>");
        // The first load() takes the login from the product file and stores it in config.ini,
        // where the checks below look for it.
        load();
        const QByteArray config = folder.read("res/config.ini");
        QVERIFY(config.contains("[IPCUserInfo]"));
        // None of the three values may appear in plain text. The second argument prints the file
        // if one does.
        for (const char* secret : {"admin", "Abc12345", "Nvr54321"})
            QVERIFY2(!config.contains(secret), config);
        // The mask 0x0FF covers the rights of the group and of all others, so only the owner may
        // have access to the file.
        QCOMPARE(QFileInfo(getConfigPath()).permissions() & 0x0FF, QFile::Permissions());

        // The next start no longer asks the product file.
        folder.write(ProductFile, "<product/>");
        const stProductInfo& info = load();
        // The product file is empty now, so these values can only come from config.ini. This also
        // shows that the scrambling can be undone.
        QCOMPARE(info.m_strDefUser, QString("admin"));
        QCOMPARE(info.m_strDefPsw, QString("Abc12345"));
        QCOMPARE(info.m_strNvrDefPsw, QString("Nvr54321"));
    }

    void missingPasswordIsFactoryPassword()
    {
        const ProgramFolder folder;
        // Only a user name is given. Both passwords are then filled in with the same fixed value,
        // and a second load() still delivers it.
        folder.write(ProductFile, "<product><defuser>admin</defuser></product>");
        load();
        const stProductInfo& info = load();
        QCOMPARE(info.m_strDefPsw, QString("870293"));
        QCOMPARE(info.m_strNvrDefPsw, QString("870293"));
        // With false the fixed value is not put in, and the missing password shows as empty. The
        // reference taken above sees the change.
        CCustomizedProduct::instance()->readUserInfo(false);
        QCOMPARE(info.m_strDefPsw, QString());
    }

    void choosesLanguage_data()
    {
        QTest::addColumn<QString>("inProduct");
        QTest::addColumn<QString>("chosen");
        QTest::addColumn<QString>("expected");
        // An empty value in either column counts as not given, and without any choice English is
        // used.
        QTest::newRow("nothing said") << ""
                                      << ""
                                      << "Eng";
        QTest::newRow("from the product") << "Fra"
                                          << ""
                                          << "Fra";
        // The choice of the user goes before that of the product, provided the language is on
        // offer.
        QTest::newRow("chosen by the user") << "Fra"
                                            << "Deu"
                                            << "Deu";
        // Italian has a name in language.xml but no translation file, so the language of the
        // product is used.
        QTest::newRow("chosen, not translated") << "Fra"
                                                << "Ita"
                                                << "Fra";
        // The reverse case: Spanish has a translation file but no name.
        QTest::newRow("chosen, without a name") << "Fra"
                                                << "Esp"
                                                << "Fra";
        // Chinese leads to English even though it is on offer and the product names French. The
        // same happens when it comes from the product.
        QTest::newRow("Chinese chosen") << "Fra"
                                        << "Chs"
                                        << "Eng";
        QTest::newRow("Chinese from the product") << "Chs"
                                                  << ""
                                                  << "Eng";
    }

    void choosesLanguage()
    {
        QFETCH(QString, inProduct);
        QFETCH(QString, chosen);
        QFETCH(QString, expected);
        const ProgramFolder folder;
        folder.write(ProductFile, "<product><deflang>" + inProduct.toUtf8() + "</deflang></product>");
        // Together with the translation files below this makes each case occur: German and Chinese
        // have both name and file, Italian has only the name and Spanish only the file.
        folder.write(LanguageFile, "<l><Deu>Deutsch</Deu><Chs>Chinese</Chs><Ita>Italiano</Ita></l>");
        for (const char* code : {"Deu", "Chs", "Esp"})
            folder.write(QString("../Resources/lang/lang_%1.qm").arg(code), "");
        setConfigValue("CurrentLang", chosen);
        const stProductInfo& info = load();
        QCOMPARE(info.m_strDefLang, expected);
        // Only languages with both a name and a translation file are offered. French is not among
        // them, although it can be the result: the language of the product is used without looking
        // it up here. The parentheses keep the commas of the map from splitting the macro's
        // arguments.
        QCOMPARE(info.m_mapLanguage, (QMap<QString, QString>{{"Chs", "Chinese"}, {"Deu", "Deutsch"}}));
    }

    void repairsSettings_data()
    {
        QTest::addColumn<QString>("key");
        QTest::addColumn<QString>("before");
        QTest::addColumn<QString>("after");
        // An empty value before the start is the same as a missing key, as getConfigValue() treats
        // both alike.
        QTest::newRow("threads missing") << "ThreadCount"
                                         << ""
                                         << "10";
        // The thread count may be 1 to 60. A number outside, such as 61, and text that is no
        // number are replaced by 10 rather than moved to the nearest limit.
        QTest::newRow("threads, lowest") << "ThreadCount"
                                         << "1"
                                         << "1";
        QTest::newRow("threads, highest") << "ThreadCount"
                                          << "60"
                                          << "60";
        QTest::newRow("threads, too many") << "ThreadCount"
                                           << "61"
                                           << "10";
        QTest::newRow("threads, no number") << "ThreadCount"
                                            << "many"
                                            << "10";
        // Zero is replaced by 1800, while the negative number in the next row is kept.
        QTest::newRow("upgrade time-out 0") << "UpgradeTimeOut"
                                            << "0"
                                            << "1800";
        QTest::newRow("upgrade time-out negative") << "UpgradeTimeOut"
                                                   << "-5"
                                                   << "-5";
        // A time-out of 4 is refused and becomes 10, not the lowest permitted value; 30 is still
        // accepted.
        QTest::newRow("device time-out too short") << "SDKTimeOut"
                                                   << "4"
                                                   << "10";
        QTest::newRow("device time-out, longest") << "SDKTimeOut"
                                                  << "30"
                                                  << "30";
        // A stored false must survive, so the default of true may only step in when nothing is
        // stored.
        QTest::newRow("exit question off") << "IsAsk"
                                           << "false"
                                           << "false";
        QTest::newRow("exit question missing") << "IsAsk"
                                               << ""
                                               << "true";
        QTest::newRow("upgrade task missing") << "UpgradeTaskEnable"
                                              << ""
                                              << "false";
    }

    void repairsSettings()
    {
        QFETCH(QString, key);
        QFETCH(QString, before);
        QFETCH(QString, after);
        const ProgramFolder folder;
        // Without this file load() would leave the settings alone and the rows that expect a
        // repair would fail.
        folder.write(Translation, "");
        setConfigValue(key, before);
        load();
        // Compared as text, so that numbers and switches can share one table.
        QCOMPARE(getConfigValue(key).toString(), after);
    }

    void repairsUpgradeSpan_data()
    {
        const QString today = QDate::currentDate().toString("yyyy-MM-dd");
        QTest::addColumn<QString>("start");
        QTest::addColumn<QString>("end");
        QTest::addColumn<QString>("newStart");
        QTest::addColumn<QString>("newEnd");
        QTest::newRow("both missing") << ""
                                      << "" << today + " 00:00" << today + " 23:59";
        // If one end is missing, the other is given up too and the span becomes the whole of
        // today.
        QTest::newRow("one missing") << "2024-03-01 08:00"
                                     << "" << today + " 00:00" << today + " 23:59";
        // Seconds are cut off, so 08:00:30 becomes 08:00 and the date stays.
        QTest::newRow("with seconds") << "2024-03-01 08:00:30"
                                      << "2024-03-01 18:30"
                                      << "2024-03-01 08:00"
                                      << "2024-03-01 18:30";
        // Here both ends are present but one cannot be read. Only that one is replaced, unlike in
        // the row with a missing end.
        QTest::newRow("no time") << "soon"
                                 << "2024-03-01 18:30" << today + " 00:00"
                                 << "2024-03-01 18:30";
    }

    void repairsUpgradeSpan()
    {
        QFETCH(QString, start);
        QFETCH(QString, end);
        const ProgramFolder folder;
        folder.write(Translation, "");
        setConfigValue("UpgradeStartTime", start);
        setConfigValue("UpgradeEndTime", end);
        load();
        QTEST(getConfigValue("UpgradeStartTime").toString(), "newStart");
        QTEST(getConfigValue("UpgradeEndTime").toString(), "newEnd");
    }

    void suppliesFoldersAndColumns()
    {
        const ProgramFolder folder;
        folder.write(Translation, "");
        load();
        QCOMPARE(getConfigValue("UpgradeOnlinePath").toString(), folder.path() + "UpgradeBag");
        QCOMPARE(getConfigValue("AbnormalFilePath").toString(), folder.path() + "AbnormalFilePath");
        // The folder itself is created, not just its path stored.
        QVERIFY(QFileInfo(folder.path() + "AbnormalFilePath").isDir());
        QCOMPARE(stored("ListItems/ShowMAC").toString(), QString("true"));
        QCOMPARE(stored("ListItems/ShowPort").toString(), QString("false"));

        // A choice that was made is not completed.
        QSettings(getConfigPath(), QSettings::IniFormat).remove("ListItems/ShowMAC");
        load();
        QVERIFY(!stored("ListItems/ShowMAC").isValid());
    }

    void takesItsFoldersAlongWhenMoved()
    {
        // Both are declared outside the block because the first program folder disappears at its
        // end. The settings have to be read before that.
        QByteArray settings;
        QString oldPath;
        {
            const ProgramFolder folder;
            folder.write(Translation, "");
            load();
            oldPath = folder.path();
            // This path lies outside the program folder and must survive the move unchanged.
            setConfigValue("DevInfoExportPath", "/home/installer/reports/");
            // Stored without its final slash, the program folder itself must still be recognised.
            // It comes back with the slash, as the path of the new folder.
            setConfigValue("ExportConfigPath", oldPath.chopped(1));
            settings = folder.read("res/config.ini");
        }
        const ProgramFolder moved;
        moved.write(Translation, "");
        // The settings still name the old folder, just as if the program had been copied elsewhere
        // together with its config.ini.
        moved.write("res/config.ini", settings);
        load();
        QCOMPARE(getConfigValue("UpgradeOnlinePath").toString(), moved.path() + "UpgradeBag");
        QCOMPARE(getConfigValue("AbnormalFilePath").toString(), moved.path() + "AbnormalFilePath");
        QCOMPARE(getConfigValue("DevInfoExportPath").toString(), QString("/home/installer/reports/"));
        QCOMPARE(getConfigValue("ExportConfigPath").toString(), moved.path());
        // load() creates folders it finds in the settings, so it must have replaced the old paths
        // before that.
        QVERIFY(!QFileInfo::exists(oldPath));
    }
};

QTEST_GUILESS_MAIN(CustomizedProductTest)
#include "CustomizedProduct.moc"
