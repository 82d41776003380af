#include "CUgdWgtTableModel.h"

CUgdWgtTableModel::CUgdWgtTableModel(QTableView* view, QList<CUIDeviceBean>* rows, QObject* parent)
    : CDeviceStateModel(view, rows, parent)
{
    CUgdWgtTableModel::initHeaderLabels();
}

void CUgdWgtTableModel::initHeaderLabels()
{
    setLabels(tr("Device Status"), tr("Upgrade Progress"));
}

QVariant CUgdWgtTableModel::ownValue(const CUIDeviceBean& dev) const
{
    return dev.m_lProgress != 0 ? QVariant(dev.m_lProgress) : QStringLiteral("--");
}

QVariant CUgdWgtTableModel::statusValue(const CUIDeviceBean& dev) const
{
    switch (dev.m_enOperateStatus) {
    case OPERATE_STATUS_LOGIN_FAILED:
    case OPERATE_STATUS_LOGIN_TIMEOUT:
        return tr("Login failed (device restarting or incorrect username or password)");
    case OPERATE_STATUS_CHN_UPGRADE_SUCCEED:
        return tr("Channel%1 upgraded successfully.").arg(dev.m_lUpgChnNo);
    case OPERATE_STATUS_CHN_UPGRADE_FAILED:
        return tr("Upgrading channel%1 failed.").arg(dev.m_lUpgChnNo);
    case OPERATE_STATUS_CHN_UPGRADING:
        return tr("Upgrading channel%1...").arg(dev.m_lUpgChnNo);
    case OPERATE_STATUS_CHN_UPGRADE_TIMEOUT:
        return {};
    default:
        const QVariant words = CDeviceStateModel::statusValue(dev);
        return words.isValid() ? words : ownValue(dev);
    }
}

#include "moc_CUgdWgtTableModel.cpp"
