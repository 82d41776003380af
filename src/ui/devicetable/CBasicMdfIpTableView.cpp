#include "CBasicMdfIpTableView.h"

#include "CBasicMdfIpTableModel.h"

#include <QHeaderView>
#include <QMouseEvent>
#include <QToolTip>

CBasicMdfIpTableView::CBasicMdfIpTableView(QWidget* parent) : CVTTableView(parent)
{
    setSortingEnabled(false);
    connect(horizontalHeader(), &QHeaderView::sectionPressed, this, &CBasicMdfIpTableView::onHeaderClicked);
    connect(this, &QAbstractItemView::entered, this, &CBasicMdfIpTableView::showToolTip);
}

void CBasicMdfIpTableView::onHeaderClicked(int)
{
    horizontalHeader()->setSortIndicatorShown(false);
}

void CBasicMdfIpTableView::showToolTip(const QModelIndex& index)
{
    if (index.column() == CBasicMdfIpTableModel::PasswordColumn)
        QToolTip::hideText();
    else
        CVTTableView::showToolTip(index);
}

void CBasicMdfIpTableView::mousePressEvent(QMouseEvent* event)
{
    const auto* rows = static_cast<CBasicMdfIpTableModel*>(model());
    m_checkedRows.clear();
    for (int row = 0; row < rows->rowCount(); ++row) {
        if (rows->isChecked(rows->rowId(row)))
            m_checkedRows.append(row);
    }
    m_hasEdits = rows->hasEdits();
    // A row that only the last click has chosen gives way to this one, or to all rows when something was
    // typed for them all.
    const int row = indexAt(event->pos()).row();
    const bool isAnyChecked = !m_checkedRows.isEmpty() && m_checkedRows != QList<int>{m_clickedRow};
    if (!m_hasEdits && !isAnyChecked && row >= 0)
        m_checkedRows = rows->isTypedForAll() ? QList<int>() : QList<int>{row};
    m_clickedRow = isPlainClick(event) ? row : -1;
    CVTTableView::mousePressEvent(event);
    keepChecks(event);
}

void CBasicMdfIpTableView::mouseReleaseEvent(QMouseEvent* event)
{
    CVTTableView::mouseReleaseEvent(event);
    keepChecks(event);
}

void CBasicMdfIpTableView::mouseDoubleClickEvent(QMouseEvent* event)
{
    CVTTableView::mouseDoubleClickEvent(event);
    keepChecks(event);
}

bool CBasicMdfIpTableView::isPlainClick(const QMouseEvent* event) const
{
    return event->modifiers() == Qt::NoModifier &&
           indexAt(event->pos()).column() != CBasicMdfIpTableModel::CheckColumn;
}

void CBasicMdfIpTableView::keepChecks(const QMouseEvent* event)
{
    if (isPlainClick(event) && (state() == EditingState || m_hasEdits))
        static_cast<CBasicMdfIpTableModel*>(model())->checkOnly(m_checkedRows);
}

#include "moc_CBasicMdfIpTableView.cpp"
