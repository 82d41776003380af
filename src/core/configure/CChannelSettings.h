#pragma once

#include "configure/ChannelRead.h"
#include "configure/ImageConfig.h"
#include "configure/OsdRules.h"

#include <QCoreApplication>

#include <map>

struct EncodingRecords {
    KAVRIX_VIDEO_ENCODE_CAP_S capability;
    KAVRIX_STREAM_CFG_EX_S streams;
    KAVRIX_CAPTURE_MODE_S captureMode;
};

struct AudioRecords {
    KAVRIX_AUDIO_CAP_S capability;
    KAVRIX_AUDIO_CFG_S audio;
};

struct MotionRecords {
    KAVRIX_ALARM_CAP_S capability;
    KAVRIX_MOTION_MODE_S mode;
    KAVRIX_MOTION_GRID_S grid;
    KAVRIX_WEEK_PLAN_S schedule;
    KAVRIX_MOTION_LINKAGE_S linkage;   ///< of recorders only
    KAVRIX_MOTION_AREA_S areas;        ///< of other devices only
    KAVRIX_MOTION_INTERVAL_S interval; ///< of other devices only
};

/// The records of one channel, read page by page on the caller's thread. Too large for the stack.
///
/// Each read takes a logged-in device whose record names the channel, forgets what the page held before, and
/// stops at its first failure. A page's records may be shown and written only after its read has succeeded.
class CChannelSettings
{
    Q_DECLARE_TR_FUNCTIONS(CAdvCfgDlg)

public:
    /// The scenes of a camera are read also after another read has failed, unless that one has timed out.
    ChannelRead readImageCfg(const CUIDeviceBean& dev);
    ChannelRead readEncodeCfg(const CUIDeviceBean& dev);
    ChannelRead readOSDCfg(const CUIDeviceBean& dev);
    ChannelRead readAudioCfg(const CUIDeviceBean& dev);
    ChannelRead readMotionCfg(const CUIDeviceBean& dev);
    /// Only cameras and intercom stations have this record; for other devices it succeeds without a call.
    ChannelRead readServerCfg(const CUIDeviceBean& dev);

    using ImageCapabilities = std::map<ULONG, KAVRIX_IMAGE_CAP_S>; ///< by channel
    /// Reads what each LAPI channel among those of one device supports. A failed read leaves an entry of
    /// zeros.
    static ChannelRead readCopyTargetCaps(const QList<CUIDeviceBean>& channels,
                                          ImageCapabilities& capabilities);

    ImageConfig image;
    bool scenesRead = false; ///< the image page opens without them; true for a kind of device that has none
    EncodingRecords encoding{};
    stOSDInfo osd{};
    AudioRecords audio{};
    MotionRecords motion{};
    KAVRIX_INTELLIGENT_SERVER_S server{};

private:
    class Reader;

    bool readPicture(Reader& reader);
    bool readScenes(Reader& reader);
};
