/*
 * Judges whether the values of a written record fit a channel. isWithinLimits picks a rule by
 * write command, and Write::passes hands that rule three typed records: the written one, the one
 * the channel holds and the capability. The rules run their members through a Check, which gathers
 * one result and lets a member pass when it equals the held value. Commands that have no rule here
 * pass unexamined.
 */
#include "RecordLimits.h"

#include "Capabilities.h"
#include "Configuration.h"
#include "Device.h"
#include "KavrixSDK.h"
#include "RecordFields.h"

namespace
{

/// Compares the members of a written record with their limits, one after the other.
template <class Record>
class Check
{
public:
    // Only references are kept, so both records must outlive the Check. The rules meet this by
    // using it within their own call.
    Check(const Record& written, const Record& held) : m_written(written), m_held(held) {}
    operator bool() const { return m_passed; }

    // Both ends belong to the range. The limits are qint64, so a 32-bit member is widened before
    // the comparison, and a negative minimum works for signed and unsigned members alike.
    template <class Number>
    Check& within(Number Record::*member, qint64 min, qint64 max)
    {
        return require(member, m_written.*member >= min && m_written.*member <= max);
    }

    /// A setting of which the capability lists no value is not looked at.
    template <class Number, size_t Room>
    Check& listed(Number Record::*member, const Number (&values)[Room], uint32_t count)
    {
        return require(member, !count || std::count(values, values + count, m_written.*member));
    }

