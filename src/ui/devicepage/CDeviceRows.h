#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"

#include <QObject>

#include <functional>
#include <optional>

class CBasicTableModel;
class CBasicTableView;
class CFilterColumn;
class CommonPageWdt;
class QTimer;

/// What a page's table shows of its devices: pages and sorts them, and knows which rows are checked and which
/// columns are wanted.
class CDeviceRows : public QObject
{
    Q_OBJECT
public:
    struct Source {
        /// The devices to show, on all pages of the table.
        std::function<QList<CUIDeviceBean>()> rows;
        /// A device as it is now, which may be newer than its row.
        std::function<std::optional<CUIDeviceBean>(qint64 id)> find;
    };

    CDeviceRows(CBasicTableView* view, CommonPageWdt* pages, int tableType, Source source);
    ~CDeviceRows() override;

    /// Builds the table anew out of the source.
    void refresh();
    /// Builds the table anew in a moment, once for many changes.
    void refreshSoon();
    void showCurrentPage();
    /// The next table begins with the first row of the first page.
    void rewind();
    /// The devices of all pages of the table.
    QList<CUIDeviceBean>& filteredDevices() { return m_lstFilteredDev; }

    int checkedCount() const;
    /// The checked rows of the page on show, as the source has them now.
    QList<CUIDeviceBean> checkedDevices() const;
    /// The checked rows in the order in which they were checked.
    QList<CUIDeviceBean> devicesAsChecked() const;
    void clearCheckedRows();
    /// The row that was clicked; null when there is none.
    const CUIDeviceBean* currentDevice() const;

    void setTableColumns(const CUICustomMadeBean& choice);
    /// The titles of all columns that tell of a device, shown or not.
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
    const Source m_source;
    CBasicTableModel* m_pTableModel;
    CFilterColumn* m_pFilterColumn;
    QTimer* m_refreshTimer;

    QList<CUIDeviceBean> m_lstFilteredDev;
    QList<CUIDeviceBean> m_devList; ///< the page on show
    int m_nSortColumn = 2;
    Qt::SortOrder m_nSortOrder = Qt::AscendingOrder;
};
