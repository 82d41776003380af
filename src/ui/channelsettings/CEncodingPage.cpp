/*
 * Moves a channel's stream records between the shared settings, the coding widget and the dialog's
 * write signals. Save collects the widget into the settings and emits a change whose functions
 * hold shared copies, so they don't depend on what the settings hold when they run. A new capture
 * mode is a change of its own, and once it succeeds the pages are read again.
 */
#include "CEncodingPage.h"

#include "CAdvCfgDlg.h"
#include "CAdvCodingWgt.h"
#include "configure/ChannelCopy.h"
#include "configure/StreamRules.h"

CEncodingPage::CEncodingPage(CAdvCfgDlg* dialog, CChannelSettings& settings)
    : CChannelPage(dialog, settings, ADV_MENU_ENCODING, PerChannel | SaveButton),
      m_widget(new CAdvCodingWgt(dialog))
{
    connect(m_widget, &CAdvCodingWgt::sigCaptureModeChanged, this, &CEncodingPage::slotSavedCaptureMode);
}

QWidget* CEncodingPage::widget() const
{
    return m_widget;
}

ChannelRead CEncodingPage::read(const CUIDeviceBean& dev)
{
    return m_settings.readEncodeCfg(dev);
}

void CEncodingPage::setPageEnabled(bool enabled)
{
    m_widget->setPageEnabled(enabled);
}

void CEncodingPage::fill(const CUIDeviceBean& dev)
{
    // Kept for save(), which has no device at hand when it collects the widget.
    m_devType = dev.m_lDevType;
    const EncodingRecords& records = m_settings.encoding;
    m_widget->setEncodeCfg(m_devType, records.captureMode, records.capability, records.streams);
}

void CEncodingPage::save()
{
    m_widget->getEncodeCfg(m_settings.encoding.streams, m_devType);
    const auto streams = std::make_shared<KAVRIX_STREAM_CFG_EX_S>(m_settings.encoding.streams);
    const auto mode = std::make_shared<KAVRIX_CAPTURE_MODE_S>(m_settings.encoding.captureMode);
    ChannelSave change(
        type(), [this, streams](CUIDeviceBean& dev) { emit m_dialog->sigSetEncodeCfg(streams.get(), dev); });
    // Another camera can take these streams only in the same capture mode.
    change.replay = [this, streams, mode](CUIDeviceBean& dev) {
        // These device types get the streams alone; others get the capture mode together with
        // them.
        if (dev.m_lDevType == DT_NVR_101 || dev.m_lDevType == DT_NVR_102 ||
            dev.m_lDevType == DT_DISPLAY_ENCODER_301)
            emit m_dialog->sigSetEncodeCfg(streams.get(), dev);
        else
            emit m_dialog->sigSetEncodeAndMode(mode.get(), streams.get(), dev);
    };
    change.after = [this, streams](bool succeeded) {
        // Waits for the result, so that the widget is told only of bit rate types that the device
        // has taken.
        if (succeeded)
            slotCodingTypeChange(*streams);
    };
    emit sigSave(change);
}

void CEncodingPage::slotCodingTypeChange(const KAVRIX_STREAM_CFG_EX_S& saved)
{
    const auto typeOf = [&](STREAM_TYPE_E type) {
        const KAVRIX_STREAM_INFO_S* stream =
            StreamRules::shownStream(saved, m_settings.encoding.capability, type);
        // -1 tells the widget that there is no such stream to show.
        return stream ? qint64(stream->bitRateType) : -1;
    };
    m_widget->setBitRateTypes(typeOf(STREAM_MAIN), typeOf(STREAM_SUB), typeOf(STREAM_THIRD));
}

void CEncodingPage::slotSavedCaptureMode()
{
    // Without a filled page there is no record of this channel to build the new mode on.
    if (!isFilled())
        return;
    // A copy is changed and the settings keep the old mode, to which the selector returns if the
    // write fails.
    const auto mode = std::make_shared<KAVRIX_CAPTURE_MODE_S>(m_settings.encoding.captureMode);
    m_widget->getCaptureMode(*mode);
    ChannelSave change(
        type(), [this, mode](CUIDeviceBean& dev) { emit m_dialog->sigSetCaptureMode(mode.get(), dev); });
    change.replay = nullptr;
    change.after = [this](bool succeeded) {
        if (succeeded)
            emit sigReload();
        else
            m_widget->selectCaptureMode(m_settings.encoding.captureMode);
    };
    emit sigSave(change);
}

QList<ULONG> CEncodingPage::copyGroups() const
{
    // A stream that is off is copied to no channel.
    const KAVRIX_STREAM_INFO_S* sub =
        StreamRules::shownStream(m_settings.encoding.streams, m_settings.encoding.capability, STREAM_SUB);
    // The pointer is null when the channel shows no sub stream; then the main stream alone is
    // offered.
    if (sub && sub->enabled)
        return {COPY_MAIN_STREAM, COPY_SUB_STREAM};
    return {COPY_MAIN_STREAM};
}

CopyRecords CEncodingPage::collectCopy(const QList<ULONG>& groups)
{
    // Collected into a copy, so that preparing a Copy To leaves the settings' own records as they
    // are.
    const auto streams = std::make_shared<KAVRIX_STREAM_CFG_EX_S>(m_settings.encoding.streams);
    // As for a recorder: a copy switches no stream on or off.
    m_widget->getEncodeCfg(*streams, DT_NVR_101);
    CopyRecords records;
    // The groups share one record that holds all streams; the key tells which of them is meant.
    for (const ULONG group : groups)
        records.groups.insert(group, streams);
    return records;
}
