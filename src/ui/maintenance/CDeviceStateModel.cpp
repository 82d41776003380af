#include "CDeviceStateModel.h"

#include "base/Common.h"
#include "model/StatusText.h"
#include "widgets/RowTextColor.h"
#include "widgets/StatusCell.h"

namespace
{

const QString Dashes = QStringLiteral("--");

} // namespace

CDeviceStateModel::CDeviceStateModel(QTableView* view, QList<CUIDeviceBean>* rows, QObject* parent)
    : CVTTableModel(view, parent)
{
    setRows(rows, &CUIDeviceBean::m_lDevId);
    setIpColumn(IpColumn);
}

void CDeviceStateModel::setLabels(const QString& loginLabel, const QString& ownLabel)
{
    m_headerLabels =
        QStringList{QString(),        tr("Device Name"), tr("IP"),          tr("Model"),
                    tr("Version"),    tr("MAC"),         tr("Subnet Mask"), tr("Gateway"),
                    tr("Serial No."), loginLabel,        ownLabel,          tr("Operation Status")};
}

int CDeviceStateModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : ColumnCount;
}

QVariant CDeviceStateModel::data(const QModelIndex& index, int role) const
{
    const CUIDeviceBean* dev = index.isValid() ? device(index.row()) : nullptr;
    if (!dev)
        return {};
    if (role == CellTextRole)
        return cellValue(*dev, index.column());
    if (role == Qt::ForegroundRole)
        return rowTextColor(dev->m_enOperateStatus);
    if (role == StatusCellRole && index.column() == StatusColumn)
        return QVariant::fromValue(StatusCell::of(dev->m_enOperateStatus, statusValue(*dev).toString()));
    return CVTTableModel::data(index, role);
}

QVariant CDeviceStateModel::cellValue(const CUIDeviceBean& dev, int column) const
{
    switch (column) {
    case MacColumn:
        return withColons(dev.m_strMac);
    case LoginColumn:
        return dev.m_nLoginState == LOGIN_STATE_ONLINE ? tr("Logged in") : tr("Not logged in");
    case OwnColumn:
        return ownValue(dev);
    case StatusColumn:
        return statusValue(dev);
    default:
        return QStringList{QString(),           dev.m_strDevName, dev.m_strIp,
                           dev.m_strModel,      dev.m_strVersion, QString(),
                           dev.m_strSubnetMask, dev.m_strGateway, dev.m_strSerialNum}
            .value(column);
    }
}

QVariant CDeviceStateModel::statusValue(const CUIDeviceBean& dev) const
{
    switch (dev.m_enOperateStatus) {
    case OPERATE_STATUS_IDLE:
    case 32: // two codes without a name that also stand for "nothing to tell"
    case 46:
        return Dashes;
    case OPERATE_STATUS_NOT_SUPPORT:
        return tr("Not supported");
    case OPERATE_STATUS_CHN_UPGRADE_TIMEOUT:
    case OPERATE_STATUS_CHN_UPGRADING:
        return {};
    default:
        const QString text = operateStatusText(dev).trimmed();
        const bool isKnown = text != Dashes && dev.m_enOperateStatus <= OPERATE_STATUS_FACTORY_RESTORE_FAILED;
        return isKnown ? text : QVariant();
    }
}

#include "moc_CDeviceStateModel.cpp"
