#include "CUpgradeCaseTableModel.h"

#include <algorithm>
#include <numeric>

CUpgradeCaseTableModel::CUpgradeCaseTableModel(QObject* view, QList<CUIDeviceBean>* rows, QObject* parent)
    : CVTTableModel(view, parent)
{
    setRows(rows, &CUIDeviceBean::m_lDevId);
    CUpgradeCaseTableModel::initHeaderLabels();
}

void CUpgradeCaseTableModel::initHeaderLabels()
{
    m_headerLabels = QStringList{QStringLiteral("√"), tr("Model"), tr("Upgradeable Device Count"),
                                 tr("Lowest Solution Version"), tr("Highest Solution Version")};
}

int CUpgradeCaseTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : ColumnCount;
}

QVariant CUpgradeCaseTableModel::data(const QModelIndex& index, int role) const
{
    const CUIDeviceBean* const dev = index.isValid() ? device(index.row()) : nullptr;
    if (!dev || role != CellTextRole)
        return CVTTableModel::data(index, role);
    const stCaseVerInfo& range = dev->m_oCaseVerInfo;
    switch (index.column()) {
    case ModelColumn:
        return dev->m_strModel;
    case CountColumn:
        return range.m_nDevCount == 0 ? QString() : QString::number(range.m_nDevCount);
    case LowestColumn:
        return range.m_strMinCaseVer;
    case HighestColumn:
        return range.m_strMaxCaseVer;
    default:
        return QString();
    }
}

void CUpgradeCaseTableModel::sort(int column, Qt::SortOrder order)
{
    if (column != CountColumn)
        return CVTTableModel::sort(column, order);
    const int sign = order == Qt::AscendingOrder ? 1 : -1;
    const auto key = [this, sign](int row) { return sign * device(row)->m_oCaseVerInfo.m_nDevCount; };
    QVector<int> rows(rowCount());
    std::iota(rows.begin(), rows.end(), 0);
    std::stable_sort(rows.begin(), rows.end(), [&key](int a, int b) { return key(a) < key(b); });
    applyOrder(rows);
}

#include "moc_CUpgradeCaseTableModel.cpp"
