/*
 * Edits a device's SNMP settings, with a different set of fields for each of the two versions.
 * Loading reads m_record, fills the fields of its version and lets updateRows show what fits the
 * switch and the version. The row of the version box doubles as the version number throughout, so
 * its entries must keep their order. getSNMPCfg builds the record to send: switching off starts
 * from m_record, while switching on checks the input, starts from zeros and then replaces
 * m_record.
 */
#include "CSNMPCfgWgt.h"

#include "configure/BasicRules.h"
#include "configure/CDeviceReads.h"
#include "device/RecordText.h"
#include "widgets/CVTLineEdit.h"
#include "widgets/Messages.h"

#include <QComboBox>
#include <QGridLayout>
#include <QPointer>
#include <QRadioButton>

static constexpr int ShortestPassword = 8;
static constexpr int LongestText = 32;

CSNMPCfgWgt::CSNMPCfgWgt(QWidget* parent)
    : CBasicPage("CSNMPCfgWgt", parent), m_on(makeRadio("OnRaBtn", tr("On"))),
      m_off(makeRadio("OffRaBtn", tr("Off"))), m_version(makeCombo("SNMPTypeCmb", {"SNMPv2", "SNMPv3"})),
      m_community(makeEdit("oReadCmityEdt")), m_user(makeEdit("oUserNameEdt")),
      m_authenticationMode(makeCombo("oAuModeCmb", {"MD5"})),
      m_authentication{makeEdit("oAuPassWdEdt"), makeEdit("oAuPassWdConfirmEdt")},
      m_encryptionMode(makeCombo("oEncrypModeCmb", {"DES"})), m_encryption{makeEdit("oEncryPassWdEdt"),
                                                                           makeEdit("oEncryConPasswdEdt")}
{
    // The community follows the input rules of a password type but is meant to be readable, so the
    // echo mode is set after the type.
    m_community->setInputType(CVTLineEdit::RestrictedPassword, LongestText, 1);
    m_community->setEchoMode(QLineEdit::Normal);
    for (const Password& password : {m_authentication, m_encryption}) {
        password.entry->setInputType(CVTLineEdit::NewPassword, LongestText, ShortestPassword);
        password.confirmation->setInputType(CVTLineEdit::NewPassword, LongestText, ShortestPassword);
    }
    m_user->setText("admin");
    m_user->setEnabled(false);
    m_authenticationMode->setEnabled(false);
    m_encryptionMode->setEnabled(false);

    addRow("SNMP", {m_on, m_off});
    addRow(tr("SNMP Type"), m_version);
    addRow(tr("Read Community"), m_community);
    addRow(tr("Username"), m_user);
    addRow(tr("Authentication Mode"), m_authenticationMode);
    addRow(tr("Authentication Password"), m_authentication.entry);
    addRow(tr("Confirm Authentication Password"), m_authentication.confirmation);
    addRow(tr("Encryption Mode"), m_encryptionMode);
    addRow(tr("Encryption Password"), m_encryption.entry);
    addRow(tr("Confirm Encryption Password"), m_encryption.confirmation);
    // The labels of version 3 are long. They take the second block's width, so that no field moves when they
    // appear.
    grid()->setColumnMinimumWidth(0, 216);
    grid()->setColumnMinimumWidth(3, 0);

    // Watching one of the two buttons is enough, since choosing Off also toggles On.
    connect(m_on, &QRadioButton::toggled, this, &CSNMPCfgWgt::updateRows);
    connect(m_version, qOverload<int>(&QComboBox::currentIndexChanged), this,
            &CSNMPCfgWgt::slotSNMPTypeChanged);
}

void CSNMPCfgWgt::load(CDeviceReads& reads)
{
    // Cleared first, so that values from an earlier load don't pass for this device's when the
    // read fails.
    m_record = {};
    m_read = reads.read([this] { return KAVRIX_GetSNMPInfo(m_dev.m_lpUserID, &m_record); },
                        "%1 KAVRIX_GetSNMPInfo failed,ErrorCode:%2");
    {
        // Keeps slotSNMPTypeChanged from asking about version 2 when the device itself uses it.
        // The slot's updateRows is skipped too, which is why load calls it at the end.
        const QSignalBlocker noQuestion(m_version);
        m_version->setCurrentIndex(m_version->findData(m_record.version));
    }
    if (m_record.version == V2) {
        m_community->setText(recordText(m_record.readCommunity));
    } else if (m_record.version == V3) {
        // The user can't fill in these three, so an empty one keeps its default.
        if (m_record.userName[0])
            m_user->setText(recordText(m_record.userName));
        // Renames the box's single entry, so getSNMPCfg later sends back the mode's name as the
        // device gave it.
        if (m_record.authenticationMode[0])
            m_authenticationMode->setItemText(0, recordText(m_record.authenticationMode));
        if (m_record.encryptionMode[0])
            m_encryptionMode->setItemText(0, recordText(m_record.encryptionMode));
        showPassword(m_authentication, recordText(m_record.authenticationPassword));
        showPassword(m_encryption, recordText(m_record.encryptionPassword));
    }
    (m_record.enabled ? m_on : m_off)->setChecked(true);
    updateRows();
}

