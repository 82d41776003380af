#include "SiteControl.h"
#include "configure/ChannelCopy.h"
#include "support/EngineRun.h"
#include "support/WarningGuard.h"

#include <QtTest>

#include <cstring>
#include <memory>

namespace
{

using Engine = CCfgCenterThread;
using Outcomes = QList<QPair<ULONG, ULONG>>;

/// The records of one channel's settings, as a dialog keeps them.
struct Sender {
    KAVRIX_IMAGE_ENHANCE_S enhancement{};
    KAVRIX_IMAGE_EXPOSURE_S exposure{};
    KAVRIX_IMAGE_LAMP_S lamp{};
    KAVRIX_WHITE_BALANCE_S whiteBalance{};
    KAVRIX_STREAM_CFG_EX_S streams{};
    KAVRIX_OSD_CONTENT_STYLE_S style{};
    KAVRIX_MOTION_MODE_S mode{};
    KAVRIX_MOTION_AREA_S areas{};
    KAVRIX_MOTION_GRID_S grid{};
    KAVRIX_WEEK_PLAN_S schedule{};

    void* record(int group)
    {
        void* const detection = mode.mode == 0 ? static_cast<void*>(&areas) : &grid;
        void* const records[] = {&enhancement, &exposure, &lamp,     &whiteBalance, &streams,
                                 &streams,     &style,    detection, &schedule};
        return records[group];
    }
    QMap<ULONG, void*> groups(const QList<int>& wanted)
    {
        QMap<ULONG, void*> map;
        for (const int group : wanted)
            map.insert(ULONG(group), group <= COPY_SCHEDULE ? record(group) : nullptr);
        return map;
    }
};

QList<CUIDeviceBean> channelsOf(const CUIDeviceBean& dev, const QList<int>& ids)
{
    QList<CUIDeviceBean> channels;
    for (const int id : ids) {
        channels.append(dev);
        channels.last().m_lChannelId = id;
    }
    return channels;
}

} // namespace

class ChannelCopiesTest : public QObject
{
    Q_OBJECT
private slots:
    void init()
    {
        m_guard = std::make_unique<WarningGuard>();
        m_outcomes.clear();
    }
    void cleanup()
    {
        KAVRIX_Logout(m_login);
        QVERIFY(m_run->leavesNothingOpen());
        m_run.reset();
        m_guard.reset();
    }

