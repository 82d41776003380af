#pragma once

#include "configure/WeekPlan.h"

#include <QItemDelegate>

/// Paints the name of a day, and its 24 hours as a bar with the armed periods on it.
class RecPlanDelegate : public QItemDelegate
{
public:
    /// A bar stands at the top of its row; the rest of the row is the gap to the next.
    static constexpr int BarHeight = 28;
    static constexpr int RowHeight = BarHeight + 12;

    RecPlanDelegate(const stPlanInfo* plan, QObject* parent) : QItemDelegate(parent), m_plan(plan) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override;
    /// Paints a day as a bar that fills the rectangle.
    static void paintDay(QPainter* painter, const QRect& bar, const stPlanDayInfo& day, bool enabled);

private:
    const stPlanInfo* const m_plan;
};
