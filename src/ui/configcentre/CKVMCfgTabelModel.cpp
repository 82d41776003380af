#include "CKVMCfgTabelModel.h"

#include "widgets/CTableModelFactory.h"
#include "widgets/StatusCell.h"

static const QString Unknown = QStringLiteral("-");

void registerConfigCentreModels()
{
    CTableModelFactory::getInstance()->registerModel<CKVMCfgTabelModel, stKVMCfgRow>(TABLE_DISPLAY_CONTROL);
}

CKVMCfgTabelModel::CKVMCfgTabelModel(QTableView* view, QList<stKVMCfgRow>* rows, QObject* parent)
    : CVTTableModel(view, parent), m_rows(rows)
{
    setRows(rows, &stKVMCfgRow::m_lDevId);
    setIpColumn(IpColumn);
    CKVMCfgTabelModel::initHeaderLabels();
}

void CKVMCfgTabelModel::initHeaderLabels()
{
    m_headerLabels =
        QStringList{"√",        tr("Device Name"),        tr("IP"),    tr("Model"), tr("Management Status"),
                    tr("Mode"), tr("Network Port Speed"), tr("Status")};
}

int CKVMCfgTabelModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : ColumnCount;
}

QVariant CKVMCfgTabelModel::data(const QModelIndex& index, int role) const
{
    if (!index.isValid() || index.row() >= m_rows->size())
        return {};
    const stKVMCfgRow& row = m_rows->at(index.row());
    if (role == CellTextRole)
        return cellText(row, index.column());
    if (role == StatusCellRole && index.column() == StatusColumn)
        return QVariant::fromValue(StatusCell::of(row.m_enOperateStatus, statusText(row.m_enOperateStatus)));
    return CVTTableModel::data(index, role);
}

QString CKVMCfgTabelModel::cellText(const stKVMCfgRow& row, int column)
{
    switch (column) {
    case NameColumn:
        return row.m_strDevName;
    case IpColumn:
        return row.m_strIp;
    case ModelColumn:
        return row.m_strModel;
    case ManagementColumn:
        return !row.m_bSupportManageCfg ? Unknown : row.m_bManageEnable ? tr("Enabled") : tr("Disabled");
    case ModeColumn:
        return !row.m_bSupportKVMCfg ? Unknown : row.m_bKVMMode ? tr("KVM Mode") : tr("Splicing Mode");
    case SpeedColumn:
        return speedText(row.m_lNetPortSpeed);
    case StatusColumn:
        return statusText(row.m_enOperateStatus);
    default:
        return {};
    }
}

QString CKVMCfgTabelModel::speedText(qint64 speed)
{
    static const QHash<qint64, const char*> texts{
        {0, QT_TR_NOOP("Auto-Negotiation")}, {1, QT_TR_NOOP("10M FULL")},
        {2, QT_TR_NOOP("10M HALF")},         {3, QT_TR_NOOP("100M FULL")},
        {4, QT_TR_NOOP("100M HALF")},        {5, QT_TR_NOOP("1000M FULL")},
        {6, QT_TR_NOOP("10M AUTO")},         {7, QT_TR_NOOP("100M AUTO")},
        {8, QT_TR_NOOP("1000M ATUO")},       {20, QT_TR_NOOP("WiFi normal")},
        {21, QT_TR_NOOP("WiFi SoftAP")},     {22, QT_TR_NOOP("WiFi sniffer")},
        {31, QT_TR_NOOP("4GNORMAL")},
    };
    return texts.contains(speed) ? tr(texts[speed]) : Unknown;
}

QString CKVMCfgTabelModel::statusText(qint64 status)
{
    switch (status) {
    case OPERATE_STATUS_LOGIN_SUCCEED:
        return tr("Login succeeded");
    case OPERATE_STATUS_LOGIN_FAILED:
        return tr("Login failed(device offline)");
    case OPERATE_STATUS_OPERATE_SUCCEED:
        return tr("Configuration modified successfully(device restarting)");
    case OPERATE_STATUS_OPERATE_FAILED:
        return tr("Configuration modification failed");
    default:
        return Unknown;
    }
}

#include "moc_CKVMCfgTabelModel.cpp"
