#pragma once

#include "widgets/CVTTableView.h"

/// The table of the storage status. It has no buttons and is never sorted.
class CBasicStorageTableView : public CVTTableView
{
    Q_OBJECT
public:
    explicit CBasicStorageTableView(QWidget* parent = nullptr);

    QString btnIconPath(int, int) override { return {}; }
    QString btnTextColor(int, int) override { return {}; }

protected:
    void btnPressed(int, int, const QModelIndex&) override {}
    void btnHovered(int, int, const QModelIndex&) override {}
};
