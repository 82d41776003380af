#include "CCustomUgdRows.h"

#include "devicetable/ColumnWidths.h"
#include "upgrade/CUpgradeResults.h"
#include "upgradetables/CCustomUgdTableModel.h"
#include "upgradetables/CCustomUgdTableView.h"
#include "widgets/CTableModelFactory.h"
#include "widgets/CVTNoFocusDelegate.h"

#include <QEvent>
#include <QHeaderView>

#include <algorithm>

using Model = CCustomUgdTableModel;

CCustomUgdRows::CCustomUgdRows(CCustomUgdTableView* view)
    : QObject(view), m_pTableModel(static_cast<Model*>(CTableModelFactory::getInstance()->createTableModel(
                         TABLE_CUSTOM_UPGRADE, view, &m_lstShowDev))),
      m_nSortColumn(Model::IpColumn)
{
    m_pTableModel->setParent(this);
    view->setModel(m_pTableModel);
    view->setItemDelegate(new CVTNoFocusDelegate(view, TABLE_CUSTOM_UPGRADE, this));
    view->setSortIndicator(m_nSortColumn);

    const auto fitted = [](int least, int most, ColumnWidths::Fit fit = ColumnWidths::Content) {
        return ColumnWidths::Column{most, least, true, fit, false};
    };
    (new ColumnWidths(view))
        ->setColumns({{30, 30},
                      fitted(148, 260),
                      fitted(108, 180, ColumnWidths::WholeContent),
                      fitted(84, 200),
                      fitted(84, 220),
                      fitted(112, 260),
                      fitted(104, 260),
                      {210, 210}});

    connect(view, &QAbstractItemView::entered, this,
            [this](const QModelIndex& cell) { m_pTableModel->setHoverRow(cell.row()); });
    connect(view->horizontalHeader(), &QHeaderView::sectionPressed, this,
            &CCustomUgdRows::onEncTableViewHeaderClicked);
    connect(m_pTableModel, &Model::sigSortColumnChanged, this, &CCustomUgdRows::slotSortColumnChanged);
    connect(m_pTableModel, &Model::modelReset, this, [this] { m_rowsById.clear(); });
    view->installEventFilter(this);
}

bool CCustomUgdRows::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::Show && m_rowsAreStale)
        filter();
    return QObject::eventFilter(watched, event);
}

void CCustomUgdRows::setDevices(const QList<CUIDeviceBean>& devices)
{
    m_lstDevice = devices;
    m_positions.clear();
    m_positions.reserve(devices.size());
    m_statusCounts.clear();
    for (int position = 0; position < devices.size(); ++position) {
        m_positions.insert(devices[position].m_lDevId, position);
        ++m_statusCounts[devices[position].m_enUpgradeStatus];
    }
    filter();
}

void CCustomUgdRows::takeResults(const QList<CUIDeviceBean>& results)
{
    bool rowsMove = false;
    for (const CUIDeviceBean& result : results) {
        const int position = m_positions.value(result.m_lDevId, -1);
        if (position < 0 || !isSameDevice(m_lstDevice.at(position), result))
            continue;
        CUIDeviceBean& dev = m_lstDevice[position];
        const QString sortedBy = Model::getSortText(m_nSortColumn, dev);
        const bool hasNewTarget = dev.m_strNewVersion != result.m_strNewVersion;
        --m_statusCounts[dev.m_enUpgradeStatus];
        ++m_statusCounts[result.m_enUpgradeStatus];
        takeUpgradeState(dev, result);
        dev.m_nLoginState = result.m_nLoginState;
        if (rowsMove || m_rowsAreStale)
            continue;

        // A new target version may need a wider column, which the table gets with new rows.
        const int row = rowOf(dev.m_lDevId);
        rowsMove = hasNewTarget || (row >= 0) != passesFilter(dev) ||
                   sortedBy != Model::getSortText(m_nSortColumn, dev);
        if (row >= 0 && !rowsMove) {
            m_lstShowDev[row] = dev;
            m_pTableModel->statusChanged(row);
        }
    }
    if (rowsMove)
        filter();
}

void CCustomUgdRows::replaceDev(const CUIDeviceBean& dev)
{
    QList<CUIDeviceBean> devices = m_lstDevice;
    std::replace_if(
        devices.begin(), devices.end(),
        [&](const CUIDeviceBean& listed) { return listed.m_strDevKey == dev.m_strDevKey; }, dev);
    setDevices(devices);
}

int CCustomUgdRows::upgradingCount() const
{
    int count = 0;
    for (auto status = m_statusCounts.cbegin(); status != m_statusCounts.cend(); ++status)
        count += isUpgradeRunning(status.key()) ? *status : 0;
    return count;
}

int CCustomUgdRows::downloadingCount() const
{
    return m_statusCounts[OPERATE_STATUS_DOWNLOADING];
}

QList<CUIDeviceBean> CCustomUgdRows::checkedDevices() const
{
    QList<CUIDeviceBean> checked;
    std::copy_if(m_lstDevice.cbegin(), m_lstDevice.cend(), std::back_inserter(checked),
                 [this](const CUIDeviceBean& dev) { return m_pTableModel->isChecked(dev.m_lDevId); });
    return checked;
}

void CCustomUgdRows::clearChecked()
{
    m_pTableModel->clearChecked();
}

void CCustomUgdRows::slotEditChange(const QString& text)
{
    if (std::exchange(m_strFilter, text) != text)
        filter();
}

void CCustomUgdRows::slotSortColumnChanged(int column, Qt::SortOrder order)
{
    m_nSortColumn = column;
    m_nSortOrder = order;
}

void CCustomUgdRows::onEncTableViewHeaderClicked(int section)
{
    if (section == Model::CheckColumn)
        m_pTableModel->checkAll();
}

bool CCustomUgdRows::passesFilter(const CUIDeviceBean& dev) const
{
    const auto matches = [this](const QString& text) {
        return text.contains(m_strFilter, Qt::CaseInsensitive);
    };
    return m_strFilter.isEmpty() || matches(dev.m_strDevName) || matches(dev.m_strIp) ||
           matches(dev.m_strModel) || matches(dev.m_strSerialNum) || matches(dev.m_strVersion) ||
           matches(Model::getUpgradeStatusText(dev));
}

void CCustomUgdRows::filter()
{
    const auto* view = static_cast<QWidget*>(parent());
    m_rowsAreStale = !view->isVisibleTo(view->window());
    if (m_rowsAreStale)
        return;
    if (m_strFilter.isEmpty()) {
        m_lstShowDev = m_lstDevice;
    } else {
        m_lstShowDev.clear();
        std::copy_if(m_lstDevice.cbegin(), m_lstDevice.cend(), std::back_inserter(m_lstShowDev),
                     [this](const CUIDeviceBean& dev) { return passesFilter(dev); });
    }
    m_pTableModel->sort(m_nSortColumn, m_nSortOrder); // shows the new rows, too
}

int CCustomUgdRows::rowOf(qint64 id)
{
    if (m_rowsById.isEmpty()) {
        for (int row = 0; row < m_lstShowDev.size(); ++row)
            m_rowsById.insert(m_lstShowDev.at(row).m_lDevId, row);
    }
    return m_rowsById.value(id, -1);
}

#include "moc_CCustomUgdRows.cpp"
