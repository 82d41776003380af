/*
 * Checks the rules that decide whether a device can be upgraded, from comparing single versions
 * through reading a scrambled table to the lists and trees shown to the user. A table maps a model
 * to its version ranges; CSolutionMatch applies it to the devices and works out targets and
 * counts, and setting the mode or the table changes what it returns. Smart mode asks whether a
 * device is below the lowest version of a range, Full mode whether it is below the highest. The
 * version tests call the comparison directly, the later ones go through CSolutionMatch.
 */
#include "Solutions.h"
#include "base/LocalText.h"
#include "device/LoginHelpers.h"

/// Which devices a solution upgrades, and to what.
class Matching : public QObject
{
    Q_OBJECT

private slots:
    void comparesVersions_data()
    {
        QTest::addColumn<QString>("version");
        QTest::addColumn<QString>("lowest");
        QTest::addColumn<QString>("highest");
        QTest::addColumn<bool>("inSmartMode");
        QTest::addColumn<bool>("inFullMode");
        const auto add = [](const char* name, const char* version, const char* lowest, const char* highest,
                            bool smart, bool full) {
            QTest::newRow(name) << version << lowest << highest << smart << full;
        };
        add("below both", "X.5.1.D1", "X.5.2.D1", "X.5.4.D2", true, true);
        // 5.3 is not below 5.2, so Smart leaves the device alone, but it is below 5.4, so Full
        // takes it.
        add("between", "X.5.3.D9", "X.5.2.D1", "X.5.4.D2", false, true);
        add("the last field doesn't count", "X.5.4.D1", "X.5.4.D5", "X.5.4.D9", false, false);
        add("the first number decides", "X.6.0.D1", "X.5.9.D1", "X.7.0.D1", false, true);
        add("numbers, not texts", "X.5.9.D1", "X.5.10.D1", "X.10.0.D1", true, true);
        // Read as 5.0, it equals the lowest version and is not below it, but it is below 5.1.
        add("no number is 0", "X.5.b.D1", "X.5.0.D1", "X.5.1.D1", false, true);
        add("another family", "x.5.1.D1", "X.5.2.D1", "X.5.4.D2", false, false);
        add("three fields", "X.5.1", "X.5.2.D1", "X.5.4.D2", false, false);
        add("five fields", "X.5.1.D1.1", "X.5.2.D1", "X.5.4.D2", false, false);
        add("no version", "", "X.5.2.D1", "X.5.4.D2", false, false);
        // A malformed bound rules out only the mode that compares with it. An empty bound, as in
        // the last two rows, rules out both.
        add("malformed highest", "X.5.1.D1", "X.5.2.D1", "X.5.4", true, false);
        add("malformed lowest", "X.5.1.D1", "X.5.2", "X.5.4.D2", false, true);
        add("no lowest", "X.5.1.D1", "", "X.5.4.D2", false, false);
        add("no highest", "X.5.1.D1", "X.5.2.D1", "", false, false);
    }
    void comparesVersions()
    {
        QFETCH(QString, version);
        QFETCH(QString, lowest);
        QFETCH(QString, highest);
        const CUIDeviceBean dev = device(1, "M", version);
        QTEST(checkUpgradableFromCompareVerion(dev, range(lowest, highest), UpgradeMode::Smart),
              "inSmartMode");
        QTEST(checkUpgradableFromCompareVerion(dev, range(lowest, highest), UpgradeMode::Full), "inFullMode");
    }

