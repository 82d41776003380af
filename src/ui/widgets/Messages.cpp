#include "Messages.h"

#include "DialogPtr.h"

void showMessage(QWidget* parent, CMsgDlg::Kind kind, const QString& text, const QString& title)
{
    const DialogPtr box(new CMsgDlg(title.isEmpty() ? CMsgDlg::tr("Message") : title, text, kind, parent));
    box->exec();
}

bool confirm(QWidget* parent, const QString& question, ConfirmButtons buttons)
{
    const DialogPtr box(new CMsgDlg(CMsgDlg::tr("Message"), question, CMsgDlg::Question, parent));
    if (buttons == YesNo)
        box->setBtnText(CMsgDlg::tr("Yes"), CMsgDlg::tr("No"));
    return box->exec() == QDialog::Accepted && box;
}
