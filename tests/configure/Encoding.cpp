/*
 * Checks how the engine writes stream settings, capture modes and scenes to cameras and recorders.
 * Streams are described by short strings: one helper builds a record in which the bit rate marks
 * each stream's place, and another turns the device's log of writes back into such places. The
 * tests inject refusals and then compare the result, the writes and the device's records, which
 * shows both the order of the writes and what remains after a partial failure.
 */
#include "configure/Encoding.h"
#include "KavrixSDK.h"
#include "SiteControl.h"
#include "configure/Scene.h"
#include "support/EngineRun.h"
#include "support/WarningGuard.h"

#include <QtTest>

#include <cstring>
#include <memory>

namespace
{

using Engine = CCfgCenterThread;

/// One letter a stream: m and s are an enabled main and sub stream, - is a disabled one. The bit rate of each
/// tells its place.
KAVRIX_STREAM_CFG_EX_S streams(const QString& letters)
{
    // Zeroed, so streamNum starts at 0 and can serve as the index of the next free place. The
    // string must not be longer than the streams array.
    KAVRIX_STREAM_CFG_EX_S record{};
    for (const QChar letter : letters) {
        KAVRIX_STREAM_INFO_S& stream = record.streams[record.streamNum++];
        stream.enabled = letter != '-';
        // A disabled stream counts as a main stream here.
        stream.streamType = letter == 's' ? STREAM_SUB : STREAM_MAIN;
        // streamNum has already been raised above, so places count from 1: "ms" gives a main
        // stream with 1001 and a sub stream with 1002.
        stream.bitRate = 1000 + record.streamNum;
    }
    return record;
}

/// The places of the streams that each write brought, such as "13 2 3".
QString writtenStreams()
{
    // Bit rates 1001 and 1003 in one write, followed by 1002 and 1003 in writes of their own,
    // become "13 2 3". The digits of a write are joined without a separator, so places beyond 9
    // could not be told apart.
    QStringList writes;
    for (const SiteControl::WrittenRecord& write : SiteControl::writtenRecords()) {
        KAVRIX_STREAM_CFG_EX_S record;
        // Each logged record is taken for a stream configuration, so this suits only tests that
        // write nothing else. Copying the bytes avoids reading the structure from a buffer that
        // may not be aligned for it.
        std::memcpy(&record, write.record.constData(), sizeof record);
        QString places;
        for (uint32_t i = 0; i < record.streamNum; ++i)
            places += QString::number(record.streams[i].bitRate - 1000);
        writes << places;
    }
    return writes.join(' ');
}

} // namespace

class EncodingTest : public QObject
{
    Q_OBJECT
private slots:
    void init() { m_guard = std::make_unique<WarningGuard>(); }
    void cleanup() { m_guard.reset(); }

    // The writes column uses the notation of writtenStreams, and refused writes do not appear in
    // it. A camera gets its whole list in one write, while a recorder gets several.
    void writesStreams_data()
    {
        QTest::addColumn<QString>("device");
        QTest::addColumn<QString>("streamLetters");
        QTest::addColumn<int>("refusedWrite");
        QTest::addColumn<QString>("writes");
        QTest::addColumn<bool>("succeeded");
        const QString camera = "192.168.61.11";
        const QString recorder = "192.168.61.31";
        QTest::newRow("camera") << camera << "ms" << 0 << "12" << true;
        // A camera is sent its list even when no stream in it is enabled; compare the recorder
        // below.
        QTest::newRow("camera, none enabled") << camera << "-" << 0 << "1" << true;
        QTest::newRow("camera refuses") << camera << "ms" << 1 << "" << false;
        QTest::newRow("recorder") << recorder << "ms" << 0 << "1 2" << true;
        // The two main streams, 1 and 3, go together in the first write; 2 and 3 then follow one
        // by one.
        QTest::newRow("recorder with two main streams") << recorder << "msm" << 0 << "13 2 3" << true;
        // The disabled stream in place 1 is left out, and the others keep the order of the list.
        QTest::newRow("recorder, some off") << recorder << "-sm" << 0 << "2 3" << true;
        // With no stream enabled there is nothing to send to a recorder, and that is reported as a
        // failure.
        QTest::newRow("recorder, none enabled") << recorder << "--" << 0 << "" << false;
        // The refusal of stream 1 does not stop stream 2 from being written, but the operation as
        // a whole fails.
        QTest::newRow("recorder refuses the first") << recorder << "ms" << 1 << "2" << false;
    }
    void writesStreams()
    {
        QFETCH(QString, device);
        QFETCH(QString, streamLetters);
        QFETCH(int, refusedWrite);
        QFETCH(bool, succeeded);
        EngineRun run;
        // The bit rates are place marks and not values that a device would offer, so it is told to
        // take them anyway.
        SiteControl::device(device).setTrait("takesAnyValue", true);
        CUIDeviceBean dev = EngineRun::loggedIn(device);
        dev.m_lChannelId = 1;
        // The column works as a switch: any non-zero value refuses just the next write.
        if (refusedWrite)
            SiteControl::inject(Fault("KAVRIX_SetDevConfig").next(1).failsWith(10));
        KAVRIX_STREAM_CFG_EX_S record = streams(streamLetters);
        const auto result = run.carryOut([&](Engine& engine) { engine.onReadyModifyEncode(&record, dev); });
        QCOMPARE(result.flag, succeeded);
        QCOMPARE(result.dev.m_enOperateStatus,
                 qint64(succeeded ? OPERATE_STATUS_OPERATE_SUCCEED : OPERATE_STATUS_OPERATE_FAILED));
        QTEST(writtenStreams(), "writes");
        QVERIFY(run.leavesNothingOpen());
    }

