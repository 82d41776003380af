#include "CPlanViewHeader.h"

#include "CPlanModel.h"

#include <QPainter>

CPlanViewHeader::CPlanViewHeader(QWidget* parent) : QHeaderView(Qt::Horizontal, parent)
{
    setObjectName("oHourAxis");
    setFixedHeight(Height);
    setStretchLastSection(true);
    setSectionResizeMode(Fixed);
}

void CPlanViewHeader::paintSection(QPainter* painter, const QRect& rect, int section) const
{
    if (section != CPlanModel::TimeColumn)
        return;
    painter->setPen(QColor(isEnabled() ? "#666666" : "#999999"));
    for (int hour = 0; hour <= 24; hour += 2) {
        const QString text = QString::number(hour);
        const int width = painter->fontMetrics().horizontalAdvance(text);
        const int left = qBound(0, rect.width() * hour / 24 - width / 2, rect.width() - width);
        painter->drawText(rect.left() + left, rect.bottom() - 9, text);
    }
}
