#include "CEditDevInfo.h"

#include "CLoginDlg.h"
#include "ui_CEditDevInfo.h"
#include "widgets/FormGrid.h"
#include "widgets/Messages.h"

CEditDevInfo::CEditDevInfo(bool showIpInput, QWidget* parent)
    : DialogEx(parent), ui(std::make_unique<Ui::CEditDevInfo>())
{
    ui->setupUi(this);
    setResizable(false);
    ui->oPortEdt->setNumRange(65535, 1);
    ui->oUserEdt->setInputType(CVTLineEdit::UserName, 32, 1);
    ui->oPwdEdt->setInputType(CVTLineEdit::Password, 32, 0);
    ui->oPwdEdt->setPwdEyeEnabled(true);
    ui->oOkBtn->setObjectName("oSaveBtn");
    ui->oCancelBtn->setObjectName("BasicBtn");
    setIpInputVisible(showIpInput);

    connect(ui->oOkBtn, &QPushButton::clicked, this, &CEditDevInfo::slotOkBtn);
    connect(ui->oCancelBtn, &QPushButton::clicked, this, &CEditDevInfo::slotCancelBtn);
}

CEditDevInfo::~CEditDevInfo() = default;

void CEditDevInfo::setIpInputVisible(bool visible)
{
    m_bShowIpInput = visible;
    for (QWidget* widget : std::initializer_list<QWidget*>{ui->label, ui->oIpWgt, ui->label_2, ui->oPortEdt})
        widget->setVisible(visible);
    resize(FormGrid::BlockWidth + 2 * FormGrid::SideMargin, 0); // the form gives it its least height
}

void CEditDevInfo::setUserInfo(const QString& userName, const QString& password)
{
    ui->oUserEdt->setText(userName);
    ui->oPwdEdt->setText(password);
}

void CEditDevInfo::getDevInfo(stLoginInfo& info) const
{
    info.m_strIp = ui->oIpWgt->text(true);
    info.m_unPort = ui->oPortEdt->text().toUInt();
    info.m_strUserName = ui->oUserEdt->text();
    info.m_strPassword = ui->oPwdEdt->text();
}

void CEditDevInfo::slotOkBtn()
{
    stLoginInfo login;
    getDevInfo(login);
    const QString error = CLoginDlg::findError(login, m_bShowIpInput);
    if (error.isEmpty())
        accept();
    else
        showWarning(this, error);
}

void CEditDevInfo::slotCancelBtn()
{
    close();
}

#include "moc_CEditDevInfo.cpp"
