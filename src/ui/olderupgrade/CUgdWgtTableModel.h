#pragma once

#include "maintenance/CDeviceStateModel.h"

/// The devices on a tab of the older upgrade page, with the progress of their upgrades. No page shows it.
class CUgdWgtTableModel : public CDeviceStateModel
{
    Q_OBJECT

public:
    static constexpr int ProgressColumn = OwnColumn;

    CUgdWgtTableModel(QTableView* view, QList<CUIDeviceBean>* rows, QObject* parent = nullptr);

    void initHeaderLabels() override;

protected:
    QVariant ownValue(const CUIDeviceBean& dev) const override;
    /// A status without words shows the progress.
    QVariant statusValue(const CUIDeviceBean& dev) const override;
};
