/*
 * Asks devices of several kinds for their capabilities through the SDK and checks these against
 * fixed numbers and against the settings that the same devices report. A test logs in first and
 * keeps the handle in m_login, which the two reading helpers use, so neither may be called before
 * the login. Other tests change a setting and read back what else changed with it.
 */
#include "KavrixSDK.h"
#include "SiteControl.h"

#include <QtTest>

/// What devices say they can do, and whether the settings they come with agree.
class CapabilitiesTest : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test calls this before each data row too, so every row begins with a newly loaded site.
    // If loading fails, the test itself isn't run.
    void init() { QVERIFY(SiteControl::load()); }

    void followTheKindOfDevice_data()
    {
        // Apart from the address, each column is the number expected in one field of a capability
        // record; scenes and motion are flags, written as 0 or 1.
        QTest::addColumn<QString>("address");
        QTest::addColumn<int>("osdAreas");
        QTest::addColumn<int>("streams");
        QTest::addColumn<int>("exposureModes");
        QTest::addColumn<int>("lampTypes");
        QTest::addColumn<int>("scenes");
        QTest::addColumn<int>("audioInputs");
        QTest::addColumn<int>("motion");
        QTest::newRow("rich camera") << "192.168.61.11" << 8 << 3 << 9 << 2 << 1 << 1 << 1;
        QTest::newRow("poor camera") << "192.168.61.15" << 1 << 2 << 0 << 0 << 0 << 0 << 0;
        QTest::newRow("recorder") << "192.168.61.31" << 2 << 2 << 9 << 2 << 0 << 1 << 1;
        QTest::newRow("door station") << "192.168.61.41" << 2 << 2 << 2 << 0 << 0 << 1 << 1;
        QTest::newRow("display controller") << "192.168.61.53" << 2 << 1 << 0 << 0 << 0 << 1 << 1;
    }

    void followTheKindOfDevice()
    {
        QFETCH(QString, address);
        m_login = login(address);
        // The display controller is asked on channel 0, all the others on channel 1.
        const int channel = address == "192.168.61.53" ? 0 : 1;
        // The fields are converted because QTEST compares only values of the column's own type,
        // which is int.
        QTEST(int(capability<KAVRIX_OSD_CAP_S>(channel, KAVRIX_CAP_OSD).areaNum), "osdAreas");
        QTEST(int(capability<KAVRIX_VIDEO_ENCODE_CAP_S>(channel, KAVRIX_CAP_ENCODE).streamCapNum), "streams");
        const auto image = capability<KAVRIX_IMAGE_CAP_S>(channel, KAVRIX_CAP_IMAGE);
        QTEST(int(image.exposureModeNum), "exposureModes");
        QTEST(int(image.lampTypeNum), "lampTypes");
        QTEST(int(image.sceneSupported), "scenes");
        QTEST(int(capability<KAVRIX_AUDIO_CAP_S>(channel, KAVRIX_CAP_AUDIO).audioInputNum), "audioInputs");
        QTEST(int(capability<KAVRIX_ALARM_CAP_S>(channel, KAVRIX_CAP_ALARM).bIsSupportDetectionCfg),
              "motion");
        QCOMPARE(KAVRIX_Logout(m_login), 1);
    }

    /// Pages show nothing for a value that the capability doesn't list.
    void listWhatTheSettingsHold_data()
    {
        QTest::addColumn<QString>("address");
        // The address doubles as the row's name, so a failure tells which device it was.
        for (const char* address : {"192.168.61.11", "192.168.61.15", "192.168.61.32", "192.168.61.41"})
            QTest::newRow(address) << address;
    }

    void listWhatTheSettingsHold()
    {
        QFETCH(QString, address);
        m_login = login(address);

        const auto encoding = capability<KAVRIX_VIDEO_ENCODE_CAP_S>(1, KAVRIX_CAP_ENCODE);
        const auto streams = config<KAVRIX_STREAM_CFG_EX_S>(1, KAVRIX_GET_STREAMCFG_EX);
        // More streams than capabilities are fine, fewer are not: each stream the device claims
        // needs a setting.
        QVERIFY(streams.streamNum >= encoding.streamCapNum);
        for (uint32_t i = 0; i < streams.streamNum; ++i) {
            const KAVRIX_STREAM_INFO_S& stream = streams.streams[i];
            // The list is indexed by stream type, not by position in the settings. The next check
            // makes sure that the entry at index 1, say, really describes type 1.
            const KAVRIX_STREAM_CAP_S& cap = encoding.streamCaps[stream.streamType];
            QCOMPARE(cap.streamType, stream.streamType);
            // Width and height have to match within the same entry; each of them turning up
            // somewhere in the list isn't enough.
            QVERIFY(std::any_of(cap.resolutions, cap.resolutions + cap.resolutionNum, [&](const auto& size) {
                return size.width == stream.width && size.height == stream.height;
            }));
            // The limits are those of the first resolution, whichever one the stream uses.
            QVERIFY(stream.bitRate >= cap.resolutions[0].bitRateMin &&
                    stream.bitRate <= cap.resolutions[0].bitRateMax);
            QVERIFY(isListed(stream.encodeFormat, encoding.formats, encoding.formatNum));
        }
        const auto capture = config<KAVRIX_CAPTURE_MODE_S>(1, KAVRIX_GET_CAPTURE_MODE);
        // The mode in use must be the first one listed. The records are compared byte by byte, so
        // every field counts, and padding too.
        QCOMPARE(std::memcmp(&capture, encoding.captureModes, sizeof capture), 0);

        const auto osd = capability<KAVRIX_OSD_CAP_S>(1, KAVRIX_CAP_OSD);
        const auto contents = config<KAVRIX_OSD_CONTENT_S>(1, KAVRIX_GET_OSD_CONTENT_CFG);
        QCOMPARE(contents.areaNum, osd.areaNum);
        int customTexts = 0;
        // Goes through the whole array, including areas beyond areaNum. Unused slots have type 0
        // and are let through below.
        for (const KAVRIX_OSD_AREA_S& area : contents.areas) {
            for (const KAVRIX_OSD_CONTENT_INFO_S& content : area.contents) {
                // The comparison adds 1 or 0, so this counts the contents of type 1; exactly one
                // is expected over all areas.
                customTexts += content.contentType == 1;
                QVERIFY(!content.contentType ||
                        isListed(content.contentType, osd.contentTypes, osd.contentTypeNum));
            }
        }
        QCOMPARE(customTexts, 1);

        const auto image = capability<KAVRIX_IMAGE_CAP_S>(1, KAVRIX_CAP_IMAGE);
        const auto exposure = config<KAVRIX_IMAGE_EXPOSURE_S>(1, KAVRIX_GET_IMAGE_EXPOSURE);
        // Without shutter support there is nothing the settings would have to agree with.
        if (image.shutterSupported) {
            for (int32_t shutter : {exposure.shutter, exposure.minShutter, exposure.maxShutter})
                QVERIFY(isListed(shutter, image.shutters, image.shutterNum));
            // The slowest shutter has a list of its own, separate from the one for the other
            // three.
            QVERIFY(isListed(exposure.slowestShutter, image.slowestShutters, image.slowestShutterNum));
        }
        QCOMPARE(KAVRIX_Logout(m_login), 1);
    }

    void changeWithTheCaptureMode()
    {
        m_login = login("192.168.61.11");
        auto streams = config<KAVRIX_STREAM_CFG_EX_S>(1, KAVRIX_GET_STREAMCFG_EX);
        QCOMPARE(streams.streams[0].width, 2688u);
        // A value unlike the 4096 expected at the end, so that the test can tell a rate set by the
        // capture mode from one left as it was.
        streams.streams[0].bitRate = 2000;
        QCOMPARE(KAVRIX_SetDevConfig(m_login, 1, KAVRIX_SET_STREAMCFG_EX, &streams, sizeof streams), 1);

        // The second mode listed. The test above expects the first to be the one in use, so this
        // is a real change.
        auto mode = capability<KAVRIX_VIDEO_ENCODE_CAP_S>(1, KAVRIX_CAP_ENCODE).captureModes[1];
        QCOMPARE(KAVRIX_SetDevConfig(m_login, 1, KAVRIX_SET_CAPTURE_MODE, &mode, sizeof mode), 1);
        streams = config<KAVRIX_STREAM_CFG_EX_S>(1, KAVRIX_GET_STREAMCFG_EX);
        // Nobody has set the stream since: the width went from 2688 to 1920, and the bit rate of
        // 2000 gave way, through the mode alone.
        QCOMPARE(streams.streams[0].width, 1920u);
        QCOMPARE(streams.streams[0].frameRate, 60u);
        QCOMPARE(streams.streams[0].bitRate, 4096u);
        QCOMPARE(KAVRIX_Logout(m_login), 1);
    }

    void aSceneBringsItsPicture()
    {
        m_login = login("192.168.61.11");
        // Read before the scene is set, because only the difference matters: the scene must raise
        // the brightness, by whatever amount.
        const auto before = config<KAVRIX_IMAGE_ENHANCE_S>(1, KAVRIX_GET_IMAGE_ENHANCE);
        KAVRIX_SCENE_VALUE_S scene{};
        scene.value = 3;
        QCOMPARE(KAVRIX_SetDevConfig(m_login, 1, KAVRIX_SET_CURRENT_SCENE, &scene, sizeof scene), 1);
        QVERIFY(config<KAVRIX_IMAGE_ENHANCE_S>(1, KAVRIX_GET_IMAGE_ENHANCE).brightness > before.brightness);
        QCOMPARE(KAVRIX_Logout(m_login), 1);
    }

    void notEveryDeviceKnowsEveryRecord()
    {
        int32_t withoutSignup = 0;
        m_login = login("192.168.61.11");
        // The record belongs to the device, not to one of its channels, hence -1. The 4 is the
        // size of the int32_t.
        QCOMPARE(KAVRIX_GetDevConfig(m_login, -1, KAVRIX_GET_ADD_WITHOUT_SIGNUP, &withoutSignup, 4, nullptr),
                 1);
        m_login = login("192.168.61.15");
        QCOMPARE(KAVRIX_GetDevConfig(m_login, -1, KAVRIX_GET_ADD_WITHOUT_SIGNUP, &withoutSignup, 4, nullptr),
                 0);
        // Read straight after the failed call, before another one can replace the error. A device
        // that lacks the record must say so, not fail in some other way.
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_NOT_SUPPORTED));
    }

