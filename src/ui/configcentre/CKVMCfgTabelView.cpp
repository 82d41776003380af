#include "CKVMCfgTabelView.h"

#include <QHeaderView>

CKVMCfgTabelView::CKVMCfgTabelView(QWidget* parent) : CVTTableView(parent)
{
    setSortingEnabled(false);
    horizontalHeader()->setSortIndicator(0, Qt::AscendingOrder);
    connect(this, &QAbstractItemView::entered, this, &CVTTableView::showToolTip);
}

#include "moc_CKVMCfgTabelView.cpp"
