#include "CAdvTableModel.h"

#include "base/Common.h"
#include "widgets/RowTextColor.h"

namespace
{
constexpr int IpColumn = 3;
constexpr int AddedState = 1; ///< CUIDeviceBean::m_nAddState
} // namespace

CAdvTableModel::CAdvTableModel(QTableView* view, QList<CUIDeviceBean>* rows, QObject* parent)
    : CVTTableModel(view, parent)
{
    setRows(rows, &CUIDeviceBean::m_lDevId);
    setIpColumn(IpColumn);
    CAdvTableModel::initHeaderLabels();
}

void CAdvTableModel::initHeaderLabels()
{
    m_headerLabels =
        QStringList{"√",           tr("Device Name"), tr("Model"), tr("IP"),     tr("Port"),
                    tr("Version"), tr("Serial No."),  tr("MAC"),   tr("Status"), tr("Operation")};
}

int CAdvTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : m_headerLabels.size();
}

QVariant CAdvTableModel::data(const QModelIndex& index, int role) const
{
    const CUIDeviceBean* dev = device(index.row());
    if (!index.isValid() || !dev)
        return {};
    if (role == Qt::ForegroundRole)
        return rowTextColor(dev->m_enOperateStatus);
    if (role != CellTextRole)
        return CVTTableModel::data(index, role);
    const QVariantList texts{"",
                             dev->m_strDevName,
                             dev->m_strModel,
                             dev->m_strIp,
                             dev->m_nPort,
                             dev->m_strVersion,
                             dev->m_strSerialNum,
                             withColons(dev->m_strMac),
                             dev->m_nAddState == AddedState ? tr("Added") : tr("Not Added")};
    return texts.value(index.column());
}

#include "moc_CAdvTableModel.cpp"