    void changesTheCaptureModeBeforeTheStreams_data()
    {
        QTest::addColumn<int>("refused");
        QTest::newRow("accepted") << 0;
        QTest::newRow("capture mode refused") << int(KAVRIX_SET_CAPTURE_MODE);
        QTest::newRow("streams refused") << int(KAVRIX_SET_STREAMCFG_EX);
    }
    // The capture mode goes first, and its refusal keeps the streams from being changed too. When
    // the streams are refused instead, the new capture mode stays on the device.
    void changesTheCaptureModeBeforeTheStreams()
    {
        QFETCH(int, refused);
        EngineRun run;
        SiteControl::device("192.168.61.11").setTrait("takesAnyValue", true);
        CUIDeviceBean dev = EngineRun::loggedIn("192.168.61.11");
        dev.m_lChannelId = 1;
        if (refused)
            SiteControl::inject(Fault("KAVRIX_SetDevConfig").command(refused).failsWith(10));
        KAVRIX_CAPTURE_MODE_S mode{1920, 1080, 60};
        KAVRIX_STREAM_CFG_EX_S record = streams("ms");
        const auto result =
            run.carryOut([&](Engine& engine) { engine.onSetEncodeAndMode(&mode, &record, dev); });
        QCOMPARE(result.flag, !refused);
        QCOMPARE(result.dev.m_enOperateStatus,
                 qint64(refused ? OPERATE_STATUS_OPERATE_FAILED : OPERATE_STATUS_OPERATE_SUCCEED));
        const DeviceControl device = SiteControl::device("192.168.61.11");
        // True is expected unless the mode itself was refused, so nothing is rolled back after
        // refused streams. The check relies on the channel not starting at 60.
        QCOMPARE(device.record<KAVRIX_CAPTURE_MODE_S>(KAVRIX_GET_CAPTURE_MODE, 1).frameRate == 60,
                 refused != KAVRIX_SET_CAPTURE_MODE);
        QCOMPARE(device.record<KAVRIX_STREAM_CFG_EX_S>(KAVRIX_GET_STREAMCFG_EX, 1).streams[0].bitRate == 1001,
                 !refused);
        QVERIFY(run.leavesNothingOpen());
    }

    // Two devices are changed one after the other, and each operation must give exactly one
    // outcome: false for the refused first, true for the second.
    void tellsOnceHowCaptureModesWereTaken()
    {
        EngineRun run;
        QList<bool> outcomes;
        connect(run.engine(), &Engine::sigCaptureModeResult, &run,
                [&](bool succeeded) { outcomes.append(succeeded); });
        CUIDeviceBean first = EngineRun::loggedIn("192.168.61.11");
        CUIDeviceBean second = EngineRun::loggedIn("192.168.61.12");
        KAVRIX_CAPTURE_MODE_S mode{1920, 1080, 60};
        const auto send = [&](CUIDeviceBean& dev) {
            run.call([&](Engine& engine) { engine.onReadyModifyCaptureMode(&mode, dev); });
        };
        // This refuses a single write, whichever comes next. The second device is sent to after
        // the first outcome has arrived, or the refusal could hit either of them.
        SiteControl::inject(Fault("KAVRIX_SetDevConfig").next(1).failsWith(10));
        send(first);
        QTRY_COMPARE(outcomes, QList<bool>{false});
        send(second);
        // The extra parentheses keep the comma inside the braces from splitting the macro's
        // arguments.
        QTRY_COMPARE(outcomes, (QList<bool>{false, true}));
        QCOMPARE(run.results.size(), 2);
        QCOMPARE(SiteControl::device("192.168.61.12")
                     .record<KAVRIX_CAPTURE_MODE_S>(KAVRIX_GET_CAPTURE_MODE)
                     .frameRate,
                 60u);
        // The test made these two logins itself, so it ends them before checking that nothing is
        // left open.
        KAVRIX_Logout(first.m_lpUserID);
        KAVRIX_Logout(second.m_lpUserID);
        QVERIFY(run.leavesNothingOpen());
    }