    template <class Number>
    Check& require(Number Record::*member, bool allowed)
    {
        // One refusal stays, whatever later members say. With a range of 0 to 255, a written 300
        // is refused, but passes if the held value is 300 too.
        m_passed &= allowed || m_written.*member == m_held.*member;
        return *this;
    }

private:
    const Record& m_written;
    const Record& m_held;
    bool m_passed = true;
};

using Enhance = KAVRIX_IMAGE_ENHANCE_S;
using Exposure = KAVRIX_IMAGE_EXPOSURE_S;
using Lamp = KAVRIX_IMAGE_LAMP_S;
using WhiteBalance = KAVRIX_WHITE_BALANCE_S;
using Stream = KAVRIX_STREAM_INFO_S;
using Audio = KAVRIX_AUDIO_CFG_S;

bool takesEnhancement(const Enhance& written, const Enhance& held, const KAVRIX_IMAGE_CAP_S& cap)
{
    Check check(written, held);
    // The braces need pointers of one type, so a level can join this list only if its member has
    // the same number type as the others.
    for (auto level : {&Enhance::brightness, &Enhance::contrast, &Enhance::saturation, &Enhance::sharpness,
                       &Enhance::noiseReduce2D, &Enhance::noiseReduce3D})
        check.within(level, 0, 255);
    // The chain ends in a Check, which operator bool turns into the result of the rule.
    return check.listed(&Enhance::imageRotation, cap.rotationModes, cap.rotationNum);
}

bool takesExposure(const Exposure& written, const Exposure& held, const KAVRIX_IMAGE_CAP_S& cap)
{
    Check check(written, held);
    // All three shutter members are looked up in the same list of the capability.
    for (auto shutter : {&Exposure::shutter, &Exposure::minShutter, &Exposure::maxShutter})
        check.listed(shutter, cap.shutters, cap.shutterNum);
    for (auto gain : {&Exposure::gain, &Exposure::minGain, &Exposure::maxGain}) {
        // A largest gain of zero means that the capability tells no gain range. Without this
        // condition the range would end at zero and refuse every new gain above it.
        if (cap.gainMax)
            check.within(gain, cap.gainMin, cap.gainMax);
    }
    // These fixed ranges include their ends: a dayNightTime of 3 passes, while 2 passes only if
    // the channel holds 2 already.
    return check.listed(&Exposure::mode, cap.exposureModes, cap.exposureModeNum)
        .within(&Exposure::compensationLevel, -100, 100)
        .listed(&Exposure::slowestShutter, cap.slowestShutters, cap.slowestShutterNum)
        .listed(&Exposure::wideDynamicMode, cap.wdrModes, cap.wdrModeNum)
        .within(&Exposure::wideDynamicLevel, 1, 9)
        .listed(&Exposure::dayNightMode, cap.dayNightModes, cap.dayNightModeNum)
        .within(&Exposure::dayNightSensitivity, 0, 9)
        .within(&Exposure::dayNightTime, 3, 120);
}

bool takesLamp(const Lamp& written, const Lamp& held, const KAVRIX_IMAGE_CAP_S& cap, bool lapi)
{
    // Without listed lamp types nothing is checked, not even the levels.
    if (!cap.lampTypeNum)
        return true;
    Check check(written, held);
    // LAPI channels count lamp levels to 10, the others to 1000. A level of 500 is therefore fine
    // on an ordinary channel and refused on a LAPI one that doesn't hold it.
    for (auto level : {&Lamp::nearLevel, &Lamp::middleLevel, &Lamp::farLevel})
        check.within(level, 0, lapi ? 10 : 1000);
    const auto* const end = cap.lampTypes + cap.lampTypeNum;
    const auto* const type =
        std::find_if(cap.lampTypes, end, [&](const auto& entry) { return entry.lampType == written.type; });
    // An unlisted type passes only if it is the held one. Its mode is then not looked at, for
    // there is no list to compare it with, but a level refused above still counts.
    if (type == end)
        return check.require(&Lamp::type, false);
    // Modes belong to the lamp type. If the type lists 0, 3 and 7, mode 1 is refused even when
    // another type offers it, unless it is the held mode.
    return check.listed(&Lamp::mode, type->ctrlModes, type->ctrlModeNum);
}

bool takesWhiteBalance(const WhiteBalance& written, const WhiteBalance& held, const KAVRIX_IMAGE_CAP_S& cap)
{
    return Check(written, held)
        .listed(&WhiteBalance::mode, cap.whiteBalanceModes, cap.whiteBalanceModeNum)
        .within(&WhiteBalance::redOffset, -127, 127)
        .within(&WhiteBalance::blueOffset, -127, 127);
}

// The stream type is used as an index here, so the caller must have ruled out types at or beyond
// streamCapNum, as takesStreams does.
bool takesStream(const Stream& written, const Stream& held, const KAVRIX_VIDEO_ENCODE_CAP_S& cap)
{
    const KAVRIX_STREAM_CAP_S& offer = cap.streamCaps[written.streamType];
    // Width and height must come from the same entry: with 1280x720 and 720x576 on offer, 1280x576
    // is not offered.
    const bool sizeOffered =
        std::any_of(offer.resolutions, offer.resolutions + offer.resolutionNum, [&](const auto& size) {
            return size.width == written.width && size.height == written.height;
        });
    // Zero means that the stream tells no frame rate of its own; the first listed capture mode
    // then sets the ceiling, for example 30 for a mode of 2688x1520 at 30.
    uint32_t fastest = offer.maxFrameRate ? offer.maxFrameRate : cap.captureModes[0].frameRate;
    // Format 0 has a ceiling of its own, which replaces the one found above.
    if (written.encodeFormat == 0)
        fastest = offer.maxMjpegFrameRate;
    // Width and height share one verdict but are compared with the held values separately, so a
    // size that isn't offered passes only if both are unchanged. Held at 704x576, a written
    // 704x288 fails by its height.
    return Check(written, held)
        .require(&Stream::width, sizeOffered)
        .require(&Stream::height, sizeOffered)
        .listed(&Stream::encodeFormat, cap.formats, cap.formatNum)
        .within(&Stream::frameRate, 1, fastest)
        .within(&Stream::bitRate, offer.resolutions[0].bitRateMin, offer.resolutions[0].bitRateMax)
        .within(&Stream::bitRateType, 0, 1)
        .listed(&Stream::gopType, cap.gopTypes, cap.gopTypeNum)
        .within(&Stream::iFrameInterval, cap.iFrameIntervalMin, cap.iFrameIntervalMax)
        .within(&Stream::imageQuality, 1, 9)
        .within(&Stream::smoothing, 1, 9)
        .listed(&Stream::smartMode, offer.h264SmartModes, offer.h264SmartModeNum);
}

/// Streams that are switched off, and those that the channel doesn't have, are not looked at.
bool takesStreams(const KAVRIX_STREAM_CFG_EX_S& written, const KAVRIX_STREAM_CFG_EX_S& held,
                  const KAVRIX_VIDEO_ENCODE_CAP_S& cap)
{
    // Cut to the room in the array, so that a count from the caller can't lead the loops past its
    // end.
    const auto count = [](const KAVRIX_STREAM_CFG_EX_S& all) {
        return std::min<size_t>(all.streamNum, std::size(all.streams));
    };
    for (size_t w = 0; w < count(written); ++w) {
        const Stream& stream = written.streams[w];
        if (!stream.enabled || stream.streamType >= cap.streamCapNum)
            continue;
        // A stream is judged against the held one of the same type and kind. One without such a
        // counterpart passes here, and mergeStreams leaves it out later.
        for (size_t h = 0; h < count(held); ++h) {
            const Stream& before = held.streams[h];
            if (before.streamType == stream.streamType && before.mainStreamKind == stream.mainStreamKind &&
                !takesStream(stream, before, cap))
                return false;
        }
    }
    return true;
}

bool takesCaptureMode(const KAVRIX_CAPTURE_MODE_S& written, const KAVRIX_CAPTURE_MODE_S& held,
                      const KAVRIX_VIDEO_ENCODE_CAP_S& cap)
{
    // Compares every byte of the struct, not just the size and the frame rate.
    const auto isWritten = [&written](const KAVRIX_CAPTURE_MODE_S& mode) {
        return toBytes(mode) == toBytes(written);
    };
    return isWritten(held) || std::any_of(cap.captureModes, cap.captureModes + cap.captureModeNum, isWritten);
}

bool takesAudio(const Audio& written, const Audio& held, const KAVRIX_AUDIO_CAP_S& cap)
{
    // A capability without audio formats leaves the whole record unchecked, the gain included.
    if (!cap.formatCapNum)
        return true;
    Check check(written, held);
    check.within(&Audio::inputGain, 0, 255);
    const auto* const end = cap.formatCaps + cap.formatCapNum;
    const auto* const format = std::find_if(
        cap.formatCaps, end, [&](const auto& entry) { return entry.audioFormat == written.audioFormat; });
    // As with lamps, an unlisted format passes only if it is the held one, and its sample rate is
    // then not compared.
    if (format == end)
        return check.require(&Audio::audioFormat, false);
    return check.listed(&Audio::sampleRate, format->sampleRates, format->sampleRateNum);
}

/// Gives a rule the written record, the one that the channel holds and its capability, each with its type.
struct Write {
    Device& device;
    int channel;
    int command;
    const QByteArray& record;

