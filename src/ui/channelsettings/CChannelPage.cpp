/*
 * Runs the read, play and fill steps that a page's overrides plug into, and keeps the flags that
 * say how far the present channel has come.
 */
#include "CChannelPage.h"

#include "CAdvCfgDlg.h"

#include <QPointer>

CChannelPage::CChannelPage(CAdvCfgDlg* dialog, CChannelSettings& settings, ADV_MENU_TYPE_E type, int features)
    : QObject(dialog), m_dialog(dialog), m_settings(settings), m_type(type), m_features(features)
{
}

QList<ReadNotice> CChannelPage::load(const CUIDeviceBean& dev)
{
    // Cleared first, so that a failed read or picture doesn't leave the former channel's widget
    // counting as filled.
    m_filled = false;
    const ChannelRead reading = read(dev);
    m_read = reading.succeeded;

    const QPointer<CChannelPage> alive(this);
    // A device that has fallen silent would keep the user waiting once more for its picture.
    const bool playing = (m_read || !reading.timedOut) && startPlay(dev);
    if (!alive)
        return {};
    setPageEnabled(m_read && playing);
    if (m_read && playing) {
        fill(dev);
        m_filled = true;
    }
    return reading.notices;
}

void CChannelPage::unload()
{
    m_read = m_filled = false;
    stopPlay();
}

#include "moc_CChannelPage.cpp"