    void writesScenesInTheOrderOfTheirList_data()
    {
        QTest::addColumn<QList<int>>("codes");
        QTest::addColumn<int>("refused");
        QTest::addColumn<QList<int>>("written");
        QTest::addColumn<int>("status");
        const int idle = OPERATE_STATUS_IDLE;
        const int done = OPERATE_STATUS_OPERATE_SUCCEED;
        const int failed = OPERATE_STATUS_OPERATE_FAILED;
        QTest::newRow("none") << QList<int>{} << 0 << QList<int>{} << idle;
        // Codes without a scene write are skipped, and a list with nothing else leaves the status
        // as it was.
        QTest::newRow("unknown") << QList<int>{3, 11} << 0 << QList<int>{} << idle;
        // The codes 10, 6, 7, 8 and 9 lead to these five commands in turn, so the writes follow
        // the list and not the numbers.
        QTest::newRow("all") << QList<int>{10, 6, 7, 8, 9} << 0
                             << QList<int>{KAVRIX_SET_SPECIFIC_SCENE, KAVRIX_SET_CURRENT_SCENE,
                                           KAVRIX_SET_ALL_SCENE_TEMPLATE, KAVRIX_SET_SCENE_AUTO_SWITCH,
                                           KAVRIX_SET_DEFAULT_SCENE}
                             << done;
        // Code 7 is refused, 3 is unknown and 9 is still written, after which the status tells of
        // the failure.
        QTest::newRow("first refused") << QList<int>{7, 3, 9} << int(KAVRIX_SET_ALL_SCENE_TEMPLATE)
                                       << QList<int>{KAVRIX_SET_DEFAULT_SCENE} << failed;
    }
    void writesScenesInTheOrderOfTheirList()
    {
        QFETCH(QList<int>, codes);
        QFETCH(int, refused);
        QFETCH(int, status);
        EngineRun run;
        CUIDeviceBean dev = EngineRun::loggedIn("192.168.61.11");
        dev.m_lChannelId = 1;
        // A known starting status, so the rows that write nothing can show that it was not
        // touched.
        dev.m_enOperateStatus = OPERATE_STATUS_IDLE;
        const DeviceControl device = SiteControl::device("192.168.61.11");
        if (refused)
            SiteControl::inject(Fault("KAVRIX_SetDevConfig").command(refused).failsWith(10));

        const auto scenes = std::make_unique<stSceneCfg>();
        // The templates start from the device's own, so they are complete records that it accepts.
        scenes->allTemplates = device.record<KAVRIX_SCENE_TEMPLATES_S>(KAVRIX_GET_ALL_SCENE_TEMPLATE, 1);
        scenes->oneTemplate = scenes->allTemplates.templates[2];
        // The three values differ from each other and from the 0 that the device starts with, so a
        // value written to the wrong place would show.
        scenes->current.value = 2;
        scenes->defaultScene.value = 3;
        scenes->autoSwitch.value = 1;
        // writeNum is both the count and the next free index, so the codes fill the list from its
        // first place.
        for (const int code : codes)
            scenes->writes[scenes->writeNum++] = code;
        const auto result =
            run.carryOut([&](Engine& engine) { engine.onReadyModifyScene(scenes.get(), dev); });

        // A list that leads to no write is not a failure: the flag is true while the status stays
        // idle.
        QCOMPARE(result.flag, status != OPERATE_STATUS_OPERATE_FAILED);
        QCOMPARE(result.dev.m_enOperateStatus, qint64(status));
        QList<int> written;
        for (const SiteControl::WrittenRecord& write : SiteControl::writtenRecords())
            written.append(write.command);
        QTEST(written, "written");
        const auto value = [&](int command) { return device.record<KAVRIX_SCENE_VALUE_S>(command, 1).value; };
        // For the codes 7, 3, 9 this expects 0, 0 and 3 for the three values. The checks look at
        // the codes alone, so a row that refuses 6, 8 or 9 would need them to consider the refusal
        // too.
        QCOMPARE(value(KAVRIX_GET_CURRENT_SCENE), codes.contains(6) ? 2 : 0);
        QCOMPARE(value(KAVRIX_GET_SCENE_AUTO_SWITCH), codes.contains(8) ? 1 : 0);
        QCOMPARE(value(KAVRIX_GET_DEFAULT_SCENE), codes.contains(9) ? 3 : 0);
        QVERIFY(run.leavesNothingOpen());
    }

private:
    std::unique_ptr<WarningGuard> m_guard;
};

QTEST_GUILESS_MAIN(EncodingTest)
#include "Encoding.moc"
