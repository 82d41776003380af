#include "CBasicStorageTableView.h"

#include "widgets/CVTNoFocusDelegate.h"

#include <QHeaderView>

CBasicStorageTableView::CBasicStorageTableView(QWidget* parent) : CVTTableView(parent)
{
    setCheckable(false);
    setSortingEnabled(false);
    setMouseTracking(true);
    setItemDelegate(new CVTNoFocusDelegate(this, TABLE_STORAGE, this));
    horizontalHeader()->setSectionsClickable(false);
    verticalHeader()->setDefaultSectionSize(48);
    connect(this, &QTableView::entered, this, &CVTTableView::showToolTip);
}

#include "moc_CBasicStorageTableView.cpp"
