#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/CVTTableModel.h"

/// Devices, and below an expanded recorder its channels. A recorder is checked when all its channels are,
/// whether they are on show or not.
class COnlineUgdDlgTableModel : public CVTTableModel
{
    Q_OBJECT

public:
    enum Column {
        CheckColumn,
        IpColumn,
        NameColumn,
        ModelColumn,
        VersionColumn,
        NewVersionColumn,
        ReleaseColumn,
        ColumnCount
    };
    /// What ExpandStateRole answers.
    enum ExpandState { NoExpander, Collapsed, Expanded };

    COnlineUgdDlgTableModel(QObject* view, QList<CUIDeviceBean>* rows, QObject* parent = nullptr);

    static bool isChannel(const CUIDeviceBean& dev);
    /// Grey for a device that could not be logged into.
    static QColor textColor(const CUIDeviceBean& dev);

    /// Tells which channels belong to which device. Those of a checked device are checked too.
    void setFamilies(const QList<CUIDeviceBean>& devicesAndChannels);

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    /// Channels have to stay below their recorder: this table doesn't sort.
    void sort(int, Qt::SortOrder) override {}
    bool isSortable(int) const override { return false; }
    void checkAll() override;
    void checkOnly(const QList<int>& rows) override;
    void initHeaderLabels() override;

protected:
    void checkChanged(int row, bool checked) override;

private:
    void checkFamily(qint64 id, bool checked);
    void announceChecks();

    QHash<qint64, QList<qint64>> m_channels; ///< by their device
    QHash<qint64, qint64> m_owners;          ///< by channel
};
