#pragma once

#include "model/CUIDeviceBean.h"

#include <QHash>
#include <QObject>

class CCustomUgdTableModel;
class CCustomUgdTableView;

/// The devices of the custom upgrade page and the rows that its table shows of them. A result changes its own
/// row only, unless the search or the order of the table depends on results.
class CCustomUgdRows : public QObject
{
    Q_OBJECT

public:
    /// Gives the view its model, and becomes its child.
    explicit CCustomUgdRows(CCustomUgdTableView* view);

    const QList<CUIDeviceBean>& devices() const { return m_lstDevice; }
    /// An empty record for an id that is not listed.
    CUIDeviceBean device(qint64 id) const { return m_lstDevice.value(m_positions.value(id, -1)); }
    void setDevices(const QList<CUIDeviceBean>& devices);
    void takeResults(const QList<CUIDeviceBean>& results);
    void replaceDev(const CUIDeviceBean& dev);
    int upgradingCount() const;
    int downloadingCount() const;

    /// In the order of the devices; those that the search hides are among them.
    QList<CUIDeviceBean> checkedDevices() const;
    void clearChecked();

public slots:
    void slotEditChange(const QString& text);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private slots:
    void slotSortColumnChanged(int column, Qt::SortOrder order);
    void onEncTableViewHeaderClicked(int section);

private:
    bool passesFilter(const CUIDeviceBean& dev) const;
    void filter();
    /// -1 for a device that the search hides.
    int rowOf(qint64 id);

    QList<CUIDeviceBean> m_lstDevice;
    QList<CUIDeviceBean> m_lstShowDev;
    QHash<qint64, int> m_positions; ///< in m_lstDevice, by id
    QHash<qint64, int> m_rowsById;  ///< empty until it is needed after a change of the rows
    QHash<qint64, int> m_statusCounts;
    CCustomUgdTableModel* m_pTableModel;
    bool m_rowsAreStale = false; ///< the page is hidden, and its rows are made when it is shown
    QString m_strFilter;
    int m_nSortColumn;
    Qt::SortOrder m_nSortOrder = Qt::AscendingOrder;
};
