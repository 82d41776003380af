#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/CVTTableModel.h"

/// Devices to choose from, with whether they were added already. No page shows it.
class CAdvTableModel : public CVTTableModel
{
    Q_OBJECT

public:
    CAdvTableModel(QTableView* view, QList<CUIDeviceBean>* rows, QObject* parent);

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    void initHeaderLabels() override;
};
