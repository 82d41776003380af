/*
 * Builds a card with a picture of the paging bar, with one page button hovered.
 */
#include "Card.h"
#include "Cards.h"

#include "widgets/CommonPageWdt.h"

#include <QPushButton>

QWidget* pagingCard()
{
    auto* bar = new CommonPageWdt;
    bar->setPageSizeList({50, 100, 200, 500, 1000});
    bar->setPageSizeIndex(3);
    // Index 3 selects 500 per page, so 5000 entries make 10 pages.
    bar->setTotalCount(5000);
    for (int page = 1; page < 5; ++page)
        bar->slotBtnNextClicked();

    auto* card = new Card("Paging bar");
    // Passed as the mouse part, so the bar itself is not hovered.
    QWidget* sixth = bar->findChildren<QPushButton*>("PageBtn").at(5);
    card->grid()->addWidget(Card::inState(bar, Card::Hover, sixth), 0, 0, Qt::AlignCenter);
    return card;
}
