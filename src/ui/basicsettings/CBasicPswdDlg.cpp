#include "CBasicPswdDlg.h"

#include "CMdfPswdWgt.h"
#include "ui_CBasicPswdDlg.h"

CBasicPswdDlg::CBasicPswdDlg(QWidget* parent)
    : DialogEx(parent), ui(std::make_unique<Ui::CBasicPswdDlg>()), m_pMdfPswdWgt(new CMdfPswdWgt(this))
{
    ui->setupUi(this);
    setResizable(false);
    ui->oBasicPswdFace->addWidget(m_pMdfPswdWgt);

    connect(ui->oOkBtn, &QPushButton::clicked, this, &CBasicPswdDlg::slotOkBtn);
    connect(ui->oCancelBtn, &QPushButton::clicked, this, &CBasicPswdDlg::slotCancelBtn);
}

CBasicPswdDlg::~CBasicPswdDlg() = default;

void CBasicPswdDlg::setDevList(QList<CUIDeviceBean>& devices)
{
    m_pMdfPswdWgt->setDevList(devices);
    m_pMdfPswdWgt->setDevice(devices.value(0));
}

QString CBasicPswdDlg::getUserName() const
{
    return m_pMdfPswdWgt->getUserName();
}

QString CBasicPswdDlg::getOldPassword() const
{
    return m_pMdfPswdWgt->getOldPassword();
}

QString CBasicPswdDlg::getNewPassword() const
{
    return m_pMdfPswdWgt->getNewPassword();
}

QString CBasicPswdDlg::getEmail() const
{
    return m_pMdfPswdWgt->getEmail();
}

int CBasicPswdDlg::checkEmail()
{
    return m_pMdfPswdWgt->checkEmail();
}

void CBasicPswdDlg::slotOkBtn()
{
    if (m_pMdfPswdWgt->checkUserInfo() && m_pMdfPswdWgt->checkPassword() &&
        checkEmail() != CMdfPswdWgt::InvalidEmail)
        accept();
}

void CBasicPswdDlg::slotCancelBtn()
{
    close();
}

#include "moc_CBasicPswdDlg.cpp"
