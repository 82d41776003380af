#include "CBasicTableHeaderView.h"

#include "widgets/WidgetHelpers.h"

#include <QMouseEvent>
#include <QPainter>

namespace
{
constexpr int ButtonSize = 24;
constexpr int ButtonLeft = 36; ///< from the right end of the last section to the button's left edge

const QColor Ground("#FAFAFA");
const QColor Edge("#E7E7E7");
} // namespace

CBasicTableHeaderView::CBasicTableHeaderView(Qt::Orientation orientation, QWidget* parent)
    : CTableHeaderView(orientation, parent)
{
}

void CBasicTableHeaderView::mousePressEvent(QMouseEvent* event)
{
    QHeaderView::mousePressEvent(event);
    const int last = count() - 1;
    const int distance = sectionViewportPosition(last) + sectionSize(last) - qRound(event->localPos().x());
    if (event->button() == Qt::LeftButton && distance <= ButtonLeft && distance >= ButtonLeft - ButtonSize)
        emit sigFilterBtnClicked();
}

void CBasicTableHeaderView::paintSection(QPainter* painter, const QRect& rect, int logicalIndex) const
{
    if (logicalIndex != count() - 1) {
        CTableHeaderView::paintSection(painter, rect, logicalIndex);
        return;
    }
    painter->save();
    painter->fillRect(rect, Edge);
    painter->fillRect(rect.adjusted(1, 1, 0, -1), Ground);

    const QPoint button(rect.right() + 1 - ButtonLeft, rect.top() + (rect.height() - ButtonSize) / 2);
    drawIcon(painter, button, ":/images/project_list_normal.png", ButtonSize);

    painter->setPen(palette().color(QPalette::Text));
    painter->drawText(QRect(rect.topLeft(), QPoint(button.x() - 1, rect.bottom())), Qt::AlignCenter,
                      model()->headerData(logicalIndex, orientation()).toString());
    painter->restore();
}

#include "moc_CBasicTableHeaderView.cpp"
