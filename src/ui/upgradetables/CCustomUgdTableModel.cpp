/*
 * Presents the devices of the custom upgrade page as table cells and sorts them. data() gives
 * plain texts for most columns and a StatusCell for the status, and getSortText() supplies both
 * the shown texts and the sort keys, apart from the status column. The owner of the rows changes a
 * device's state itself and then calls statusChanged() to have the row painted again.
 */
#include "CCustomUgdTableModel.h"

#include "model/StatusText.h"
#include "widgets/StatusCell.h"

namespace
{

// Compared with the texts of customUpgradeStatusText() here, so it has to match what that function
// gives for a device without a status.
const QString NoStatus = QStringLiteral("--");

StatusCell statusCell(const CUIDeviceBean& dev)
{
    StatusCell cell = StatusCell::of(dev.m_enUpgradeStatus, customUpgradeStatusText(dev));
    // This table's texts for these two failures name only the reason.
    if (dev.m_enUpgradeStatus == OPERATE_STATUS_UPGRADE_FAILED ||
        dev.m_enUpgradeStatus == OPERATE_STATUS_UPGRADE_LOGIN_FAILED) {
        cell.text = CCustomUgdTableModel::tr("Upgrade failed");
        cell.reason = customUpgradeStatusText(dev);
    }
    if (cell.text == NoStatus)
        cell.kind = StatusCell::Quiet;
    // The bounds keep the bar within its range: a progress of 130 gives 100, and -5 gives 0.
    if (isUpgradeRunning(dev.m_enUpgradeStatus))
        cell.percent = int(qBound<qint64>(0, dev.m_lProgress, 100));
    return cell;
}

} // namespace

CCustomUgdTableModel::CCustomUgdTableModel(QObject* view, QList<CUIDeviceBean>* rows, QObject* parent)
    : CVTTableModel(view, parent)
{
    setRows(rows, &CUIDeviceBean::m_lDevId);
    setIpColumn(IpColumn);
    CCustomUgdTableModel::initHeaderLabels();
}

void CCustomUgdTableModel::initHeaderLabels()
{
    // The labels stand in the order of the Column enum, one for each column up to ColumnCount. A
    // new column needs its label at the same position.
    m_headerLabels =
        QStringList{QStringLiteral("√"), tr("Device/Channel Name"), tr("IP/Channel"),     tr("Model"),
                    tr("Serial No."),    tr("Current Version"),     tr("Target Version"), tr("Status")};
}

QString CCustomUgdTableModel::getUpgradeStatusText(const CUIDeviceBean& dev)
{
    return customUpgradeStatusText(dev);
}

QString CCustomUgdTableModel::getSortText(int column, const CUIDeviceBean& dev)
{
    switch (column) {
    case IpColumn:
        return dev.m_strIp;
    case ModelColumn:
        return dev.m_strModel;
    case SerialColumn:
        return dev.m_strSerialNum;
    case VersionColumn:
        return dev.m_strVersion;
    case TargetColumn:
        return dev.m_strNewVersion;
    case StatusColumn: {
        const QString status = getUpgradeStatusText(dev);
        // An empty key lets sort() treat such rows as having no text, while data() still shows the
        // dashes.
        return status == NoStatus ? QString() : status;
    }
    default:
        return dev.m_strDevName;
    }
}

int CCustomUgdTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : ColumnCount;
}

QVariant CCustomUgdTableModel::data(const QModelIndex& index, int role) const
{
    const CUIDeviceBean* dev = index.isValid() ? device(index.row()) : nullptr;
    if (!dev)
        return {};
    const int column = index.column();
    if (role == CellTextRole) {
        if (column == CheckColumn)
            return QString();
        return column == StatusColumn ? getUpgradeStatusText(*dev) : getSortText(column, *dev);
    }
    if (role == StatusCellRole && column == StatusColumn)
        return QVariant::fromValue(statusCell(*dev));
    return CVTTableModel::data(index, role);
}

void CCustomUgdTableModel::sort(int column, Qt::SortOrder order)
{
    if (column <= CheckColumn || column >= ColumnCount)
        return;
    if (column == m_ipColumn)
        applyOrder(orderOfAddresses(column, order));
    else
        applyOrder(orderOfTexts(column, order, column == StatusColumn ? NoStatus : QString()));
    // The rows are put in order on each call, but the signal is sent only for a change.
    // m_sortedColumn starts as CheckColumn, which is turned away above, so the first sort that
    // gets here does signal.
    if (column != m_sortedColumn || order != m_sortedOrder) {
        m_sortedColumn = column;
        m_sortedOrder = order;
        emit sigSortColumnChanged(column, order);
    }
}

void CCustomUgdTableModel::statusChanged(int row)
{
    // One range covers both cells because the target and status columns are neighbours. The rows
    // are not sorted again.
    emit dataChanged(index(row, TargetColumn), index(row, StatusColumn));
}

#include "moc_CCustomUgdTableModel.cpp"
