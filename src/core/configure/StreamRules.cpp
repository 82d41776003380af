#include "configure/StreamRules.h"

#include "base/BitRate.h"
#include "device/RecordList.h"

namespace StreamRules
{

namespace
{

constexpr uint32_t LastGopType = 3;

QList<uint32_t> knownCodes(const QList<uint32_t>& codes, uint32_t lastKnown)
{
    QList<uint32_t> known;
    std::copy_if(codes.begin(), codes.end(), std::back_inserter(known),
                 [lastKnown](uint32_t code) { return code <= lastKnown; });
    return known;
}

/// Of several entries for one type of stream, the last one holds.
const KAVRIX_STREAM_CAP_S* capabilityOf(const KAVRIX_VIDEO_ENCODE_CAP_S& capability, STREAM_TYPE_E type)
{
    for (int i = entryCount(capability.streamCaps, capability.streamCapNum); i-- > 0;) {
        if (capability.streamCaps[i].streamType == uint32_t(type))
            return &capability.streamCaps[i];
    }
    return nullptr;
}

} // namespace

const KAVRIX_STREAM_INFO_S* shownStream(const KAVRIX_STREAM_CFG_EX_S& streams,
                                        const KAVRIX_VIDEO_ENCODE_CAP_S& capability, STREAM_TYPE_E type)
{
    if (type != STREAM_MAIN && !capabilityOf(capability, type))
        return nullptr;
    for (int i = entryCount(streams.streams, streams.streamNum); i-- > 0;) {
        const KAVRIX_STREAM_INFO_S& stream = streams.streams[i];
        if (stream.streamType == uint32_t(type) && (type != STREAM_MAIN || stream.mainStreamKind == 0))
            return &stream;
    }
    return nullptr;
}

QList<uint32_t> Offer::frameRates(uint32_t codec) const
{
    return knownCodes({1, 3, 5, 6, 8, 10, 12, 15, 20, 25, 30, 50, 60},
                      codec == CODEC_MJPEG ? maxMjpegFrameRate : maxFrameRate);
}

QList<uint32_t> Offer::smartModes(uint32_t codec) const
{
    switch (codec) {
    case CODEC_MJPEG:
        return {SMART_OFF};
    case CODEC_H264:
        return h264SmartModes;
    case CODEC_H265:
        return h265SmartModes;
    default:
        return {};
    }
}

Offer offerFor(const KAVRIX_VIDEO_ENCODE_CAP_S& capability, STREAM_TYPE_E type, qint64 devType,
               const KAVRIX_CAPTURE_MODE_S& captureMode)
{
    Offer offer;
    offer.codecs = knownCodes(recordList(capability.formats, capability.formatNum), CODEC_H265);
    offer.gopTypes = capability.gopTypeNum
                         ? knownCodes(recordList(capability.gopTypes, capability.gopTypeNum), LastGopType)
                         : QList<uint32_t>{0};
    offer.iFrameIntervalMin = capability.iFrameIntervalMin;
    offer.iFrameIntervalMax = capability.iFrameIntervalMax;
    const KAVRIX_STREAM_CAP_S* const stream = capabilityOf(capability, type);
    if (!stream)
        return offer;

    for (const KAVRIX_RESOLUTION_CAP_S& slot : recordList(stream->resolutions, stream->resolutionNum))
        offer.resolutions.append({int(slot.width), int(slot.height)});
    offer.bitRateMin = stream->resolutions[0].bitRateMin;
    offer.bitRateMax = stream->resolutions[0].bitRateMax;
    offer.h264SmartModes =
        knownCodes(recordList(stream->h264SmartModes, stream->h264SmartModeNum), SMART_ADVANCED);
    offer.h265SmartModes =
        knownCodes(recordList(stream->h265SmartModes, stream->h265SmartModeNum), SMART_ADVANCED);
    if (stream->maxFrameRate)
        offer.maxFrameRate = stream->maxFrameRate;
    else if (isRecorder(devType))
        offer.maxFrameRate = captureMode.frameRate;
    if (stream->maxMjpegFrameRate)
        offer.maxMjpegFrameRate = stream->maxMjpegFrameRate;
    return offer;
}

QList<KAVRIX_CAPTURE_MODE_S> captureModes(const KAVRIX_VIDEO_ENCODE_CAP_S& capability)
{
    return recordList(capability.captureModes, capability.captureModeNum);
}

QString resolutionValue(const QSize& resolution)
{
    return QStringLiteral("%1*%2").arg(uint32_t(resolution.width())).arg(uint32_t(resolution.height()));
}

QString resolutionLabel(const QSize& resolution)
{
    static const struct {
        QSize size;
        const char* name;
    } named[] = {
        {{176, 144}, "QCIF"},  {{352, 288}, "CIF"},   {{704, 288}, "2CIF"},   {{720, 288}, "HalfD1"},
        {{704, 576}, "4CIF"},  {{720, 576}, "D1"},    {{960, 576}, "960H"},   {{1024, 768}, "XGA"},
        {{1280, 720}, "720P"}, {{1280, 960}, "960P"}, {{1280, 1024}, "SXGA"}, {{1920, 1080}, "1080P"},
    };
    for (const auto& row : named) {
        if (row.size == resolution)
            return QStringLiteral("%1(%2)").arg(resolutionValue(resolution), QLatin1String(row.name));
    }
    return resolutionValue(resolution);
}

Controls controlsFor(const KAVRIX_STREAM_INFO_S& stream)
{
    const bool mjpeg = stream.encodeFormat == CODEC_MJPEG;
    const bool smart = !mjpeg && (stream.smartMode == SMART_BASIC || stream.smartMode == SMART_ADVANCED);
    const bool fixedType = mjpeg || smart;
    return {!mjpeg, !fixedType, fixedType || stream.bitRateType == BIT_RATE_VBR, !smart};
}

uint32_t proposedBitRate(const KAVRIX_STREAM_INFO_S& stream)
{
    const QString resolution = resolutionValue({int(stream.width), int(stream.height)});
    const quint32 usual = getDefaultBitRate(resolution, int(stream.encodeFormat));
    return getRecommendBitRate(resolution, usual ? usual : stream.bitRate, int(stream.encodeFormat),
                               int(stream.frameRate), int(stream.smartMode));
}

} // namespace StreamRules
