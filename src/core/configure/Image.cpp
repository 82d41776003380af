#include "configure/Image.h"

#include "configure/DeviceCalls.h"
#include "configure/ImageRequests.h"

template <typename Record>
static ChannelWrite writeEitherWay(const void* record, KAVRIX_COMMAND_E command,
                                   bool (*request)(const CUIDeviceBean&, const Record&,
                                                   const KAVRIX_IMAGE_CAP_S&))
{
    return [copy = copyRecord<Record>(record), command, request](const CUIDeviceBean& channel,
                                                                 const KAVRIX_IMAGE_CAP_S& capability) {
        return channel.m_bLapi ? request(channel, *copy, capability)
                               : writeConfig(channel, channel.m_lChannelId, command, *copy) != 0;
    };
}

ChannelWrite imageWrite(IMAGE_ITEM_E item, const void* record)
{
    switch (item) {
    case IMAGE_ENHANCEMENT:
        return writeEitherWay(record, KAVRIX_SET_IMAGE_ENHANCE, ModifyImageEnhanceInfo);
    case IMAGE_EXPOSURE:
        return writeEitherWay(record, KAVRIX_SET_IMAGE_EXPOSURE, ModifyExposeInfo);
    case IMAGE_LAMP:
        return writeEitherWay(record, KAVRIX_SET_IMAGE_LAMP, ModifyLampCtrlInfo);
    case IMAGE_WHITE_BALANCE:
        return writeEitherWay(record, KAVRIX_SET_WHITE_BALANCE, ModifyWhiteBalanceInfo);
    case IMAGE_DEFAULTS:
        break;
    }
    return [](const CUIDeviceBean& channel, const KAVRIX_IMAGE_CAP_S&) {
        return writeConfig(channel, channel.m_lChannelId, KAVRIX_SET_IMAGE_RESET_PARAM, int32_t(0)) != 0;
    };
}

/// Cameras are set several at a time, so each keeps what the page doesn't show. A LAPI channel is that of a
/// recorder, which is always set alone.
template <typename Record, typename... Fields>
static ChannelWrite writeShown(IMAGE_ITEM_E item, const void* record, KAVRIX_COMMAND_E read,
                               KAVRIX_COMMAND_E write, Fields... shown)
{
    return [whole = imageWrite(item, record), copy = copyRecord<Record>(record), read, write,
            shown...](const CUIDeviceBean& channel, const KAVRIX_IMAGE_CAP_S& capability) {
        return channel.m_bLapi ? whole(channel, capability)
                               : writeFields(channel, read, write, *copy, shown...) != 0;
    };
}

static ChannelWrite pageWrite(IMAGE_ITEM_E item, const void* record)
{
    using Exposure = KAVRIX_IMAGE_EXPOSURE_S;
    using Lamp = KAVRIX_IMAGE_LAMP_S;
    if (item == IMAGE_EXPOSURE)
        return writeShown<Exposure>(
            item, record, KAVRIX_GET_IMAGE_EXPOSURE, KAVRIX_SET_IMAGE_EXPOSURE, &Exposure::mode,
            &Exposure::compensationLevel, &Exposure::shutter, &Exposure::minShutter, &Exposure::maxShutter,
            &Exposure::isEnableSlowShutter, &Exposure::slowestShutter, &Exposure::gain, &Exposure::minGain,
            &Exposure::maxGain, &Exposure::wideDynamicMode, &Exposure::wideDynamicLevel,
            &Exposure::dayNightMode, &Exposure::dayNightSensitivity, &Exposure::dayNightTime);
    if (item == IMAGE_LAMP)
        return writeShown<Lamp>(item, record, KAVRIX_GET_IMAGE_LAMP, KAVRIX_SET_IMAGE_LAMP, &Lamp::enabled,
                                &Lamp::type, &Lamp::mode, &Lamp::nearLevel, &Lamp::middleLevel,
                                &Lamp::farLevel);
    return imageWrite(item, record);
}

DeviceOperation writeImage(ULONG item, const void* record, const void* capability)
{
    static const char* const failures[] = {
        "%1 KAVRIX_SetDeviceImageEnhance failed,ErrorCode:%2",
        "%1 KAVRIX_SetImageExpouse failed,ErrorCode:%2",
        "%1 KAVRIX_SetImageLamp failed,ErrorCode:%2",
        "%1 KAVRIX_SetWhiteBalance failed,ErrorCode:%2",
        "%1 KAVRIX_ResetParam failed,ErrorCode:%2",
    };
    if (item > IMAGE_DEFAULTS)
        return DeviceOperation([](CUIDeviceBean&) { return false; });

    return DeviceOperation([write = pageWrite(IMAGE_ITEM_E(item), record), failure = failures[item],
                            copy = copyRecord<KAVRIX_IMAGE_CAP_S>(capability)](CUIDeviceBean& dev) {
        return settle(dev, checked(dev, write(dev, *copy), failure));
    });
}
