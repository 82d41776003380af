/*
 * Checks that the engine's handlers for image, display text, audio, server and motion settings
 * bring whole records to one channel of a device unharmed and in a fixed order. A table pairs a
 * setting's commands with a function that hands the matching records to the engine. The
 * table-driven test changes one bit per record, lets EngineRun carry out the call, and compares
 * the engine's result, the list of writes and what the device then holds. A second test covers the
 * picture defaults, which are restored without a record from the caller.
 */
#include "KavrixSDK.h"
#include "SiteControl.h"
#include "configure/Image.h"
#include "support/EngineRun.h"
#include "support/WarningGuard.h"

#include <QtTest>

#include <functional>
#include <memory>

namespace
{

using Engine = CCfgCenterThread;
using Records = QList<QByteArray>;

/// Settings that are written as one or more whole records, in this order.
struct Setting {
    // Position ties the parts together: records[i] belongs to commands[i], and the writes are
    // expected at the device in this same order.
    QList<int> commands;
    std::function<void(Engine& engine, Records& records, CUIDeviceBean& dev)> send;
    // The table fills this structure by position, so an entry that sets the changed byte has to
    // spell out the device as well.
    const char* device = "192.168.61.11";
    // The same offset is used in each record of the setting, so it must lie within the shortest of
    // them.
    int changed = -1; ///< the byte that the test changes; the last one when negative
};

std::function<void(Engine&, Records&, CUIDeviceBean&)> image(ULONG item)
{
    // The item is captured by value because the returned function stays in the static table after
    // this parameter is gone.
    return [item](Engine& engine, Records& records, CUIDeviceBean& dev) {
        // The capability lives on this stack frame, so the pointer given to the engine is good
        // only while the handler runs.
        KAVRIX_IMAGE_CAP_S capability{};
        engine.onReadyModifyImage(item, records[0].data(), dev, &capability);
    };
}

// Hands out a reference to one map that is built on the first call, so iterators from separate
// calls belong together. QMap sorts by key, which makes the test rows run alphabetically and not
// in the order written here.
const QMap<QString, Setting>& settings()
{
    static const char* const camera = "192.168.61.11";
    static const char* const recorder = "192.168.61.31";
    static const QMap<QString, Setting> all{
        {"enhancement", {{KAVRIX_SET_IMAGE_ENHANCE}, image(IMAGE_ENHANCEMENT)}},
        {"exposure", {{KAVRIX_SET_IMAGE_EXPOSURE}, image(IMAGE_EXPOSURE), camera, 0}},
        {"lamp", {{KAVRIX_SET_IMAGE_LAMP}, image(IMAGE_LAMP), camera, 0}},
        {"white balance", {{KAVRIX_SET_WHITE_BALANCE}, image(IMAGE_WHITE_BALANCE)}},
        {"display content",
         {{KAVRIX_SET_OSD_CONTENT_CFG},
          [](Engine& engine, Records& records, CUIDeviceBean& dev) {
              // The cast picks the overload that takes a number; a bare 0 would convert to the
              // pointer of the other overload just as well.
              engine.onReadyModifyOSD(ULONG(0), records[0].data(), dev);
          }}},
        {"display style",
         {{KAVRIX_SET_OSD_CONTENT_STYLE_CFG},
          [](Engine& engine, Records& records, CUIDeviceBean& dev) {
              // The same overload as for the content, but with 7 the write is expected to be the
              // style command.
              engine.onReadyModifyOSD(ULONG(7), records[0].data(), dev);
          }}},
        {"display content and style",
         {{KAVRIX_SET_OSD_CONTENT_CFG, KAVRIX_SET_OSD_CONTENT_STYLE_CFG},
          [](Engine& engine, Records& records, CUIDeviceBean& dev) {
              // The cast to void* picks the overload that takes two records, content first and
              // style second.
              engine.onReadyModifyOSD(static_cast<void*>(records[0].data()), records[1].data(), dev);
          }}},
        {"audio",
         {{KAVRIX_SET_AUDIO_CFG},
          [](Engine& engine, Records& records, CUIDeviceBean& dev) {
              engine.onReadyModifyAudio(records[0].data(), dev);
          },
          camera,
          0}},
        {"intelligent server",
         {{KAVRIX_SET_INTELLIGENT_SERVER},
          [](Engine& engine, Records& records, CUIDeviceBean& dev) {
              // The changed byte is the first one of serverIp, so the difference lands in a field
              // that is certainly meaningful.
              engine.onReadyModifyServer(records[0].data(), dev);
          },
          camera,
          offsetof(KAVRIX_INTELLIGENT_SERVER_S, serverIp)}},
        {"camera motion",
         {{KAVRIX_SET_MOTION_AREA, KAVRIX_SET_MOTION_GRID, KAVRIX_SET_MOTION_MODE, KAVRIX_SET_MOTION_INTERVAL,
           KAVRIX_SET_MOTION_PLAN},
          [](Engine& engine, Records& records, CUIDeviceBean& dev) {
              // The handler takes the mode first, then area, grid, interval and plan, hence the
              // indexes 2, 0, 1, 3, 4. The writes are still expected in the order of the command
              // list, with the area first.
              engine.onReadyModifyMotion(records[2].data(), records[0].data(), records[1].data(),
                                         records[3].data(), records[4].data(), dev);
          }}},
        {"recorder motion",
         {{KAVRIX_SET_MOTION_GRID, KAVRIX_SET_MOTION_PLAN, KAVRIX_SET_MOTION_LINKAGE},
          [](Engine& engine, Records& records, CUIDeviceBean& dev) {
              // This shorter overload takes the linkage as its third record, and its outcome is
              // also told through sigBasicAdvResult.
              engine.onReadyModifyMotion(records[0].data(), records[1].data(), records[2].data(), dev);
          },
          recorder}},
    };
    return all;
}

} // namespace

