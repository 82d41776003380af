#include "RecordFields.h"
#include "SiteControl.h"
#include "support/SdkLogin.h"

#include <QDateTime>
#include <QtTest>

/// Settings of a device: what was written comes back, and what a write means besides.
class SettingsTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { QVERIFY(SiteControl::load()); }

    void recordsComeBackAsWritten_data()
    {
        QTest::addColumn<QByteArray>("address");
        QTest::addColumn<int>("read");
        QTest::addColumn<int>("write");
        QTest::addColumn<int>("size");
        QTest::addColumn<int>("channel");
        struct Pair {
            int read, write, size;
        };
        // Read command, write command and record size. The write command usually follows the read
        // one, but 237/236 and 175/174 are the other way round, so it can't be calculated.
        const Pair ofCameras[] = {{112, 113, 1576}, {144, 145, 19144}, {146, 147, 56},   {162, 163, 1524},
                                  {164, 165, 288},  {166, 167, 268},   {237, 236, 280},  {172, 173, 864},
                                  {175, 174, 652},  {240, 241, 4768},  {260, 261, 168},  {280, 281, 4936},
                                  {440, 441, 132},  {442, 443, 1056},  {444, 445, 1444}, {490, 491, 520},
                                  {480, 481, 4},    {492, 493, 2884},  {496, 497, 768},  {504, 505, 1320},
                                  {512, 513, 260},  {514, 515, 260},   {520, 521, 18840}};
        for (const Pair& pair : ofCameras) {
            QTest::addRow("%d", pair.read)
                << QByteArray("192.168.61.11") << pair.read << pair.write << pair.size << -1;
        }
        // Far larger than the others and asked of one channel among several, so the channel has to
        // be named; the cameras above get by with -1.
        QTest::newRow("450") << QByteArray("192.168.61.31") << 450 << 451 << 657656 << 3;
    }

    void recordsComeBackAsWritten()
    {
        QFETCH(QByteArray, address);
        QFETCH(int, read);
        QFETCH(int, write);
        QFETCH(int, size);
        QFETCH(int, channel);
        QByteArray written(size, '\0');
        // Neighbouring bytes differ (1, 8, 15 and so on), so shifted or cut data shows up where
        // zeros would not.
        for (int i = 0; i < size; ++i)
            written[i] = char(i * 7 + 1);

        // The pattern makes no sensible settings, and the checks on values would refuse some of
        // these records.
        SiteControl::device(address).setTrait("takesAnyValue", true);
        const SdkLogin login(address);
        QCOMPARE(KAVRIX_SetDevConfig(login, channel, write, written.data(), size), 1);
        QByteArray found(size, '\0');
        int32_t returned = 0;
        QCOMPARE(KAVRIX_GetDevConfig(login, channel, read, found.data(), size, &returned), 1);
        QCOMPARE(returned, size);
        QVERIFY(found == written);
        // The simulation keeps a log of written records; its last entry must be this one, byte for
        // byte.
        QVERIFY(SiteControl::writtenRecords().last().record == written);

        // A buffer one byte too small is an error and doesn't get a shortened record.
        QCOMPARE(KAVRIX_GetDevConfig(login, channel, read, found.data(), size - 1, nullptr), 0);
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_PARAMETER));
    }

    void channelsAreChecked_data()
    {
        QTest::addColumn<QByteArray>("address");
        QTest::addColumn<int>("command");
        QTest::addColumn<int>("channel");
        QTest::addColumn<int>("error");
        const QByteArray camera = "192.168.61.11", recorder = "192.168.61.31", display = "192.168.61.53";
        QTest::newRow("only channel") << camera << 442 << -1 << 0;
        QTest::newRow("by number") << camera << 442 << 1 << 0;
        QTest::newRow("no such channel") << camera << 442 << 2 << 5;
        // -1 means the device's only channel, so it is ambiguous on a recorder with several.
        QTest::newRow("which of several") << recorder << 442 << -1 << 5;
        QTest::newRow("of several") << recorder << 442 << 8 << 0;
        QTest::newRow("counted from 0") << display << 442 << 0 << 0;
        QTest::newRow("whole device") << recorder << 260 << 0xFFFFFF << 0;
        QTest::newRow("unknown command") << camera << 999 << 1 << 4;
        // 512 is a valid command on the camera in the table above. A device of another kind
        // answers with 4, as for an unknown command, and not with the channel error 5.
        QTest::newRow("command of cameras") << recorder << 512 << 0 << 4;
    }

    void channelsAreChecked()
    {
        QFETCH(QByteArray, address);
        QFETCH(int, command);
        QFETCH(int, channel);
        QFETCH(int, error);
        const SdkLogin login(address);
        // Sizes have to match the command, or the size check could fail instead of the check under
        // test: 168 for 260, 260 for 512, 1056 for 442. The unknown command gets 1056 as well.
        QByteArray record(command == 260 ? 168 : command == 512 ? 260 : 1056, '\0');
        QCOMPARE(KAVRIX_GetDevConfig(login, channel, command, record.data(), record.size(), nullptr),
                 error == 0);
        if (error)
            QCOMPARE(KAVRIX_GetLastError(), error);
    }

    void aWrittenStreamLeavesTheOthers()
    {
        const SdkLogin login;
        auto before = SiteControl::device("192.168.61.11").record<KAVRIX_STREAM_CFG_EX_S>(122);
        QCOMPARE(before.streamNum, 3u);
        // Sends one stream, placed first although it is the second of the device. It must be
        // recognised by its content and not by its place in the array.
        KAVRIX_STREAM_CFG_EX_S written{};
        written.streamNum = 1;
        written.streams[0] = before.streams[1];
        written.streams[0].bitRate = 777;
        QCOMPARE(KAVRIX_SetDevConfig(login, 1, 123, &written, sizeof written), 1);
        before.streams[1].bitRate = 777;
        // Comparing the whole record also shows that the device still counts three streams after a
        // write that counted one.
        QVERIFY(SiteControl::device("192.168.61.11").record(122) == toBytes(before));

        // Another capture mode brings the streams' defaults back, the same one doesn't.
        auto mode = SiteControl::device("192.168.61.11").record<KAVRIX_CAPTURE_MODE_S>(124);
        QCOMPARE(KAVRIX_SetDevConfig(login, 1, 125, &mode, sizeof mode), 1);
        QCOMPARE(SiteControl::device("192.168.61.11").record<KAVRIX_STREAM_CFG_EX_S>(122).streams[1].bitRate,
                 777u);
        mode = {1920, 1080, 60};
        QCOMPARE(KAVRIX_SetDevConfig(login, 1, 125, &mode, sizeof mode), 1);
        QVERIFY(SiteControl::device("192.168.61.11").record<KAVRIX_STREAM_CFG_EX_S>(122).streams[1].bitRate !=
                777u);
    }

    void aSceneBringsItsPicture()
    {
        const SdkLogin login;
        DeviceControl device = SiteControl::device("192.168.61.11");
        auto image = device.record<KAVRIX_IMAGE_ENHANCE_S>(KAVRIX_GET_IMAGE_ENHANCE);
        const int usual = image.brightness;
        // Moves brightness away from its usual value, so that a later change must come from the
        // scene.
        image.brightness = usual + 9;
        QCOMPARE(KAVRIX_SetDevConfig(login, 1, KAVRIX_SET_IMAGE_ENHANCE, &image, sizeof image), 1);

        KAVRIX_SCENE_TEMPLATE_S scene{};
        // An input here: it selects which scene the read below fills in.
        scene.templateIndex = 3;
        QCOMPARE(KAVRIX_GetDevConfig(login, 1, KAVRIX_GET_SPECIFIC_SCENE, &scene, sizeof scene, nullptr), 1);
        QCOMPARE(scene.templateIndex, 3u);
        qstrncpy(scene.name, "Night", sizeof scene.name);
        QCOMPARE(KAVRIX_SetDevConfig(login, 1, KAVRIX_SET_SPECIFIC_SCENE, &scene, sizeof scene), 1);
        // The scene written singly must appear in the list of all scenes, at the index it was
        // written with.
        const auto all = device.record<KAVRIX_SCENE_TEMPLATES_S>(KAVRIX_GET_ALL_SCENE_TEMPLATE);
        QCOMPARE(QByteArray(all.templates[3].name), QByteArray("Night"));

        KAVRIX_SCENE_VALUE_S current{3, {}};
        QCOMPARE(KAVRIX_SetDevConfig(login, 1, KAVRIX_SET_CURRENT_SCENE, &current, sizeof current), 1);
        // Choosing scene 3 replaces the current picture, so the brightness set above is gone.
        QVERIFY(device.record<KAVRIX_IMAGE_ENHANCE_S>(KAVRIX_GET_IMAGE_ENHANCE).brightness != usual + 9);
        current.value = 5;
        QCOMPARE(KAVRIX_SetDevConfig(login, 1, KAVRIX_SET_CURRENT_SCENE, &current, sizeof current), 0);
    }

    void cloudStateFollowsTheSwitch()
    {
        const SdkLogin login;
        KAVRIX_CLOUD_INFO_S info{};
        QCOMPARE(KAVRIX_GetNetWorkCloudInfo(login, &info), 1);
        QCOMPARE(info.state, 1);
        info.enabled = 0;
        QCOMPARE(KAVRIX_SetNetWorkCloudInfo(login, &info), 1);
        // The state is the device's answer to the switch, so it has to be read again after every
        // change.
        KAVRIX_GetNetWorkCloudInfo(login, &info);
        QCOMPARE(info.state, 0);
        info.enabled = 1;
        KAVRIX_SetNetWorkCloudInfo(login, &info);
        // Deregistering turns the state off although the switch was just set to 1, and it clears
        // the user name too.
        QCOMPARE(KAVRIX_UnRegCloud(login, info.userName), 1);
        KAVRIX_GetNetWorkCloudInfo(login, &info);
        QCOMPARE(info.state, 0);
        QCOMPARE(info.userName[0], '\0');

        // A device without a register code still answers successfully; the code is simply empty.
        const SdkLogin without("192.168.61.15");
        QCOMPARE(KAVRIX_GetNetWorkCloudInfo(without, &info), 1);
        QCOMPARE(info.registerCode[0], '\0');
    }

    void stationsKeepTheirRelations()
    {
        const SdkLogin login("192.168.61.41");
        KAVRIX_LOCATION_UNIT_S unit{7, {}};
        KAVRIX_DEVICE_LOCATION_S location{};
        qstrncpy(location.compound, "Lindenhof", sizeof location.compound);
        // The structure points to the caller's unit, and the second station below points to the
        // same one.
        location.units = &unit;
        QCOMPARE(KAVRIX_SetDeviceLocationInfo(login, &location), 1);

        KAVRIX_RELATED_DEVICE_S stations[2]{};
        stations[1].sequence = 1;
        stations[1].location.units = &unit;
        KAVRIX_RELATED_RESULT_S results[64]{};
        const KAVRIX_RELATED_DEVICE_LIST_S list{2, 0, stations};
        KAVRIX_RELATED_RESULT_LIST_S answers{0, 0, results};
        // Lets the first call through and changes the second: code 0 stays for the one, and 9
        // appears for the other.
        SiteControl::inject(Fault("KAVRIX_AddRelatedDeviceInfo").after(1).alters([](void* record, int) {
            static_cast<KAVRIX_RELATED_RESULT_S*>(record)[1].code = 9;
        }));
        QCOMPARE(KAVRIX_AddRelatedDeviceInfo(login, &list, &answers), 1);
        QCOMPARE(answers.count, 2u);
        QCOMPARE(results[1].code, 0u);
        QCOMPARE(KAVRIX_AddRelatedDeviceInfo(login, &list, &answers), 1);
        QCOMPARE(results[1].code, 9u);
        // The devices are asked only after this change. Finding 7 there proves that the SDK copied
        // the unit and kept no pointer to it.
        unit.unit = 0; // the caller's memory is its own again

        const DeviceControl device = SiteControl::device("192.168.61.41");
        QCOMPARE(device.location().unit.unit, 7);
        // The same two stations were added twice without being merged. Index 3 is the second
        // station of the second call, the one with a unit.
        QCOMPARE(device.relatedStations().size(), 4);
        QCOMPARE(device.relatedStations().at(3).unit.unit, 7);
        QCOMPARE(KAVRIX_DelAllRelatedDeviceInfo(login), 1);
        QCOMPARE(device.relatedStations().size(), 0);
    }

    void alarmOutputsAreEnumerated()
    {
        const SdkLogin login("192.168.61.31");
        void* const find = KAVRIX_FindDevChnList(login, -1, KAVRIX_ALARM_OUTPUTS);
        QVERIFY(find);
        QList<int> ids;
        KAVRIX_ALARM_OUTPUT_S output{};
        while (KAVRIX_FindNextDevChn(find, &output, sizeof output, nullptr))
            ids.append(output.id);
        QCOMPARE(ids, QList<int>({3, 205}));
        // Reaching the end of the list doesn't release the enumeration; it stays open until it is
        // closed, which works once.
        QCOMPARE(SiteControl::openEnumerations(), 1);
        QCOMPARE(KAVRIX_FindCloseDevChn(find), 1);
        QCOMPARE(KAVRIX_FindCloseDevChn(find), 0);
        QCOMPARE(SiteControl::openEnumerations(), 0);
    }
};

QTEST_GUILESS_MAIN(SettingsTest)
#include "Settings.moc"
