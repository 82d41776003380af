#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/CVTTableModel.h"

/// What the maintenance table and the table of the older upgrade page share: a device's identity, its login
/// and the status of its last operation. Each has one column of its own before the status.
class CDeviceStateModel : public CVTTableModel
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
        SubnetMaskColumn,
        GatewayColumn,
        SerialColumn,
        LoginColumn,
        OwnColumn,
        StatusColumn,
        ColumnCount
    };

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    int statusColumn() const override { return StatusColumn; }

protected:
    CDeviceStateModel(QTableView* view, QList<CUIDeviceBean>* rows, QObject* parent);

    void setLabels(const QString& loginLabel, const QString& ownLabel);
    virtual QVariant ownValue(const CUIDeviceBean& dev) const = 0;
    /// The words of the device list, as far as both tables use them; no value for any other status.
    virtual QVariant statusValue(const CUIDeviceBean& dev) const;

private:
    QVariant cellValue(const CUIDeviceBean& dev, int column) const;
};