class ChannelRecordsTest : public QObject
{
    Q_OBJECT
private slots:
    // Qt Test runs init and cleanup around each data row, so a guard covers one row and is gone
    // before the next begins.
    void init() { m_guard = std::make_unique<WarningGuard>(); }
    void cleanup() { m_guard.reset(); }

    /// Each setting once accepted, and once for each of its commands with that one refused.
    void writesEveryRecord_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<int>("refused");
        for (auto setting = settings().begin(); setting != settings().end(); ++setting) {
            // A zero stands for "nothing refused", so no command in the table may have that value.
            // The camera motion setting gives six rows: this one and one for each of its five
            // commands.
            QTest::newRow(qPrintable(setting.key())) << setting.key() << 0;
            for (const int command : setting->commands)
                QTest::addRow("%s, %d refused", qPrintable(setting.key()), command)
                    << setting.key() << command;
        }
    }
    void writesEveryRecord()
    {
        QFETCH(QString, name);
        QFETCH(int, refused);
        const Setting setting = settings().value(name);
        EngineRun run;
        QList<bool> linkageResults;
        // With run as the context object, Qt calls the lambda in the thread of run, so the list
        // needs no lock.
        connect(run.engine(), &Engine::sigBasicAdvResult, &run,
                [&](bool linked) { linkageResults.append(linked); });
        CUIDeviceBean dev = EngineRun::loggedIn(setting.device);
        // This has to be the channel that the record calls below read, which is 1.
        dev.m_lChannelId = 1;
        const DeviceControl device = SiteControl::device(setting.device);

        Records before;
        Records wanted;
        for (const int command : setting.commands) {
            before.append(device.record(command, 1));
            wanted.append(before.last());
            QByteArray& record = wanted.last();
            // Flipping a bit guarantees a difference whatever the byte was: 0x00 becomes 0x01, and
            // 0x31 becomes 0x30. The non-const data() detaches the array first, so the copy in
            // before keeps the old value.
            record.data()[setting.changed < 0 ? record.size() - 1 : setting.changed] ^= 1;
        }
        // The engine gets copies of its own, which are overwritten with 0x55 as soon as the
        // handler returns. It must have copied them by then, or the 0x55 bytes would reach the
        // device and the comparison with wanted would fail.
        Records sent = wanted;
        if (refused)
            SiteControl::inject(Fault("KAVRIX_SetDevConfig").command(refused).failsWith(10));
        const auto result = run.carryOut([&](Engine& engine) {
            setting.send(engine, sent, dev);
            // Pages go on changing their records at once.
            for (QByteArray& record : sent)
                record.fill('\x55');
        });

        // One refused record makes the whole operation a failure, even when the others were
        // written.
        QCOMPARE(result.flag, !refused);
        QCOMPARE(result.dev.m_enOperateStatus,
                 qint64(refused ? OPERATE_STATUS_OPERATE_FAILED : OPERATE_STATUS_OPERATE_SUCCEED));
        QList<int> order;
        for (const SiteControl::WrittenRecord& write : SiteControl::writtenRecords())
            order.append(write.command);
        QList<int> expectedOrder = setting.commands;
        // The engine goes on after a refusal: with the grid refused, area, mode, interval and plan
        // are still expected. When nothing is refused, removeOne(0) finds nothing to remove.
        expectedOrder.removeOne(refused);
        QCOMPARE(order, expectedOrder);
        for (int i = 0; i < wanted.size(); ++i) {
            const int command = setting.commands.at(i);
            QVERIFY(device.record(command, 1) == (command == refused ? before.at(i) : wanted.at(i)));
        }
        // The linkage result tells of that one record: a refused plan still yields true. It may
        // arrive after the operation's own result, so the test waits for it.
        if (setting.commands.contains(KAVRIX_SET_MOTION_LINKAGE))
            QTRY_COMPARE(linkageResults, QList<bool>{refused != KAVRIX_SET_MOTION_LINKAGE});
        else
            QVERIFY(linkageResults.isEmpty());
        QVERIFY(run.leavesNothingOpen());
    }

    void restoresPictureDefaults()
    {
        EngineRun run;
        CUIDeviceBean dev = EngineRun::loggedIn("192.168.61.31");
        dev.m_lChannelId = 1;
        dev.m_bLapi = true;
        DeviceControl device = SiteControl::device("192.168.61.31");
        // Read before the change, as the device's own value is what the defaults must bring back.
        const auto usual = device.record<KAVRIX_IMAGE_ENHANCE_S>(KAVRIX_GET_IMAGE_ENHANCE, 1);
        auto bright = usual;
        bright.brightness = 250;
        // Set on the device directly, so the write count and the engine's state are not involved.
        device.setRecord(KAVRIX_SET_IMAGE_ENHANCE, 1, bright);
        KAVRIX_IMAGE_CAP_S capability{};
        auto result = run.carryOut(
            [&](Engine& engine) { engine.onReadyModifyImage(IMAGE_DEFAULTS, nullptr, dev, &capability); });
        QVERIFY(result.flag);
        QCOMPARE(device.record<KAVRIX_IMAGE_ENHANCE_S>(KAVRIX_GET_IMAGE_ENHANCE, 1).brightness,
                 usual.brightness);

        // With item 5 and no record, the engine must report false, leave the status alone and send
        // nothing. The idle status set next makes an untouched one recognisable, and the count
        // taken here exposes an extra write.
        const int calls = SiteControl::calls("KAVRIX_SetDevConfig");
        dev.m_enOperateStatus = OPERATE_STATUS_IDLE;
        result =
            run.carryOut([&](Engine& engine) { engine.onReadyModifyImage(5, nullptr, dev, &capability); });
        QVERIFY(!result.flag);
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_IDLE));
        QCOMPARE(SiteControl::calls("KAVRIX_SetDevConfig"), calls);
    }

private:
    std::unique_ptr<WarningGuard> m_guard;
};

QTEST_GUILESS_MAIN(ChannelRecordsTest)
#include "ChannelRecords.moc"
