#pragma once

#include "CDeviceCache.h"
#include "CDeviceRegistry.h"
#include "CDiscoveryMerge.h"
#include "COwnerTree.h"
#include "CSqlTaskQueue.h"
#include "batch/CBatchRunner.h"

#include <optional>

class CRPXDevLogin;

/// The device list without its window: searches and refreshes it, changes projects, takes what logins and
/// operations tell of devices, and keeps the stored devices in step. Lives on the main thread; the page calls
/// its ticks.
class CDeviceList : public QObject
{
    Q_OBJECT
public:
    /// The platform worker tells which devices belong to each platform. It must outlive the list.
    explicit CDeviceList(CRPXDevLogin* platforms);
    ~CDeviceList() override;

    CDeviceRegistry& registry() { return m_registry; }
    const CDeviceRegistry& registry() const { return m_registry; }
    CBatchRunner& batches() { return m_batches; }
    bool isSavedProject() const { return m_registry.projectId() > CProjectBean::DefaultProject; }

    // Stored devices
    CSqlTaskQueue& sqlTasks() { return m_sqlTasks; }
    /// Calls `next` when all changes so far are written, or the user has been told that they could not be.
    void whenStored(const QObject* context, std::function<void()> next);
    /// Tells the runner how its devices are listed now, and learns from its logins who they are. A batch of
    /// this runner is over only when the changes that its results have made are written.
    void listenTo(CBatchRunner& runner);
    /// Hands the stored devices to the registry as soon as the store has read its file. True only for the
    /// call that does it.
    bool readStoredDevices();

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
    enum SaveResult { Saved, LimitReached, ProjectFull, AddressTaken };
    /// AddressTaken when a device is known by its address only, and the project has a device there that has
    /// told who it is. That one stays as it is.
    SaveResult saveToProject(qint64 id, const QList<CUIDeviceBean>& devices);
    void deleteProjects(const QList<CProjectBean>& projects);
    void remove(const QList<CUIDeviceBean>& devices);
    /// Tells table and title bar that the registry has changed.
    void announceChange();

    // What happens to devices
    /// Takes the status and the login state of a device that somebody works on, and nothing else.
    void updateDevInfo(const CUIDeviceBean& dev);
    /// Shows how an operation stands with the device.
    void setStatus(qint64 id, qint64 status);
    /// Takes from the record with which an operation has ended what that operation sets, as its task tells,
    /// and stores it. A modification shows as running until it is written. Call this before the runner is
    /// given the answer.
    void takeResult(const CUIDeviceBean& result);
    /// Takes what a login tells of the device, successful or not.
    void takeLogin(const CUIDeviceBean& dev);
    /// Prepares a logged-in record for the list: unescapes its texts and moves a recorder's channels out of
    /// it.
    void takeDetails(CUIDeviceBean& dev);
    /// Takes what CUpgradeResults says of devices. How an upgrade has ended is stored, whatever project is on
    /// show, and a stored success goes as soon as the device waits for its next upgrade. True when a listed
    /// status was new.
    bool takeUpgradeStatus(const QList<CUIDeviceBean>& results);
    void changeAddress(const CBatchEditNetAddrBean& row);
    /// Logs the devices in with another user name and password, which the list takes at once.
    /// CDeviceRegistry::typeLogin() says when they are stored.
    BatchPtr edit(const QList<CUIDeviceBean>& devices, const QString& userName, const QString& password);
    /// Logs the devices in to see how they are.
    void relogin(const QList<CUIDeviceBean>& devices);

    // For other pages
    using Answer = std::function<void(CUIDeviceBean& dev)>;
    /// Logs devices in for an upgrade page. Each is logged out when the answer function has returned.
    void loginForUpgrade(const QList<CUIDeviceBean>& devices, bool inBackground, const Answer& answer);
    /// Logs devices in for the capacity page. They stay logged in until that page has them logged out.
    void loginForCapacity(const QList<CUIDeviceBean>& devices, const Answer& answer,
                          const std::function<void(QList<CUIDeviceBean>& loggedIn)>& end);
    /// Finds out what belongs to recorders and platforms.
    void requestChannels(const QList<CUIDeviceBean>& devices,
                         const std::function<void(COwnerTree::Tree& tree)>& answer);

signals:
    void sigRowsChanged();
    /// One device shows another status, now that its change is written.
    void sigStatusChanged();
    void sigUpdateDevCount(int count);

private:
    CUIDeviceBean identified(const CUIDeviceBean& login);
    BatchPtr makeLoginBatch();
    void startLogins(const BatchPtr& batch, const QList<CUIDeviceBean>& devices);
    void saveCache();
    qint64 idOf(const CUIDeviceBean& result) const;
    void takeChannelLogin(COwnerTree& tree, CUIDeviceBean& dev);
    QList<CUIDeviceBean> withIds(QList<CUIDeviceBean> platformDevices) const;

    CSqlTaskQueue m_sqlTasks;
    CDeviceRegistry m_registry;
    CDeviceCache m_cache;
    CDiscoveryMerge m_discovery;
    CBatchRunner m_batches;
    CRPXDevLogin* m_pRpxDevLogin;

    BatchPtr m_searchLogins;
    BatchPtr m_refreshLogins;
    /// Set while answers may still come for devices that were added by hand
    std::optional<CUISearchModeBean> m_identifying;
    /// The new names of devices that were renamed during the running search or refresh, by id
    QHash<qint64, QString> m_namesGivenMeanwhile;
    /// Devices whose status is an operation's, and newer than their login of a search or refresh
    QSet<qint64> m_operatedMeanwhile;
    bool m_storedDevicesRead = false;
    bool m_bSearching = false;
    bool m_bRefreshing = false;
    bool m_bLoginEventsDrained = false; ///< the last tick found no login, and none was handled since

    QMap<qint64, QList<CUIDeviceBean>> m_mapNvrChannel; ///< as the last login of each recorder told
};
