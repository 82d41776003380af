#include "RecPlanDelegate.h"

#include "CPlanModel.h"

#include <QPainter>

namespace
{

int xOf(const QRect& bar, int time)
{
    return bar.left() +
           int(qint64(qBound(0, time, WeekPlan::DaySeconds)) * bar.width() / WeekPlan::DaySeconds);
}

void paintHourMarks(QPainter* painter, const QRect& bar, const QRect& within, const QColor& color)
{
    for (int hour = 1; hour < 24; ++hour) {
        const int x = xOf(bar, hour * 3600);
        if (x > within.left() && x <= within.right())
            painter->fillRect(x, within.top(), 1, within.height(), color);
    }
}

} // namespace

void RecPlanDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option,
                            const QModelIndex& index) const
{
    const bool enabled = option.state & QStyle::State_Enabled;
    const QRect bar(option.rect.topLeft(), QSize(option.rect.width(), BarHeight));
    // Named days stand out from the week.
    if (index.row() >= m_plan->days.size())
        painter->fillRect(bar, QColor("#F2F2F2"));
    if (index.column() == CPlanModel::LabelColumn) {
        painter->save();
        painter->setFont(option.font);
        painter->setPen(QColor(enabled ? "#1F1F1F" : "#999999"));
        painter->drawText(bar, Qt::AlignLeft | Qt::AlignVCenter,
                          index.data(CPlanModel::CellTextRole).toString());
        painter->restore();
        return;
    }
    paintDay(painter, bar, m_plan->row(index.row()), enabled);
}

void RecPlanDelegate::paintDay(QPainter* painter, const QRect& bar, const stPlanDayInfo& day, bool enabled)
{
    const QRect inside = bar.adjusted(1, 1, -1, -1);
    painter->fillRect(bar, QColor("#CCCCCC"));
    painter->fillRect(inside, QColor("#FAFAFA"));
    paintHourMarks(painter, bar, inside, QColor("#E1E1E1"));
    for (const stPlanTimeSection& period : day) {
        const int start = timeStrToSec(period.start);
        const int end = timeStrToSec(period.end);
        if (start >= end)
            continue;
        // A period of a few seconds still shows, and a camera's day that ends at 23:59:59 fills the bar.
        const int left = xOf(bar, start);
        const QRect armed(left, bar.top(), qMax(1, xOf(bar, end + 1) - left), bar.height());
        painter->fillRect(armed, QColor(enabled ? "#588DE8" : "#B2B2B2"));
        paintHourMarks(painter, bar, armed, QColor(enabled ? "#96BDFF" : "#E1E1E1"));
    }
}
