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

    return DeviceOperation([write = imageWrite(IMAGE_ITEM_E(item), record), failure = failures[item],
                            copy = copyRecord<KAVRIX_IMAGE_CAP_S>(capability)](CUIDeviceBean& dev) {
        return settle(dev, checked(dev, write(dev, *copy), failure));
    });
}
