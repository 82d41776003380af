#include "CBasicStorageTableModel.h"

#include "model/CUIDeviceBean.h"
#include "widgets/CTableModelFactory.h"

static constexpr int NormalStatus = 3;

CBasicStorageTableModel::CBasicStorageTableModel(QTableView* view, QList<CUIDeviceBean>* rows,
                                                 QObject* parent)
    : CVTTableModel(view, parent)
{
    setRows(rows, &CUIDeviceBean::m_lDevId);
    setCheckable(false);
    initHeaderLabels();
}

void CBasicStorageTableModel::initHeaderLabels()
{
    m_headerLabels =
        QStringList{tr("Device Name"), tr("Status"), tr("Remaining Capacity(GB)"), tr("Total Capacity(GB)")};
}

int CBasicStorageTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : ColumnCount;
}

QString CBasicStorageTableModel::statusText(int status)
{
    const QStringList texts{tr("No exists"), tr("Unformatted"), tr("Formatting"),
                            tr("Noraml"),    tr("Sleep"),       tr("Abnormal"),
                            tr("Switching"), tr("Uninstalled"), tr("Initializing")};
    return texts.value(status, "-");
}

QVariant CBasicStorageTableModel::data(const QModelIndex& index, int role) const
{
    const CUIDeviceBean* const dev = device(index.row());
    if (!dev || role != CellTextRole)
        return CVTTableModel::data(index, role);
    const auto capacity = [dev](int gigabytes) {
        return dev->m_nStorageStatus == NormalStatus ? QVariant(gigabytes) : QVariant("-");
    };
    switch (index.column()) {
    case NameColumn:
        return dev->m_strDevName;
    case StatusColumn:
        return statusText(dev->m_nStorageStatus);
    case FreeColumn:
        return capacity(dev->m_nStorageFree);
    case TotalColumn:
        return capacity(dev->m_nStorageTotal);
    default:
        return {};
    }
}

void registerStorageModel()
{
    CTableModelFactory::getInstance()->registerModel<CBasicStorageTableModel, CUIDeviceBean>(TABLE_STORAGE);
}

#include "moc_CBasicStorageTableModel.cpp"
