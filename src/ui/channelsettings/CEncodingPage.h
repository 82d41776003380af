/*
 * Declares the page that links the coding widget to the stream records, with save and copy relying
 * on an earlier fill.
 */
#pragma once

#include "channelsettings/CChannelPage.h"

class CAdvCodingWgt;

/// Reads, saves and copies the streams of a channel, and changes its capture mode.
class CEncodingPage : public CChannelPage
{
public:
    CEncodingPage(CAdvCfgDlg* dialog, CChannelSettings& settings);

    QWidget* widget() const override;
    void save() override;
    QList<ULONG> copyGroups() const override;
    CopyRecords collectCopy(const QList<ULONG>& groups) override;

private:
    ChannelRead read(const CUIDeviceBean& dev) override;
    void setPageEnabled(bool enabled) override;
    void fill(const CUIDeviceBean& dev) override;
    void slotSavedCaptureMode();
    void slotCodingTypeChange(const KAVRIX_STREAM_CFG_EX_S& saved);

    CAdvCodingWgt* const m_widget;
    // Set by each fill and used by save, so it belongs to the channel on show.
    qint64 m_devType = DT_UNKNOWN;
};
