/*
 * Changes picture settings through the engine and compares the channel's record in the simulated
 * recorder before and after, in steps of four bytes. The table in cases() pairs a set of
 * capabilities with the offsets that may change; marked() supplies a recognisable number for each
 * offset, and changes() lists the offsets that differ. Two further tests make the HTTP exchange go
 * wrong and expect a failure to be reported. The channel is set up afresh before each test, since
 * the tests alter it.
 */
#include "KavrixSDK.h"
#include "SiteControl.h"
#include "configure/Image.h"
#include "support/EngineTest.h"

#include <QtTest>

#include <cstring>

namespace
{

using Engine = CCfgCenterThread;
using Offsets = QList<int>;

/// Every 32-bit number of the record, each different and none like the device's own.
QByteArray marked(int size)
{
    QByteArray record(size, '\0');
    // Up to three bytes at the end of a size that is no multiple of four stay zero.
    for (int offset = 0; offset + 4 <= size; offset += 4) {
        const qint32 value = 100000 + offset;
        std::memcpy(record.data() + offset, &value, 4);
    }
    return record;
}

// Returns the offset of each four-byte group that differs; a difference in byte 5 is reported as
// 4. Groups missing from a shorter second record count as changed, and anything beyond the first
// record's length is ignored.
Offsets changes(const QByteArray& before, const QByteArray& after)
{
    Offsets changed;
    for (int offset = 0; offset + 4 <= before.size(); offset += 4) {
        if (before.mid(offset, 4) != after.mid(offset, 4))
            changed.append(offset);
    }
    return changed;
}

struct Case {
    IMAGE_ITEM_E item;
    int command;
    Offsets written; ///< places in the record whose members reach the device
    // Fills in a capability record that starts out all zero. The default leaves it so, like a
    // device that claims to support nothing.
    std::function<void(KAVRIX_IMAGE_CAP_S&)> allow = [](KAVRIX_IMAGE_CAP_S&) {};
};

const QMap<QString, Case>& cases()
{
    // The type sits at offset 4 of the lamp record, so its mark is 100000 + 4. It must follow any
    // change to the numbers in marked().
    const int lampType = 100004; // what marked() puts in the place of the type
    // Built once and kept for the whole run, so the lambdas take lampType by value. The map sorts
    // by name, and that is the order of the test rows.
    static const QMap<QString, Case> all{
        {"enhancement, nothing special", {IMAGE_ENHANCEMENT, KAVRIX_GET_IMAGE_ENHANCE, {0, 4, 8, 12}}},
        {"enhancement, noise reduction but no rotation",
         {IMAGE_ENHANCEMENT,
          KAVRIX_GET_IMAGE_ENHANCE,
          {0, 4, 8, 12, 20, 24},
          [](KAVRIX_IMAGE_CAP_S& cap) {
              // A count of -1 means no rotation, so offset 16 is left out. A support flag of -1
              // counts as yes just like 1, so 20 and 24 are both written.
              cap.rotationNum = uint32_t(-1);
              cap.nr2DSupported = -1;
              cap.nr3DSupported = 1;
          }}},
        {"enhancement, rotation",
         {IMAGE_ENHANCEMENT,
          KAVRIX_GET_IMAGE_ENHANCE,
          {0, 4, 8, 12, 16},
          [](KAVRIX_IMAGE_CAP_S& cap) { cap.rotationNum = 1; }}},
        {"exposure, gain alone", {IMAGE_EXPOSURE, KAVRIX_GET_IMAGE_EXPOSURE, {300, 304, 308}}},
        {"exposure, all but what nobody edits",
         {IMAGE_EXPOSURE,
          KAVRIX_GET_IMAGE_EXPOSURE,
          {0,   4,   8,   12,  16,  20,  152, 156, 160,  164,  168,
           300, 304, 308, 440, 444, 448, 452, 456, 1128, 1132, 1136},
          [](KAVRIX_IMAGE_CAP_S& cap) {
              cap.exposureModeNum = cap.dayNightModeNum = 1;
              cap.compensationSupported = cap.hlcSensitivitySupported = cap.irisSupported = 1;
              cap.shutterSupported = cap.slowShutterSupported = cap.wdrSupported = 1;
              cap.meteringFlag1 = cap.meteringFlag2 = 1;
              cap.dayNightSupported = cap.dayNightSensitivitySupported = cap.dayNightTimeSupported = 1;
          }}},
        {"exposure, parts of groups",
         {IMAGE_EXPOSURE,
          KAVRIX_GET_IMAGE_EXPOSURE,
          {152, 156, 160, 300, 304, 308, 1132},
          [](KAVRIX_IMAGE_CAP_S& cap) {
              // Only some members of each group are supported. Offsets 152 to 160 and 1132 are
              // written, while 164, 168, 1128 and 1136, which the full case above has, stay as
              // they were. The gain at 300 to 308 needs no capability.
              cap.shutterSupported = cap.dayNightSupported = cap.dayNightSensitivitySupported = 1;
          }}},
        {"lamp of an unknown type", {IMAGE_LAMP, KAVRIX_GET_IMAGE_LAMP, {0, 4}}},
        {"lamp with some levels",
         {IMAGE_LAMP,
          KAVRIX_GET_IMAGE_LAMP,
          {0, 4, 8, 12, 20, 28},
          [lampType](KAVRIX_IMAGE_CAP_S& cap) {
              // The matching entry is the second one, so the search has to pass over the first,
              // whose type is 0.
              cap.lampTypeNum = 2;
              cap.lampTypes[1].lampType = lampType;
              cap.lampTypes[1].ctrlModeNum = 1;
              cap.lampTypes[1].nearLevelSupported = 1;
              cap.lampTypes[1].farLevelSupported = 1;
              cap.lampTypes[1].laserAngleSupported = 1;
          }}},
        {"lamp with the other levels",
         {IMAGE_LAMP,
          KAVRIX_GET_IMAGE_LAMP,
          {0, 4, 16, 24},
          [lampType](KAVRIX_IMAGE_CAP_S& cap) {
              // The search must stop at the end of the array whatever the count says, and still
              // find the match at index 0. Without control modes offset 8 is not written.
              cap.lampTypeNum = 1000; // devices exaggerate
              cap.lampTypes[0].lampType = lampType;
              cap.lampTypes[0].midLevelSupported = 1;
              cap.lampTypes[0].superFarLevelSupported = 1;
          }}},
        {"white balance",
         {IMAGE_WHITE_BALANCE,
          KAVRIX_GET_WHITE_BALANCE,
          {0, 4, 8},
          [](KAVRIX_IMAGE_CAP_S& cap) { cap.whiteBalanceModeNum = 1; }}},
        {"no white balance", {IMAGE_WHITE_BALANCE, KAVRIX_GET_WHITE_BALANCE, {}}},
    };
    return all;
}

} // namespace

