/*
 * Offers two authentication modes and asks for confirmation when the user picks the compatible
 * one. Loading sets the buttons from the device without that question, and getOnvifCfg turns the
 * choice back into a number.
 */
#include "CONVIFCfgWgt.h"

#include "configure/CDeviceReads.h"
#include "widgets/Messages.h"

#include <QPointer>
#include <QRadioButton>

CONVIFCfgWgt::CONVIFCfgWgt(QWidget* parent)
    : CBasicPage("CONVIFCfgWgt", parent), m_standard(makeRadio("oStandardRtn", tr("Standard"))),
      m_compatible(makeRadio("oCompaRtn", tr("Compatible")))
{
    addRow(tr("Authentication Mode"), {m_standard, m_compatible});
    m_standard->setChecked(true);
    connect(m_compatible, &QRadioButton::toggled, this, &CONVIFCfgWgt::slotButtonToggled);
}

void CONVIFCfgWgt::load(CDeviceReads& reads)
{
    int32_t mode = -1;
    m_read = reads.read([&] { return KAVRIX_GetAuthModeInfo(m_dev.m_lpUserID, 0, &mode); },
                        "%1 KAVRIX_GetAuthModeInfo failed,ErrorCode:%2");
    // Checking a button here would otherwise fire slotButtonToggled and question the user about
    // the device's own setting. Modes other than 0 are shown as compatible.
    const QSignalBlocker noQuestion(m_compatible);
    if (m_read)
        (mode == 0 ? m_standard : m_compatible)->setChecked(true);
}

bool CONVIFCfgWgt::showOnvifCfg()
{
    return enableIfRead(m_read, tr("Failed to get onvif configurations."));
}

int CONVIFCfgWgt::getOnvifCfg() const
{
    return m_standard->isChecked() ? 0 : 1;
}

void CONVIFCfgWgt::slotButtonToggled(bool compatible)
{
    // The page can be gone once the question is answered; the guarded pointer is then null and
    // nothing is touched.
    const QPointer<QRadioButton> standard(m_standard);
    if (compatible &&
        !confirm(window(), tr("Switching to compatible mode may cause security risks. Continue?")) &&
        standard)
        standard->setChecked(true);
}

#include "moc_CONVIFCfgWgt.cpp"