    void writesTheChosenGroups_data()
    {
        QTest::addColumn<QList<int>>("groups");
        QTest::addColumn<int>("detectionMode");
        QTest::addColumn<int>("refused");
        QTest::addColumn<QList<int>>("written");
        QTest::addColumn<bool>("succeeded");
        const int schedule = KAVRIX_SET_MOTION_PLAN;
        const int mode = KAVRIX_SET_MOTION_MODE;
        QTest::newRow("picture") << QList<int>{0, 1, 2, 3} << 0 << 0
                                 << QList<int>{KAVRIX_SET_IMAGE_ENHANCE, KAVRIX_SET_IMAGE_EXPOSURE,
                                               KAVRIX_SET_IMAGE_LAMP, KAVRIX_SET_WHITE_BALANCE}
                                 << true;
        QTest::newRow("display and schedule")
            << QList<int>{6, 8} << 0 << 0 << QList<int>{KAVRIX_SET_OSD_CONTENT_STYLE_CFG, schedule} << true;
        QTest::newRow("detection areas")
            << QList<int>{7} << 0 << 0 << QList<int>{mode, KAVRIX_SET_MOTION_AREA} << true;
        QTest::newRow("detection grid")
            << QList<int>{7} << 1 << 0 << QList<int>{mode, KAVRIX_SET_MOTION_GRID} << true;
        QTest::newRow("other detection") << QList<int>{7} << 2 << 0 << QList<int>{mode} << true;
        QTest::newRow("first group refused")
            << QList<int>{0, 8} << 0 << int(KAVRIX_SET_IMAGE_ENHANCE) << QList<int>{schedule} << false;
        QTest::newRow("last group refused")
            << QList<int>{0, 8} << 0 << schedule << QList<int>{KAVRIX_SET_IMAGE_ENHANCE} << false;
        QTest::newRow("unknown group") << QList<int>{9} << 0 << 0 << QList<int>{} << false;
        QTest::newRow("no such stream") << QList<int>{5} << 0 << 0 << QList<int>{} << false;
    }
    void writesTheChosenGroups()
    {
        QFETCH(QList<int>, groups);
        QFETCH(int, detectionMode);
        QFETCH(int, refused);
        QFETCH(bool, succeeded);
        const CUIDeviceBean recorder = start();
        Sender sender;
        sender.enhancement.brightness = 77;
        sender.mode.mode = uint32_t(detectionMode);
        if (refused)
            SiteControl::inject(Fault("KAVRIX_SetDevConfig").command(refused).failsWith(10));
        m_run->call([&](Engine& engine) {
            engine.slotMotionMode(&sender.mode);
            engine.slotCfgChnTotalNum(1);
            QList<CUIDeviceBean> channels = channelsOf(recorder, {2});
            engine.onReadyCopyCfg(channels, sender.groups(groups), {});
            // The next device of the batch is on its way.
            sender.enhancement.brightness = 0;
        });
        QTRY_COMPARE(m_outcomes, (Outcomes{{succeeded, !succeeded}}));
        QList<int> written;
        for (const SiteControl::WrittenRecord& write : SiteControl::writtenRecords()) {
            QCOMPARE(write.channel, 2);
            written.append(write.command);
        }
        QTEST(written, "written");
        if (written.contains(KAVRIX_SET_IMAGE_ENHANCE))
            QCOMPARE(SiteControl::device("192.168.61.32")
                         .record<KAVRIX_IMAGE_ENHANCE_S>(KAVRIX_GET_IMAGE_ENHANCE, 2)
                         .brightness,
                     77);
        QVERIFY(m_run->waitForResults(1));
        QCOMPARE(m_run->results.first().flag, succeeded);
    }

    void picksStreamsByType()
    {
        const CUIDeviceBean recorder = start();
        Sender sender;
        sender.streams.streamNum = 1000; // devices exaggerate
        const auto set = [&](int place, uint32_t enabled, uint32_t type) {
            sender.streams.streams[place].enabled = enabled;
            sender.streams.streams[place].streamType = type;
            sender.streams.streams[place].bitRate = uint32_t(place);
        };
        set(0, 0, 0);
        set(1, 1, 0);
        set(2, 1, 1);
        set(3, 1, 0);
        set(4, 1, 0);
        set(5, 1, 1);
        m_run->call([&](Engine& engine) {
            engine.slotCfgChnTotalNum(1);
            QList<CUIDeviceBean> channels = channelsOf(recorder, {2});
            engine.onReadyCopyCfg(channels, sender.groups({COPY_MAIN_STREAM, COPY_SUB_STREAM}), {});
        });
        QTRY_COMPARE(m_outcomes, (Outcomes{{1, 0}}));
        QStringList writes;
        for (const SiteControl::WrittenRecord& write : SiteControl::writtenRecords()) {
            KAVRIX_STREAM_CFG_EX_S streams;
            std::memcpy(&streams, write.record.constData(), sizeof streams);
            QString places;
            for (uint32_t i = 0; i < streams.streamNum; ++i)
                places += QString::number(streams.streams[i].bitRate);
            writes.append(places);
        }
        QCOMPARE(writes, (QStringList{"13", "2"}));
    }

