/*
 * Shows the two ports of the record it has read, and on saving puts the typed numbers into a copy
 * of that record, refusing an HTTP port that is reserved for the device's type.
 */
#include "CPotrCfgWgt.h"

#include "configure/BasicRules.h"
#include "configure/CDeviceReads.h"
#include "widgets/CVTLineEdit.h"

static constexpr uint LastPort = 65535;

CPotrCfgWgt::CPotrCfgWgt(QWidget* parent)
    : CBasicPage("CPotrCfgWgt", parent), m_https(makeEdit("oHttpsPortEdt")), m_http(makeEdit("oHttpPortEdt"))
{
    // The upper bound goes first: ports run from 1 to 65535.
    m_https->setNumRange(LastPort, 1);
    m_http->setNumRange(LastPort, 1);
    addRow(tr("HTTPS Port"), m_https);
    addRow(tr("HTTP Port"), m_http);
}

void CPotrCfgWgt::load(CDeviceReads& reads)
{
    m_read = reads.config(KAVRIX_GET_DEVICE_PORT, m_record, "%1 KAVRIX_GetDevPort failed,ErrorCode:%2");
    m_http->setText(QString::number(m_record.httpPort));
    m_https->setText(QString::number(m_record.httpsPort));
}

bool CPotrCfgWgt::showPortCfg()
{
    return enableIfRead(m_read, tr("Failed to get port configurations."));
}

bool CPotrCfgWgt::getPortCfg(KAVRIX_DEVICE_PORT_S& out)
{
    // The result is filled before the check, so the caller may use it only after true.
    out = m_record;
    out.httpPort = numberOf(m_http);
    out.httpsPort = numberOf(m_https);
    if (isReservedHttpPort(m_dev.m_lDevType, out.httpPort))
        return refuse(tr("Unsupported port."));
    return true;
}

#include "moc_CPotrCfgWgt.cpp"
