/*
 * Shows modal message boxes and turns the way a question box closes into yes, no or no answer.
 * Links the desktop can't open end in an error box through the same showMessage().
 */
#include "Messages.h"

#include "DesktopOpener.h"
#include "DialogPtr.h"

#include <QApplication>
#include <QUrl>

void showMessage(QWidget* parent, CMsgDlg::Kind kind, const QString& text, const QString& title)
{
    const DialogPtr box(new CMsgDlg(title.isEmpty() ? CMsgDlg::tr("Message") : title, text, kind, parent));
    box->exec();
}

QWidget* frontWindow(QWidget* otherwise)
{
    // Another message box closes as soon as this one opens, and would take it along.
    QWidget* dialog = QApplication::activeModalWidget();
    while (qobject_cast<CMsgDlg*>(dialog))
        dialog = dialog->parentWidget();
    return dialog ? dialog : otherwise;
}

std::optional<bool> ask(QWidget* parent, const QString& question, ConfirmButtons buttons)
{
    const DialogPtr box(new CMsgDlg(CMsgDlg::tr("Message"), question, CMsgDlg::Question, parent));
    if (buttons == YesNo)
        box->setBtnText(CMsgDlg::tr("Yes"), CMsgDlg::tr("No"));
    // A box that closes by itself isn't accepted either, so only the box's own Cancel result
    // counts as a refusal.
    bool isRefused = false;
    QObject::connect(box.get(), &CMsgDlg::sigDlgRet,
                     [&isRefused](qlonglong result) { isRefused = result == CMsgDlg::Cancel; });
    const bool isAccepted = box->exec() == QDialog::Accepted;
    // The box is tested again, since its parent may have taken it along during exec().
    return box && (isAccepted || isRefused) ? std::optional(isAccepted) : std::nullopt;
}

void openInDesktop(const QUrl& url)
{
    const auto tell = [url] {
        const QString text = url.isLocalFile()
                                 ? CMsgDlg::tr("Failed to open the file.") + '\n' + url.toLocalFile()
                                 : CMsgDlg::tr("Failed to open the link.") + '\n' + url.toDisplayString();
        showMessage(QApplication::activeWindow(), CMsgDlg::Error, text, CMsgDlg::tr("Error"));
    };
    // Run in the application object's thread, as widgets need. The lambdas hold copies of the url
    // because the call may run after this function has returned.
    QMetaObject::invokeMethod(qApp, [url, tell] { showInDesktop(url, tell); });
}
