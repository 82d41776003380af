/*
 * Shows the tooltip by hand while the pointer moves over the header and hides it when the pointer
 * leaves, in place of Qt's delayed one.
 */
#include "CTooltipHeaderView.h"

#include "WidgetHelpers.h"

#include <QMouseEvent>
#include <QToolTip>

CTooltipHeaderView::CTooltipHeaderView(Qt::Orientation orientation, QWidget* parent)
    : CTableHeaderView(orientation, parent)
{
    // Move events have to arrive without a pressed button for the text to follow the pointer.
    setMouseTracking(true);
}

bool CTooltipHeaderView::viewportEvent(QEvent* event)
{
    // Qt's own tooltip, a second later, is empty and would take ours away.
    return event->type() == QEvent::ToolTip || CTableHeaderView::viewportEvent(event);
}

void CTooltipHeaderView::mouseMoveEvent(QMouseEvent* event)
{
    const int section = logicalIndexAt(event->pos());
    // Beyond the last section logicalIndexAt() gives -1, and there is no text to fetch.
    if (section >= 0 && section < count() && model()) {
        const QModelIndex cell = model()->index(0, section);
        QToolTip::showText(QCursor::pos(), plainToolTip(cell.data(Qt::UserRole + 4).toString()), this);
    }
    QHeaderView::mouseMoveEvent(event);
}

void CTooltipHeaderView::leaveEvent(QEvent* event)
{
    QHeaderView::leaveEvent(event);
    QToolTip::hideText();
}

#include "moc_CTooltipHeaderView.cpp"
