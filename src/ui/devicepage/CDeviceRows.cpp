#include "CDeviceRows.h"

#include "base/CCustomizedProduct.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "devicetable/CBasicTableHeaderView.h"
#include "devicetable/CBasicTableModel.h"
#include "devicetable/CBasicTableView.h"
#include "devicetable/CFilterColumn.h"
#include "widgets/CTableModelFactory.h"
#include "widgets/CVTNoFocusDelegate.h"
#include "widgets/CommonPageWdt.h"

#include <QScrollBar>
#include <QSettings>
#include <QTimer>

/// Several results in a row lead to one new table.
static constexpr int RefreshDelay = 50;

CDeviceRows::CDeviceRows(CBasicTableView* view, CommonPageWdt* pages, int tableType, Source source)
    : m_view(view), m_pages(pages), m_source(std::move(source)),
      m_pTableModel(static_cast<CBasicTableModel*>(
          CTableModelFactory::getInstance()->createTableModel(tableType, view, &m_devList))),
      m_pFilterColumn(new CFilterColumn(view->parentWidget())), m_refreshTimer(new QTimer(this))
{
    m_refreshTimer->setSingleShot(true);
    connect(m_refreshTimer, &QTimer::timeout, this, &CDeviceRows::refresh);

    m_pTableModel->setParent(this);
    m_pTableModel->setIpColumn(CBasicTableModel::IpColumn);
    view->setTableType(tableType);
    // Details and web page everywhere; the device list adds edit and preview.
    const int cloudButtons = CCustomizedProduct::instance()->m_oProductInfo.m_nCloudService ? 1 : 0;
    view->setOperationBtnCount((tableType == TABLE_DEVICE_LIST ? 4 : 2) + cloudButtons);
    // Before the model: a header that comes later forgets the selected rows with every new list.
    auto* header = new CBasicTableHeaderView(Qt::Horizontal, view);
    view->setHorizontalHeader(header);
    view->setModel(m_pTableModel);
    view->setItemDelegate(new CVTNoFocusDelegate(view, &m_devList, tableType, this));
    view->verticalHeader()->setDefaultSectionSize(48);

    m_pFilterColumn->hide();
    CUICustomMadeBean columns;
    columns.m_bShowVersion = columns.m_bShowMac = columns.m_bShowSerialNo = true;
    loadListItems(columns);
    setTableColumns(columns);
    view->setSortingEnabled(true);
    view->setSortIndicator(m_nSortColumn);
    pages->setPageSizeList({50, 100, 200, 500, 1000, 2000, 5000, 10000});
    pages->setPageSizeIndex(3);

    connect(header, &QHeaderView::sectionPressed, this, &CDeviceRows::onEncTableViewHeaderClicked);
    connect(header, &CBasicTableHeaderView::sigFilterBtnClicked, this, &CDeviceRows::slotFilterColumn);
    connect(view, &QAbstractItemView::entered, this, &CDeviceRows::onMouseEnterEncView);
    connect(m_pTableModel, &CVTTableModel::sigSortColumnChanged, this, &CDeviceRows::slotSortColumnChanged);
    connect(m_pTableModel, qOverload<>(&CVTTableModel::sigChangeSelect), this,
            [this] { emit sigCheckedCountChanged(checkedCount()); });
    connect(pages, &CommonPageWdt::sigPageChange, this, &CDeviceRows::slotPageChanged);
    connect(m_pFilterColumn, &CFilterColumn::sigUpdateFilterColumns, this,
            &CDeviceRows::slotUpdateFilterColumns);
}

CDeviceRows::~CDeviceRows() = default;

// Rows

void CDeviceRows::refresh()
{
    m_refreshTimer->stop();
    m_lstFilteredDev.clear(); // the source need not copy a list that nobody else holds
    m_lstFilteredDev = m_source.rows();
    showCurrentPage();
    emit sigFilteredListChanged();
}

void CDeviceRows::refreshSoon()
{
    if (!m_refreshTimer->isActive())
        m_refreshTimer->start(RefreshDelay);
}

/// A page beyond the end gives way to the first one.
void CDeviceRows::showCurrentPage()
{
    const auto firstRow = [this] { return m_pages->getPageSize() * (m_pages->getCurrentPage() - 1); };
    if (firstRow() > 0 && firstRow() >= m_lstFilteredDev.size())
        rewind();
    showRows(firstRow(), m_pages->getPageSize());
}

void CDeviceRows::rewind()
{
    m_pages->resetCurrentPage();
    m_view->scrollToTop();
}

