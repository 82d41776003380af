#pragma once

#include "CDeviceStateModel.h"

/// Devices for maintenance work, with a column for the buttons of CMtnTableView. No page shows it.
class CMtnTableModel : public CDeviceStateModel
{
    Q_OBJECT

public:
    static constexpr int OperationColumn = OwnColumn;

    CMtnTableModel(QTableView* view, QList<CUIDeviceBean>* rows, QObject* parent = nullptr);

    void initHeaderLabels() override;

protected:
    QVariant ownValue(const CUIDeviceBean&) const override { return {}; }
    QVariant statusValue(const CUIDeviceBean& dev) const override;
};
