/*
 * Builds the cards for toasts, the wait overlay and the password strength display. The toasts are
 * pictures, since the one shared TipInfo is reused for four messages in turn; the other two cards
 * hold live widgets that are fed through their slots.
 */
#include "Card.h"
#include "Cards.h"

#include "widgets/CCheckPswdStrengthWdt.h"
#include "widgets/TipInfo.h"
#include "widgets/WaitWidget.h"

#include <QLabel>

QWidget* toastsCard()
{
    const QPair<int, const char*> tips[] = {
        {TipInfo::Success, "Completed. 18 device(s) succeeded."},
        {TipInfo::Tip, "Select at least one device."},
        {TipInfo::Warning, "Completed. 16 device(s) succeeded, 2 device(s) failed."},
        {TipInfo::Error, "Failed to export."},
    };
    auto* card = new Card("Toasts");
    TipInfo* toast = TipInfo::getInstance();
    // Keeps the toast off the screen while it is shown and grabbed. It has to be set before the
    // first showTip.
    toast->setAttribute(Qt::WA_DontShowOnScreen);
    int row = 0;
    for (const auto& [kind, text] : tips) {
        toast->showTip(kind, text);
        auto* picture = new QLabel;
        picture->setPixmap(toast->grab());
        card->grid()->addWidget(picture, row++, 0);
    }
    toast->slotTimeout();
    // The instance is shared, so the attribute is taken back; otherwise later toasts would stay
    // invisible.
    toast->setAttribute(Qt::WA_DontShowOnScreen, false);
    return card;
}

QWidget* waitCard()
{
    auto* page = new QLabel("Main Gate 01\n\nMain Gate 02\n\nLobby Dome\n\nLobby Door");
    page->setFixedSize(310, 180);
    page->setMargin(16);
    auto* wait = new WaitWidget(true, true, false, false);
    // The label stands in for a page with content, so that the overlay has something to lie on.
    wait->setParentWidget(page);
    wait->slotProgress(64);
    wait->show();

    auto* card = new Card("Wait overlay");
    card->grid()->addWidget(page, 0, 0);
    return card;
}

QWidget* passwordStrengthCard()
{
    auto* card = new Card("Password strength");
    int row = 0;
    for (const char* password : {"short", "letters and blanks", "Letters, 3 digits"}) {
        auto* strength = new CCheckPswdStrengthWdt;
        strength->slotChangeStrength(password);
        card->grid()->addWidget(strength, row++, 0);
    }
    return card;
}
