#include "configure/CChannelSettings.h"

#include "base/CVTLogThread.h"
#include "configure/CDeviceReads.h"
#include "configure/ImageReplies.h"

#include <algorithm>

namespace
{

constexpr uint32_t MostOsdEntries = 8;
const char plainFailure[] = "Dev(addr:%1) KAVRIX_GetDevConfig failed, ErrorCode:%2";
const char imageCapabilityFailure[] = "Dev(addr:%1) KAVRIX_GetChnImgCapabilities failed, ErrorCode:%2";

template <typename Records>
void forget(Records& records)
{
    std::memset(&records, 0, sizeof records);
}

void limitOsdCount(uint32_t& count)
{
    count = std::min(count, MostOsdEntries);
}

} // namespace

/// The calls of one page to one channel. Logs failures and keeps their texts for the user.
class CChannelSettings::Reader
{
public:
    explicit Reader(const CUIDeviceBean& device) : dev(device), m_reads(device)
    {
        if (!dev.m_lpUserID)
            tell(ReadNotice::Warning, tr("Device offline!"));
    }

    /// A device that has let one call time out would keep the user waiting as long for every further one.
    bool answers() const { return dev.m_lpUserID && !m_reads.hasTimedOut(); }

    template <typename Record>
    bool capability(int32_t code, Record& record, const QString& text, const char* failure)
    {
        return call(KAVRIX_GetDeviceCapability, code, &record, sizeof record, text, failure);
    }

    template <typename Record>
    bool config(KAVRIX_COMMAND_E command, Record& record, const QString& text, const char* failure)
    {
        return call(KAVRIX_GetDevConfig, command, &record, sizeof record, text, failure);
    }

    /// The user is not told of a failed LAPI read: its group is shown disabled.
    template <typename Record>
    bool overLapi(LAPI_RESULT_E (*read)(const CUIDeviceBean&, Record&), Record& record)
    {
        if (!answers())
            return false;
        const LAPI_RESULT_E result = read(dev, record);
        if (result == LAPI_NOT_SENT)
            m_reads.noteFailure();
        return result == LAPI_SUCCEED;
    }

    void tell(ReadNotice::Kind kind, const QString& text) { m_notices.append({kind, text}); }
    ChannelRead end(bool succeeded) const
    {
        return {succeeded && dev.m_lpUserID, m_notices, m_reads.hasTimedOut()};
    }

    const CUIDeviceBean& dev;

private:
    bool call(decltype(KAVRIX_GetDevConfig)* function, int32_t code, void* record, int32_t size,
              const QString& text, const char* failure)
    {
        if (!answers())
            return false;
        int32_t returned = 0;
        const auto ask = [&] {
            return function(dev.m_lpUserID, int32_t(dev.m_lChannelId), code, record, size, &returned);
        };
        if (m_reads.read(ask, failure))
            return true;
        tell(ReadNotice::Error, text);
        return false;
    }

    QList<ReadNotice> m_notices;
    CDeviceReads m_reads;
};

ChannelRead CChannelSettings::readImageCfg(const CUIDeviceBean& dev)
{
    image = {};
    image.exposureRead = image.whiteBalanceRead = false;
    Reader reader(dev);
    const bool succeeded = readPicture(reader);
    scenesRead = !isFrontEnd(dev.m_lDevType) || readScenes(reader);
    return reader.end(succeeded);
}

bool CChannelSettings::readPicture(Reader& reader)
{
    if (!reader.capability(KAVRIX_CAP_IMAGE, image.capability, tr("Failed to get image capabilities."),
                           imageCapabilityFailure) ||
        !reader.config(KAVRIX_GET_IMAGE_ENHANCE, image.enhancement, tr("Failed to get image configurations."),
                       "Dev(addr:%1) KAVRIX_GetChnImgEnhance failed, ErrorCode:%2") ||
        !reader.config(KAVRIX_GET_IMAGE_LAMP, image.lamp,
                       tr("Failed to get smart illumination configurations."), plainFailure))
        return false;

    if (reader.dev.m_bLapi) {
        image.exposureRead = reader.overLapi(GetExposureInfo, image.exposure);
        image.whiteBalanceRead =
            image.capability.whiteBalanceModeNum && reader.overLapi(GetWhiteBalanceInfo, image.whiteBalance);
        return true;
    }
    image.exposureRead = reader.config(KAVRIX_GET_IMAGE_EXPOSURE, image.exposure,
                                       tr("Failed to get exposure configurations."), plainFailure);
    image.whiteBalanceRead =
        image.exposureRead && reader.config(KAVRIX_GET_WHITE_BALANCE, image.whiteBalance,
                                            tr("Failed to get white balance configurations."), plainFailure);
    return image.whiteBalanceRead;
}

