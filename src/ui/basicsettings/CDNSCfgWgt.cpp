/*
 * Fills two address fields from the device's DNS record, which it keeps, and later lays the edited
 * texts over a copy of that record, while entry to the page depends on whether the read succeeded.
 */
#include "CDNSCfgWgt.h"

#include "configure/CDeviceReads.h"
#include "device/RecordText.h"
#include "widgets/IpWidget.h"

CDNSCfgWgt::CDNSCfgWgt(QWidget* parent)
    : CBasicPage("CDNSCfgWgt", parent), m_preferred(makeAddress("oPrefDnsWgt")),
      m_alternate(makeAddress("oAlterDnsWgt"))
{
    addRow(tr("Preferred DNS Server"), m_preferred);
    addRow(tr("Alternate DNS Server"), m_alternate);
}

void CDNSCfgWgt::load(CDeviceReads& reads)
{
    m_read = reads.config(KAVRIX_GET_DNS_CFG, m_record,
                          "%1 KAVRIX_GetDevConfig-KAVRIX_GET_DNS_CFG failed,ErrorCode:%2");
    m_preferred->setText(recordText(m_record.preferredServer));
    m_alternate->setText(recordText(m_record.alternateServer));
}

bool CDNSCfgWgt::showDNSCfg()
{
    return enableIfRead(m_read, tr("Failed to get DNS configurations."));
}

bool CDNSCfgWgt::getDNSCfg(KAVRIX_DNS_CFG_S& out)
{
    // Both addresses are checked before out is touched, so a refusal leaves the caller's record as
    // it was.
    if (!m_preferred->isValidFirstOctet() || !m_alternate->isValidFirstOctet())
        return refuse(
            tr("The first field of the IP address must be within the range of 1-223 and cannot be 127."));
    // Copied first, so that fields the page doesn't show go back as they were read.
    out = m_record;
    setRecordText(out.preferredServer, m_preferred->text(true));
    setRecordText(out.alternateServer, m_alternate->text(true));
    return true;
}

#include "moc_CDNSCfgWgt.cpp"
