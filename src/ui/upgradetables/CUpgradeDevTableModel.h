#pragma once

#include "CSolutionDevTableModel.h"

/// Devices and channels with their target versions and upgrade statuses, in seven fixed columns. A platform
/// and a device that is being upgraded can't be checked. No page shows it.
class CUpgradeDevTableModel : public CSolutionDevTableModel
{
    Q_OBJECT

public:
    CUpgradeDevTableModel(QObject* view, QList<CUIDeviceBean>* rows, QObject* parent = nullptr);

    static bool isExpandableDevType(int type);
    static bool isCheckLocked(const CUIDeviceBean& dev);

    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    bool isSortable(int column) const override { return column != CheckColumn; }

protected:
    bool isRowCheckable(int row) const override;
    /// Space reaches the box of a locked row too; its check is taken back here.
    void checkChanged(int row, bool checked) override;
};
