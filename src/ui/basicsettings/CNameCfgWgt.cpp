/*
 * Edits a device's name in one field, which loading and resetting fill from the device data the
 * page holds.
 */
#include "CNameCfgWgt.h"

#include "widgets/CVTLineEdit.h"

CNameCfgWgt::CNameCfgWgt(QWidget* parent) : CBasicPage("CNameCfgWgt", parent), m_name(makeEdit("oDevNamEdt"))
{
    addWideRow(tr("Device Name"), m_name);
}

QString CNameCfgWgt::getDevName() const
{
    return m_name->text();
}

void CNameCfgWgt::resetDevName()
{
    m_name->setText(m_dev.m_strDevName);
}

#include "moc_CNameCfgWgt.cpp"
