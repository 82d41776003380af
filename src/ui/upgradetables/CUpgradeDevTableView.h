#pragma once

#include "COnlineUgdDlgTableView.h"

/// Table over a CUpgradeDevTableModel. Its owner opens and closes the rows. No page shows it.
class CUpgradeDevTableView : public COnlineUgdDlgTableView
{
    Q_OBJECT

public:
    explicit CUpgradeDevTableView(QWidget* parent = nullptr);

signals:
    void sigExpandRow(int row);

protected:
    bool isOnExpander(const QModelIndex& cell, int x) const override;
};
