#pragma once

#include "stKVMCfgRow.h"
#include "widgets/CVTTableModel.h"

/// Display controllers with how they run.
class CKVMCfgTabelModel : public CVTTableModel
{
    Q_OBJECT

public:
    enum Column {
        CheckColumn,
        NameColumn,
        IpColumn,
        ModelColumn,
        ManagementColumn,
        ModeColumn,
        SpeedColumn,
        StatusColumn,
        ColumnCount
    };

    CKVMCfgTabelModel(QTableView* view, QList<stKVMCfgRow>* rows, QObject* parent);

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    void initHeaderLabels() override;

    static QString speedText(qint64 speed);

private:
    static QString cellText(const stKVMCfgRow& row, int column);
    static QString statusText(qint64 status);

    const QList<stKVMCfgRow>* m_rows;
};

/// Tells CTableModelFactory of the models in this folder. Called once at start, before the first page.
void registerConfigCentreModels();
