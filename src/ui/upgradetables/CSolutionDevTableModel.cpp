/*
 * Presents devices for solution upgrades in a table whose columns can be chosen. m_lstColumn maps
 * the position of a column in the view to its id, and labels, texts and roles are looked up by
 * that id. Cells and the keyword search share textOf(), while statusCell() builds the richer
 * status with its reason or progress. A device that is being upgraded is marked busy and can't be
 * checked.
 */
#include "CSolutionDevTableModel.h"

#include "device/LoginHelpers.h"
#include "model/StatusText.h"
#include "widgets/StatusCell.h"

#include <algorithm>

CSolutionDevTableModel::CSolutionDevTableModel(QObject* view, QList<CUIDeviceBean>* rows, QObject* parent)
    : CVTTableModel(view, parent)
{
    setRows(rows, &CUIDeviceBean::m_lDevId);
    // By default the position of a column equals its id. This list has to be filled before
    // initHeaderLabels() reads it.
    for (int id = CheckColumn; id <= StatusColumn; ++id)
        m_lstColumn.append(id);
    CSolutionDevTableModel::initHeaderLabels();
}

void CSolutionDevTableModel::setColumnList(const QList<int>& columns)
{
    // The number of columns and their labels change together, so both happen inside the reset.
    // With the list {0, 1, 9}, the view's column 2 shows the status.
    beginResetModel();
    m_lstColumn = columns;
    initHeaderLabels();
    endResetModel();
}

void CSolutionDevTableModel::initHeaderLabels()
{
    m_headerLabels.clear();
    for (const int id : qAsConst(m_lstColumn))
        m_headerLabels.append(getColumnLabel(id));
}

QString CSolutionDevTableModel::getColumnLabel(int id)
{
    // The position in this list is the column's id, so the order must follow the ids and not the
    // order on show. An id outside the list gets an empty label.
    return QStringList{QStringLiteral("√"),
                       tr("Device/Channel Name"),
                       tr("IP/Channel"),
                       tr("Model"),
                       tr("Current Version"),
                       tr("Lowest Solution Version"),
                       tr("Highest Solution Version"),
                       tr("Target Version"),
                       tr("Operation"),
                       tr("Status")}
        .value(id);
}

CSolutionDevTableModel::Expander CSolutionDevTableModel::expanderOf(const CUIDeviceBean& dev)
{
    // Only these three device types can be opened; for others m_bExpanded is ignored.
    if (dev.m_lDevType != DT_NVR_101 && dev.m_lDevType != DT_NVR_102 && dev.m_lDevType != DT_RPX_861)
        return NoExpander;
    return dev.m_bExpanded ? Expanded : Collapsed;
}

bool CSolutionDevTableModel::hasKeyword(const CUIDeviceBean& dev, const QString& keyword) const
{
    // Only columns on show are searched, so a serial number or a hidden version doesn't match. The
    // check and operation columns have no text and can't match a keyword either.
    return keyword.isEmpty() || std::any_of(m_lstColumn.cbegin(), m_lstColumn.cend(), [&](int id) {
               return textOf(dev, id).contains(keyword, Qt::CaseInsensitive);
           });
}

QString CSolutionDevTableModel::getUpgradeStatusText(const CUIDeviceBean& dev)
{
    return upgradeStatusText(dev);
}

QString CSolutionDevTableModel::getStatusText(const CUIDeviceBean& dev)
{
    // Serves statusCell() while an upgrade runs. The plain cell text and the search stay with
    // getUpgradeStatusText().
    return upgradeProgressText(dev);
}

QString CSolutionDevTableModel::getFailReasonText(const CUIDeviceBean& dev)
{
    return upgradeFailReasonText(dev);
}

int CSolutionDevTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : m_lstColumn.size();
}

QVariant CSolutionDevTableModel::data(const QModelIndex& index, int role) const
{
    const CUIDeviceBean* const dev = index.isValid() ? device(index.row()) : nullptr;
    // An index may have a column beyond the current list, for example one taken before
    // setColumnList() shortened it.
    if (!dev || index.column() >= m_lstColumn.size())
        return {};
    const int id = m_lstColumn[index.column()];
    if (role == CellTextRole)
        return textOf(*dev, id);
    // Hands out the id, so that a reader of this role knows the column wherever it stands.
    if (role == CellKindRole)
        return id;
    if (role == HeaderTipRole)
        return id == CheckColumn ? QString() : headerLabel(index.column());
    if (role == BusyRole && id == CheckColumn)
        return isDevUpgrading(*dev);
    if (role == ExpandStateRole && id == NameColumn)
        return int(expanderOf(*dev));
    if (role == LevelRole && id == NameColumn)
        return dev->m_lstParentKey.size();
    if (role == StatusCellRole && id == StatusColumn)
        return statusCell(*dev);
    return CVTTableModel::data(index, role);
}

QString CSolutionDevTableModel::textOf(const CUIDeviceBean& dev, int id)
{
    switch (id) {
    case NameColumn:
        return dev.m_strDevName;
    case IpColumn:
        return dev.m_strIp;
    case ModelColumn:
        return dev.m_strModel;
    case VersionColumn:
        return dev.m_strVersion;
    case LowestColumn:
        return dev.m_oCaseVerInfo.m_strMinCaseVer;
    case HighestColumn:
        return dev.m_oCaseVerInfo.m_strMaxCaseVer;
    case TargetColumn:
        return dev.m_strTargetVersion;
    case StatusColumn:
        return getUpgradeStatusText(dev);
    default:
        return {};
    }
}

QVariant CSolutionDevTableModel::statusCell(const CUIDeviceBean& dev) const
{
    StatusCell cell = StatusCell::of(dev.m_enUpgradeStatus, getUpgradeStatusText(dev));
    // The order of the cases matters: dashes make the cell quiet before anything else is looked
    // at, and a failure that already has a reason keeps it.
    if (cell.text == "--") {
        cell.kind = StatusCell::Quiet;
    } else if (cell.kind == StatusCell::Failed && cell.reason.isEmpty()) {
        cell.reason = getFailReasonText(dev);
    } else if (isUpgradeRunning(dev.m_enUpgradeStatus)) {
        cell.text = getStatusText(dev);
        // Only the table of the solution page follows the progress.
        if (m_lstColumn.contains(OperationColumn)) {
            // The bar and the text use the same bounded number: a progress of 45 adds " 45%", and
            // 130 adds " 100%".
            cell.percent = int(qBound<qint64>(0, dev.m_lProgress, 100));
            cell.text += QStringLiteral(" %1%").arg(cell.percent);
        }
    }
    return QVariant::fromValue(cell);
}

bool CSolutionDevTableModel::isRowCheckable(int row) const
{
    // The row has to exist, because the device is used without a check for null. The condition is
    // the same as for BusyRole in data(), so a row that shows as busy is also one that can't be
    // checked.
    return !isDevUpgrading(*device(row));
}

#include "moc_CSolutionDevTableModel.cpp"
