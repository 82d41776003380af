/*
 * Gives rows the height of a status cell and connects the tool tips.
 */
#include "CCustomUgdTableView.h"

#include "widgets/StatusCell.h"

#include <QHeaderView>

CCustomUgdTableView::CCustomUgdTableView(QWidget* parent) : CVTTableView(parent)
{
    horizontalHeader()->setMinimumSectionSize(24);
    verticalHeader()->setDefaultSectionSize(StatusCell::RowHeight);
    // Qt emits entered() only while mouse tracking is on.
    connect(this, &QAbstractItemView::entered, this, &CCustomUgdTableView::showToolTip);
}

#include "moc_CCustomUgdTableView.cpp"
