#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/CVTTableModel.h"

/// The devices and recorder channels of CUgdOfflineDlg, known by their m_lRowNo. No page shows it.
class COfflineUgdDlgTableModel : public CVTTableModel
{
    Q_OBJECT

public:
    COfflineUgdDlgTableModel(QObject* view, QList<CUIDeviceBean>* rows, QObject* parent = nullptr);

    static bool isChannel(const CUIDeviceBean& row) { return row.m_strDevClass == QLatin1String("Channel"); }

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    bool isSortable(int) const override { return false; }
    void initHeaderLabels() override;
};
