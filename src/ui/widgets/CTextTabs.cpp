/*
 * Shows the tabs as plain words over a one-pixel grey line, each tab as wide as its bold text.
 */
#include "CTextTabs.h"

#include <QPainter>

CTextTabs::CTextTabs(QWidget* parent) : QTabBar(parent)
{
    setDrawBase(false);
    setExpanding(false);
    setUsesScrollButtons(false);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

QSize CTextTabs::tabSizeHint(int index) const
{
    QFont bold = font();
    bold.setBold(true);
    // 16 pixels on each side: a text 40 pixels wide in bold gives a tab of 72.
    return {QFontMetrics(bold).horizontalAdvance(tabText(index)) + 2 * 16, 36};
}

void CTextTabs::tabInserted(int index)
{
    setTabToolTip(index, tabText(index));
}

void CTextTabs::paintEvent(QPaintEvent* event)
{
    // The line comes first so that the tabs paint over it; the temporary painter ends here, before
    // QTabBar opens its own on the same widget.
    QPainter(this).fillRect(0, height() - 1, width(), 1, QColor("#E7E7E7"));
    QTabBar::paintEvent(event);
}

#include "moc_CTextTabs.cpp"
