#pragma once

#include "model/Records.h"
#include "widgets/CVTTableModel.h"

/// The projects of the project dialog. Sorts by its two times only.
class CProjectTableModel : public CVTTableModel
{
    Q_OBJECT

public:
    enum Column {
        CheckColumn,
        NameColumn,
        DeviceCountColumn,
        CreateTimeColumn,
        ModifyTimeColumn,
        RemarksColumn,
        OperationColumn,
        ColumnCount
    };

    CProjectTableModel(QObject* view, QList<CProjectBean>* projects, QObject* parent = nullptr);

    /// The owner has changed its list.
    void refresh();

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex& index, const QVariant& value, int role = Qt::EditRole) override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;
    /// Projects without a time come first when ascending, last when descending.
    void sort(int column, Qt::SortOrder order = Qt::AscendingOrder) override;
    bool isSortable(int column) const override
    {
        return column == CreateTimeColumn || column == ModifyTimeColumn;
    }
    void initHeaderLabels() override;

private:
    QList<CProjectBean>* m_projects;
};
