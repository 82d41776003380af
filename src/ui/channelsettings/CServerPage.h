#pragma once

#include "channelsettings/CChannelPage.h"

class CAdvServerWgt;

/// Reads and saves the platform that a camera or intercom station reports to.
class CServerPage : public CChannelPage
{
public:
    CServerPage(CAdvCfgDlg* dialog, CChannelSettings& settings);

    QWidget* widget() const override;
    void save() override;

private:
    ChannelRead read(const CUIDeviceBean& dev) override;
    void setPageEnabled(bool enabled) override;
    void fill(const CUIDeviceBean& dev) override;

    CAdvServerWgt* const m_widget;
};
