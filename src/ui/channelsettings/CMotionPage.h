#pragma once

#include "channelsettings/CChannelPage.h"

class CAdvMotionDetWgt;

/// Reads, saves and copies the motion detection of a channel. An edit of the detection area saves the whole
/// page.
class CMotionPage : public CChannelPage
{
public:
    CMotionPage(CAdvCfgDlg* dialog, CChannelSettings& settings);

    QWidget* widget() const override;
    void onShown() override;
    void save() override;
    QList<ULONG> copyGroups() const override;
    CopyRecords collectCopy(const QList<ULONG>& groups) override;

private:
    ChannelRead read(const CUIDeviceBean& dev) override;
    void setPageEnabled(bool enabled) override;
    bool startPlay(const CUIDeviceBean& dev) override;
    void stopPlay() override;
    void fill(const CUIDeviceBean& dev) override;

    std::shared_ptr<MotionRecords> collect() const;
    /// The records as they go to other channels.
    std::shared_ptr<MotionRecords> collectForCopy() const;

    CAdvMotionDetWgt* const m_widget;
    bool m_isRecorder = false;
};
