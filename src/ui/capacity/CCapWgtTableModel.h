#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/CVTTableModel.h"

/// The cameras that a storage calculation can take in.
class CCapWgtTableModel : public CVTTableModel
{
    Q_OBJECT

public:
    CCapWgtTableModel(QTableView* view, QList<CUIDeviceBean>* devices, QObject* parent);

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    void initHeaderLabels() override;
};
