#include "CUgdTabWgt.h"

#include "CUgdWgtTableModel.h"
#include "CUgdWgtTableView.h"
#include "CheckTable.h"
#include "devicetable/ColumnWidths.h"
#include "model/Records.h"

#include <QVBoxLayout>

#include <algorithm>

CUgdTabWgt::CUgdTabWgt(const QString& tableName, QWidget* parent)
    : QWidget(parent), m_view(new CUgdWgtTableView),
      m_pModel(setUpCheckTable(m_view, TABLE_UPGRADE_TAB, &m_lstDev)), m_widths(new ColumnWidths(m_view)),
      m_nSortColumn(CUgdWgtTableModel::IpColumn)
{
    m_view->setObjectName(tableName);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(m_view);
    setColumns(defaultColumns());
    setSortColumn(m_nSortColumn, m_nSortOrder);

    connect(m_pModel, qOverload<>(&CVTTableModel::sigChangeSelect), this, &CUgdTabWgt::sigChangeSelect);
    connect(m_pModel, &CVTTableModel::sigSortColumnChanged, this, &CUgdTabWgt::slotSortColumnChanged);
}

CUICustomMadeBean CUgdTabWgt::defaultColumns()
{
    CUICustomMadeBean columns;
    columns.m_bShowVersion = columns.m_bShowMac = columns.m_bShowSerialNo = true;
    return columns;
}

void CUgdTabWgt::setDevList(const QList<CUIDeviceBean>& devices)
{
    m_lstDev = devices;
    showRows();
}

void CUgdTabWgt::addDevice(const CUIDeviceBean& dev)
{
    m_lstDev.append(dev);
    showRows();
}

void CUgdTabWgt::showRows()
{
    m_pModel->rowsChanged();
    m_pModel->sort(m_nSortColumn, m_nSortOrder);
    // Checked devices may have left the list.
    emit sigChangeSelect();
}

void CUgdTabWgt::setColumns(const CUICustomMadeBean& columns)
{
    m_widths->setColumns({{30, 30},
                          {130, 110},
                          {120, 120},
                          {120, 100},
                          {170, 120, columns.m_bShowVersion},
                          {140, 140, columns.m_bShowMac},
                          {120, 120, columns.m_bShowSubnetMask},
                          {120, 120, columns.m_bShowGateway},
                          {175, 120, columns.m_bShowSerialNo},
                          {120, 120, columns.m_bShowDeviceStatus},
                          {140, 140},
                          {200, 160}});
}

void CUgdTabWgt::setSortColumn(int column, int order)
{
    m_nSortColumn = column;
    m_nSortOrder = Qt::SortOrder(order);
    m_view->setSortIndicator(column, m_nSortOrder);
}

void CUgdTabWgt::getSelected(QList<CUIDeviceBean>& out) const
{
    out.clear();
    std::copy_if(m_lstDev.cbegin(), m_lstDev.cend(), std::back_inserter(out),
                 [this](const CUIDeviceBean& dev) { return m_pModel->isChecked(dev.m_lDevId); });
}

void CUgdTabWgt::clearChecked()
{
    m_pModel->clearChecked();
}

void CUgdTabWgt::slotSortColumnChanged(int column, Qt::SortOrder order)
{
    m_nSortColumn = column;
    m_nSortOrder = order;
    emit sigSortChanged(column, order);
}

#include "moc_CUgdTabWgt.cpp"