    // Record, Capability and the extra arguments are deduced from the rule's signature. The
    // capability code is a plain int, so the compiler won't notice if it doesn't belong to the
    // type that the rule expects.
    template <class Record, class Capability, class... More>
    bool passes(bool (*rule)(const Record&, const Record&, const Capability&, More...), int capability,
                More... more) const
    {
        QByteArray held;
        readRecord(device, channel, command, held);
        return rule(fromBytes<Record>(record), fromBytes<Record>(held),
                    fromBytes<Capability>(capabilityRecord(device, capability)), more...);
    }
};

} // namespace

bool isWithinLimits(Device& device, int channel, int writeCommand, const QByteArray& record)
{
    // Comes first, so that such a device accepts a record without its held values or capability
    // being read.
    if (device.traits.value("takesAnyValue").toBool())
        return true;
    const Write write{device, channel, writeCommand, record};
    switch (writeCommand) {
    case KAVRIX_SET_IMAGE_ENHANCE:
        return write.passes(takesEnhancement, KAVRIX_CAP_IMAGE);
    case KAVRIX_SET_IMAGE_EXPOSURE:
        return write.passes(takesExposure, KAVRIX_CAP_IMAGE);
    // The LAPI flag decides the scale of the levels, so the channel must be one that the device
    // describes.
    case KAVRIX_SET_IMAGE_LAMP:
        return write.passes(takesLamp, KAVRIX_CAP_IMAGE, device.channel(channel)->lapi);
    case KAVRIX_SET_WHITE_BALANCE:
        return write.passes(takesWhiteBalance, KAVRIX_CAP_IMAGE);
    case KAVRIX_SET_STREAMCFG_EX:
        return write.passes(takesStreams, KAVRIX_CAP_ENCODE);
    case KAVRIX_SET_CAPTURE_MODE:
        return write.passes(takesCaptureMode, KAVRIX_CAP_ENCODE);
    case KAVRIX_SET_AUDIO_CFG:
        return write.passes(takesAudio, KAVRIX_CAP_AUDIO);
    }
    // A new command is accepted with any values until it gets a case above.
    return true;
}

bool needsLapi(const Device& device, int channel, int writeCommand)
{
    // The number is resolved before the lookup. A channel that the device doesn't describe needs
    // no LAPI.
    const Channel* described = device.channel(resolveChannel(device, channel));
    return described && described->lapi &&
           (writeCommand == KAVRIX_SET_IMAGE_ENHANCE || writeCommand == KAVRIX_SET_IMAGE_EXPOSURE ||
            writeCommand == KAVRIX_SET_IMAGE_LAMP || writeCommand == KAVRIX_SET_WHITE_BALANCE);
}