void CSNMPCfgWgt::showPassword(const Password& password, const QString& text)
{
    // A placeholder stands for no real password and must not be sent back as one. Both fields are
    // left empty, and checkSNMPCfg then wants a new password. A real one goes into both, so that
    // it passes the comparison untouched.
    const QString shown = isSnmpPlaceholder(text) ? QString() : text;
    password.entry->setText(shown);
    password.confirmation->setText(shown);
}

void CSNMPCfgWgt::updateRows()
{
    const bool isOn = m_on->isChecked();
    const bool isV3 = m_version->currentIndex() == V3;
    setFieldsVisible({m_version}, isOn);
    setFieldsVisible({m_community}, isOn && !isV3);
    setFieldsVisible({m_user, m_authenticationMode, m_authentication.entry, m_authentication.confirmation,
                      m_encryptionMode, m_encryption.entry, m_encryption.confirmation},
                     isOn && isV3);
}

void CSNMPCfgWgt::slotSNMPTypeChanged(int version)
{
    // The page may be destroyed while the question is open, so no member is used before this
    // pointer has been looked at.
    const QPointer<QObject> alive(this);
    const bool declined =
        version == V2 &&
        !confirm(window(),
                 tr("Note: There are risks using SNMPv2. SNMPv3 is recommended. Continue to use SNMPv2?"));
    if (!alive)
        return;
    // Going back to version 3 runs this slot again from within; that inner call asks nothing,
    // because the question belongs to version 2.
    if (declined)
        m_version->setCurrentIndex(V3);
    updateRows();
}

bool CSNMPCfgWgt::showSNMPCfg()
{
    return enableIfRead(m_read, tr("Failed to get SNMP configuration."));
}

bool CSNMPCfgWgt::checkSNMPCfg(int version)
{
    if (version == V2 && m_community->text().isEmpty())
        return refuse(tr("The content cannot be empty."));
    if (version != V3)
        return true;
    const QString authentication = m_authentication.entry->text();
    const QString encryption = m_encryption.entry->text();
    // The order decides the message: an empty password with a filled confirmation is a mismatch,
    // two empty fields count as empty, and 7 matching characters are too short. Once the pairs
    // match, testing the entries covers the confirmations.
    if (authentication != m_authentication.confirmation->text())
        return refuse(tr("Note: The entered authentication passwords do not match. Please try again."));
    if (encryption != m_encryption.confirmation->text())
        return refuse(tr("Note: The entered encryption passwords do not match. Please try again."));
    if (authentication.isEmpty() || encryption.isEmpty())
        return refuse(tr("The content cannot be empty."));
    if (authentication.size() < ShortestPassword || encryption.size() < ShortestPassword)
        return refuse(tr("The valid password should have 8~32 characters, Please try again."));
    return true;
}

bool CSNMPCfgWgt::getSNMPCfg(KAVRIX_SNMP_INFO_S& out)
{
    const int version = m_version->currentIndex();
    // Switching off skips the checks, so blank or unfinished passwords don't stand in its way. The
    // version still comes from the box, though updateRows hides it.
    if (m_off->isChecked()) {
        out = snmpSwitchedOff(m_record);
        out.version = version;
        return true;
    }
    if (!checkSNMPCfg(version))
        return false;
    // Zeros keep the fields of the other version out of the record: one for version 2 carries no
    // passwords, one for version 3 no community.
    out = {};
    out.enabled = 1;
    out.version = version;
    if (version == V2) {
        setRecordText(out.readCommunity, m_community->text());
    } else if (version == V3) {
        setRecordText(out.userName, m_user->text());
        setRecordText(out.authenticationMode, m_authenticationMode->currentText());
        setRecordText(out.authenticationPassword, m_authentication.entry->text());
        setRecordText(out.encryptionMode, m_encryptionMode->currentText());
        setRecordText(out.encryptionPassword, m_encryption.entry->text());
    }
    // Kept so that a later switch-off starts from the values just handed out, not from those first
    // loaded.
    m_record = out;
    return true;
}

#include "moc_CSNMPCfgWgt.cpp"
