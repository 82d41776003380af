#pragma once

#include "model/CUIDeviceBean.h"

#include <QWidget>

class ColumnWidths;
class CUgdWgtTableView;
class CUICustomMadeBean;
class CVTTableModel;

/// A tab of the older upgrade page: a table of devices that keeps its sort order. No page shows it.
class CUgdTabWgt : public QWidget
{
    Q_OBJECT

public:
    /// The optional columns that a tab starts with: version, MAC address and serial number.
    static CUICustomMadeBean defaultColumns();

    void setDevList(const QList<CUIDeviceBean>& devices);
    void addDevice(const CUIDeviceBean& dev);
    void setColumns(const CUICustomMadeBean& columns);
    void setSortColumn(int column, int order);
    /// The checked devices in the order of their rows.
    void getSelected(QList<CUIDeviceBean>& out) const;
    void clearChecked();

signals:
    void sigSortChanged(int column, Qt::SortOrder order);
    void sigChangeSelect();

protected:
    CUgdTabWgt(const QString& tableName, QWidget* parent);

private:
    void slotSortColumnChanged(int column, Qt::SortOrder order);
    void showRows();

    QList<CUIDeviceBean> m_lstDev;
    CUgdWgtTableView* m_view;
    CVTTableModel* m_pModel;
    ColumnWidths* m_widths;
    int m_nSortColumn;
    Qt::SortOrder m_nSortOrder = Qt::AscendingOrder;
};

/// The tab "Local Upgrade".
class CUgdOfflineWgt : public CUgdTabWgt
{
public:
    explicit CUgdOfflineWgt(QWidget* parent = nullptr) : CUgdTabWgt("oOfflineTbv", parent) {}
};

/// The tab "Online Upgrade".
class CUgdOnlineWgt : public CUgdTabWgt
{
public:
    explicit CUgdOnlineWgt(QWidget* parent = nullptr) : CUgdTabWgt("oOnlineTbv", parent) {}
};
