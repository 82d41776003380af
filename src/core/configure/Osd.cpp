#include "configure/Osd.h"

#include "configure/DeviceCalls.h"

bool sendOsdContent(const CUIDeviceBean& dev, const KAVRIX_OSD_CONTENT_S& content)
{
    return checked(dev, writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_OSD_CONTENT_CFG, content),
                   "Dev(addr:%1) KAVRIX_SetDevConfig-OSDContent failed, ErrorCode:%2");
}

static bool sendStyle(const CUIDeviceBean& dev, const KAVRIX_OSD_CONTENT_STYLE_S& style, const char* failure)
{
    return checked(dev, writeConfig(dev, dev.m_lChannelId, KAVRIX_SET_OSD_CONTENT_STYLE_CFG, style), failure);
}

DeviceOperation writeOsdContent(RecordCopy<KAVRIX_OSD_CONTENT_S> content)
{
    return DeviceOperation(
        [content](CUIDeviceBean& dev) { return settle(dev, sendOsdContent(dev, *content)); });
}

DeviceOperation writeOsdStyle(const KAVRIX_OSD_CONTENT_STYLE_S& style)
{
    return DeviceOperation([style](CUIDeviceBean& dev) {
        return settle(dev,
                      sendStyle(dev, style, "Dev(addr:%1) KAVRIX_SetDevConfig-OSDStyle failed ErrorCode:%2"));
    });
}

DeviceOperation writeOsd(RecordCopy<KAVRIX_OSD_CONTENT_S> content, const KAVRIX_OSD_CONTENT_STYLE_S& style)
{
    return DeviceOperation([content, style](CUIDeviceBean& dev) {
        bool succeeded = sendOsdContent(dev, *content);
        succeeded &= sendStyle(dev, style, "Dev(addr:%1) KAVRIX_SetDevConfig-OSDStyle failed, ErrorCode:%2");
        return settle(dev, succeeded);
    });
}

DeviceOperation uploadOsdPicture(const QString& file)
{
    return DeviceOperation([path = file.toLocal8Bit()](CUIDeviceBean& dev) {
        return settle(
            dev, checked(dev, KAVRIX_ImportFile(dev.m_lpUserID, int32_t(dev.m_lChannelId), path.constData()),
                         "Dev(addr:%1) KAVRIX_ImportFile ErrorCode:%2"));
    });
}
