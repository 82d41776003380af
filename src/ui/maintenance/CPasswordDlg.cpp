#include "CPasswordDlg.h"

#include "ui_CPasswordDlg.h"
#include "widgets/TextRoom.h"

CPasswordDlg::CPasswordDlg(QWidget* parent) : DialogEx(parent), ui(std::make_unique<Ui::CPasswordDlg>())
{
    ui->setupUi(this);
    widenLabels({ui->oUserLbl});
    setFixedWidth(qMax(minimumWidth(), layout()->totalMinimumSize().width()));
    ui->oTipLbl->setObjectName("labErrorTip");
    ui->oTipLbl->setProperty("error", true);
    ui->oTipLbl->hide();
    ui->oPswdEdt->setInputType(CVTLineEdit::Password, 16, 1);
    ui->oPswdEdt->setPwdEyeEnabled(true);
    connect(ui->oOkBtn, &QPushButton::clicked, this, &CPasswordDlg::slotOkBtnClicked);
    connect(ui->oCancelBtn, &QPushButton::clicked, this, &CPasswordDlg::slotCancelBtnClicked);
}

CPasswordDlg::~CPasswordDlg() = default;

QString CPasswordDlg::getPassword() const
{
    return ui->oPswdEdt->text();
}

void CPasswordDlg::slotOkBtnClicked()
{
    const bool isEmpty = getPassword().isEmpty();
    ui->oTipLbl->setVisible(isEmpty);
    if (!isEmpty)
        accept();
}

void CPasswordDlg::slotCancelBtnClicked()
{
    reject();
}

void CPasswordDlg::reject()
{
    ui->oPswdEdt->clear();
    ui->oTipLbl->hide();
    DialogEx::reject();
}

#include "moc_CPasswordDlg.cpp"
