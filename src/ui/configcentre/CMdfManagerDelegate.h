#pragma once

#include "widgets/CVTNoFocusDelegate.h"

/// For cells that an editor covers for good: paints nothing under it. No page uses it.
class CMdfManagerDelegate : public CVTNoFocusDelegate
{
public:
    using CVTNoFocusDelegate::CVTNoFocusDelegate;

    void paint(QPainter*, const QStyleOptionViewItem&, const QModelIndex&) const override {}
    /// The editor also covers the grid line at the right of its cell.
    void updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem& option,
                              const QModelIndex&) const override
    {
        editor->setGeometry(option.rect.adjusted(0, 0, 1, 0));
    }
};
