#include "CPlanTableView.h"

#include "CPlanModel.h"
#include "CPlanViewHeader.h"
#include "RecPlanDelegate.h"
#include "widgets/FormGrid.h"
#include "widgets/Messages.h"

#include <QMouseEvent>

#include <utility>

CPlanTableView::CPlanTableView(stPlanInfo* plan, QWidget* parent) : QTableView(parent), m_plan(plan)
{
    constexpr int cellWidth = 9;
    setItemDelegate(new RecPlanDelegate(plan, this));
    setHorizontalHeader(new CPlanViewHeader(this));
    horizontalHeader()->setDefaultSectionSize(FormGrid::LabelWidth);
    verticalHeader()->setDefaultSectionSize(RecPlanDelegate::RowHeight);
    verticalHeader()->hide();
    setShowGrid(false);
    setFrameShape(NoFrame);
    setEditTriggers(NoEditTriggers);
    setSelectionMode(NoSelection);
    // The keyboard edits the plan through the period editor.
    setFocusPolicy(Qt::NoFocus);
    setMouseTracking(true);
    setMaximumWidth(FormGrid::LabelWidth + CellsPerDay * cellWidth);
    setMinimumHeight(CPlanViewHeader::Height + 8 * RecPlanDelegate::RowHeight);
}

QString CPlanTableView::dayName(int index)
{
    return QStringList{tr("Mon"), tr("Tue"), tr("Wed"), tr("Thu"),
                       tr("Fri"), tr("Sat"), tr("Sun"), tr("Holiday")}
        .value(index);
}

int CPlanTableView::partAt(int x, int parts) const
{
    return (x - columnViewportPosition(CPlanModel::TimeColumn)) * parts /
           qMax(1, columnWidth(CPlanModel::TimeColumn));
}

CPlanTableView::Mode CPlanTableView::modeAt(const QPoint& point) const
{
    const int row = indexAt(point).row();
    if (row < 0 || point.y() >= rowViewportPosition(row) + RecPlanDelegate::BarHeight)
        return None;
    // A point just left of the bar still belongs to its first cell.
    const int time = qMax(0, partAt(point.x(), WeekPlan::DaySeconds));
    const bool armed = cellAt(point.x()) >= 0 && WeekPlan::isInPeriod(m_plan->row(row), time);
    return armed ? Erase : Paint;
}

void CPlanTableView::mousePressEvent(QMouseEvent* event)
{
    m_mode = modeAt(event->pos());
    m_pressedRow = rowAt(event->y());
    m_lastCell = cellAt(event->x());
    applyCell(m_lastCell);
}

void CPlanTableView::mouseMoveEvent(QMouseEvent* event)
{
    if (event->buttons() != Qt::LeftButton) {
        updateCursor(event->pos());
        return;
    }
    const int cell = cellAt(event->x());
    while (m_lastCell != cell) {
        m_lastCell += cell > m_lastCell ? 1 : -1;
        applyCell(m_lastCell);
    }
}

void CPlanTableView::mouseReleaseEvent(QMouseEvent* event)
{
    m_mode = None;
    updateCursor(event->pos());
    // The message waits for the release: a box in the middle of the drag would take the mouse away.
    if (std::exchange(m_limitReached, false))
        showWarning(this, tr("Up to %1 periods allowed.").arg(m_plan->periodsPerDay()));
}

void CPlanTableView::applyCell(int cell)
{
    if (m_mode == None || cell < 0 || cell >= CellsPerDay || m_pressedRow >= m_plan->rowCount())
        return;
    constexpr int seconds = WeekPlan::DaySeconds / CellsPerDay;
    const auto apply = m_mode == Paint ? WeekPlan::insertPeriod : WeekPlan::removePeriod;
    if (!apply(m_plan->row(m_pressedRow), cell * seconds, (cell + 1) * seconds))
        m_limitReached = true;
    update(model()->index(m_pressedRow, CPlanModel::TimeColumn));
}

void CPlanTableView::updateCursor(const QPoint& point)
{
    switch (modeAt(point)) {
    case Paint:
        viewport()->setCursor(QCursor(QPixmap(":/pic/plan/edit.png"), 9, 22));
        break;
    case Erase:
        viewport()->setCursor(QCursor(QPixmap(":/pic/plan/erasetime.png"), 12, 22));
        break;
    case None:
        viewport()->unsetCursor();
        break;
    }
}

#include "moc_CPlanTableView.cpp"
