/*
 * Checks which values a simulated channel accepts in a configuration record and which channels
 * accept such records at all. The first test takes a valid record from the device, patches a
 * single integer in it and writes it through the SDK, once with an allowed and once with a refused
 * value. The second writes unchanged records back, so that the kind of channel alone decides the
 * result.
 */
#include "SiteControl.h"
#include "support/SdkLogin.h"

#include <QtTest>

// Offset of a field in the first stream, so that the table can address it as plain bytes.
#define STREAM(field) offsetof(KAVRIX_STREAM_CFG_EX_S, streams[0].field)

/// What a simulated channel refuses to be set to.
class LimitsTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { QVERIFY(SiteControl::load()); }

    void refusesWhatItsCapabilityLacks_data()
    {
        QTest::addColumn<int>("command");
        QTest::addColumn<int>("offset");
        QTest::addColumn<int>("taken");
        QTest::addColumn<int>("refused");
        // Where a range has a hard edge, the two values lie on either side of it: contrast 255 and
        // 256, gain 100 and 101, red -127 and -128.
        const auto add = [](const char* name, int command, size_t offset, int taken, int refused) {
            QTest::newRow(name) << command << int(offset) << taken << refused;
        };
        add("width", KAVRIX_SET_STREAMCFG_EX, STREAM(width), 2688, 0);
        add("frame rate", KAVRIX_SET_STREAMCFG_EX, STREAM(frameRate), 24, 0);
        add("bit rate", KAVRIX_SET_STREAMCFG_EX, STREAM(bitRate), 16384, 999999);
        add("capture mode", KAVRIX_SET_CAPTURE_MODE, offsetof(KAVRIX_CAPTURE_MODE_S, frameRate), 30, 60);
        add("sample rate", KAVRIX_SET_AUDIO_CFG, offsetof(KAVRIX_AUDIO_CFG_S, sampleRate), 1, 6);
        add("contrast", KAVRIX_SET_IMAGE_ENHANCE, offsetof(KAVRIX_IMAGE_ENHANCE_S, contrast), 255, 256);
        add("shutter", KAVRIX_SET_IMAGE_EXPOSURE, offsetof(KAVRIX_IMAGE_EXPOSURE_S, shutter), 50, 0);
        add("gain", KAVRIX_SET_IMAGE_EXPOSURE, offsetof(KAVRIX_IMAGE_EXPOSURE_S, gain), 100, 101);
        add("lamp type", KAVRIX_SET_IMAGE_LAMP, offsetof(KAVRIX_IMAGE_LAMP_S, type), 1, 3);
        add("red", KAVRIX_SET_WHITE_BALANCE, offsetof(KAVRIX_WHITE_BALANCE_S, redOffset), -127, -128);
    }

    void refusesWhatItsCapabilityLacks()
    {
        QFETCH(int, command);
        QFETCH(int, offset);
        QFETCH(int, taken);
        QFETCH(int, refused);
        const SdkLogin login("192.168.61.11");
        DeviceControl camera = SiteControl::device("192.168.61.11");
        // Starting from the device's own record keeps the other fields valid, so a refusal can
        // come from the patched one only.
        QByteArray record = camera.record(command, 1);
        // Patches the shared record in place; after a refused write it therefore still holds the
        // refused value, which the last step relies on.
        const auto write = [&](int value) {
            std::memcpy(record.data() + offset, &value, sizeof value);
            return KAVRIX_SetDevConfig(login, 1, command, record.data(), record.size());
        };
        QVERIFY(write(taken));
        const QByteArray kept = record;
        QVERIFY(!write(refused));
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_PARAMETER));
        // A refused write must leave no trace: the device still has the record with the allowed
        // value.
        QCOMPARE(camera.record(command, 1), kept);

        // What the device holds already may always be written back.
        camera.setRecord(command, 1, record);
        QVERIFY(write(refused));
    }

    void takesRecordsOnOnlineChannelsWithoutLapi()
    {
        const SdkLogin login("192.168.61.31");
        const auto writeBack = [&](int command, int channel) {
            QByteArray record = SiteControl::device("192.168.61.31").record(command, channel);
            return KAVRIX_SetDevConfig(login, channel, command, record.data(), record.size());
        };
        constexpr int lapi = 1;
        constexpr int offline = 2;
        constexpr int plain = 5;
        for (const int command : {KAVRIX_SET_IMAGE_ENHANCE, KAVRIX_SET_IMAGE_EXPOSURE, KAVRIX_SET_IMAGE_LAMP,
                                  KAVRIX_SET_WHITE_BALANCE, KAVRIX_SET_STREAMCFG_EX}) {
            QVERIFY(writeBack(command, plain));
            QVERIFY(!writeBack(command, offline));
            // On the channel with LAPI the four image records are refused and the stream record is
            // taken, so the expected result is 1 for that command and 0 for the others.
            QCOMPARE(writeBack(command, lapi), int(command == KAVRIX_SET_STREAMCFG_EX));
        }
    }
};

QTEST_GUILESS_MAIN(LimitsTest)
#include "Limits.moc"
