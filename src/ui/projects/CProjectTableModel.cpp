/*
 * Presents the project dialog's list as a table. The model keeps only a pointer to that list, so
 * reading a cell and editing one both work on the owner's own records. The list must outlive the
 * model, and its owner calls refresh() after changing it. Edits pass through flags(), which opens
 * two columns to them, and sorting reorders rows only by the time columns.
 */
#include "CProjectTableModel.h"

#include "Projects.h"

#include <algorithm>
#include <numeric>

CProjectTableModel::CProjectTableModel(QObject* view, QList<CProjectBean>* projects, QObject* parent)
    : CVTTableModel(view, parent), m_projects(projects)
{
    setRows(projects, &CProjectBean::m_lProId);
    initHeaderLabels();
}

void CProjectTableModel::refresh()
{
    // The list has already changed by now, so nothing stands between the two calls. The reset
    // makes views drop their indexes and read everything again.
    beginResetModel();
    endResetModel();
}

int CProjectTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : ColumnCount;
}

QVariant CProjectTableModel::data(const QModelIndex& index, int role) const
{
    if (!index.isValid() || role != CellTextRole)
        return CVTTableModel::data(index, role);
    const CProjectBean& project = m_projects->at(index.row());
    switch (index.column()) {
    case NameColumn:
        return shownProjectName(project);
    case DeviceCountColumn:
        return project.m_lDevCount;
    case CreateTimeColumn:
        return project.m_strCreateTime;
    case ModifyTimeColumn:
        return project.m_strModifyTime;
    case RemarksColumn:
        return project.m_strRemarks;
    default:
        return {};
    }
}

bool CProjectTableModel::setData(const QModelIndex& index, const QVariant& value, int role)
{
    if (role != Qt::EditRole || !(flags(index) & Qt::ItemIsEditable))
        return CVTTableModel::setData(index, value, role);
    const QString text = value.toString();
    // An empty text leaves the project as it was. The cell is still announced as changed, and the
    // result is true.
    if (!text.isEmpty()) {
        CProjectBean& project = (*m_projects)[index.row()];
        (index.column() == NameColumn ? project.m_strProName : project.m_strRemarks) = text;
    }
    emit dataChanged(index, index);
    return true;
}

Qt::ItemFlags CProjectTableModel::flags(const QModelIndex& index) const
{
    const Qt::ItemFlags flags = CVTTableModel::flags(index);
    const bool isEditable = index.column() == NameColumn || index.column() == RemarksColumn;
    return isEditable ? flags | Qt::ItemIsEditable : flags;
}

void CProjectTableModel::sort(int column, Qt::SortOrder order)
{
    if (!isSortable(column))
        return;
    if (order == Qt::AscendingOrder) {
        // Of projects with the same time, the one that was below comes first.
        const auto time = [&](int row) { return index(row, column).data(CellTextRole).toString(); };
        QVector<int> rows(rowCount());
        std::iota(rows.begin(), rows.end(), 0);
        // Compares row numbers, with times as text. Rows 0 to 2 with "09:00", no time and "09:00"
        // become 1, 2, 0. Two rows without a time count as equal and keep their order.
        std::stable_sort(rows.begin(), rows.end(), [&](int a, int b) {
            return time(a) == time(b) ? !time(a).isEmpty() && a > b : time(a) < time(b);
        });
        applyOrder(rows);
    }
    CVTTableModel::sort(column, order); // leaves equal times as they are
}

void CProjectTableModel::initHeaderLabels()
{
    // One label for each value of Column, in the same order.
    m_headerLabels = QStringList{QString(),           tr("Project Name"),       tr("Device Count"),
                                 tr("Creation Time"), tr("Last Modified Time"), tr("Remarks"),
                                 tr("Operation")};
}

#include "moc_CProjectTableModel.cpp"
