/*
 * Shows devices and their channels as a flat table that looks like a tree, and keeps their check
 * marks in step. setFamilies() records which channel belongs to which device, also for channels
 * without a row, and checkFamily() uses these maps to carry a check down to the channels and up to
 * the recorder. Once a whole batch of checks has changed, announceChecks() repaints the check
 * column and signals the new selection.
 */
#include "COnlineUgdDlgTableModel.h"

#include "model/DeviceAddress.h"
#include "widgets/CVTNoFocusDelegate.h"

#include <QColor>

#include <algorithm>

COnlineUgdDlgTableModel::COnlineUgdDlgTableModel(QObject* view, QList<CUIDeviceBean>* rows, QObject* parent)
    : CVTTableModel(view, parent)
{
    setRows(rows, &CUIDeviceBean::m_lDevId);
    COnlineUgdDlgTableModel::initHeaderLabels();
}

void COnlineUgdDlgTableModel::initHeaderLabels()
{
    m_headerLabels = QStringList{QString(),         tr("IP/Channel"),      tr("Device/Channel Name"),
                                 tr("Model"),       tr("Current Version"), tr("New Version"),
                                 tr("Release Time")};
}

bool COnlineUgdDlgTableModel::isChannel(const CUIDeviceBean& dev)
{
    return dev.m_lParentDevId != -1 || dev.m_strDevClass == QLatin1String("Channel");
}

QColor COnlineUgdDlgTableModel::textColor(const CUIDeviceBean& dev)
{
    const bool isOffline = dev.m_nLoginState == LOGIN_STATE_FAILED ||
                           dev.m_enOperateStatus == OPERATE_STATUS_LOGIN_WEAK_PSWD ||
                           dev.m_enOperateStatus == OPERATE_STATUS_LOGIN_TIMEOUT;
    return isOffline ? QColor(102, 102, 102) : QColor(0, 0, 0);
}

void COnlineUgdDlgTableModel::setFamilies(const QList<CUIDeviceBean>& devicesAndChannels)
{
    // The devices are gathered in a pass of their own, so a channel finds its device even when it
    // comes first in the list. The link is childKey() of the device, which has to equal the
    // channel's m_lstParentKey.
    QHash<QStringList, qint64> devices;
    for (const CUIDeviceBean& dev : devicesAndChannels) {
        if (!isChannel(dev))
            devices.insert(childKey(dev), dev.m_lDevId);
    }
    m_channels.clear();
    m_owners.clear();
    for (const CUIDeviceBean& dev : devicesAndChannels) {
        const auto owner = devices.constFind(dev.m_lstParentKey);
        // A channel whose device is not in the list joins no family, and its check then affects no
        // other row.
        if (!isChannel(dev) || owner == devices.cend())
            continue;
        m_channels[*owner].append(dev.m_lDevId);
        m_owners.insert(dev.m_lDevId, *owner);
        if (isChecked(*owner))
            setChecked(dev.m_lDevId, true);
    }
    announceChecks();
}

int COnlineUgdDlgTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : ColumnCount;
}

QVariant COnlineUgdDlgTableModel::data(const QModelIndex& index, int role) const
{
    const CUIDeviceBean* dev = index.isValid() ? device(index.row()) : nullptr;
    if (!dev)
        return {};
    switch (role) {
    case CellTextRole:
        // The texts stand in the order of the Column enum, and value() gives an empty text for a
        // column beyond them.
        return QStringList{QString(),         dev->m_strIp,         dev->m_strDevName,    dev->m_strModel,
                           dev->m_strVersion, dev->m_strNewVersion, dev->m_strReleaseDate}
            .value(index.column());
    case Qt::ForegroundRole:
        return textColor(*dev);
    case LevelRole:
        return dev->m_lstParentKey.size();
    case ExpandStateRole:
        if (index.column() != IpColumn)
            return {};
        return int(isChannel(*dev) ? NoExpander : dev->m_bExpanded ? Expanded : Collapsed);
    case CellKindRole:
        return index.column() == IpColumn ? QVariant(int(CVTNoFocusDelegate::CellTree)) : QVariant();
    default:
        return CVTTableModel::data(index, role);
    }
}

void COnlineUgdDlgTableModel::checkAll()
{
    CVTTableModel::checkAll();
    // Takes in the channels of collapsed recorders, which have no row of their own.
    for (const qint64 id : checkedIds())
        checkFamily(id, true);
    announceChecks();
}

void COnlineUgdDlgTableModel::checkOnly(const QList<int>& rows)
{
    // The old checks have to go first, because checkFamily() looks at the channels' checks to
    // decide on their recorder. If only one of a recorder's three channels is among the rows, the
    // recorder ends up unchecked.
    for (const qint64 id : checkedIds())
        setChecked(id, false);
    for (const int row : rows)
        checkFamily(rowId(row), true);
    announceChecks();
}

void COnlineUgdDlgTableModel::checkChanged(int row, bool checked)
{
    checkFamily(rowId(row), checked);
    emit sigChangeSelect(rowId(row));
}

// Works downwards for a device and upwards for a channel. If one of four checked channels is
// unchecked, the recorder loses its check and the other three keep theirs; checking it again
// brings the recorder's check back.
void COnlineUgdDlgTableModel::checkFamily(qint64 id, bool checked)
{
    setChecked(id, checked);
    for (const qint64 channel : m_channels.value(id))
        setChecked(channel, checked);
    const auto owner = m_owners.constFind(id);
    if (owner == m_owners.cend())
        return;
    const QList<qint64> family = m_channels.value(*owner);
    // This calls setChecked() and not checkFamily(), which would pass the recorder's lost check on
    // to the sibling channels. The family holds at least this channel, since setFamilies() fills
    // both maps together.
    setChecked(*owner, std::all_of(family.cbegin(), family.cend(),
                                   [this](qint64 channel) { return isChecked(channel); }));
}

void COnlineUgdDlgTableModel::announceChecks()
{
    // Without rows the last index would lie at row -1, so only the selection signal is sent.
    if (rowCount() > 0)
        emit dataChanged(index(0, CheckColumn), index(rowCount() - 1, CheckColumn), {Qt::CheckStateRole});
    emit sigChangeSelect();
}

#include "moc_COnlineUgdDlgTableModel.cpp"
