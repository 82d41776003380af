#include "Card.h"
#include "Cards.h"

#include "widgets/CommonPageWdt.h"

#include <QPushButton>
#include <QTimer>

QWidget* pagingCard()
{
    auto* bar = new CommonPageWdt;
    bar->setPageSizeList({50, 100, 200, 500, 1000});
    bar->setPageSizeIndex(3);
    bar->setTotalCount(5000);
    for (int page = 1; page < 5; ++page)
        bar->slotBtnNextClicked();
    QPushButton* hovered = bar->findChildren<QPushButton*>("PageBtn").at(5);
    QTimer::singleShot(0, hovered,
                       [hovered] { hovered->setAttribute(Qt::WA_UnderMouse); }); // once it is shown

    auto* card = new Card("Paging bar");
    card->grid()->addWidget(bar, 0, 0);
    return card;
}
