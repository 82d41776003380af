/*
 * Checks the bit rates proposed for a resolution, codec, frame rate and smart mode: first the
 * defaults, then the recommendation worked out from a base rate. The recommendations are a table:
 * QtTest runs recommends() once for each row that recommends_data() adds, and the names and types
 * fetched there must match the columns.
 */
#include "base/BitRate.h"

#include <QtTest>

class BitRateTest : public QObject
{
    Q_OBJECT
private slots:
    void defaults()
    {
        QCOMPARE(getDefaultBitRate("1920*1080", 1), 4096U);
        QCOMPARE(getDefaultBitRate("1920*1080", 2), 2048U);
        QCOMPARE(getDefaultBitRate("176*144", 2), 128U);
        QCOMPARE(getDefaultBitRate("704*288", 0), 1024U);
        QCOMPARE(getDefaultBitRate("704*576", 0), 512U);
        QCOMPARE(getDefaultBitRate("1920*1088", 1), 0U);
        QVERIFY(isSmartEncodingResolution("2560*1440"));
        QVERIFY(!isSmartEncodingResolution("3840*2160"));
        QVERIFY(!isSmartEncodingResolution("1920*1088"));
    }

    void recommends_data()
    {
        QTest::addColumn<QString>("resolution");
        QTest::addColumn<quint32>("base");
        QTest::addColumn<int>("codec");
        QTest::addColumn<int>("frameRate");
        QTest::addColumn<int>("smartMode");
        QTest::addColumn<quint32>("expected");
        const auto row = [](const char* resolution, quint32 base, int codec, int frameRate, int smartMode,
                            quint32 expected) {
            QTest::addRow("%s %u codec %d, %d fps, mode %d", resolution, base, codec, frameRate, smartMode)
                << QString(resolution) << base << codec << frameRate << smartMode << expected;
        };
        row("1920*1080", 4096, 1, 25, 0, 4096);
        row("1920*1080", 4096, 1, 30, 0, 4096);
        // At 31 and 60 frames the base grows by half, 4096 * 3 / 2 = 6144; at 30 and at 61 it
        // stays as it is.
        row("1920*1080", 4096, 1, 31, 0, 6144);
        row("1920*1080", 4096, 1, 60, 0, 6144);
        row("1920*1080", 4096, 1, 61, 0, 4096);
        // Mode 1 takes off a quarter and mode 2 a half. At 50 frames the increase comes in as
        // well: 4096 * 3 / 2 / 2 = 3072.
        row("1920*1080", 4096, 1, 25, 1, 3072);
        row("1920*1080", 4096, 1, 25, 2, 2048);
        row("1920*1080", 4096, 1, 50, 2, 3072);
        // A resolution that isSmartEncodingResolution() refuses keeps its full rate in mode 1, yet
        // mode 2 still halves it.
        row("3840*2160", 8192, 1, 25, 1, 8192);
        row("3840*2160", 8192, 1, 25, 2, 4096);
        // The base of 1 has no influence for this resolution and codec. Mode 5 halves like mode 2:
        // 4352 / 2 = 2176.
        row("2560*1440", 1, 2, 25, 0, 4352);
        row("2560*1440", 1, 2, 60, 1, 4864);
        row("2560*1440", 1, 2, 60, 2, 3328);
        row("2560*1440", 1, 2, 25, 5, 2176);
        // Mode 1 ends one step of 128 below one and a half times the base, 7680 - 128 = 7552,
        // while mode 2 gives half of the undiminished product, 7680 / 2 = 3840.
        row("3000*2000", 5120, 2, 50, 1, 7552);
        row("3000*2000", 5120, 2, 50, 2, 3840);
        row("4800*2688", 8704, 2, 50, 0, 12928);
        row("4800*2688", 8704, 2, 25, 0, 8704);
        row("4800*2688", 8704, 2, 50, 2, 6528);
        row("352*288", 9999, 2, 25, 2, 128);
        row("352*288", 9999, 0, 50, 0, 256);
        row("1280*720", 1000, 0, 50, 1, 1500);
        // Codec 1 moves 1000 up to 1024, the next multiple of 128, whereas codec 0 above leaves
        // 1500 unrounded.
        row("1280*720", 1000, 1, 25, 0, 1024);
    }

    void recommends()
    {
        QFETCH(QString, resolution);
        QFETCH(quint32, base);
        QFETCH(int, codec);
        QFETCH(int, frameRate);
        QFETCH(int, smartMode);
        QTEST(getRecommendBitRate(resolution, base, codec, frameRate, smartMode), "expected");
    }
};

QTEST_GUILESS_MAIN(BitRateTest)
#include "BitRate.moc"
