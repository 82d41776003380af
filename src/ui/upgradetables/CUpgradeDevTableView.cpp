#include "CUpgradeDevTableView.h"

#include "DevStatusViewDelegate.h"
#include "widgets/CVTTableModel.h"

#include <QHeaderView>

static constexpr int LevelIndent = 15;
static constexpr int ExpanderLeft = 5;
static constexpr int ExpanderRight = 15;

CUpgradeDevTableView::CUpgradeDevTableView(QWidget* parent) : COnlineUgdDlgTableView(parent)
{
    setItemDelegate(new DevStatusViewDelegate(this, this));
    setSortingEnabled(true);
    horizontalHeader()->setSortIndicatorShown(false);
    connect(this, &COnlineUgdDlgTableView::expand_row, this, &CUpgradeDevTableView::sigExpandRow);
}

bool CUpgradeDevTableView::isOnExpander(const QModelIndex& cell, int x) const
{
    const int distance = x - LevelIndent * cell.data(CVTTableModel::LevelRole).toInt();
    return distance >= ExpanderLeft && distance <= ExpanderRight;
}

#include "moc_CUpgradeDevTableView.cpp"
