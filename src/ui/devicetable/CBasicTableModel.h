#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/CVTTableModel.h"

/// The devices of a page, one row each.
class CBasicTableModel : public CVTTableModel
{
    Q_OBJECT

public:
    enum Column {
        CheckColumn,
        NameColumn,
        IpColumn,
        ModelColumn,
        VersionColumn,
        MacColumn,
        SerialNoColumn,
        SubnetMaskColumn,
        GatewayColumn,
        PortColumn,
        StatusColumn,
        OperationColumn,
        ColumnCount
    };

    CBasicTableModel(QTableView* view, QList<CUIDeviceBean>* rows, QObject* parent);

    /// What every list, filter and export of devices says of the last operation.
    static QString getOperateStatusText(const CUIDeviceBean& dev);

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    /// A row that is checked twice takes two unchecks.
    bool setData(const QModelIndex& index, const QVariant& value, int role = Qt::EditRole) override;
    /// Rows without a text stand at the "small" end. Turning the order round turns equal rows round, too.
    void sort(int column, Qt::SortOrder order = Qt::AscendingOrder) override;
    bool isSortable(int column) const override { return column > CheckColumn && column < OperationColumn; }
    int statusColumn() const override { return StatusColumn; }

    void checkAll() override;
    void clearChecked() override;
    void checkOnly(const QList<int>& rows) override;
    void initHeaderLabels() override;

private:
    QString cellText(const CUIDeviceBean& dev, int column) const;

    QHash<qint64, int> m_extraChecks; ///< checks beyond the first, by device id
};
