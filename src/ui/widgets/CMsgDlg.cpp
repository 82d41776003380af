/*
 * Shows a message with a picture and one or two buttons, and reports the answer through sigDlgRet
 * as well as through the dialog result. The constructor picks picture and buttons from the kind;
 * the text is measured when the box is shown, so it can be changed until then.
 */
#include "CMsgDlg.h"

#include "DialogTitle.h"
#include "WidgetHelpers.h"
#include "ui_CMsgDlg.h"

#include <QTimer>

CMsgDlg::CMsgDlg(const QString& title, const QString& text, int kind, QWidget* parent)
    : DialogEx(parent), ui(std::make_unique<Ui::CMsgDlg>())
{
    ui->setupUi(this);
    ui->oFolderBtn->hide();
    setMsgTitle(title);
    setMsgText(text);

    // Indexed by Kind, so the order has to follow the enum: Warning is 2 and takes the third
    // picture.
    static const char* images[] = {":/images/msg_query.png", ":/images/msg_note.png",
                                   ":/images/msg_warning.png", ":/images/msg_error.png"};
    if (kind >= Question && kind <= Error)
        ui->oMsgImgLabel->setPixmap(QIcon(images[kind]).pixmap({48, 48}));
    // A kind outside the enum gets no picture and keeps both buttons, as a question does.
    const bool single = kind >= Note && kind <= Error;
    ui->oOkBtn->setHidden(single);
    // Enter presses the button that has the focus. In a question, a ring shows from the start which one it
    // is.
    QPushButton* first = single ? ui->oCancelBtn : ui->oOkBtn;
    first->setDefault(true);
    first->setFocus();
    setStyleProperty(first, "keyboardFocus", !single);
    setBtnText(ui->oOkBtn->text(), single ? tr("Close") : ui->oCancelBtn->text());

    connect(titleBar(), &DialogTitle::closeWdtSig, this, &CMsgDlg::onCloseWgt);
    connect(ui->oFolderBtn, &QPushButton::clicked, this, &CMsgDlg::slotOpenFolder);
}

CMsgDlg::~CMsgDlg() = default;

void CMsgDlg::setBtnText(const QString& okText, const QString& cancelText)
{
    ui->oOkBtn->setText(okText);
    ui->oOkBtn->setToolTip(okText);
    ui->oCancelBtn->setText(cancelText);
    ui->oCancelBtn->setToolTip(cancelText);
}

void CMsgDlg::showFolderBtn()
{
    ui->oFolderBtn->show();
}

void CMsgDlg::setFolderPath(const QString& path)
{
    m_folderPath = path;
}

void CMsgDlg::setMsgText(const QString& text)
{
    ui->oMsgLabel->setText(text);
}

void CMsgDlg::setMsgTitle(const QString& title)
{
    setWindowTitle(title);
}

bool CMsgDlg::event(QEvent* event)
{
    // The close waits 7 ms, so this event is handled to its end first. The timer is bound to the
    // box and does nothing if that is gone by then. No sigDlgRet is sent on this path.
    if (event->type() == QEvent::WindowDeactivate)
        QTimer::singleShot(7, this, &QWidget::close);
    return DialogEx::event(event);
}

void CMsgDlg::setVisible(bool visible)
{
    if (visible) {
        // The box is as high as its text, before it gets its place.
        ensurePolished();
        QLabel* text = ui->oMsgLabel;
        // Polishing came first so that the style's font is the one measured. 20 is the least
        // height, also for an empty text.
        text->setMinimumHeight(qMax(20, text->heightForWidth(text->maximumWidth())));
        adjustSize();
    }
    DialogEx::setVisible(visible);
}

void CMsgDlg::on_oOkBtn_clicked()
{
    // Receivers hear the answer before the dialog ends.
    emit sigDlgRet(Ok);
    accept();
}

void CMsgDlg::on_oCancelBtn_clicked()
{
    // The single "Close" button of a note, warning or error is this one too, so those kinds report
    // Cancel.
    emit sigDlgRet(Cancel);
    close();
}

void CMsgDlg::onCloseWgt()
{
    emit sigDlgRet(ClosedByTitleBar);
    close();
}

void CMsgDlg::slotOpenFolder()
{
    revealFile(m_folderPath);
}

#include "moc_CMsgDlg.cpp"
