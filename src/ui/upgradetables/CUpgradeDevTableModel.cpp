#include "CUpgradeDevTableModel.h"

#include "device/LoginHelpers.h"

CUpgradeDevTableModel::CUpgradeDevTableModel(QObject* view, QList<CUIDeviceBean>* rows, QObject* parent)
    : CSolutionDevTableModel(view, rows, parent)
{
    setColumnList(
        {CheckColumn, NameColumn, IpColumn, ModelColumn, VersionColumn, TargetColumn, StatusColumn});
}

bool CUpgradeDevTableModel::isExpandableDevType(int type)
{
    CUIDeviceBean dev;
    dev.m_lDevType = type;
    return expanderOf(dev) != NoExpander;
}

bool CUpgradeDevTableModel::isCheckLocked(const CUIDeviceBean& dev)
{
    return dev.m_lDevType == DT_RPX_861 || isDevUpgrading(dev);
}

QVariant CUpgradeDevTableModel::data(const QModelIndex& index, int role) const
{
    if (role == BusyRole && index.column() == CheckColumn && device(index.row()))
        return !isRowCheckable(index.row());
    return CSolutionDevTableModel::data(index, role);
}

bool CUpgradeDevTableModel::isRowCheckable(int row) const
{
    return !isCheckLocked(*device(row));
}

void CUpgradeDevTableModel::checkChanged(int row, bool)
{
    if (!isRowCheckable(row))
        setChecked(rowId(row), false);
}

#include "moc_CUpgradeDevTableModel.cpp"
