/*
 * Presents a list of devices as table rows, where the base class resolves a row to its device.
 * Column 0 and roles other than CellTextRole are left to CVTTableModel.
 */
#include "CCapWgtTableModel.h"

CCapWgtTableModel::CCapWgtTableModel(QTableView* view, QList<CUIDeviceBean>* devices, QObject* parent)
    : CVTTableModel(view, parent)
{
    setRows(devices, &CUIDeviceBean::m_lDevId);
    setIpColumn(2);
    initHeaderLabels();
}

int CCapWgtTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : m_headerLabels.size();
}

QVariant CCapWgtTableModel::data(const QModelIndex& index, int role) const
{
    if (!index.isValid() || index.column() == 0 || role != CellTextRole)
        return CVTTableModel::data(index, role);
    // Columns 1 and 2 are tested, so the model text serves column 3, the last of the four headers.
    const CUIDeviceBean* dev = device(index.row());
    return index.column() == 1 ? dev->m_strDevName : index.column() == 2 ? dev->m_strIp : dev->m_strModel;
}

void CCapWgtTableModel::initHeaderLabels()
{
    m_headerLabels = QStringList{"√", tr("Device Name"), tr("IP"), tr("Model")};
}

#include "moc_CCapWgtTableModel.cpp"
