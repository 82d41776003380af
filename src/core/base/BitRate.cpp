#include "BitRate.h"

#include "Common.h"

#include <QStringList>

#include <array>

namespace
{

enum Codec { MJPEG = 0, H265 = 2 };
enum SmartMode { SmartOff = 0, SmartBasic = 1, SmartAdvanced = 2 };

struct Row {
    QStringList resolutions;
    quint32 bitRate;
    quint32 bitRateH265;
    bool smart; ///< the basic smart mode lowers it
    // H.265 proposals that hold whatever the base is, by smart mode; 0 leaves it to the general rule.
    std::array<quint32, 3> fixedH265 = {};
    std::array<quint32, 3> fixedH265HighFrameRate = {};
};

const QList<Row>& table()
{
    static const QList<Row> rows = {
        {{"8640*3840", "4000*4000", "4800*2688", "4000*3000"}, 12288, 8704, false, {}, {12928, 12928, 0}},
        {{"3000*3000", "4096*2160", "3840*2160"}, 8192, 5760, false},
        {{"3072*2048", "2560*2560", "3000*2000", "3632*1632"}, 7168, 5120, false, {}, {7552, 7552, 0}},
        {{"2592*1944", "2592*2048", "2688*1520", "2592*1520", "3000*1500", "2000*2000", "2560*1440"},
         6144,
         4608,
         true,
         {4352, 3328, 2176},
         {6528, 4864, 3328}},
        {{"2304*1296", "2048*1536", "2048*1560", "2000*1500"}, 5120, 2560, true},
        {{"1920*1080", "1600*1200"}, 4096, 2048, true},
        {{"1280*1024", "1280*960", "1280*720", "960*576", "1200*536", "960*432"}, 2048, 1024, true},
        {{"720*576", "704*288", "1024*768"}, 1024, 512, true},
        {{"720*288", "704*576"}, 512, 256, true},
        {{"352*288", "176*144"}, 128, 128, true},
    };
    return rows;
}

const Row* findRow(const QString& resolution)
{
    for (const Row& row : table()) {
        if (row.resolutions.contains(resolution))
            return &row;
    }
    return nullptr;
}

} // namespace

quint32 getDefaultBitRate(const QString& resolution, int codec)
{
    const Row* row = findRow(resolution);
    if (!row)
        return 0;
    return codec == H265 ? row->bitRateH265 : row->bitRate;
}

bool isSmartEncodingResolution(const QString& resolution)
{
    const Row* row = findRow(resolution);
    return row && row->smart;
}

quint32 getRecommendBitRate(const QString& resolution, quint32 baseBitRate, int codec, int frameRate,
                            int smartMode)
{
    const bool highFrameRate = frameRate >= 31 && frameRate <= 60;
    if (resolution == "352*288")
        return highFrameRate ? 256 : 128;
    if (const Row* row = codec == H265 ? findRow(resolution) : nullptr) {
        const auto& fixed = highFrameRate ? row->fixedH265HighFrameRate : row->fixedH265;
        const bool knownMode = smartMode == SmartOff || smartMode == SmartBasic;
        if (const quint32 bitRate = fixed[knownMode ? smartMode : SmartAdvanced])
            return bitRate;
    }

    quint64 bitRate = baseBitRate;
    if (highFrameRate)
        bitRate = bitRate * 3 / 2;
    if (codec == MJPEG)
        return quint32(bitRate);
    if (smartMode == SmartBasic && isSmartEncodingResolution(resolution))
        bitRate = bitRate * 3 / 4;
    else if (smartMode == SmartAdvanced)
        bitRate /= 2;
    return roundUpTo128(quint32(bitRate));
}
