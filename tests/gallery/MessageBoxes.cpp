/*
 * Arranges four message dialogs, one per kind, in a two by two grid on a grey page, to be seen
 * side by side without being run. Each is set up first, then passed through box and added to the
 * grid, which makes it a child of the page.
 */
#include "Cards.h"

#include "widgets/CMsgDlg.h"

#include <QGridLayout>

namespace
{
/// A dialog as part of a page.
QWidget* box(CMsgDlg* dialog)
{
    // Drops the window type and hints, so that the dialog is laid out and painted as an ordinary
    // child.
    dialog->setWindowFlags(Qt::Widget);
    return dialog;
}
} // namespace

QWidget* messageBoxes()
{
    auto* page = new QWidget;
    page->setObjectName("GalleryBackdrop");
    // The selector names the page, so the grey does not reach the dialogs.
    page->setStyleSheet("#GalleryBackdrop{background-color:#DDE1E7;}");
    auto* grid = new QGridLayout(page);
    grid->setContentsMargins(24, 24, 24, 24);
    grid->setSpacing(24);

    auto* question = new CMsgDlg(
        "Message", "Modifying network settings may cause network disconnection. Do you want to continue?",
        CMsgDlg::Question);
    question->setBtnText("Yes", "No");
    grid->addWidget(box(question), 0, 0);
    grid->addWidget(
        box(new CMsgDlg("Message",
                        "You have changed the system language. The change will take effect at your next "
                        "login.",
                        CMsgDlg::Note)),
        0, 1);
    auto* warning = new CMsgDlg("Message", "{16} succeeded and {2} failed.", CMsgDlg::Warning);
    warning->showFolderBtn();
    grid->addWidget(box(warning), 1, 0);
    grid->addWidget(box(new CMsgDlg("Error", "Device offline!", CMsgDlg::Error)), 1, 1);
    return page;
}
