/*
 * Builds a card with eight rows of buttons in five states. The loop makes new controls for a
 * state, passes them through Card::inState and puts what comes back, the live control or a picture
 * of it, into the cell. The state doubles as the column number, so the caption list and the
 * Card::State enum must keep the same order: Pressed is 2 and lands under the third caption.
 */
#include "Card.h"
#include "Cards.h"

#include "widgets/CMovieBtn.h"

#include <QHBoxLayout>
#include <QMenu>

namespace
{
const Card::State States[] = {Card::Normal, Card::Hover, Card::Pressed, Card::Focus, Card::Disabled};

QPushButton* button(const QString& name, const QString& text, int width, const QString& icon = {})
{
    auto* button = new QPushButton(text);
    button->setObjectName(name);
    button->setFixedHeight(30);
    button->setMinimumWidth(width);
    if (!icon.isEmpty())
        button->setIcon(QIcon(icon));
    button->setIconSize({24, 24});
    return button;
}

/// Two halves that share an edge, as the search and the modify-IP button.
QWidget* splitButton(const QString& name, QPushButton* main)
{
    auto* widget = new QWidget;
    widget->setObjectName(name);
    auto* layout = new QHBoxLayout(widget);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    // The main half goes in first because inState hovers or presses the first child it finds; the
    // arrow gets no mouse state of its own.
    layout->addWidget(main);
    auto* arrow = new QPushButton;
    arrow->setObjectName("oSearchMenuBtn");
    arrow->setFixedSize(30, 30);
    layout->addWidget(arrow);
    return widget;
}
} // namespace

QWidget* buttonsCard()
{
    auto* card = new Card("Buttons");
    card->addStates({"Normal", "Hover", "Pressed", "Keyboard focus", "Disabled"}, 104, 130);
    card->addCaption("Primary", 0);
    card->addCaption("Primary, split", 1);
    card->addCaption("Secondary", 2);
    card->addCaption("Secondary, menu", 3);
    card->addCaption("Secondary, split", 4);
    card->addCaption("Quiet", 5);
    card->addCaption("Browse", 6);
    card->addCaption("Window", 7);

    for (Card::State state : States) {
        card->add(Card::inState(button("oSaveBtn", "Save", 80), state), 0, state);

        auto* search = new CMovieBtn;
        search->setObjectName("SearchBtn");
        search->setText("Search");
        search->setFixedSize(100, 30);
        search->setMovies(":/gif/search_normal.gif", ":/gif/search_hover.gif");
        card->add(Card::inState(splitButton("oSearchWgt", search), state), 1, state);

        // The icon does not follow the state by itself, so it is chosen here: Hover and Pressed
        // give export_new_active.png, the other three export_new_inactive.png.
        const bool active = state == Card::Hover || state == Card::Pressed;
        const QString suffix = active ? "active.png" : "inactive.png";
        card->add(Card::inState(button("BasicBtn", "Export", 100, ":/images/export_new_" + suffix), state), 2,
                  state);

        auto* config = button("ConfigBtn", "System Config", 134);
        // setMenu does not take ownership, so the button is made the parent and the menu is
        // deleted with it.
        config->setMenu(new QMenu(config));
        card->add(Card::inState(config, state), 3, state);

        auto* modify = button("BasicBtn", "Modify…", 100,
                              active ? ":/images/edit_ip_hover.png" : ":/images/edit_ip_normal.png");
        card->add(Card::inState(splitButton("oMdfIPWgt", modify), state), 4, state);

        auto* save = button("ClearBtn", "Save Device", 117,
                            active ? ":/images/save_dev_hover.png" : ":/images/save_dev_normal.png");
        card->add(Card::inState(save, state), 5, state);

        auto* browse = button("oBrowseBtn", "Browse", 80);
        // The focus cell of this row stays empty. The button has no parent yet that would delete
        // it, so that is done here.
        if (state != Card::Focus)
            card->add(Card::inState(browse, state), 6, state);
        else
            delete browse;

        auto* window = new QWidget;
        auto* layout = new QHBoxLayout(window);
        layout->setContentsMargins(0, 0, 0, 3);
        for (const char* name : {"CustomCloseBtn", "oSystemCfg", "oTitleMaxBtn"}) {
            auto* picture = new QPushButton;
            picture->setObjectName(name);
            picture->setFixedSize(24, 24);
            // Staged one by one, because a single call for the whole row would give the focus or
            // the press to just one of the three.
            layout->addWidget(Card::inState(picture, state));
        }
        card->add(window, 7, state);
    }
    return card;
}
