#pragma once

#include "configure/Encoding.h"

#include <QList>
#include <QSize>
#include <QString>

// What the encoding page offers for a stream and how its choices depend on each other. Counts in the records
// come from the device; nothing here reads past the end of a list.

enum CODEC_E { CODEC_MJPEG = 0, CODEC_H264 = 1, CODEC_H265 = 2 };
enum BIT_RATE_TYPE_E { BIT_RATE_CBR = 0, BIT_RATE_VBR = 1 };
enum SMART_MODE_E { SMART_OFF = 0, SMART_BASIC = 1, SMART_ADVANCED = 2 };

namespace StreamRules
{

constexpr uint32_t LeastBitRate = 128;
constexpr uint32_t UsualIFrameInterval = 5; ///< stands in for an empty field

/// The entry that the page shows for a type of stream; null when the channel has none to show.
const KAVRIX_STREAM_INFO_S* shownStream(const KAVRIX_STREAM_CFG_EX_S& streams,
                                        const KAVRIX_VIDEO_ENCODE_CAP_S& capability, STREAM_TYPE_E type);

/// What a channel offers for one type of stream. Codes without a name are left out.
struct Offer {
    QList<uint32_t> codecs;
    QList<QSize> resolutions;
    QList<uint32_t> gopTypes;
    QList<uint32_t> h264SmartModes;
    QList<uint32_t> h265SmartModes;
    uint32_t maxFrameRate = 30;
    uint32_t maxMjpegFrameRate = 5;
    uint32_t bitRateMin = 0; ///< of the first resolution; it holds for all of them
    uint32_t bitRateMax = 0;
    uint32_t iFrameIntervalMin = 0;
    uint32_t iFrameIntervalMax = 0;

    QList<uint32_t> frameRates(uint32_t codec) const;
    /// Empty when the codec knows no smart encoding on this channel.
    QList<uint32_t> smartModes(uint32_t codec) const;
};
Offer offerFor(const KAVRIX_VIDEO_ENCODE_CAP_S& capability, STREAM_TYPE_E type, qint64 devType,
               const KAVRIX_CAPTURE_MODE_S& captureMode);
QList<KAVRIX_CAPTURE_MODE_S> captureModes(const KAVRIX_VIDEO_ENCODE_CAP_S& capability);

/// "1920*1080"
QString resolutionValue(const QSize& resolution);
/// "1920*1080(1080P)"
QString resolutionLabel(const QSize& resolution);

/// Which controls of a stream can be used.
struct Controls {
    bool tunable;     ///< bit rate, I-frame interval, smoothing and smart encoding
    bool bitRateType; ///< otherwise it is fixed at VBR
    bool imageQuality;
    bool smartRowsShown; ///< I-frame interval, GOP and smoothing: smart encoding chooses them itself
};
Controls controlsFor(const KAVRIX_STREAM_INFO_S& stream);

/// The bit rate that suits the stream's resolution, codec, frame rate and smart mode. For an unusual
/// resolution it starts from the stream's own bit rate.
uint32_t proposedBitRate(const KAVRIX_STREAM_INFO_S& stream);

} // namespace StreamRules
