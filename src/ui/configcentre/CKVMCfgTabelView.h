#pragma once

#include "widgets/CVTTableView.h"

/// A table of display controllers in a fixed order, without buttons in its rows. No page shows it.
class CKVMCfgTabelView : public CVTTableView
{
    Q_OBJECT

public:
    explicit CKVMCfgTabelView(QWidget* parent = nullptr);

    QString btnIconPath(int, int) override { return {}; }
    QString btnTextColor(int, int) override { return {}; }

protected:
    void btnPressed(int, int, const QModelIndex&) override {}
    void btnHovered(int, int, const QModelIndex&) override {}
};
