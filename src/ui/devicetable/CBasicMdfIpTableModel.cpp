#include "CBasicMdfIpTableModel.h"

#include "widgets/StatusCell.h"

#include <algorithm>

CBasicMdfIpTableModel::CBasicMdfIpTableModel(QTableView* view, QList<CBatchEditNetAddrBean>* rows,
                                             QObject* parent)
    : CVTTableModel(view, parent), m_rows(rows)
{
    setRows(rows, &CBatchEditNetAddrBean::m_lDevId);
    CBasicMdfIpTableModel::initHeaderLabels();
}

void CBasicMdfIpTableModel::initHeaderLabels()
{
    m_headerLabels = QStringList{
        "√",           tr("IP(old)"),  tr("IP(new)"),  tr("Subnet Mask"),
        tr("Gateway"), tr("Username"), tr("Password"), tr("Device Status"),
    };
}

int CBasicMdfIpTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : ColumnCount;
}

QVariant CBasicMdfIpTableModel::data(const QModelIndex& index, int role) const
{
    if (index.column() == StatusColumn && role == StatusCellRole) {
        const qint64 status = m_rows->at(index.row()).m_enStatus;
        return QVariant::fromValue(StatusCell::of(status, statusText(status)));
    }
    if (!index.isValid() || role != CellTextRole)
        return CVTTableModel::data(index, role);
    const CBatchEditNetAddrBean& row = m_rows->at(index.row());
    if (index.column() == StatusColumn)
        return statusText(row.m_enStatus);
    const auto text = textOf(index.column());
    return text ? row.*text : QString();
}

bool CBasicMdfIpTableModel::setData(const QModelIndex& index, const QVariant& value, int role)
{
    if (index.isValid() && role == Qt::EditRole && flags(index) & Qt::ItemIsEditable &&
        (index.column() == PasswordColumn || !value.toString().isEmpty())) {
        QString& text = (*m_rows)[index.row()].*textOf(index.column());
        if (index.column() == NewIpColumn && text != value.toString())
            m_typedAddresses.insert(rowId(index.row()));
        text = value.toString();
        emit dataChanged(index, index);
    }
    return CVTTableModel::setData(index, value, role);
}

Qt::ItemFlags CBasicMdfIpTableModel::flags(const QModelIndex& index) const
{
    const Qt::ItemFlags flags = CVTTableModel::flags(index);
    const bool isEditable = index.column() >= NewIpColumn && index.column() <= PasswordColumn;
    return isEditable ? flags | Qt::ItemIsEditable : flags;
}

void CBasicMdfIpTableModel::checkEdited(int row)
{
    m_edited.insert(rowId(row));
    if (!sendsAll())
        setData(index(row, CheckColumn), Qt::Checked, Qt::CheckStateRole);
}

bool CBasicMdfIpTableModel::hasEdits() const
{
    return std::any_of(m_edited.cbegin(), m_edited.cend(),
                       [this](qint64 id) { return sendsAll() || isChecked(id); });
}

void CBasicMdfIpTableModel::forgetEdits()
{
    m_edited.clear();
    m_isTypedForAll = false;
}

void CBasicMdfIpTableModel::updateRows()
{
    if (!m_rows->isEmpty())
        emit dataChanged(index(0, 0), index(m_rows->size() - 1, ColumnCount - 1));
}

QString CBatchEditNetAddrBean::*CBasicMdfIpTableModel::textOf(int column)
{
    switch (column) {
    case OldIpColumn:
        return &CBatchEditNetAddrBean::m_strOldIp;
    case NewIpColumn:
        return &CBatchEditNetAddrBean::m_strNewIp;
    case SubnetMaskColumn:
        return &CBatchEditNetAddrBean::m_strSubnetMask;
    case GatewayColumn:
        return &CBatchEditNetAddrBean::m_strGateway;
    case UserNameColumn:
        return &CBatchEditNetAddrBean::m_strUserName;
    case PasswordColumn:
        return &CBatchEditNetAddrBean::m_strPassword;
    default:
        return nullptr;
    }
}

QString CBasicMdfIpTableModel::statusText(qint64 status)
{
    switch (status) {
    case OPERATE_STATUS_LOGIN_SUCCEED:
        return tr("Logged in");
    case OPERATE_STATUS_LOGIN_FAILED:
        return tr("Not logged in");
    case OPERATE_STATUS_MODIFYING:
        return tr("Modifying...");
    case OPERATE_STATUS_MODIFY_SUCCEED:
        return tr("Modification succeeded");
    case OPERATE_STATUS_MODIFY_FAILED:
        return tr("Modification failed");
    case OPERATE_STATUS_MODIFY_IP_CONFLICT:
        return tr("Modification failed(conflicting IP)");
    case OPERATE_STATUS_MODIFY_INVALID_IP:
        return tr("Modification failed(invalid IP)");
    default:
        return {};
    }
}

#include "moc_CBasicMdfIpTableModel.cpp"
