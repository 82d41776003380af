#include "CBasicTableModel.h"

#include "base/Common.h"
#include "model/StatusText.h"
#include "widgets/StatusCell.h"

#include <QColor>

#include <algorithm>

namespace
{
const QColor TextColor(0, 0, 0);
const QColor NotLoggedInColor(102, 102, 102);
} // namespace

CBasicTableModel::CBasicTableModel(QTableView* view, QList<CUIDeviceBean>* rows, QObject* parent)
    : CVTTableModel(view, parent)
{
    setRows(rows, &CUIDeviceBean::m_lDevId);
    CBasicTableModel::initHeaderLabels();
}

QString CBasicTableModel::getOperateStatusText(const CUIDeviceBean& dev)
{
    return operateStatusText(dev);
}

int CBasicTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : ColumnCount;
}

void CBasicTableModel::initHeaderLabels()
{
    m_headerLabels = QStringList{"√",
                                 tr("Device Name"),
                                 tr("IP"),
                                 tr("Model"),
                                 tr("Version"),
                                 tr("MAC"),
                                 tr("Serial No."),
                                 tr("Subnet Mask"),
                                 tr("Gateway"),
                                 tr("Port"),
                                 tr("Operation Status"),
                                 tr("Operation")};
}

QVariant CBasicTableModel::data(const QModelIndex& index, int role) const
{
    const CUIDeviceBean* dev = device(index.row());
    if (!index.isValid() || !dev)
        return {};
    switch (role) {
    case Qt::ForegroundRole:
        return dev->m_nLoginState == LOGIN_STATE_FAILED || dev->m_nLoginState == LOGIN_STATE_NEW
                   ? NotLoggedInColor
                   : TextColor;
    case CellTextRole:
        if (index.column() == PortColumn)
            return quint64(dev->m_nPort);
        return index.column() == OperationColumn ? QVariant() : cellText(*dev, index.column());
    case StatusCellRole:
        if (index.column() != StatusColumn)
            return {};
        return QVariant::fromValue(StatusCell::of(dev->m_enOperateStatus, getOperateStatusText(*dev)));
    case LoginStateRole:
        return dev->m_nLoginState;
    case DeviceTypeRole:
        return dev->m_lDevType;
    default:
        return CVTTableModel::data(index, role);
    }
}

QString CBasicTableModel::cellText(const CUIDeviceBean& dev, int column) const
{
    switch (column) {
    case NameColumn:
        return dev.m_strDevName;
    case IpColumn:
        return dev.m_strIp;
    case ModelColumn:
        return dev.m_strModel;
    case VersionColumn:
        return dev.m_strVersion;
    case MacColumn:
        return withColons(dev.m_strMac);
    case SerialNoColumn:
        return dev.m_strSerialNum;
    case SubnetMaskColumn:
        return dev.m_strSubnetMask;
    case GatewayColumn:
        return dev.m_strGateway;
    case PortColumn:
        return QString::number(dev.m_nPort);
    case StatusColumn:
        return getOperateStatusText(dev);
    default:
        return QStringLiteral("");
    }
}

bool CBasicTableModel::setData(const QModelIndex& index, const QVariant& value, int role)
{
    const bool isCheck = index.isValid() && index.column() == CheckColumn && role == Qt::CheckStateRole;
    if (!isCheck || !isChecked(rowId(index.row())))
        return CVTTableModel::setData(index, value, role);

    const qint64 id = rowId(index.row());
    int extraChecks = m_extraChecks.value(id);
    if (value.toInt() == Qt::Checked)
        ++extraChecks;
    else if (value.toInt() == Qt::Unchecked && extraChecks > 0)
        --extraChecks;
    else
        return CVTTableModel::setData(index, value, role);
    m_extraChecks.insert(id, extraChecks);
    emit dataChanged(index, index);
    emit sigChangeSelect();
    return true;
}

void CBasicTableModel::checkAll()
{
    m_extraChecks.clear();
    CVTTableModel::checkAll();
}

void CBasicTableModel::clearChecked()
{
    m_extraChecks.clear();
    CVTTableModel::clearChecked();
}

void CBasicTableModel::checkOnly(const QList<int>& rows)
{
    m_extraChecks.clear();
    CVTTableModel::checkOnly(rows);
}

void CBasicTableModel::sort(int column, Qt::SortOrder order)
{
    if (!isSortable(column))
        return;
    // Descending is the order in which equal rows stay as they are; ascending is its mirror image.
    QVector<int> sorted = column == m_ipColumn
                              ? orderOfAddresses(column, Qt::DescendingOrder)
                              : orderOfTexts(column, order, column == StatusColumn ? "--" : "");
    if (column == m_ipColumn && order == Qt::AscendingOrder)
        std::reverse(sorted.begin(), sorted.end());
    applyOrder(sorted);
    emit sigSortColumnChanged(column, order);
}

#include "moc_CBasicTableModel.cpp"
