#pragma once

#include "widgets/CVTTableModel.h"

struct stPlanRowItem {
    qint64 day;
    QString label;
};

/// The rows of the arming schedule. It knows their labels only: the bars are painted straight from the plan.
class CPlanModel : public CVTTableModel
{
public:
    enum Column { LabelColumn, TimeColumn, ColumnCount };

    CPlanModel(QTableView* view, QList<stPlanRowItem>* rows);

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex& index, const QVariant&, int = Qt::EditRole) override
    {
        return index.isValid();
    }
    void initHeaderLabels() override {}

private:
    const QList<stPlanRowItem>* const m_rows;
};
