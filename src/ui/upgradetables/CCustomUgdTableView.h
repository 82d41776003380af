#pragma once

#include "widgets/CVTTableView.h"

/// A table of devices to upgrade. Its rows have no buttons.
class CCustomUgdTableView : public CVTTableView
{
    Q_OBJECT

public:
    explicit CCustomUgdTableView(QWidget* parent = nullptr);

    QString btnIconPath(int, int) override { return {}; }
    QString btnTextColor(int, int) override { return {}; }

protected:
    void btnPressed(int, int, const QModelIndex&) override {}
    void btnHovered(int, int, const QModelIndex&) override {}
};