/// Picture settings of a recorder channel that takes them as HTTP requests.
class ImageRequestsTest : public EngineTest
{
    Q_OBJECT
private slots:
    void init()
    {
        begin();
        m_channel = EngineRun::loggedIn("192.168.61.31");
        m_channel.m_lChannelId = 1;
        // Makes the engine send the settings as HTTP requests instead of SDK structures.
        m_channel.m_bLapi = true;
        m_device = SiteControl::device("192.168.61.31");
    }
    void cleanup() { end(); }

    void sendsWhatTheChannelSupports_data()
    {
        QTest::addColumn<QString>("name");
        for (const QString& name : cases().keys())
            QTest::newRow(qPrintable(name)) << name;
    }
    void sendsWhatTheChannelSupports()
    {
        QFETCH(QString, name);
        const Case wanted = cases().value(name);
        // Read before the change, both for the comparison and for the size of the marked record.
        const QByteArray before = m_device.record(wanted.command, 1);
        QByteArray record = marked(before.size());
        // The marks start at 100000 and are no sensible settings, so the device is told to accept
        // them.
        m_device.setTrait("takesAnyValue", true);
        KAVRIX_IMAGE_CAP_S capability{};
        wanted.allow(capability);
        const auto result = m_run->carryOut([&](Engine& engine) {
            engine.onReadyModifyImage(wanted.item, record.data(), m_channel, &capability);
        });
        // This holds for the row without white balance too: a setting the channel lacks is skipped
        // and still reported as a success.
        QVERIFY(result.flag);
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_OPERATE_SUCCEED));
        const QByteArray after = m_device.record(wanted.command, 1);
        // The lists must be equal, so one offset too many fails just like one too few.
        QCOMPARE(changes(before, after), wanted.written);
        // Each mark belongs to one offset, so two members swapped on the way to the device would
        // show here.
        for (const int offset : wanted.written)
            QCOMPARE(after.mid(offset, 4), record.mid(offset, 4));
        QCOMPARE(SiteControl::calls("KAVRIX_SetDevConfig"), 0);
    }

    // Success takes the exact word Succeed, as a string, under ResponseString inside Response.
    // Each row misses one part of that: the case, the type, the key, the enclosing object, or JSON
    // altogether.
    void failsWhenTheReplyIsNoSuccess_data()
    {
        QTest::addColumn<QByteArray>("reply");
        QTest::newRow("lower case") << QByteArray(R"({"Response": {"ResponseString": "succeed"}})");
        QTest::newRow("number") << QByteArray(R"({"Response": {"ResponseString": 0, "StatusCode": 0}})");
        QTest::newRow("no outcome") << QByteArray(R"({"Response": {"StatusString": "Succeed"}})");
        QTest::newRow("no response") << QByteArray("[]");
        QTest::newRow("no JSON") << QByteArray("Succeed");
        QTest::newRow("nothing") << QByteArray();
    }
    void failsWhenTheReplyIsNoSuccess()
    {
        QFETCH(QByteArray, reply);
        SiteControl::inject(Fault("KAVRIX_HttpSendWithWait").replies(reply));
        KAVRIX_IMAGE_CAP_S capability{};
        KAVRIX_IMAGE_ENHANCE_S enhancement{};
        const auto result = m_run->carryOut([&](Engine& engine) {
            engine.onReadyModifyImage(IMAGE_ENHANCEMENT, &enhancement, m_channel, &capability);
        });
        QVERIFY(!result.flag);
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_OPERATE_FAILED));
    }

    void writesNoExposureThatItCannotComplete()
    {
        // Only the first request fails and later ones would get through. An unchanged record
        // therefore shows that the engine gives up instead of going on to write after the failure.
        SiteControl::inject(Fault("KAVRIX_HttpSendWithWait").next(1).failsWith(114));
        const QByteArray before = m_device.record(KAVRIX_GET_IMAGE_EXPOSURE, 1);
        KAVRIX_IMAGE_CAP_S capability{};
        KAVRIX_IMAGE_EXPOSURE_S exposure{};
        const auto result = m_run->carryOut([&](Engine& engine) {
            engine.onReadyModifyImage(IMAGE_EXPOSURE, &exposure, m_channel, &capability);
        });
        QVERIFY(!result.flag);
        QCOMPARE(m_device.record(KAVRIX_GET_IMAGE_EXPOSURE, 1), before);
    }

private:
    CUIDeviceBean m_channel;
    DeviceControl m_device;
};

QTEST_GUILESS_MAIN(ImageRequestsTest)
#include "ImageRequests.moc"
