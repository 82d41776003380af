/*
 * Checks the rules that turn a device's capability record into choices for the user and into lamp
 * level fields, without an engine or a device. The results are turned into short texts by listed()
 * and shown(), so an expectation fits on one line and a mismatch is readable in the test log.
 */
#include "configure/ImageRules.h"

#include <QtTest>

using namespace ImageRules;

namespace
{

QString listed(const Choices& choices)
{
    QStringList entries;
    for (const Choice& choice : choices)
        entries << QStringLiteral("%1=%2").arg(choice.value).arg(choice.text);
    return entries.join(' ');
}

// Having no value is different from having one with no level set: the first means that the fields
// stay as they are, the second that none of them applies.
QString shown(const std::optional<LampLevels>& levels)
{
    if (!levels)
        return "as before";
    // The first part has to be a QString, because two string literals cannot be joined with a
    // plus.
    return QString(levels->nearLevel ? "n" : "") + (levels->midLevel ? "m" : "") +
           (levels->farLevel ? "f" : "");
}

} // namespace

class ImageRulesTest : public QObject
{
    Q_OBJECT

private slots:
    void offersKnownValuesInTheDevicesOrder()
    {
        KAVRIX_IMAGE_CAP_S capability{};
        // Writes the count and the list together so that they agree. The list must fit the array,
        // as nothing here checks that.
        const auto set = [](uint32_t& count, int32_t* list, std::initializer_list<int> values) {
            count = uint32_t(values.size());
            std::copy(values.begin(), values.end(), list);
        };
        set(capability.wdrModeNum, capability.wdrModes, {2, -1, 1, 3, 0});
        set(capability.shutterNum, capability.shutters, {0, 25, 7, 100000});
        set(capability.rotationNum, capability.rotationModes, {4});
        set(capability.sceneTypeNum, capability.sceneTypes, {15, 16, -1, 0});
        // The device's order is kept and unknown values are dropped: of 2, -1, 1, 3, 0 only 2, 1,
        // 0 remain.
        QCOMPARE(listed(wideDynamicModes(capability)), "2=Automatic 1=On 0=Off");
        QCOMPARE(listed(shutters(capability)), "0=Automatic 25=1/25 100000=1/100000");
        QCOMPARE(listed(rotations(capability)), "4=90° Clockwise");
        QCOMPARE(listed(sceneTypes(capability)), "15=Person And Vehicle 0=Custom");

        capability.exposureModeNum = capability.lampTypeNum = capability.lampTypes[0].ctrlModeNum =
            uint32_t(-1);
        // As an unsigned count, -1 is over four billion, and reading stops at the 16 entries of
        // the array. They are all zero here, so repeated values are evidently kept.
        QCOMPARE(exposureModes(capability).size(), 16);
        QCOMPARE(lampTypes(capability).size(), 16);
        QCOMPARE(lampModes(capability, 0).size(), 16);
        // No entry has type 3, so there are no modes to offer.
        QVERIFY(lampModes(capability, 3).isEmpty());
    }

    void sensitivityFallsIntoFourSteps()
    {
        QList<int> steps;
        // The values cover both edges of the steps: 1 to 3 give 1, 4 to 6 give 5, and from 7 on it
        // is 9. A negative value lands in the top step as well.
        for (const int value : {0, 1, 3, 4, 6, 7, 12, -1})
            steps << sensitivityStep(value);
        QCOMPARE(steps, (QList<int>{0, 1, 1, 5, 5, 9, 9, 9}));
    }

    void levelFields_data()
    {
        QTest::addColumn<bool>("lapi");
        QTest::addColumn<int>("type");
        QTest::addColumn<int>("mode");
        QTest::addColumn<QString>("asRead");
        QTest::addColumn<QString>("afterChange");
        QTest::newRow("infrared, automatic") << false << 2 << 0 << ""
                                             << "";
        QTest::newRow("infrared, manual") << false << 2 << 3 << "mf"
                                          << "mf";
        // The one row where the two answers differ: a manual white lamp shows no level when its
        // settings are read, but offers the near level once the user has changed something.
        QTest::newRow("white, manual") << false << 1 << 3 << ""
                                       << "n";
        QTest::newRow("white, always on") << false << 1 << 7 << "n"
                                          << "n";
        QTest::newRow("type not listed") << false << 4 << 3 << "as before"
                                         << "as before";
        // With LAPI the mode does not decide: white has its near level even in mode 0, and
        // infrared has none even in mode 3.
        QTest::newRow("LAPI, white") << true << 1 << 0 << "n"
                                     << "n";
        QTest::newRow("LAPI, infrared") << true << 2 << 3 << ""
                                        << "";
    }

    void levelFields()
    {
        QFETCH(bool, lapi);
        QFETCH(int, type);
        QFETCH(int, mode);
        KAVRIX_IMAGE_CAP_S capability{};
        capability.lampTypeNum = 2;
        // White gets only the near level and infrared only the middle and far ones, so the letters
        // in a result also tell which entry was used.
        capability.lampTypes[0].lampType = capability.lampTypes[0].nearLevelSupported = 1;
        capability.lampTypes[1].lampType = 2;
        capability.lampTypes[1].midLevelSupported = capability.lampTypes[1].farLevelSupported = 1;
        QTEST(shown(lampLevelsAsRead(capability, type, mode, lapi)), "asRead");
        QTEST(shown(lampLevelsAfterChange(capability, type, mode, lapi)), "afterChange");
    }
};

QTEST_GUILESS_MAIN(ImageRulesTest)
#include "ImageRules.moc"