bool CChannelSettings::readScenes(Reader& reader)
{
    const QString text = tr("Failed to get scene configurations.");
    stSceneCfg& scenes = image.scenes;
    if (!reader.config(KAVRIX_GET_CURRENT_SCENE, scenes.current, text,
                       "Dev(addr:%1) KAVRIX_GetDevConfig(CurrentSceneTemplate) failed, ErrorCode:%2") ||
        !reader.config(KAVRIX_GET_SCENE_AUTO_SWITCH, scenes.autoSwitch, text,
                       "Dev(addr:%1) KAVRIX_GetDevConfig(AutoSwitch) failed, ErrorCode:%2") ||
        !reader.config(KAVRIX_GET_DEFAULT_SCENE, scenes.defaultScene, text,
                       "Dev(addr:%1) KAVRIX_GetDevConfig(DefaultSceneTemplate) failed, ErrorCode:%2"))
        return false;
    // The record tells the device which template is wanted.
    scenes.oneTemplate.templateIndex = uint32_t(scenes.current.value);
    return reader.config(KAVRIX_GET_SPECIFIC_SCENE, scenes.oneTemplate, text,
                         "Dev(addr:%1) KAVRIX_GetDevConfig(SpecificSceneTemplate) failed, ErrorCode:%2") &&
           reader.config(KAVRIX_GET_ALL_SCENE_TEMPLATE, scenes.allTemplates, text,
                         "Dev(addr:%1) KAVRIX_GetDevConfig(AllScenes) failed, ErrorCode:%2");
}

ChannelRead CChannelSettings::readEncodeCfg(const CUIDeviceBean& dev)
{
    forget(encoding);
    Reader reader(dev);
    const QString text = tr("Failed to get encoding configurations.");
    const char* const failure = "Dev(addr:%1) KAVRIX_GetDevConfig-Encode failed, ErrorCode:%2";
    return reader.end(
        reader.capability(KAVRIX_CAP_ENCODE, encoding.capability, tr("Failed to get encoding capabilities."),
                          "Dev(addr:%1) KAVRIX_GetDeviceCapability-Encode failed, ErrorCode:%2") &&
        reader.config(KAVRIX_GET_STREAMCFG_EX, encoding.streams, text, failure) &&
        reader.config(KAVRIX_GET_CAPTURE_MODE, encoding.captureMode, text, failure));
}

ChannelRead CChannelSettings::readOSDCfg(const CUIDeviceBean& dev)
{
    forget(osd);
    Reader reader(dev);
    const bool succeeded =
        reader.capability(KAVRIX_CAP_OSD, osd.capability, tr("Failed to get OSD capabilities."),
                          "Dev(addr:%1) KAVRIX_GetDeviceCapability-OSD failed, ErrorCode:%2") &&
        reader.config(KAVRIX_GET_OSD_CONTENT_CFG, osd.content, tr("Failed to get OSD contents."),
                      "Dev(addr:%1) KAVRIX_GetDevConfig-OSDInfo failed, ErrorCode:%2") &&
        reader.config(KAVRIX_GET_OSD_CONTENT_STYLE_CFG, osd.style, tr("Failed to get OSD style."),
                      "Dev(addr:%1) KAVRIX_GetDevConfig-OSDStyle failed, ErrorCode:%2");
    limitOsdCount(osd.capability.areaNum);
    limitOsdCount(osd.capability.contentNum);
    limitOsdCount(osd.capability.areaContentNum);
    limitOsdCount(osd.content.areaNum);
    for (uint32_t area = 0; area < osd.content.areaNum; ++area)
        limitOsdCount(osd.content.areas[area].contentNum);
    return reader.end(succeeded);
}

