#pragma once

#include "widgets/CVTTableModel.h"

/// The storage status and capacities of devices. Rows can be neither selected nor checked.
class CBasicStorageTableModel : public CVTTableModel
{
    Q_OBJECT
public:
    enum Column { NameColumn, StatusColumn, FreeColumn, TotalColumn, ColumnCount };

    CBasicStorageTableModel(QTableView* view, QList<CUIDeviceBean>* rows, QObject* parent);

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex& index, const QVariant&, int) override { return index.isValid(); }
    Qt::ItemFlags flags(const QModelIndex&) const override { return Qt::NoItemFlags; }
    void checkAll() override {}
    void initHeaderLabels() final;

private:
    static QString statusText(int status);
};

/// Tells the model factory of this folder's table.
void registerStorageModel();
