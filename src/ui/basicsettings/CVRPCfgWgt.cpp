/*
 * Edits a device's VRP settings on top of the record last read. load() fetches m_record and fills
 * the controls from it, showVRPCfg() opens the page only after a successful read, and getVRPCfg()
 * lays the controls over a copy. Fields without a control therefore go back as they came, and
 * m_record itself changes only in load().
 */
#include "CVRPCfgWgt.h"

#include "configure/CDeviceReads.h"
#include "device/RecordText.h"
#include "widgets/CVTLineEdit.h"
#include "widgets/IpWidget.h"

#include <QRadioButton>

CVRPCfgWgt::CVRPCfgWgt(QWidget* parent)
    : CBasicPage("CVRPCfgWgt", parent), m_on(makeRadio("oOpenRbtn", tr("On"))),
      m_off(makeRadio("oCloseRbtn", tr("Off"))), m_server(makeAddress("oServerAddrWgt")),
      m_port(makeEdit("oServerPortEdt")), m_withLogin(makeRadio("oIdeYesRbtn", tr("Yes"))),
      m_withoutLogin(makeRadio("oIdFalseRbtn", tr("No"))), m_user(makeEdit("oUseEdt")),
      m_password(makeEdit("oPswdEdt"))
{
    m_port->setNumRange(65535, 1, CVTLineEdit::StrictNumber);
    // One less than the size of the record's field leaves room for the terminating zero.
    m_user->setMaxLength(sizeof m_record.userName - 1);
    m_password->setMaxLength(sizeof m_record.password - 1);
    m_password->setEchoMode(QLineEdit::Password);

    addRow(tr("VRP Service"), {m_on, m_off});
    addRow(tr("Server Address"), m_server);
    addRow(tr("Server Port"), m_port);
    addRow(tr("Authenticate"), {m_withLogin, m_withoutLogin});
    addRow(tr("Username"), m_user);
    addRow(tr("Password"), m_password);
    connect(m_withLogin, &QRadioButton::toggled, this, &CVRPCfgWgt::showLoginRows);
}

void CVRPCfgWgt::load(CDeviceReads& reads)
{
    // Cleared first, so that a failed read doesn't leave the previous device's settings on the
    // page. The request is set before the call because the same record is passed in.
    m_record = {};
    m_record.request = 255;
    int32_t returned = 0;
    m_read = reads.read(
        [&] {
            return KAVRIX_GetDevConfig(m_dev.m_lpUserID, int32_t(m_dev.m_lChannelId), KAVRIX_GET_VRP_CFG,
                                       &m_record, sizeof m_record, &returned);
        },
        "%1 KAVRIX_GetDevConfig failed,ErrorCode:%2");

    (m_record.enabled ? m_on : m_off)->setChecked(true);
    m_server->setText(recordText(m_record.serverAddress));
    m_port->setText(QString::number(m_record.serverPort));
    (m_record.authentication ? m_withLogin : m_withoutLogin)->setChecked(true);
    m_user->setText(recordText(m_record.userName));
    m_password->setText(recordText(m_record.password));
    // The signal comes only when the button changes, so the rows are also set directly for a
    // device with the same choice as the last.
    showLoginRows(m_record.authentication != 0);
}

void CVRPCfgWgt::showLoginRows(bool shown)
{
    setFieldsVisible({m_user, m_password}, shown);
}

bool CVRPCfgWgt::showVRPCfg()
{
    return enableIfRead(m_read, tr("Failed to get VRP configurations."));
}

KAVRIX_VRP_CFG_S CVRPCfgWgt::getVRPCfg() const
{
    KAVRIX_VRP_CFG_S record = m_record;
    record.enabled = m_on->isChecked();
    setRecordText(record.serverAddress, m_server->ipAddress());
    record.serverPort = numberOf(m_port);
    record.authentication = m_withLogin->isChecked();
    // Both fields are emptied before the choice is looked at, so without authentication no earlier
    // login stays in the record. The hidden edits keep their text, and choosing Yes again brings
    // it back.
    std::memset(record.userName, 0, sizeof record.userName);
    std::memset(record.password, 0, sizeof record.password);
    if (record.authentication) {
        setRecordText(record.userName, m_user->text());
        setRecordText(record.password, m_password->text());
    }
    return record;
}

#include "moc_CVRPCfgWgt.cpp"
