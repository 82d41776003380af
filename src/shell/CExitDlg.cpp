#include "CExitDlg.h"

#include "base/Common.h"
#include "ui_CExitDlg.h"

CExitDlg::CExitDlg(QWidget* parent) : DialogEx(parent), ui(std::make_unique<Ui::CExitDlg>())
{
    ui->setupUi(this);
    setWindowTitle(tr("Message"));
    setResizable(false);
    ui->oMsgImgLabel->setPixmap(QIcon(":/images/msg_note.png").pixmap(48, 48));
    // A translation may need more than the form gives it.
    ensurePolished();
    const int needed = qMax(width(), ui->oBottomFrm->sizeHint().width() + 2);
    resize(needed, qMax(height(), layout()->totalHeightForWidth(needed)));

    connect(ui->oCancelBtn, &QPushButton::clicked, this, &CExitDlg::slotCloseBtnClick);
    connect(ui->oOkBtn, &QPushButton::clicked, this, &CExitDlg::slotSaveBtnClick);
    connect(ui->cbxNoTipState, &QCheckBox::toggled, this, &CExitDlg::slotNoTipClicked);
}

CExitDlg::~CExitDlg() = default;

void CExitDlg::slotCloseBtnClick()
{
    emit sigDlgRet(DoNotSave);
    close();
}

void CExitDlg::slotSaveBtnClick()
{
    accept();
}

void CExitDlg::slotNoTipClicked(bool checked)
{
    setConfigValue("IsAsk", !checked);
}

#include "moc_CExitDlg.cpp"
