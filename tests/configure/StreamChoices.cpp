/*
 * Checks the rules that turn a channel's encoding capability into the choices a user gets, and
 * those that pick a stream and propose a bit rate. The tests fill SDK records by hand and call the
 * StreamRules functions directly, without a device or an engine. They share no state, so they can
 * run in any order.
 */
#include "configure/StreamRules.h"

#include <QtTest>

using namespace StreamRules;
using Codes = QList<uint32_t>;

class StreamChoices : public QObject
{
    Q_OBJECT

private slots:
    // A short name needs both sides to match: 1080 by 1920 has the same numbers as 1080P but gets
    // none.
    void namesResolutionsByBothSides()
    {
        QCOMPARE(resolutionLabel({1920, 1080}), "1920*1080(1080P)");
        QCOMPARE(resolutionLabel({720, 576}), "720*576(D1)");
        QCOMPARE(resolutionLabel({1080, 1920}), "1080*1920");
        QCOMPARE(resolutionLabel({960, 432}), "960*432");
    }

    // A limit of 0 means that the device didn't tell one. A camera then gets 30, while the
    // recorder takes the 50 of the capture mode passed below. A limit between two offered rates
    // falls to the lower one, 24 to 20. MJPEG goes by its own limit, 12 even where 60 is allowed
    // otherwise, and by 5 if that isn't told.
    void limitsFrameRates_data()
    {
        QTest::addColumn<int>("devType");
        QTest::addColumn<int>("most");
        QTest::addColumn<int>("mostMjpeg");
        QTest::addColumn<int>("codec");
        QTest::addColumn<int>("highest");
        QTest::newRow("told") << 1 << 25 << 0 << int(CODEC_H264) << 25;
        QTest::newRow("between two rates") << 1 << 24 << 0 << int(CODEC_H265) << 20;
        QTest::newRow("camera that doesn't tell") << 1 << 0 << 0 << int(CODEC_H264) << 30;
        QTest::newRow("recorder follows the capture mode") << 103 << 0 << 0 << int(CODEC_H264) << 50;
        QTest::newRow("MJPEG") << 1 << 60 << 12 << int(CODEC_MJPEG) << 12;
        QTest::newRow("MJPEG not told") << 1 << 60 << 0 << int(CODEC_MJPEG) << 5;
    }
    void limitsFrameRates()
    {
        QFETCH(int, devType);
        QFETCH(int, most);
        QFETCH(int, mostMjpeg);
        QFETCH(int, codec);
        KAVRIX_VIDEO_ENCODE_CAP_S capability{};
        capability.streamCapNum = 1;
        capability.streamCaps[0].maxFrameRate = uint32_t(most);
        capability.streamCaps[0].maxMjpegFrameRate = uint32_t(mostMjpeg);
        const Offer offer = offerFor(capability, STREAM_MAIN, devType, {1920, 1080, 50});
        // Taking the last entry as the highest relies on the list being in ascending order.
        QTEST(int(offer.frameRates(uint32_t(codec)).last()), "highest");
    }

    void trustsNoCountAndNoCode()
    {
        KAVRIX_VIDEO_ENCODE_CAP_S capability;
        // Makes the counts far larger than the arrays and the codes unknown. The lists must stop
        // at the arrays' ends, and unknown codes must be dropped, which leaves the one codec set
        // next.
        std::memset(&capability, 0x7F, sizeof capability);
        capability.formats[1] = CODEC_H265;
        capability.streamCaps[15].streamType = STREAM_SUB;
        const Offer offer = offerFor(capability, STREAM_SUB, DT_IPC_1, {});
        QCOMPARE(offer.codecs, Codes{CODEC_H265});
        QCOMPARE(offer.resolutions.size(), 32);
        QVERIFY(offer.gopTypes.isEmpty() && offer.h264SmartModes.isEmpty());
        QCOMPARE(captureModes(capability).size(), 16);

        // No GOP type told gives the single choice 0, whereas types that were told but are unknown
        // gave an empty list above.
        capability.gopTypeNum = 0;
        QCOMPARE(offerFor(capability, STREAM_SUB, DT_IPC_1, {}).gopTypes, Codes{0});
    }

    // The configuration also holds a third stream, but the capability lists two, so asking for the
    // third gives null. Of the two entries with the main type, the one whose mainStreamKind is 0
    // is taken. The result points into the configuration, which must outlive it.
    void showsOnlyStreamsThatTheChannelOffers()
    {
        KAVRIX_VIDEO_ENCODE_CAP_S capability{};
        capability.streamCapNum = 2;
        capability.streamCaps[1].streamType = STREAM_SUB;
        KAVRIX_STREAM_CFG_EX_S all{};
        all.streamNum = 4;
        all.streams[1].mainStreamKind = 1;
        all.streams[2].streamType = STREAM_SUB;
        all.streams[3].streamType = STREAM_THIRD;
        QCOMPARE(shownStream(all, capability, STREAM_MAIN), &all.streams[0]);
        QCOMPARE(shownStream(all, capability, STREAM_SUB), &all.streams[2]);
        QVERIFY(!shownStream(all, capability, STREAM_THIRD));
    }

    // Doubling the frame rate from 30 to 60 raises the proposal by half, from 4096 to 6144, and
    // the advanced smart mode halves it to 2048. The proposals are multiples of 256, such as 3328
    // = 13 * 256.
    void proposesBitRates()
    {
        const struct {
            uint32_t width, height, codec, frameRate, smartMode, proposed;
        } cases[] = {
            {1920, 1080, CODEC_H264, 30, SMART_OFF, 4096},
            {1920, 1080, CODEC_H264, 60, SMART_OFF, 6144},
            {1920, 1080, CODEC_H264, 30, SMART_ADVANCED, 2048},
            {2560, 1440, CODEC_H265, 25, SMART_BASIC, 3328},
            {352, 288, CODEC_H265, 50, SMART_OFF, 256},
            {1000, 1000, CODEC_H264, 25, SMART_OFF, 3072},
        };
        for (const auto& one : cases) {
            KAVRIX_STREAM_INFO_S stream{};
            stream.width = one.width;
            stream.height = one.height;
            stream.encodeFormat = one.codec;
            stream.frameRate = one.frameRate;
            stream.smartMode = one.smartMode;
            // The same in all cases, so the differences between the proposals come from the other
            // fields.
            stream.bitRate = 3000;
            QCOMPARE(proposedBitRate(stream), one.proposed);
        }
    }
};

QTEST_GUILESS_MAIN(StreamChoices)
#include "StreamChoices.moc"