ChannelRead CChannelSettings::readAudioCfg(const CUIDeviceBean& dev)
{
    forget(audio);
    Reader reader(dev);
    if (!reader.capability(KAVRIX_CAP_AUDIO, audio.capability, tr("Failed to get audio capabilities."),
                           "Dev(addr:%1) KAVRIX_GetChnAudioCap failed, ErrorCode:%2"))
        return reader.end(false);
    if (!audio.capability.audioInputNum) {
        reader.tell(ReadNotice::Note, tr("The channel does not have any supported audio input."));
        return reader.end(false);
    }
    return reader.end(reader.config(KAVRIX_GET_AUDIO_CFG, audio.audio,
                                    tr("Failed to get audio configurations."),
                                    "Dev(addr:%1) KAVRIX_GetDevConfig-Audio failed, ErrorCode:%2"));
}

ChannelRead CChannelSettings::readMotionCfg(const CUIDeviceBean& dev)
{
    forget(motion);
    Reader reader(dev);
    const QString noCapability = tr("Failed to get motion detection capabilities.");
    if (!reader.capability(KAVRIX_CAP_ALARM, motion.capability, noCapability,
                           "Dev(addr:%1) KAVRIX_GetDeviceCapability-Alarm failed, ErrorCode:%2"))
        return reader.end(false);
    if (!motion.capability.bIsSupportDetectionCfg) {
        LOG_ERROR(QStringLiteral(
                      "Dev(addr:%1, channel ID:%2) KAVRIX_GetDeviceCapability bIsSupportDetectionCfg:[0]")
                      .arg(dev.m_strIp, QString::number(dev.m_lChannelId)));
        reader.tell(ReadNotice::Error, noCapability);
        return reader.end(false);
    }
    if (!reader.config(KAVRIX_GET_MOTION_MODE, motion.mode,
                       tr("Failed to get detection mode configurations."),
                       "Dev(addr:%1) KAVRIX_GetDevConfig-MotionType failed, ErrorCode:%2") ||
        !reader.config(KAVRIX_GET_MOTION_GRID, motion.grid, tr("Failed to get grid configurations."),
                       "Dev(addr:%1) KAVRIX_GetDevConfig-MotionGrid failed, ErrorCode:%2") ||
        !reader.config(KAVRIX_GET_MOTION_PLAN, motion.schedule,
                       tr("Failed to get arming schedule configurations."),
                       "Dev(addr:%1) KAVRIX_GetDevConfig-MotionPlan failed, ErrorCode:%2"))
        return reader.end(false);
    if (isRecorder(dev.m_lDevType))
        return reader.end(reader.config(KAVRIX_GET_MOTION_LINKAGE, motion.linkage,
                                        tr("Failed to get trigger actions configurations."),
                                        "Dev(addr:%1) KAVRIX_GetDevConfig-MotionLink failed, ErrorCode:%2"));
    return reader.end(reader.config(KAVRIX_GET_MOTION_AREA, motion.areas,
                                    tr("Failed to get area configurations."),
                                    "Dev(addr:%1) KAVRIX_GetDevConfig-MotionArea failed, ErrorCode:%2") &&
                      reader.config(KAVRIX_GET_MOTION_INTERVAL, motion.interval,
                                    tr("Failed to get alarm suppress/clear configurations."),
                                    "Dev(addr:%1) KAVRIX_GetDevConfig-MotionInterval failed, ErrorCode:%2"));
}

ChannelRead CChannelSettings::readServerCfg(const CUIDeviceBean& dev)
{
    forget(server);
    Reader reader(dev);
    return reader.end(!isFrontEnd(dev.m_lDevType) ||
                      reader.config(KAVRIX_GET_INTELLIGENT_SERVER, server,
                                    tr("Failed to get intelligent server configurations."),
                                    "Dev(addr:%1) KAVRIX_GetDevConfig-Server failed, ErrorCode:%2"));
}

ChannelRead CChannelSettings::readCopyTargetCaps(const QList<CUIDeviceBean>& channels,
                                                 ImageCapabilities& capabilities)
{
    capabilities.clear();
    ChannelRead all{true, {}};
    bool answers = true;
    for (const CUIDeviceBean& channel : channels) {
        Reader reader(channel);
        if (!channel.m_lpUserID)
            return reader.end(false);
        if (!channel.m_bLapi)
            continue;
        KAVRIX_IMAGE_CAP_S& capability = capabilities[ULONG(channel.m_lChannelId)];
        if (answers && !reader.capability(KAVRIX_CAP_IMAGE, capability,
                                          tr("Failed to get image capabilities."), imageCapabilityFailure)) {
            all = reader.end(false);
            answers = reader.answers();
        }
    }
    return all;
}
