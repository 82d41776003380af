#pragma once

#include "channelsettings/CChannelPage.h"
#include "configure/Image.h"

class CAdvImageWgt;

/// Reads and copies the picture settings of a channel, and saves each change at once.
class CImagePage : public CChannelPage
{
public:
    CImagePage(CAdvCfgDlg* dialog, CChannelSettings& settings);

    QWidget* widget() const override;
    void setDevice(const CUIDeviceBean& dev, const QList<CUIDeviceBean>& batch) override;
    void setChannel(const CChannelBean& channel) override;
    void onShown() override;
    void restoreDefault() override;
    QList<ULONG> copyGroups() const override;
    CopyRecords collectCopy(const QList<ULONG>& groups) override;

private:
    ChannelRead read(const CUIDeviceBean& dev) override;
    void setPageEnabled(bool enabled) override;
    void fill(const CUIDeviceBean& dev) override;
    bool startPlay(const CUIDeviceBean& dev) override;
    void stopPlay() override;

    /// A copy of the item's record with the page's values; null when the record was not read.
    std::shared_ptr<void> collect(IMAGE_ITEM_E item);
    SendToDevice writeOf(IMAGE_ITEM_E item, const std::shared_ptr<void>& record) const;
    void saveItem(IMAGE_ITEM_E item);
    void onImageCfgChanged() { saveItem(IMAGE_ENHANCEMENT); }
    void onExposCfgChanged() { saveItem(IMAGE_EXPOSURE); }
    void onLampCtrlCfgChanged() { saveItem(IMAGE_LAMP); }
    void onWhiteBalancedCfgChanged() { saveItem(IMAGE_WHITE_BALANCE); }
    void onSceneCfgChanged();

    CAdvImageWgt* const m_widget;
};
