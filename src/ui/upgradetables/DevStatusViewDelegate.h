#pragma once

#include "widgets/CVTNoFocusDelegate.h"

/// Paints the tree of the "Select Device" dialog, with the expanders of the other upgrade tables.
class DevStatusViewDelegate : public CVTNoFocusDelegate
{
public:
    DevStatusViewDelegate(QTableView* view, QObject* parent)
        : CVTNoFocusDelegate(view, TABLE_UPGRADE_DEVICE, parent)
    {
    }
};
