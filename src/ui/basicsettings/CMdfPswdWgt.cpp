/*
 * Collects a login, a new password and an e-mail address, and checks them without asking a device.
 * setDevice supplies the login that the typed one must repeat. setDevList reads the first device's
 * address and keeps the text as shown, so that checkEmail can tell an edit from an untouched
 * field. The getters hand out the input as typed, whether or not a check has passed.
 */
#include "CMdfPswdWgt.h"

#include "KavrixSDK.h"
#include "device/RecordText.h"
#include "ui_CMdfPswdWgt.h"
#include "widgets/Messages.h"

#include <QRegularExpressionValidator>

CMdfPswdWgt::CMdfPswdWgt(QWidget* parent) : QWidget(parent), ui(std::make_unique<Ui::CMdfPswdWgt>())
{
    ui->setupUi(this);
    for (QLabel* star : {ui->label_Star1, ui->label_Star2, ui->label_Star3, ui->label_Star4})
        star->setObjectName("StarLabel");
    for (QLabel* label : {ui->oUserNameLbl, ui->oOldPswdLbl, ui->oNewPswdLbl, ui->oCfmPswdLbl})
        label->setToolTip(label->text());

    ui->oUserNameEdt->setInputType(CVTLineEdit::UserName, 32, 1);
    ui->oOldPswdEdt->setInputType(CVTLineEdit::Password, 32, 0);
    ui->oNewPswdEdt->setInputType(CVTLineEdit::RecorderPassword, 32, 0);
    ui->oCfmPswdEdt->setInputType(CVTLineEdit::RecorderPassword, 32, 0);
    for (CVTLineEdit* edit : {ui->oOldPswdEdt, ui->oNewPswdEdt, ui->oCfmPswdEdt})
        edit->setPwdEyeEnabled(true);
    connect(ui->oNewPswdEdt, &QLineEdit::textChanged, ui->oCheckPassWd,
            &CCheckPswdStrengthWdt::slotChangeStrength);

    const QRegularExpression email("^\\w+([-+.]\\w+)*@\\w+([-.]\\w+)*\\.\\w+([-.]\\w+)*$");
    ui->oMessageEdt->setMaxLength(48);
    ui->oMessageEdt->setValidator(new QRegularExpressionValidator(email, this));
    ui->oMessageEdt->setToolTip(tr("You can use letters, digits, and special characters (@ - _ + .), and the "
                                   "first character must be a letter, digit or underscore."));
}

// Stands here because unique_ptr needs the complete Ui class to delete it, and the header just
// declares that class.
CMdfPswdWgt::~CMdfPswdWgt() = default;

void CMdfPswdWgt::setDevList(QList<CUIDeviceBean>& devices)
{
    // For an empty list value(0) gives a default bean, where operator[] would need an entry to
    // exist.
    const CUIDeviceBean dev = devices.value(0);
    KAVRIX_RESET_PWD_EMAIL_S email{};
    int32_t returned = 0;
    // A device that can't tell simply has no address yet.
    if (KAVRIX_GetDevConfig(dev.m_lpUserID, int(dev.m_lChannelId), KAVRIX_GET_RESET_PWD_EMAIL, &email,
                            sizeof email, &returned) != 1)
        email = {};
    ui->oMessageEdt->setText(recordText(email.address));
    // The field may hold less than the device does: what nobody has touched is no new address.
    m_strEmail = ui->oMessageEdt->text();
}

void CMdfPswdWgt::setDevice(const CUIDeviceBean& dev)
{
    m_oDev = dev;
}

bool CMdfPswdWgt::checkUserInfo()
{
    // Compares with the login kept by setDevice, case included, so that call has to come first.
    if (getUserName() == m_oDev.m_strUserName && getOldPassword() == m_oDev.m_strPassword)
        return true;
    showMessage(this, CMsgDlg::Note, tr("Note: Incorrect username or password."));
    return false;
}

bool CMdfPswdWgt::checkPassword()
{
    if (getNewPassword() == ui->oCfmPswdEdt->text())
        return true;
    showMessage(this, CMsgDlg::Note, tr("Note: The entered passwords do not match. Please try again."));
    return false;
}

int CMdfPswdWgt::checkEmail()
{
    // Equality is tested before the pattern, so the device's own address passes untouched even
    // where the validator would reject it. A cleared address differs from the one shown and, as
    // the pattern needs characters, ends as InvalidEmail.
    if (getEmail() == m_strEmail)
        return m_strEmail.isEmpty() ? NoEmail : SameEmail;
    if (ui->oMessageEdt->hasAcceptableInput())
        return NewEmail;
    showWarning(this, tr("Invalid format of verification info."));
    return InvalidEmail;
}

QString CMdfPswdWgt::getUserName() const
{
    return ui->oUserNameEdt->text();
}

QString CMdfPswdWgt::getOldPassword() const
{
    return ui->oOldPswdEdt->text();
}

QString CMdfPswdWgt::getNewPassword() const
{
    return ui->oNewPswdEdt->text();
}

QString CMdfPswdWgt::getEmail() const
{
    return ui->oMessageEdt->text();
}

#include "moc_CMdfPswdWgt.cpp"
