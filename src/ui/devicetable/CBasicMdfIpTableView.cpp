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

void CBasicMdfIpTableView::keepChecks(const QMouseEvent* event)
{
    const bool isPlainClick = event->modifiers() == Qt::NoModifier &&
                              indexAt(event->pos()).column() != CBasicMdfIpTableModel::CheckColumn;
    if (isPlainClick && (state() == EditingState || m_hasEdits))
        static_cast<CBasicMdfIpTableModel*>(model())->checkOnly(m_checkedRows);
}

#include "moc_CBasicMdfIpTableView.cpp"
