#include "COfflineUgdDlgTableModel.h"

#include "upgradetables/COnlineUgdDlgTableModel.h"

COfflineUgdDlgTableModel::COfflineUgdDlgTableModel(QObject* view, QList<CUIDeviceBean>* rows, QObject* parent)
    : CVTTableModel(view, parent)
{
    setRows(rows, &CUIDeviceBean::m_lRowNo);
    setIpColumn(1);
    COfflineUgdDlgTableModel::initHeaderLabels();
}

void COfflineUgdDlgTableModel::initHeaderLabels()
{
    m_headerLabels = QStringList{QString(), tr("IP/Channel"), tr("Device/Channel Name"), tr("Model"),
                                 tr("Current Version")};
}

int COfflineUgdDlgTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : m_headerLabels.size();
}

QVariant COfflineUgdDlgTableModel::data(const QModelIndex& index, int role) const
{
    const CUIDeviceBean* dev = index.isValid() ? device(index.row()) : nullptr;
    if (!dev)
        return {};
    if (role == Qt::ForegroundRole)
        return COnlineUgdDlgTableModel::textColor(*dev);
    if (role != CellTextRole)
        return CVTTableModel::data(index, role);
    const QString address =
        isChannel(*dev) ? "   " + dev->m_strIp + tr("_Channel%1").arg(dev->m_lChannelId) : dev->m_strIp;
    return QStringList{QString(), address, dev->m_strDevName, dev->m_strModel, dev->m_strVersion}.value(
        index.column());
}

#include "moc_COfflineUgdDlgTableModel.cpp"
