#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/CVTTableModel.h"

/// One row for each model that a solution upgrades: how many devices, and its lowest and highest version.
class CUpgradeCaseTableModel : public CVTTableModel
{
    Q_OBJECT

public:
    enum Column { CheckColumn, ModelColumn, CountColumn, LowestColumn, HighestColumn, ColumnCount };

    CUpgradeCaseTableModel(QObject* view, QList<CUIDeviceBean>* rows, QObject* parent);

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    void initHeaderLabels() override;
    /// The counts sort as numbers.
    void sort(int column, Qt::SortOrder order = Qt::AscendingOrder) override;
};
