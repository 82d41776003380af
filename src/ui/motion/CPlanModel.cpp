#include "CPlanModel.h"

CPlanModel::CPlanModel(QTableView* view, QList<stPlanRowItem>* rows) : CVTTableModel(view, view), m_rows(rows)
{
    setRows(rows, &stPlanRowItem::day);
    setCheckable(false);
    m_headerLabels = QStringList{QString(), QString()};
}

int CPlanModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : ColumnCount;
}

QVariant CPlanModel::data(const QModelIndex& index, int role) const
{
    if (!index.isValid())
        return {};
    if (role == CellTextRole)
        return index.column() == LabelColumn ? m_rows->at(index.row()).label : QString();
    return CVTTableModel::data(index, role);
}
