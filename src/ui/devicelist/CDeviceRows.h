#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"

#include <QObject>

class CBasicTableModel;
class CBasicTableView;
class CDeviceRegistry;
class CFilterColumn;
class CommonPageWdt;
class QTimer;

/// What the table shows of the device list: filters, pages and sorts it, and knows which rows are checked and
/// which columns are wanted.
class CDeviceRows : public QObject
{
    Q_OBJECT
public:
    CDeviceRows(CBasicTableView* view, CommonPageWdt* pages, const CDeviceRegistry& registry);
    ~CDeviceRows() override;

    const stFilterCondition& filter() const { return m_oFilterCondition; }
    /// Without a new table.
    void setFilter(const stFilterCondition& condition) { m_oFilterCondition = condition; }
    /// Builds the table anew out of the list as it is now.
    void refresh();
    /// The same in a moment, once for many changes.
    void refreshSoon();
    void showCurrentPage();
    /// Those that pass the filter, on all pages.
    QList<CUIDeviceBean>& filteredDevices() { return m_lstFilteredDev; }

    int checkedCount() const;
    /// The checked rows of the page on show, as the list has them now.
    QList<CUIDeviceBean> checkedDevices() const;
    /// The same in the order in which they were checked.
    QList<CUIDeviceBean> devicesAsChecked() const;
    void clearCheckedRows();
    /// The row that was clicked; null when there is none.
    const CUIDeviceBean* currentDevice() const;

    void setTableColumns(const CUICustomMadeBean& choice);
    /// Of everything that can be shown of a device.
    QStringList columnTitles() const;

signals:
    void sigFilteredListChanged();
    void sigCheckedCountChanged(int count);
    void sigUpdateColumn(CUICustomMadeBean& choice);

private slots:
    void slotPageChanged(int firstRow, int pageSize);
    void slotSortColumnChanged(int column, Qt::SortOrder order);
    void onMouseEnterEncView(const QModelIndex& index);
    void onEncTableViewHeaderClicked(int section);
    void slotFilterColumn();
    void slotUpdateFilterColumns();

private:
    void showRows(int firstRow, int count);
    static void loadListItems(CUICustomMadeBean& choice);

    CBasicTableView* m_view;
    CommonPageWdt* m_pages;
    const CDeviceRegistry& m_registry;
    CBasicTableModel* m_pTableModel;
    CFilterColumn* m_pFilterColumn;
    QTimer* m_refreshTimer;

    stFilterCondition m_oFilterCondition;
    QList<CUIDeviceBean> m_lstFilteredDev;
    QList<CUIDeviceBean> m_devList; ///< the page on show
    int m_nSortColumn = 2;
    Qt::SortOrder m_nSortOrder = Qt::AscendingOrder;
};
