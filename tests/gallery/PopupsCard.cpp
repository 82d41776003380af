/*
 * Builds a card with an opened combo box, a type filter with its list, a menu and a tooltip. The
 * popups are brought into the wanted state, grabbed by picture and placed as labels. The filter
 * itself stays live below its caption-less column, so what was changed on its popup for the grab
 * is undone afterwards.
 */
#include "Card.h"
#include "Cards.h"

#include "widgets/CMultiComboBox.h"
#include "widgets/CMultiListWidget.h"
#include "widgets/CustomBaseComboBox.h"
#include "widgets/CustomCheck.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QHBoxLayout>
#include <QLabel>
#include <QListWidget>
#include <QMenu>
#include <QToolTip>

namespace
{
/// Popups are windows, which a card can only show as pictures.
QLabel* picture(QWidget* popup)
{
    auto* label = new QLabel;
    label->setPixmap(popup->grab());
    label->setFixedSize(popup->size());
    return label;
}

QVBoxLayout* column(const QList<QWidget*>& widgets, int spacing)
{
    auto* layout = new QVBoxLayout;
    layout->setSpacing(spacing);
    for (QWidget* widget : widgets)
        layout->addWidget(widget, 0, Qt::AlignLeft);
    layout->addStretch();
    return layout;
}

QVBoxLayout* comboBox()
{
    auto* combo = new CustomBaseComboBox;
    combo->addItems({"Static IP Address", "PPPoE", "DHCP"});
    combo->setFixedSize(160, 30);
    combo->view()->setCurrentIndex(combo->model()->index(0, 0));
    QWidget* list = combo->view()->window();
    // Three rows of 28 plus 10 give a height of 94; the width follows the combo box.
    list->resize(combo->width(), 3 * 28 + 10);
    // Must come before inState, which destroys the combo box and its list along with it.
    QLabel* open = picture(list);
    return column({Card::inState(combo, Card::Focus), open}, 1);
}

QVBoxLayout* typeFilter()
{
    auto* filter = new CMultiComboBox;
    int id = 0;
    for (const char* type : {"IPC", "NVR", "Display Control", "Indoor Station"})
        filter->addItem(id++, type);
    stFilterCondition condition;
    condition.m_bIpc = condition.m_bNvr = true;
    filter->setFilterCondition(condition);

    auto* popup = filter->findChild<CMultiListWidget*>();
    // Set before the first click opens the popup and cleared after the second one, so that the
    // filter opens visibly when it is used in the gallery.
    popup->setAttribute(Qt::WA_DontShowOnScreen);
    filter->OnBtnClicked();
    QEvent enter(QEvent::Enter);
    // Row 2 is hovered by an event, as no real pointer is over the list.
    QApplication::sendEvent(popup->list()->itemWidget(popup->list()->item(2)), &enter);
    QLabel* open = picture(popup);
    filter->OnBtnClicked();
    popup->setAttribute(Qt::WA_DontShowOnScreen, false);
    return column({filter, open}, 0);
}

QVBoxLayout* menuAndTip()
{
    QMenu menu;
    for (const char* text : {"Restart", "Restore Defaults", "Restore Factory Defaults", "Maintenance"})
        menu.addAction(text);
    // Highlights the second entry, "Restore Defaults", without running it.
    menu.setActiveAction(menu.actions().at(1));
    menu.adjustSize();
    QList<QWidget*> pictures{picture(&menu)};

    QToolTip::showText({1, 1}, "Remote Web");
    // QToolTip gives no access to its window, so it is looked up by class name among the top-level
    // ones. If none is found, the column holds just the menu.
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (window->inherits("QTipLabel"))
            pictures << picture(window);
    }
    QToolTip::hideText();
    return column(pictures, 6);
}
} // namespace

QWidget* popupsCard()
{
    auto* card = new Card("Popups");
    auto* row = new QHBoxLayout;
    row->setSpacing(20);
    row->addLayout(comboBox());
    row->addLayout(typeFilter());
    row->addLayout(menuAndTip());
    row->addStretch();
    card->grid()->addLayout(row, 0, 0);
    return card;
}
