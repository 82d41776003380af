/*
 * Links the audio widget to the channel page: the settings read the record, fill shows it, and
 * save hands on an edited copy.
 */
#include "CAudioPage.h"

#include "CAdvAudioWgt.h"
#include "CAdvCfgDlg.h"

CAudioPage::CAudioPage(CAdvCfgDlg* dialog, CChannelSettings& settings)
    : CChannelPage(dialog, settings, ADV_MENU_AUDIO, SaveButton), m_widget(new CAdvAudioWgt(dialog))
{
}

QWidget* CAudioPage::widget() const
{
    return m_widget;
}

ChannelRead CAudioPage::read(const CUIDeviceBean& dev)
{
    return m_settings.readAudioCfg(dev);
}

void CAudioPage::setPageEnabled(bool enabled)
{
    m_widget->setPageEnabled(enabled);
}

void CAudioPage::fill(const CUIDeviceBean&)
{
    m_widget->setAudioCfg(m_settings.audio.capability, m_settings.audio.audio);
}

void CAudioPage::save()
{
    // The callback shares ownership of the copy, so the pointer it emits stays valid however late
    // it runs.
    const auto audio = std::make_shared<KAVRIX_AUDIO_CFG_S>(m_settings.audio.audio);
    m_widget->getAudioCfg(audio.get());
    emit sigSave(
        {type(), [this, audio](CUIDeviceBean& dev) { emit m_dialog->sigSetAudioCfg(audio.get(), dev); }});
}
