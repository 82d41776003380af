#include "CMtnTableModel.h"

CMtnTableModel::CMtnTableModel(QTableView* view, QList<CUIDeviceBean>* rows, QObject* parent)
    : CDeviceStateModel(view, rows, parent)
{
    CMtnTableModel::initHeaderLabels();
}

void CMtnTableModel::initHeaderLabels()
{
    setLabels(tr("Status"), tr("Operation"));
}

QVariant CMtnTableModel::statusValue(const CUIDeviceBean& dev) const
{
    if (dev.m_enOperateStatus == OPERATE_STATUS_CHN_UPGRADE_FAILED)
        return tr("Channel upgrade failed");
    return CDeviceStateModel::statusValue(dev);
}

#include "moc_CMtnTableModel.cpp"