    void comparesPlatforms_data()
    {
        // Each row's name holds the device's version and the bound. A letter in the fifth field
        // outweighs its number: C5 is older than P1, and H9 older than C1. With equal letters the
        // numbers decide, so P2 is older than P10. Upper and lower case count alike, and no letter
        // comes before P.
        QTest::addColumn<bool>("isOlder");
        for (const char* pair :
             {"A.1.2.3.0 A.1.2.4.0", "B.1.9.9.0 A.2.0.0.0", "A.1.2.3.C5.9 A.1.2.3.P1.0",
              "A.1.2.3.l5.9 A.1.2.3.p1.0", "A.1.2.3.H9.0 A.1.2.3.C1.0", "A.1.2.3.H2.0 A.1.2.3.H3.0",
              "A.1.2.3.P2.0 A.1.2.3.P10.0", "A.1.2.3.C1.0 A.1.2.3.L2.0", "A.1.2.3.0 A.1.2.3.P1.0",
              "A.1.2.3.P1.B1.0 A.1.2.3.p1.B2.0"})
            QTest::newRow(pair) << true;
        // None of these is older: the last field is ignored, so P1.0 equals P1.9, and a version
        // with too few fields never counts as older, on either side.
        for (const char* pair :
             {"A.1.2.3.P1.0 A.1.2.3.P1.9", "A.1.3.0.0 A.1.2.9.0", "A.1.2.3.C1.0 A.1.2.3.H9.0",
              "A.1.2.3.P1.0 A.1.2.3.C9.0", "A.1.2.3.P1.0 A.1.2.3.0", "A.1.2.3.H3.0 A.1.2.3.H2.0",
              "A.1.2.3 A.2.0.0.0", "A.1.2.3.0 A.2.0.0"})
            QTest::newRow(pair) << false;
    }
    void comparesPlatforms()
    {
        const QStringList versions = QString(QTest::currentDataTag()).split(' ');
        const CUIDeviceBean dev = device(1, "RPX-P", versions[0], DT_RPX_861);
        // The version under test is the lowest bound for Smart and the highest for Full. "Z" fills
        // the bound that the mode doesn't compare with, as an empty one could rule the device out.
        QTEST(checkUpgradableFromCompareVerion(dev, range(versions[1], "Z"), UpgradeMode::Smart), "isOlder");
        QTEST(checkUpgradableFromCompareVerion(dev, range("Z", versions[1]), UpgradeMode::Full), "isOlder");
    }

    void readsTheStoredTable()
    {
        const ProgramFolder folder;
        QByteArray bytes =
            toGbk("a,Header,b,X.1.1.D1,X.2.2.D2\r\n1,枪机,,X.5.2.D1,X.5.4.D2\r\n\r\n2,Short,,X\r\n"
                  "3,,,X.1.1.D1,X.2.2.D2\n4,枪机,,Y.1.0.D1,Y.2.0.D1,more");
        for (int position = 0; position < bytes.size(); ++position)
            bytes[position] = char(bytes.at(position) ^ (0x5A + 7 * position));
        folder.write("V1.csv", "KXMT" + bytes);

        const MatchingTable table = loadCaseCsvFile(folder.path() + "V1.csv").value();
        QCOMPARE(table.keys(), QStringList("枪机"));
        QCOMPARE(table["枪机"].size(), 2);
        // Rows of one model are kept in reverse, so the file's last row comes first.
        QCOMPARE(table["枪机"][0].m_strMaxCaseVer, QString("Y.2.0.D1"));
        QCOMPARE(table["枪机"][1].m_strMaxCaseVer, QString("X.5.4.D2"));
        // Reading must not leave an unscrambled copy on disk.
        QVERIFY(!QFile::exists(folder.path() + "decryptfile.csv"));
        QVERIFY(!loadCaseCsvFile(folder.path() + "V2.csv"));
    }

    void readsALongTableOfOneModelQuickly()
    {
        const ProgramFolder folder;
        // All rows share one model and later rows come first. Shifting the whole list for each row
        // would cost time that grows with the square of the 165000 rows.
        QByteArray bytes = "Header\n" + QByteArray("1,A,,X.5.2.D1,X.5.4.D2\n").repeated(165000);
        for (int position = 0; position < bytes.size(); ++position)
            bytes[position] = char(bytes.at(position) ^ (0x5A + 7 * position));
        folder.write("V1.csv", "KXMT" + bytes);
        QElapsedTimer timer;
        timer.start();
        QCOMPARE(loadCaseCsvFile(folder.path() + "V1.csv").value()["A"].size(), 165000);
        QVERIFY2(timer.elapsed() < 5000, "The window stands still meanwhile");
    }