    void asksEachChannelWhatItSupports()
    {
        const CUIDeviceBean recorder = start();
        Sender sender;
        sender.whiteBalance.mode = 1;
        KAVRIX_IMAGE_CAP_S capable{};
        capable.whiteBalanceModeNum = 2;
        QList<CUIDeviceBean> channels = channelsOf(recorder, {1, 2});
        for (CUIDeviceBean& channel : channels)
            channel.m_bLapi = true;
        m_run->call([&](Engine& engine) {
            engine.slotCfgChnTotalNum(2);
            engine.onReadyCopyCfg(channels, sender.groups({COPY_WHITE_BALANCE}), {{2, &capable}});
            capable = {};
        });
        QTRY_COMPARE(m_outcomes, (Outcomes{{1, 1}}));
        const auto mode = [](int channel) {
            return SiteControl::device("192.168.61.32")
                .record<KAVRIX_WHITE_BALANCE_S>(KAVRIX_GET_WHITE_BALANCE, channel)
                .mode;
        };
        QCOMPARE(mode(1), 0);
        QCOMPARE(mode(2), 1);
    }

    /// The channels of a batch come in device by device; one device is gone.
    void countsEveryChannelOnce()
    {
        const CUIDeviceBean recorder = start(
            R"({"devices": [{"address": "10.64.0.1", "type": 102, "profile": "recorder", "channels": 60}]})",
            "10.64.0.1");
        SiteControl::inject(Fault("KAVRIX_SetDevConfig").takes(5));
        QList<int> ids;
        for (int id = 1; id <= 50; ++id)
            ids.append(id);
        CUIDeviceBean gone = recorder;
        gone.m_lpUserID = nullptr;
        Sender sender;
        m_run->call([&](Engine& engine) {
            engine.slotCfgChnTotalNum(53);
            QList<CUIDeviceBean> channels = channelsOf(recorder, ids);
            engine.onReadyCopyCfg(channels, sender.groups({COPY_SCHEDULE}), {});
        });
        m_run->call([&](Engine& engine) {
            QList<CUIDeviceBean> channels = channelsOf(gone, {1, 2, 3});
            engine.onReadyCopyCfg(channels, sender.groups({COPY_SCHEDULE}), {});
        });
        QVERIFY(m_run->waitForResults(2));
        std::sort(m_outcomes.begin(), m_outcomes.end());
        QCOMPARE(m_outcomes, (Outcomes{{0, 3}, {50, 0}}));
        for (const EngineRun::Result& result : qAsConst(m_run->results))
            QCOMPARE(result.flag, result.dev.m_lpUserID != nullptr);
        QVERIFY(SiteControl::peakOfCalls() <= 41);
    }

    void forgetsTheRestOfAnEarlierCopy()
    {
        const CUIDeviceBean recorder = start();
        Sender sender;
        const auto copy = [&](int expected, QList<int> ids) {
            m_run->call([&](Engine& engine) {
                engine.slotCfgChnTotalNum(expected);
                QList<CUIDeviceBean> channels = channelsOf(recorder, ids);
                engine.onReadyCopyCfg(channels, sender.groups({COPY_SCHEDULE}), {});
            });
        };
        SiteControl::inject(Fault("KAVRIX_SetDevConfig").next(3).takes(4));
        copy(3, {1, 2, 3});
        copy(2, {4, 5});
        QTRY_COMPARE(m_outcomes, (Outcomes{{2, 0}}));
        QTRY_COMPARE(SiteControl::writtenRecords().size(), 5);
        QVERIFY(m_run->waitForResults(2));
        m_run->end();
        QCOMPARE(m_outcomes, (Outcomes{{2, 0}}));
    }

private:
    CUIDeviceBean start(const QString& site = {}, const QString& address = "192.168.61.32")
    {
        m_run = std::make_unique<EngineRun>(site);
        // The records of these tests hold little more than a mark.
        SiteControl::device(address).setTrait("takesAnyValue", true);
        connect(m_run->engine(), &Engine::sigCopyParametersResult, m_run.get(),
                [this](ULONG succeeded, ULONG failed) {
                    m_outcomes.append({succeeded, failed});
                });
        const CUIDeviceBean recorder = EngineRun::loggedIn(address);
        m_login = recorder.m_lpUserID;
        return recorder;
    }

    std::unique_ptr<WarningGuard> m_guard;
    std::unique_ptr<EngineRun> m_run;
    void* m_login = nullptr;
    Outcomes m_outcomes;
};

QTEST_GUILESS_MAIN(ChannelCopiesTest)
#include "ChannelCopies.moc"
