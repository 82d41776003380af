#include "configure/CChannelSettings.h"
#include "configure/ChannelList.h"
#include "device/LoginHelpers.h"
#include "support/EngineRun.h"
#include "support/ProgramFolder.h"

#include "SiteControl.h"

#include <QtTest>

namespace
{
const char* const Camera = "192.168.61.11";
const char* const Recorder = "192.168.61.31"; ///< channel 1 is set over LAPI
const char* const Get = "KAVRIX_GetDevConfig";
const char* const Capability = "KAVRIX_GetDeviceCapability";
const char* const Lapi = "KAVRIX_HttpSendWithWait";

QStringList textsOf(const ChannelRead& read)
{
    QStringList texts;
    for (const ReadNotice& notice : read.notices)
        texts.append(notice.text);
    return texts;
}
} // namespace

class ChannelReads : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        QVERIFY(SiteControl::load());
        SiteControl::setTimeScale(1000);
        m_settings = std::make_unique<CChannelSettings>();
    }

    void cleanup()
    {
        logoutDevice(m_dev);
        QCOMPARE(SiteControl::openReplies(), 0);
    }

    void listsOnlineChannelsUnderTheirPlaces()
    {
        const auto listed = [this](const char* address) {
            QStringList channels;
            for (const CChannelBean& channel : listChannels(logIn(address)))
                channels << QStringLiteral("%1=%2%3")
                                .arg(channel.m_strDisplayName)
                                .arg(channel.m_lChannelId)
                                .arg(channel.m_bLapi ? "L" : "");
            return channels.join(", ");
        };
        QCOMPARE(listed(Recorder),
                 "Channel 001=1L, Channel 003=3L, Channel 004=4, Channel 005=5, Channel 007=7L, "
                 "Channel 008=8L");
        QCOMPARE(listed("192.168.61.53"), "Channel 001=0, Channel 003=2");
        QCOMPARE(listed("192.168.61.34"), "");
    }

    void stopsAtTheFirstFailure_data()
    {
        QTest::addColumn<QString>("page");
        QTest::addColumn<QByteArray>("address");
        QTest::addColumn<int>("command");
        QTest::addColumn<QString>("what");
        QTest::addColumn<int>("calls");
        const auto row = [](const char* page, const char* address, int command, const char* what, int calls) {
            QTest::addRow("%s %d", page, command) << page << QByteArray(address) << command << what << calls;
        };
        row("image", Camera, 237, "image configurations", 1 + 5);
        row("image", Camera, 162, "exposure configurations", 3 + 5);
        row("image", Camera, 166, "white balance configurations", 4 + 5);
        row("encoding", Camera, 122, "encoding configurations", 1);
        row("encoding", Camera, 124, "encoding configurations", 2);
        row("osd", Camera, 144, "OSD contents", 1);
        row("audio", Camera, 240, "audio configurations", 1);
        row("motion", Camera, 490, "alarm suppress/clear configurations", 5);
        row("motion", Recorder, 450, "trigger actions configurations", 4);
        row("server", Camera, 486, "intelligent server configurations", 1);
    }
    void stopsAtTheFirstFailure()
    {
        QFETCH(QString, page);
        QFETCH(QByteArray, address);
        QFETCH(int, command);
        QFETCH(QString, what);
        const auto read = QMap<QString, decltype(&CChannelSettings::readOSDCfg)>{
            {"image", &CChannelSettings::readImageCfg},   {"encoding", &CChannelSettings::readEncodeCfg},
            {"osd", &CChannelSettings::readOSDCfg},       {"audio", &CChannelSettings::readAudioCfg},
            {"motion", &CChannelSettings::readMotionCfg}, {"server", &CChannelSettings::readServerCfg},
        }[page];
        const ChannelRead offline = (*m_settings.*read)(EngineRun::record(address));
        QVERIFY(!offline.succeeded);
        QCOMPARE(textsOf(offline), QStringList{"Device offline!"});
        QVERIFY((*m_settings.*read)(logIn(address)).succeeded);

        const int before = SiteControl::calls(Get);
        SiteControl::inject(Fault(Get).command(command).failsWith(10));
        const ChannelRead refused = (*m_settings.*read)(m_dev);
        QVERIFY(!refused.succeeded);
        QCOMPARE(textsOf(refused), QStringList{"Failed to get " + what + "."});
        QTEST(SiteControl::calls(Get) - before, "calls");
    }

    void opensTheImagePageWithoutScenes()
    {
        SiteControl::inject(Fault(Get).command(KAVRIX_GET_DEFAULT_SCENE).next(1).failsWith(10));
        const ChannelRead read = m_settings->readImageCfg(logIn(Camera));
        QVERIFY(read.succeeded && !m_settings->scenesRead);
        QCOMPARE(textsOf(read), QStringList{"Failed to get scene configurations."});

        SiteControl::device(Camera).setRecord(KAVRIX_GET_CURRENT_SCENE, 1, KAVRIX_SCENE_VALUE_S{2, {}});
        QVERIFY(m_settings->readImageCfg(m_dev).succeeded && m_settings->scenesRead);
        QCOMPARE(m_settings->image.scenes.oneTemplate.templateIndex, 2u);
    }

    void asksNothingMoreAfterATimeOut()
    {
        logIn(Camera);
        const int before = SiteControl::calls(Get);
        SiteControl::inject(Fault(Capability).timesOut());
        QCOMPARE(textsOf(m_settings->readImageCfg(m_dev)), QStringList{"Failed to get image capabilities."});
        QCOMPARE(SiteControl::calls(Get), before);
        QVERIFY(!m_settings->scenesRead);

        SiteControl::removeFaults();
        logIn(Recorder).m_bLapi = true;
        SiteControl::inject(Fault(Lapi).timesOut());
        const int requests = SiteControl::calls(Lapi);
        QVERIFY(m_settings->readImageCfg(m_dev).succeeded);
        QCOMPARE(SiteControl::calls(Lapi), requests + 1);
    }

    void judgesLapiReplies_data()
    {
        QTest::addColumn<QByteArray>("reply");
        QTest::addColumn<bool>("isRead");
        QTest::addColumn<int>("maxGain");
        const auto withData = [](const char* data) {
            return R"({"Response": {"ResponseString": "Succeed", "Data": )" + QByteArray(data) + "}}";
        };
        QTest::newRow("number") << withData(R"({"GainInfo": {"MaxGain": 59.6}})") << true << 60;
        QTest::newRow("text") << withData(R"({"GainInfo": {"MaxGain": "1"}})") << true << 0;
        QTest::newRow("no parent") << withData(R"({"GainInfo": 7, "MaxGain": 7})") << true << 0;
        QTest::newRow("lower case") << QByteArray(R"({"Response": {"ResponseString": "succeed"}})") << false
                                    << 0;
        QTest::newRow("no response") << QByteArray("{}") << false << 0;
        QTest::newRow("no JSON") << QByteArray("<html>") << false << 0;
    }
    void judgesLapiReplies()
    {
        QFETCH(QByteArray, reply);
        logIn(Recorder).m_bLapi = true;
        SiteControl::inject(Fault(Lapi).path("Exposure").replies(reply));
        const ChannelRead read = m_settings->readImageCfg(m_dev);
        QVERIFY(read.succeeded && read.notices.isEmpty() && m_settings->image.whiteBalanceRead);
        QTEST(m_settings->image.exposureRead, "isRead");
        QTEST(m_settings->image.exposure.maxGain, "maxGain");
    }

    void refusesPagesThatTheChannelLacks()
    {
        logIn("192.168.61.15");
        const ChannelRead audio = m_settings->readAudioCfg(m_dev);
        QVERIFY(!audio.succeeded);
        QCOMPARE(
            audio.notices,
            (QList<ReadNotice>{{ReadNotice::Note, "The channel does not have any supported audio input."}}));

        SiteControl::inject(Fault(Capability).alters<KAVRIX_ALARM_CAP_S>([](auto& capability) {
            capability.bIsSupportDetectionCfg = 0;
        }));
        QCOMPARE(textsOf(m_settings->readMotionCfg(m_dev)),
                 QStringList{"Failed to get motion detection capabilities."});
        QCOMPARE(SiteControl::calls(Get, KAVRIX_GET_MOTION_MODE), 0);
    }

    void limitsTheCountsOfTheOnScreenDisplay()
    {
        logIn(Camera);
        SiteControl::inject(Fault(Capability).alters<KAVRIX_OSD_CAP_S>([](auto& capability) {
            capability.areaContentNum = 9;
        }));
        SiteControl::inject(
            Fault(Get).command(KAVRIX_GET_OSD_CONTENT_CFG).alters<KAVRIX_OSD_CONTENT_S>([](auto& content) {
                content.areaNum = 1000;
                content.areas[7].contentNum = 10;
            }));
        QVERIFY(m_settings->readOSDCfg(m_dev).succeeded);
        QCOMPARE(m_settings->osd.capability.areaContentNum, 8u);
        QCOMPARE(m_settings->osd.content.areaNum, 8u);
        QCOMPARE(m_settings->osd.content.areas[7].contentNum, 8u);
    }

    void readsWhatEachLapiTargetSupports()
    {
        QList<CUIDeviceBean> targets;
        logIn(Recorder);
        for (const int channel : {4, 3, 7, 8}) {
            targets.append(m_dev);
            targets.last().m_lChannelId = channel;
            targets.last().m_bLapi = channel != 4;
        }
        SiteControl::inject(Fault(Capability).next(2).failsWith(10));
        CChannelSettings::ImageCapabilities capabilities;
        QCOMPARE(textsOf(CChannelSettings::readCopyTargetCaps(targets, capabilities)),
                 QStringList{"Failed to get image capabilities."});
        QCOMPARE(capabilities.size(), size_t(3));
        QVERIFY(!capabilities[7].exposureModeNum && capabilities[8].exposureModeNum);
    }

private:
    CUIDeviceBean& logIn(const char* address)
    {
        logoutDevice(m_dev);
        m_dev = EngineRun::loggedIn(address);
        getDevTypeAndChnNum(m_dev);
        m_dev.m_lChannelId = 1;
        return m_dev;
    }

    ProgramFolder m_folder;
    CUIDeviceBean m_dev;
    std::unique_ptr<CChannelSettings> m_settings;
};

QTEST_GUILESS_MAIN(ChannelReads)
#include "ChannelReads.moc"
