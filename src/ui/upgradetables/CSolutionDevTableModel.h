#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/CVTTableModel.h"

/// Devices and channels with the versions that a solution gives them, and how far their upgrade has come.
class CSolutionDevTableModel : public CVTTableModel
{
    Q_OBJECT

public:
    enum ColumnId {
        CheckColumn,
        NameColumn,
        IpColumn,
        ModelColumn,
        VersionColumn,
        LowestColumn,
        HighestColumn,
        TargetColumn,
        OperationColumn,
        StatusColumn,
    };
    enum Expander { NoExpander, Collapsed, Expanded };
    static constexpr int BusyRole = Qt::UserRole + 2; ///< of the check column: the row is locked

    CSolutionDevTableModel(QObject* view, QList<CUIDeviceBean>* rows, QObject* parent);

    /// The ids of the columns that are shown: all of them at first. Without the operations, the status has no
    /// bar.
    void setColumnList(const QList<int>& columns);
    static QString getColumnLabel(int id);
    static Expander expanderOf(const CUIDeviceBean& dev);
    /// True when a shown column has the keyword, in any case.
    bool hasKeyword(const CUIDeviceBean& dev, const QString& keyword) const;

    static QString getUpgradeStatusText(const CUIDeviceBean& dev);
    static QString getStatusText(const CUIDeviceBean& dev);
    static QString getFailReasonText(const CUIDeviceBean& dev);

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    void initHeaderLabels() override;
    /// Sorting would take channels away from their recorders.
    bool isSortable(int) const override { return false; }
    int statusColumn() const override { return m_lstColumn.indexOf(StatusColumn); }

protected:
    bool isRowCheckable(int row) const override;

private:
    static QString textOf(const CUIDeviceBean& dev, int id);
    QVariant statusCell(const CUIDeviceBean& dev) const;

    QList<int> m_lstColumn;
};
