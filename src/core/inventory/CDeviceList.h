#pragma once

#include "CDeviceCache.h"
#include "CDeviceRegistry.h"
#include "CDiscoveryMerge.h"
#include "COwnerTree.h"
#include "CSqlTaskQueue.h"
#include "batch/CBatchRunner.h"

#include <QTimer>

class CRPXDevLogin;

/// The device list without its window: searches and refreshes it, changes projects, takes what logins and
/// operations tell of devices, and keeps the stored devices in step. Lives on the main thread; the page calls
/// its ticks.
class CDeviceList : public QObject
{
    Q_OBJECT
public:
    /// The platforms' worker knows which devices belong to them. It must live longer.
    explicit CDeviceList(CRPXDevLogin* platforms);
    ~CDeviceList() override;

    CDeviceRegistry& registry() { return m_registry; }
    const CDeviceRegistry& registry() const { return m_registry; }
    CBatchRunner& batches() { return m_batches; }
    bool isSavedProject() const { return m_registry.projectId() > CProjectBean::DefaultProject; }

    // Stored devices
    void addSqlTask(const stSqlTask& task) { m_sqlTasks.add(task); }
    void addSqlTask(int kind, const QList<CUIDeviceBean>& devices);
    /// Stores the device's record with others that change at about the same time.
    void storeSoon(const CUIDeviceBean& dev);
    CSqlTaskQueue& sqlTasks() { return m_sqlTasks; }
    /// Reads what searches and additions have to recognise.
    void readStoredDevices();

    // Search and refresh. Both end by themselves, once their last login is in.
    bool isSearching() const { return m_bSearching; }
    bool isRefreshing() const { return m_bRefreshing; }
    void startSearch(const CUISearchModeBean& settings);
    void startRefresh(const QList<CUIDeviceBean>& devices);
    /// Asks the addresses of devices that were added by hand what they are.
    void identify(const CUISearchModeBean& settings);
    void mergeFound();
    void handleLogins();
    /// Ends the search, or the refresh, when its last login is in. True when it has just ended.
    bool endSearch();
    bool endRefresh();
    /// Ends whatever the page does with devices. Their logins end in the background.
    void stop();

    // Projects
    void showProject(qint64 id);
    enum SaveResult { Saved, LimitReached, ProjectFull };
    SaveResult saveToProject(qint64 id, const QList<CUIDeviceBean>& candidates);
    void deleteProjects(const QList<CProjectBean>& projects);
    void remove(const QList<CUIDeviceBean>& devices);
    /// Tells table and title bar that the registry has changed.
    void announceChange();

    // What happens to devices
    /// The record of a device that somebody has worked on. Its projects stay those of the list.
    void updateDevInfo(const CUIDeviceBean& dev);
    /// Takes the record with which an operation has ended.
    void takeResult(const CUIDeviceBean& dev);
    /// Takes what a login tells of the device, successful or not.
    void takeLogin(const CUIDeviceBean& dev);
    /// Makes a record out of a login's that can be listed: the channels of a recorder are kept apart.
    void takeDetails(CUIDeviceBean& dev);
    /// Takes the upgrade states that another page reports. True when one was new.
    bool takeUpgradeStatus(const QList<CUIDeviceBean>& devices);
    void changeAddress(const CBatchEditNetAddrBean& row);
    /// Logs the devices in with another user name and password, which the list takes at once.
    BatchPtr edit(const QList<CUIDeviceBean>& devices, const QString& userName, const QString& password);
    /// Logs the devices in to see how they are.
    void relogin(const QList<CUIDeviceBean>& devices);

    // For other pages
    using Answer = std::function<void(CUIDeviceBean& dev)>;
    /// Logs devices in for an upgrade page. Each is logged out when the answer function has returned.
    void loginForUpgrade(const QList<CUIDeviceBean>& devices, const Answer& answer);
    /// Logs devices in for the capacity page. They stay logged in until that page has them logged out.
    void loginForCapacity(const QList<CUIDeviceBean>& devices, const Answer& answer,
                          const std::function<void(QList<CUIDeviceBean>& loggedIn)>& end);
    /// Finds out what belongs to recorders and platforms.
    void requestChannels(const QList<CUIDeviceBean>& devices,
                         const std::function<void(COwnerTree::Tree& tree)>& answer);

signals:
    void sigRowsChanged();
    void sigUpdateDevCount(int count);

private:
    BatchPtr makeLoginBatch();
    void saveCache();
    void takeChannelLogin(COwnerTree& tree, CUIDeviceBean& dev);
    QList<CUIDeviceBean> withIds(QList<CUIDeviceBean> platformDevices) const;
    void storeChanges();

    CDeviceRegistry m_registry;
    CSqlTaskQueue m_sqlTasks;
    CDeviceCache m_cache;
    CDiscoveryMerge m_discovery;
    CBatchRunner m_batches;
    CRPXDevLogin* m_pRpxDevLogin;

    BatchPtr m_searchLogins;
    BatchPtr m_refreshLogins;
    bool m_bSearching = false;
    bool m_bRefreshing = false;
    bool m_bLoginEventsDrained = false; ///< the last tick found no login, and none was handled since

    QMap<qint64, QList<CUIDeviceBean>> m_mapNvrChannel; ///< as the last login of each recorder told
    QList<CUIDeviceBean> m_lstChanged;                  ///< not stored yet
    QTimer m_storeTimer;
};
