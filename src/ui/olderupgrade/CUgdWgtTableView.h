#pragma once

#include "upgradetables/CCustomUgdTableView.h"

/// Table over a CUgdWgtTableModel. No page shows it.
class CUgdWgtTableView : public CCustomUgdTableView
{
public:
    using CCustomUgdTableView::CCustomUgdTableView;
};
