#pragma once

#include "channelsettings/CChannelPage.h"

class CAdvOSDWgt;

/// Reads and copies the on-screen display of a channel, and saves each change at once.
class COsdPage : public CChannelPage
{
public:
    COsdPage(CAdvCfgDlg* dialog, CChannelSettings& settings);

    QWidget* widget() const override;
    void setDevice(const CUIDeviceBean& dev, const QList<CUIDeviceBean>& batch) override;
    void onShown() override;
    void save() override;
    QList<ULONG> copyGroups() const override;
    CopyRecords collectCopy(const QList<ULONG>& groups) override;

    /// True once after a picture was sent. No batch follows an upload, so the engine's own result ends it.
    bool endUpload() { return std::exchange(m_uploading, false); }
    /// Shows what an import has written to the channel.
    void showImported(const KAVRIX_OSD_CONTENT_STYLE_S& style, const KAVRIX_OSD_CONTENT_S& content);

private:
    ChannelRead read(const CUIDeviceBean& dev) override;
    void setPageEnabled(bool enabled) override;
    bool startPlay(const CUIDeviceBean& dev) override;
    void stopPlay() override;
    void fill(const CUIDeviceBean& dev) override;

    std::shared_ptr<KAVRIX_OSD_CONTENT_STYLE_S> collectStyle();
    std::shared_ptr<KAVRIX_OSD_CONTENT_S> collectContent();
    void saveContent(const SendToDevice& write);

    void onOSDStyleChanged();
    void onOSDInfoChanged();
    void onUploadPicFile();
    void onNVROSDInit(const KAVRIX_OSD_CONTENT_S& content);

    CAdvOSDWgt* const m_widget;
    CUIDeviceBean m_device;
    bool m_hasContents = false;
    bool m_uploading = false;
};
