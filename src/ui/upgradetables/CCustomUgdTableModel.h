#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/CVTTableModel.h"

/// The devices of the custom upgrade page, with their versions and the state of their upgrades.
class CCustomUgdTableModel : public CVTTableModel
{
    Q_OBJECT

public:
    enum Column {
        CheckColumn,
        NameColumn,
        IpColumn,
        ModelColumn,
        SerialColumn,
        VersionColumn,
        TargetColumn,
        StatusColumn,
        ColumnCount
    };

    CCustomUgdTableModel(QObject* view, QList<CUIDeviceBean>* rows, QObject* parent = nullptr);

    static QString getUpgradeStatusText(const CUIDeviceBean& dev);
    /// What the column sorts by; empty for a status that shows "--".
    static QString getSortText(int column, const CUIDeviceBean& dev);

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    /// Compares texts by their characters. Rows without one stand at the small end.
    void sort(int column, Qt::SortOrder order = Qt::AscendingOrder) override;
    int statusColumn() const override { return StatusColumn; }
    void initHeaderLabels() override;

    /// The owner has given the row a new state of its upgrade.
    void statusChanged(int row);

private:
    int m_sortedColumn = CheckColumn;
    Qt::SortOrder m_sortedOrder = Qt::AscendingOrder;
};
