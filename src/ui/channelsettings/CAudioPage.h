#pragma once

#include "channelsettings/CChannelPage.h"

class CAdvAudioWgt;

/// Reads and saves the audio input of a channel.
class CAudioPage : public CChannelPage
{
public:
    CAudioPage(CAdvCfgDlg* dialog, CChannelSettings& settings);

    QWidget* widget() const override;
    void save() override;

private:
    ChannelRead read(const CUIDeviceBean& dev) override;
    void setPageEnabled(bool enabled) override;
    void fill(const CUIDeviceBean& dev) override;

    CAdvAudioWgt* const m_widget;
};
