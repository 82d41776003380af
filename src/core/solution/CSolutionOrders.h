#pragma once

#include "CSolutionService.h"
#include "DeviceTree.h"

#include <QJsonObject>

class CSolutionMatch;
class CSolutionRows;

/// Turns chosen rows into batches for the upgrade centre. Each row gets its target version and the address of
/// its package, with one query for each version and one at a time; for an upgrade, channels are then folded
/// into their recorder.
///
/// Platforms and rows that are busy already are left out. A row whose query fails goes on without an address,
/// and the engine gives it its failure.
class CSolutionOrders : public QObject
{
    Q_OBJECT

public:
    CSolutionOrders(const CSolutionMatch& match, CSolutionRows& rows);

    void slotDownloadDev(const QList<CUIDeviceBean>& chosen);
    /// Rows whose package is downloaded go at once, without a query.
    void slotUpgradeDev(const QList<CUIDeviceBean>& chosen);
    /// The rows with this task code that have not been handed over become idle.
    void cancel(int task);
    /// Drops the orders, not yet handed over, of the devices that these results show busy with another page's
    /// work.
    void giveWayTo(const QList<CUIDeviceBean>& results);
    /// Forgets all that has not been handed over, without a signal.
    void clear();
    bool isBusy() const { return !m_lstWaitUrlDev.isEmpty(); }

    /// One record for each device, then one for each recorder of which only channels were chosen. A channel
    /// without a recorder, or without a place in it, fails.
    QList<CUIDeviceBean> groupUpgradeDevs(const QList<CUIDeviceBean>& devices);

signals:
    /// What waits from now on, or no longer: the rows, and in place of channels that are to be upgraded their
    /// recorders.
    void sigOrdered(const QList<CUIDeviceBean>& devices);
    void sigReleased(const QList<CUIDeviceBean>& devices);
    /// Rows have changed, or isBusy() has.
    void sigChanged();
    void sigBatchUpgradeDev(QList<CUIDeviceBean>& devices, int task);

private:
    QList<CUIDeviceBean> accept(const QList<CUIDeviceBean>& chosen, int task);
    QList<CUIDeviceBean> devicesOf(const QList<CUIDeviceBean>& rows) const;
    QList<CUIDeviceBean> withdraw(const std::function<bool(const CUIDeviceBean&)>& isMeant);
    void goOn();
    void queryNext();
    void slotQueryDownloadUrl(const QString& version, const QString& path);
    void handOver(const QList<CUIDeviceBean>& devices);

    const CSolutionMatch& m_match;
    CSolutionRows& m_rows;
    QList<CUIDeviceBean> m_lstWaitUrlDev; ///< the open query is that of the first
    QList<CUIDeviceBean> m_lstReadyDev;
    QJsonObject m_addresses; ///< of packages, by version
    CSolutionService m_service;
};
