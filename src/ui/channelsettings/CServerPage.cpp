#include "CServerPage.h"

#include "CAdvCfgDlg.h"
#include "CAdvServerWgt.h"

CServerPage::CServerPage(CAdvCfgDlg* dialog, CChannelSettings& settings)
    : CChannelPage(dialog, settings, ADV_MENU_SERVER, SaveButton), m_widget(new CAdvServerWgt(dialog))
{
}

QWidget* CServerPage::widget() const
{
    return m_widget;
}

ChannelRead CServerPage::read(const CUIDeviceBean& dev)
{
    return m_settings.readServerCfg(dev);
}

void CServerPage::setPageEnabled(bool enabled)
{
    m_widget->setPageEnabled(enabled);
}

void CServerPage::fill(const CUIDeviceBean&)
{
    m_widget->setServerCfg(&m_settings.server);
}

void CServerPage::save()
{
    const auto server = std::make_shared<KAVRIX_INTELLIGENT_SERVER_S>();
    if (!m_widget->getServerCfg(server.get()))
        return;
    // As read, it only says that the dialog's own device has a code.
    server->accessCodeGiven = m_widget->hasNewAccessCode();
    const ChannelSave change(type(), [this, server](CUIDeviceBean& dev) {
        if (isFrontEnd(dev.m_lDevType))
            emit m_dialog->sigSetServerCfg(server.get(), dev);
    });
    emit sigSave(change);
}
