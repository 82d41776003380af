#include "CBasicMdfIpTableView.h"

#include "CBasicMdfIpTableModel.h"

#include <QHeaderView>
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

#include "moc_CBasicMdfIpTableView.cpp"
