/*
 * Declares a table over a list of channels that stays with its creator.
 */
#pragma once

#include "CUIChanBean.h"
#include "widgets/CVTTableModel.h"

/// The channels of a storage calculation.
class CCapTableModel : public CVTTableModel
{
    Q_OBJECT

public:
    CCapTableModel(QTableView* view, QList<CUIChanBean>* channels, QObject* parent);

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    void initHeaderLabels() override;

private:
    // Not owned: data() reads through it, so the list must outlive the model.
    QList<CUIChanBean>* m_channels;
};