private:
    static void* login(const QString& address)
    {
        // The temporary byte array lives until the call returns, so the SDK gets a valid string
        // for just that long.
        return KAVRIX_Login(address.toLatin1(), 80, "admin", "870293", nullptr);
    }

    // The caller names the record type, and it has to fit the code: the SDK gets only an untyped
    // pointer and the size. On failure the test is marked as failed but goes on, with a record
    // full of zeros.
    template <class Record>
    Record capability(int channel, int code)
    {
        Record record{};
        if (!KAVRIX_GetDeviceCapability(m_login, channel, code, &record, sizeof record, nullptr))
            QTest::qFail("no such capability", __FILE__, __LINE__);
        return record;
    }

    // The counterpart of capability() for settings, with the same rule: type and command must
    // belong together, and a failure yields zeros.
    template <class Record>
    Record config(int channel, int command)
    {
        Record record{};
        if (!KAVRIX_GetDevConfig(m_login, channel, command, &record, sizeof record, nullptr))
            QTest::qFail("no such record", __FILE__, __LINE__);
        return record;
    }

    // Only the first count entries are looked at, as the arrays have a fixed size and may be
    // partly filled. With a count of 0 nothing is listed. The value is converted to the list's
    // type before comparing.
    template <class Value, class Entry, class Number>
    static bool isListed(Value value, const Entry* list, Number count)
    {
        return std::find(list, list + count, Entry(value)) != list + count;
    }

    // Each login overwrites it, so the helpers talk to the device logged in to last.
    void* m_login = nullptr;
};

QTEST_GUILESS_MAIN(CapabilitiesTest)
#include "Capabilities.moc"
