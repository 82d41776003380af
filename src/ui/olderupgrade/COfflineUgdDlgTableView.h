#pragma once

#include "upgradetables/CCustomUgdTableView.h"

#include <QHeaderView>

/// Table over a COfflineUgdDlgTableModel. Channels stay below their recorder: it doesn't sort. No page shows
/// it.
class COfflineUgdDlgTableView : public CCustomUgdTableView
{
public:
    explicit COfflineUgdDlgTableView(QWidget* parent = nullptr) : CCustomUgdTableView(parent)
    {
        setSortingEnabled(false);
        disconnect(horizontalHeader(), &QHeaderView::sectionPressed, this, &CVTTableView::onHeaderClicked);
    }
};
