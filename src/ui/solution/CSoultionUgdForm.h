#pragma once

#include "CUpgradeWizard.h"
#include "solution/CSolutionLoader.h"
#include "solution/CSolutionOrders.h"
#include "solution/CSolutionRows.h"

#include <QTimer>
#include <QWidget>

class CSolutionMainView;
class CUgdDownload;
class CUgdUpdateCase;
class CUpgradeCheck;
class QStackedLayout;
class WaitWidget;

/// The solution page: brings a project's devices to the versions that were tested together. It shows the
/// wizard until the project has a solution, and the main view from then on. It connects these and its dialogs
/// to core/solution; downloads and upgrades are the upgrade centre's work.
class CSoultionUgdForm : public QWidget
{
    Q_OBJECT

public:
    explicit CSoultionUgdForm(const QString& projectName, QWidget* parent = nullptr);

    // From the upgrade centre
    void setDevList(const QList<CUIDeviceBean>& devices);
    /// These recorders have told which cameras they have, whoever has asked them.
    void takeCameraVersions(const QList<CUIDeviceBean>& recorders);
    /// Forgets the solution and the rows of the previous project, and ends what was being asked for it.
    void setCurProName(const QString& name);
    void renameProject(const QString& name);
    /// Shows the view that the project needs, and loads the list of solutions and the project's own.
    void updateSolutionInfo();
    void updateDevStatus(const QList<CUIDeviceBean>& results);
    /// The centre has taken these devices out of its queue.
    void cancelWaitUpgrade(const QList<CUIDeviceBean>& devices);
    void cancelWaitDownload(const QList<CUIDeviceBean>& devices);
    void setUpgradeFinished(bool finished);
    void setDownloadFinished(bool finished);
    void showDownloadResult(const QString& listPath, QList<CUIDeviceBean> devices);
    /// A scheduled upgrade begins, perhaps one that was ordered before the program started.
    void addUgdTaskDevs(const QList<CUIDeviceBean>& devices);
    /// The answer to sigUpdateDevChnList.
    void slotDevChnUpdate(const DeviceTree& answer);

signals:
    void sigBatchUpgradeDev(QList<CUIDeviceBean>& devices, int task);
    /// Asks what stands below these recorders and platforms.
    void sigUpdateDevChnList(QList<CUIDeviceBean>& owners);
    /// The user has ordered these devices, or channels of these recorders, and they wait from now on.
    void sigOrdered(const QList<CUIDeviceBean>& devices);
    /// These orders have been taken back before sigBatchUpgradeDev.
    void sigReleased(const QList<CUIDeviceBean>& devices);

private:
    void connectViews();
    void connectWork();
    void showMainView();
    void showOverlay();

    // The solution
    void takeProfiles(const QList<stSolutionProfile>& profiles);
    void takeNoProfiles();
    void takeCase(CSolutionLoader::TableResult result);
    void takeLatest(CSolutionLoader::LatestResult result);
    void showCase();
    void loadStoredCase();
    void rematchUgdDevs();
    void slotModifyCaseClicked();
    void slotWizardOperType(CUpgradeWizard::Operation operation);
    void takeSavedCase();
    void takeMode(UpgradeMode mode);
    void slotUgdModeChangedFromCase();
    void reevaluateRows(bool onlyFailures = false);

    // Checks for updates
    void slotCheckUgdClicked();
    void slotCheckUpdatesFromGetLatestVer();
    void offer(CUpgradeCheckList* list, const QList<CUIDeviceBean>& devices);
    void showOffer(DeviceTree tree);

    // Downloads and upgrades
    void order(const CUpgradeCheckList* list, const QList<CUIDeviceBean>& chosen, int task);
    void followOrders();
    void handOver(QList<CUIDeviceBean>& devices, int task);
    void cancelWaiting(int task);
    void setFinished(int task, bool finished);
    void checkEnableCtrls();

    CSolutionMatch m_match;
    CSolutionRows m_rows;
    CSolutionLoader m_loader{m_match};
    CSolutionOrders m_orders{m_match, m_rows};

    QStackedLayout* m_views;
    CUpgradeWizard* m_pWizard;
    CSolutionMainView* m_mainView;
    CUpgradeCheck* m_pUpgradeCheckDlg;
    CUgdUpdateCase* m_pUpdateCaseDlg;
    CUgdDownload* m_pDownloadDlg;
    WaitWidget* m_pWaitWidget;

    CUpgradeCheckList* m_waitingList = nullptr; ///< the list that waits for channels
    QList<CUIDeviceBean> m_offered;             ///< the devices that it is to show
    QSet<int> m_runningTasks;                   ///< the task codes that the centre is working on
    QTimer m_unlockTimer;
    bool m_opensEditor = false;      ///< as soon as the list of solutions is there
    bool m_rowsFollowEditor = false; ///< their targets come from a choice that may yet be cancelled
    bool m_isHandingOver = false;
    bool m_bNeedReload = false; ///< the rows of a project that was left in the middle of its work
};