    void countsByModelAndKeepsPlatforms()
    {
        CSolutionMatch match;
        match.setDevices({device(1, "B"), device(2, "B", "X.5.3.D1"), device(3, "A"), device(4, "A "),
                          platform(5), device(6, "B", "X.5.9.D1")});
        match.setTable({{"A", {range("X.5.2.D1", "X.5.8.D1"), range("X.5.2.D1", "X.5.7.D1")}},
                        {"B", {range("X.5.2.D1", "X.5.4.D2")}},
                        {"RPX-P", {range("A.1.2.3.C1.0", "A.1.2.3.P1.0")}}});
        const auto counts = [&match] {
            QStringList texts;
            for (const CUIDeviceBean& row : match.models())
                texts << row.m_strModel + ' ' + QString::number(row.m_oCaseVerInfo.m_nDevCount);
            return texts.join(", ");
        };
        // Full mode leaves out 6, whose 5.9 is above the highest 5.4, and 4, whose model ends in a
        // space and so isn't "A".
        QCOMPARE(idsOf(match.devices()), (QList<qint64>{1, 2, 3, 5}));
        QCOMPARE(counts(), QString("A 2, B 2, RPX-P 0"));

        match.setMode(UpgradeMode::Smart);
        // Smart drops 2 as well, because 5.3 is not below the lowest 5.2.
        QCOMPARE(idsOf(match.devices()), (QList<qint64>{1, 3, 5}));
        QCOMPARE(match.devices().first().m_strTargetVersion, QString("X.5.4.D2"));
        // What is shown is what an order takes: the file's last row that fits.
        CUIDeviceBean ordered = device(3, "A");
        QCOMPARE(match.getUpgradableDevNewVerison(ordered), QString("X.5.8.D1"));
        QCOMPARE(match.devices()[1].m_strTargetVersion, QString("X.5.8.D1"));
        ordered = device(2, "B", "X.5.3.D1");
        ordered.m_strTargetVersion = "X.5.4.D2";
        // No range fits this device in Smart mode, so the target it brought along is cleared and
        // can't be ordered.
        match.renewRange(ordered);
        QCOMPARE(ordered.m_strTargetVersion, QString());

        // The second argument asks for marks where the bounds differ from the table before. The
        // lowest stays X.5.2.D1 and gets none; the highest goes from X.5.4.D2 to X.5.5.D2 and is
        // marked.
        match.setTable({{"B", {range("X.5.2.D1", "X.5.5.D2")}}}, true);
        QVERIFY(!match.models().first().m_oCaseVerInfo.m_bMinMark);
        QVERIFY(match.models().first().m_oCaseVerInfo.m_bMaxMark);
        QCOMPARE(counts(), QString("B 1"));
    }

    void offersWhatCanBeUpgradedBelowItsOwner()
    {
        CSolutionMatch match;
        match.setTable(
            {{"IPC-R4", {range("X.5.2.D1", "X.5.4.D2")}}, {"REC-8", {range("X.5.2.D1", "X.5.4.D5")}}});
        const CUIDeviceBean top = platform(9);
        const CUIDeviceBean member = below(top, recorder(3));
        // No table row exists for this model, which decides the fate of the channel below it.
        const CUIDeviceBean unknown = below(top, device(4, "REC-99", "X.5.1.D1", DT_NVR_101));
        // Maps each owner's key to the devices below it; the empty key holds the top level.
        const DeviceTree answer{{{}, {top}},
                                {childKey(top), {below(top, device(1)), member, unknown}},
                                {childKey(member), {channel(member, 1), channel(member, 2, "Other")}},
                                {childKey(unknown), {channel(unknown, 1)}}};
        QVERIFY(isAnswerFor({top, recorder(3)}, answer));
        // An answer counts only for the owners that were asked: it is refused for 3 alone, and
        // also when 7, which it doesn't contain, was among them.
        QVERIFY(!isAnswerFor({recorder(3)}, answer));
        QVERIFY(!isAnswerFor({top, recorder(7)}, answer));
        CUIDeviceBean flashed = recorder(3);
        flashed.m_nLastUpgStatus = OPERATE_STATUS_UPLOADING;
        QVERIFY(!keepsLogin(ownersToAsk({flashed}).first())); // or each question would leave a login open

        const DeviceTree tree = match.upgradableTree({device(1), device(2), recorder(3), top}, answer);
        // 1 and 3 were passed in as separate devices but move below 9, because the answer has them
        // there. 9 has no range of its own and stays as their owner.
        QCOMPARE(idsOf(tree[{}]), (QList<qint64>{9, 2}));
        QCOMPARE(idsOf(tree[childKey(top)]), (QList<qint64>{1, 3}));
        QCOMPARE(idsOf(tree[childKey(member)]), QList<qint64>{3001});
        // The three keys are the top level, 9 and 3. The unknown recorder is gone along with its
        // channel.
        QCOMPARE(tree.size(), 3);
        // Owners are listed from the top down and once each, though both channels share them. 2
        // has no owner and adds nothing.
        QCOMPARE(idsOf(getParentDevList(tree, {channel(member, 1), channel(member, 2), device(2)})),
                 (QList<qint64>{9, 3}));
    }
};

QTEST_GUILESS_MAIN(Matching)
#include "Matching.moc"
