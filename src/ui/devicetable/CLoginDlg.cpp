#include "CLoginDlg.h"

#include "base/CCustomizedProduct.h"
#include "base/Common.h"
#include "base/Scramble.h"
#include "model/CUIDeviceBean.h"
#include "ui_CLoginDlg.h"
#include "widgets/Messages.h"

#include <QSettings>

CLoginDlg::CLoginDlg(int mode, QWidget* parent) : DialogEx(parent), ui(std::make_unique<Ui::CLoginDlg>())
{
    ui->setupUi(this);
    ui->oPortEdt->setNumRange(65535, 1);
    ui->oUserEdt->setInputType(CVTLineEdit::UserName, 32, 1);
    ui->oPswdEdt->setInputType(CVTLineEdit::Password, 32, 0);
    ui->oPswdEdt->setPwdEyeEnabled(true);
    for (QAbstractButton* button : {ui->oOkBtn, ui->oCancelBtn})
        button->setToolTip(button->text());
    for (QLabel* label : {ui->oIpLbl, ui->oPortLbl, ui->oUserLbl, ui->oPswdLbl, ui->oNoteLbl})
        label->setToolTip(label->text());
    ui->oNoteLbl->setVisible(mode != 0);
    setIpInputVisible(false);
}

CLoginDlg::~CLoginDlg() = default;

void CLoginDlg::setIpInputVisible(bool visible)
{
    m_bShowIpInput = visible;
    for (QWidget* widget :
         std::initializer_list<QWidget*>{ui->oIpLbl, ui->oIpWgt, ui->oPortLbl, ui->oPortEdt})
        widget->setVisible(visible);
    ui->oIpWgt->setText(visible ? "0.0.0.0" : "");
    ui->oPortEdt->setText(visible ? "80" : "");
}

void CLoginDlg::setDefaultUserInfo()
{
    const stProductInfo& product = CCustomizedProduct::instance()->m_oProductInfo;
    ui->oUserEdt->setText(product.m_strDefUser);
    ui->oPswdEdt->setText(product.m_strDefPsw);
}

void CLoginDlg::setSavedUserInfo(const CUIDeviceBean& dev)
{
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    settings.beginGroup(isRecorder(dev.m_lDevType) ? "NVRUserInfo" : "IPCUserInfo");
    const auto saved = [&](const char* key) {
        return QString::fromUtf8(base64DecodeByTable(settings.value(key).toByteArray(), coderTable()));
    };
    ui->oUserEdt->setText(saved("User"));
    ui->oPswdEdt->setText(saved("Password"));
}

void CLoginDlg::getLoginInfo(stLoginInfo& info) const
{
    info.m_strIp = ui->oIpWgt->text(true);
    info.m_unPort = ui->oPortEdt->text().toUInt();
    info.m_strUserName = ui->oUserEdt->text();
    info.m_strPassword = ui->oPswdEdt->text();
}

QString CLoginDlg::findError(const stLoginInfo& login, bool withAddress)
{
    if (withAddress && !isValidIPv4(login.m_strIp))
        return tr("Please enter valid IP addresses.");
    if (withAddress && login.m_unPort == 0)
        return tr("The port cannot be empty.");
    if (login.m_strUserName.isEmpty())
        return tr("The username cannot be empty.");
    if (login.m_unPort == 81)
        return tr("The port 81 is disabled.");
    return {};
}

void CLoginDlg::on_oOkBtn_clicked()
{
    stLoginInfo login;
    getLoginInfo(login);
    const QString error = findError(login, m_bShowIpInput);
    if (error.isEmpty())
        accept();
    else
        showWarning(this, error);
}

void CLoginDlg::on_oCancelBtn_clicked()
{
    close();
}

#include "moc_CLoginDlg.cpp"