void CDeviceRows::showRows(int firstRow, int count)
{
    m_devList = m_lstFilteredDev.mid(firstRow, count);
    m_pTableModel->uncheckMissing();
    m_pages->setTotalCount(m_lstFilteredDev.size());
    m_pTableModel->sort(m_nSortColumn, m_nSortOrder); // shows the new rows, too
}

void CDeviceRows::slotPageChanged(int firstRow, int pageSize)
{
    m_pTableModel->clearChecked();
    showRows(firstRow, pageSize);
    m_view->scrollToTop();
}

void CDeviceRows::slotSortColumnChanged(int column, Qt::SortOrder order)
{
    m_nSortColumn = column;
    m_nSortOrder = order;
}

void CDeviceRows::onMouseEnterEncView(const QModelIndex& index)
{
    m_pTableModel->setHoverRow(index.row());
}

// Checked rows

void CDeviceRows::onEncTableViewHeaderClicked(int section)
{
    if (section == CBasicTableModel::CheckColumn)
        m_pTableModel->checkAll();
}

int CDeviceRows::checkedCount() const
{
    return m_pTableModel->checkedCount();
}

QList<CUIDeviceBean> CDeviceRows::checkedDevices() const
{
    QList<CUIDeviceBean> devices;
    for (const CUIDeviceBean& row : m_devList) {
        if (m_pTableModel->isChecked(row.m_lDevId))
            devices.append(m_source.find(row.m_lDevId).value_or(row));
    }
    return devices;
}

QList<CUIDeviceBean> CDeviceRows::devicesAsChecked() const
{
    QHash<qint64, CUIDeviceBean> byId;
    for (const CUIDeviceBean& dev : checkedDevices())
        byId.insert(dev.m_lDevId, dev);
    QList<CUIDeviceBean> devices;
    for (const qint64 id : m_pTableModel->checkedIds()) {
        if (byId.contains(id))
            devices.append(byId[id]);
    }
    return devices;
}

void CDeviceRows::clearCheckedRows()
{
    m_pTableModel->clearChecked();
}

const CUIDeviceBean* CDeviceRows::currentDevice() const
{
    const int row = m_view->currentIndex().row();
    if (row >= 0 && row < m_devList.size())
        return &m_devList.at(row);
    LOG_ERROR(QStringLiteral("currentRow is :%1, m_devList.size() is :%2")
                  .arg(QString::number(row), QString::number(m_devList.size())));
    return nullptr;
}

// Columns

/// Leaves the choice alone when none was ever made.
void CDeviceRows::loadListItems(CUICustomMadeBean& choice)
{
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    settings.beginGroup("ListItems");
    if (settings.value("ShowVersion").toString().isEmpty())
        return;
    choice.m_bShowVersion = settings.value("ShowVersion").toBool();
    choice.m_bShowMac = settings.value("ShowMAC").toBool();
    choice.m_bShowSerialNo = settings.value("ShowSerialNo").toBool();
    choice.m_bShowSubnetMask = settings.value("ShowSubnetMask").toBool();
    choice.m_bShowGateway = settings.value("ShowGateway").toBool();
    choice.m_bShowPort = settings.value("ShowPort").toBool();
}

void CDeviceRows::setTableColumns(const CUICustomMadeBean& choice)
{
    m_view->setColumns(choice);
}

QStringList CDeviceRows::columnTitles() const
{
    QStringList titles;
    for (int column = CBasicTableModel::NameColumn; column <= CBasicTableModel::StatusColumn; ++column)
        titles.append(m_pTableModel->headerLabel(column));
    return titles;
}

void CDeviceRows::slotFilterColumn()
{
    if (m_pFilterColumn->isVisible()) {
        slotUpdateFilterColumns();
        return;
    }
    m_pFilterColumn->loadColumnCfg();
    m_pFilterColumn->move(m_pFilterColumn->parentWidget()->width() - m_pFilterColumn->width() -
                              m_view->verticalScrollBar()->width(),
                          m_view->y() + m_view->horizontalHeader()->height());
    m_pFilterColumn->show();
    m_pFilterColumn->raise();
}

void CDeviceRows::slotUpdateFilterColumns()
{
    CUICustomMadeBean choice;
    m_pFilterColumn->getColumnCfg(choice);
    setTableColumns(choice);
    m_view->setFocus();
    m_pFilterColumn->hide();
    emit sigUpdateColumn(choice);
}

#include "moc_CDeviceRows.cpp"
