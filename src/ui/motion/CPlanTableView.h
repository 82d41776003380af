#pragma once

#include "configure/WeekPlan.h"

#include <QTableView>

/// The arming schedule, one bar for each day. A drag that starts on free time arms the quarter hours that it
/// passes; one that starts on a period disarms them.
class CPlanTableView : public QTableView
{
    Q_OBJECT

public:
    static constexpr int CellsPerDay = 96;

    /// The plan is the caller's and is edited in place.
    explicit CPlanTableView(stPlanInfo* plan, QWidget* parent = nullptr);

    /// From 0 for Monday to 7 for the holiday.
    static QString dayName(int index);
    /// The quarter hour under x; outside 0 to 95 beside the bars.
    int cellAt(int x) const { return partAt(x, CellsPerDay); }

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    enum Mode { Paint, Erase, None };

    /// The part of the day under x, when the day has so many; negative left of the bars.
    int partAt(int x, int parts) const;
    /// What a press at the point would start.
    Mode modeAt(const QPoint& point) const;
    void applyCell(int cell);
    void updateCursor(const QPoint& point);

    stPlanInfo* const m_plan;
    Mode m_mode = None;
    int m_pressedRow = -1;
    int m_lastCell = -1;
    bool m_limitReached = false; ///< in the drag under way
};
