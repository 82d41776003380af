#pragma once

#include "model/CChannelBean.h"
#include "model/CUIDeviceBean.h"
#include "model/Records.h"

#include <QMap>
#include <QStringList>
#include <QWidget>

#include <memory>

class CAddDevices;
class CAddressChange;
class CAdvCfgDlg;
class CBasicCfgDlg;
class CBatchRunner;
class CDeviceCommands;
class CDeviceList;
class CDeviceRows;
class CFileCommands;
class CPageOverlay;
class CPageWorkers;
class CRowCommands;
class CSearchCfg;
class CSettingsCommands;
class QTimer;
struct stSqlTask;

namespace Ui
{
class CBasicMainWgt;
}

/// The device list: the page where installers search, see every device of a project with its state and start
/// whatever they do to devices. It keeps the list for the whole program; other pages ask it for devices, let
/// it log devices in and tell it of new states.
class CBasicMainWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CBasicMainWgt(QWidget* parent = nullptr);
    ~CBasicMainWgt() override;

    // Devices
    /// Every device of the project on show, by id.
    QMap<qint64, CUIDeviceBean> getDevMap() const;
    /// The same devices, without a copy of each.
    QList<CUIDeviceBean> listedDevices() const;
    /// Gives records that were copied earlier the address and login that their devices are listed with now.
    void bringUpToDate(QList<CUIDeviceBean>& devices) const;
    /// The devices that pass the filter, on all pages of the table. The list lives as long as the page.
    QList<CUIDeviceBean>& getFilteredDevList();
    /// Takes what the record's last operation has set.
    void updateDevInfo(CUIDeviceBean& dev);
    /// Learns from another page's logins who the devices are. Its batches, whose results come here, are over
    /// only when their changes are written.
    void listenTo(CBatchRunner& runner);
    /// Catches up with a database that could not be read at the start.
    void readStoredDevices();
    /// True while changes wait for a database that didn't take them.
    bool hasUnsavedChanges() const;
    /// True when the default project lists a device that no saved project holds.
    bool hasUnsavedDevices() const;
    /// True while devices are logged in or changed for the user, who waits for the result.
    bool isOperating() const;

    // Settings dialogs, on this page's own logins and engine. No button of the page leads here.
    /// Both open a new dialog for the checked devices. Once it is open, the page deletes it with its batch.
    void connectBasicCfgDlg(CBasicCfgDlg* dialog);
    void connectAdvCfgDlg(CAdvCfgDlg* dialog);
    /// The dialog sends and hears nothing more. Its batch lasts until it is cancelled.
    void disconnectBasicCfgDlg(CBasicCfgDlg* dialog);
    void disconnectAdvCfgDlg(CAdvCfgDlg* dialog);

    // Settings files, as in the configuration centre. No button of the page leads here either.
    /// Opens the file dialog for the checked devices. The kind is a CSettingsFiles::Kind.
    void startImportExport(int kind);
    /// Both send a logged-in device what the file last read has for it, and log it out.
    void applyDevNameImport(CUIDeviceBean& dev);
    void applyOsdImport(CUIDeviceBean& dev);
    /// The online channels of a logged-in device. Tells the user when it has no login.
    QList<CChannelBean> getRecorderChannelList(CUIDeviceBean& dev);
    QList<CChannelBean> getDisplayChannelList(CUIDeviceBean& dev) { return getRecorderChannelList(dev); }

    // Projects
    qint64 getCurProjectId() const;
    void switchProject(qint64 projectId);
    /// sigDeleteProFinished() follows when no device belongs to them any more.
    void deleteProjects(const QList<CProjectBean>& projects);
    /// Remembers the devices that "Save Device" is about: the checked ones of the default project, or all of
    /// it. Returns how many they are.
    int prepareSaveDevList();

    // Filter and columns
    void setFilterCondition(const stFilterCondition& condition);
    /// Applies a filter that the user has changed, and unchecks all rows.
    void applyFrameFilter(const stFilterCondition& condition);
    void updateBasicColumn(const CUICustomMadeBean& choice);

    /// True when each device is a front-end device, a recorder or of an extra type.
    static bool isAllDevTypeSupported(const QList<CUIDeviceBean>& devices, const QSet<qint64>& extraTypes);

signals:
    // The list
    void sigUpdateDevCount(int count);
    void sigFilteredListChanged();
    /// The rows have lost their checks; other pages drop theirs too.
    void sigDeleteDev();
    /// The page has dropped its work because all its devices are going, as with a change of the project.
    void sigActivityStopped();
    void sigUpdateColumn(CUICustomMadeBean& choice);
    void sigSaveDefaultProject();
    void sigDeleteProFinished(QList<CProjectBean>& projects);
    /// These recorders have been logged in and have told which cameras they have, in m_lstChannel.
    void sigCamerasRead(const QList<CUIDeviceBean>& recorders);

    // Answers to pages that let devices be logged in
    void sigCheckUpgrade(CUIDeviceBean& dev);
    void sigGetUgdCheckInfoFinish(CUIDeviceBean& dev);
    void sigUpdateDevChannelFinished(QMap<QStringList, QList<CUIDeviceBean>>& devicesByOwner);
    void sigLoginAllResultCap(CUIDeviceBean& dev);
    void sigloginResultCap(QList<CUIDeviceBean>& devices);

    /// The result of one device of an address change.
    void sigModifyIPResult(CBatchEditNetAddrBean& row);

    // To the page's logout worker and overlay
    void sigLogout(CUIDeviceBean& dev);
    void sigUpProgress(int percent);

    // The page never emits these signals.
    void sigDelUgdWaitDev(QList<CUIDeviceBean>& devices);
    void sigDevMatain(QList<CUIDeviceBean>& devices);
    void sigDevMtnSelectedDevList(QList<CUIDeviceBean>& devices);
    void sigSyncFilter(stFilterCondition condition);

public slots:
    // For other pages
    void slotRefreList();
    void slotCfgFinishRefresh();
    /// Saves the devices that prepareSaveDevList() has counted.
    void slotSaveToPro(qlonglong projectId);
    void slotUpdateDevList(CUIDeviceBean& dev);
    void slotUpdateDevState(const CUIDeviceBean& dev);
    void slotSyncDevUpgradeStatus(QList<CUIDeviceBean>& devices);
    void slotRelationModifyIPSuccess(CBatchEditNetAddrBean& row);
    void slotCapLogin(QList<CUIDeviceBean>& devices, ULONG kind);
    void slotCapResult(CUIDeviceBean& dev);
    void slotCusUgdBatchLoginDev(QList<CUIDeviceBean>& devices, bool inBackground = false);
    void slotUpdateDevChannelInfo(QList<CUIDeviceBean>& devices);
    void slotFilter(stFilterCondition condition);
    void slotSyncFilter(stFilterCondition condition);
    void slotAddDevice(QList<CUIDeviceBean>& devices);

    // Buttons and menus
    void slotRefreshBtnClicked();
    void slotSearchBtnClicked();
    void slotSearchSettingClicked();
    void slotManualBtnClicked();
    void slotEditBtnClicked();
    void slotDeleteBtnClicked();
    void slotClearBtnClicked();
    void on_oPswdManageBtn_clicked();
    void on_oExportBtn_clicked();
    void slotRestart();
    void slotEasyRestore();
    void slotAllRestore();
    void slotMaintain();
    void slotMdfIPBtnClicked();
    void slotImportMdfIP();

    // Settings dialogs
    void slotBasicStartBatch();
    void slotAdvStartBatch();
    void slotCancelBaiscBatch();
    void slotCancelAdvBatch();

    // Settings files
    void slotImportDeviceName(const QString& path, QList<CUIDeviceBean>& devices);
    void slotImportOSDCfg(const QString& path, QList<CUIDeviceBean>& devices);
    void slotGetDevCapFinished(const QString& ip, const QPair<QString, bool>& element);
    void slotExportServerCfgResult(bool succeeded, CUIDeviceBean& dev, void* record);

    // The row that was clicked
    void onDetails();
    void onRemote();
    void onCloudServe();
    void slotPreviewBtnClicked();

    // Timers
    void slotUptDcvDevTOut();
    void slotCheckSearchTOut();
    void slotCheckRefreshTOut();
    void slotUpdateProbeData();
    void slotDealWithLoginedEvent();

    // Overlay
    void showWaitDlg(bool stopBtn, bool progress);
    void showWaitDlg(bool stopBtn);
    void showWaitDlg();
    void hideWaitDlg();
    void slotCancelTask();

    // Results of the workers
    void slotTaskFinished();
    void slotUpdateDeviceCfgStatus(CUIDeviceBean& dev);
    void slotDevCfgFinished(CUIDeviceBean& dev, bool succeeded);
    void slotMdfPswdFinished(bool anySucceeded, QString newPassword, ULONG devType);
    void slotModifyIPResult(CBatchEditNetAddrBean& row);
    void slotExecuteSqlFinished(const stSqlTask& task);

protected:
    void resizeEvent(QResizeEvent* event) override;
    /// Copies the cell under the mouse.
    void keyPressEvent(QKeyEvent* event) override;

private:
    void initButtons();
    void initMenu();
    void connectForm();
    void connectWorkers();
    void connectParts();

    CSettingsCommands& settingsCommands();
    CFileCommands& fileCommands();
    bool isBusy();
    void startSearch();
    void stopPageActivity();
    void showSaveResult(bool stored);

    std::unique_ptr<Ui::CBasicMainWgt> ui;
    // The order matters: each part uses those declared before it.
    std::unique_ptr<CPageWorkers> m_workers;
    std::unique_ptr<CDeviceList> m_list;
    std::unique_ptr<CDeviceRows> m_rows;
    std::unique_ptr<CPageOverlay> m_overlay;
    std::unique_ptr<CRowCommands> m_rowCommands;
    std::unique_ptr<CDeviceCommands> m_commands;
    std::unique_ptr<CAddDevices> m_addDevices;
    std::unique_ptr<CAddressChange> m_addressChange;
    std::unique_ptr<CSettingsCommands> m_settings; ///< made at its first use
    std::unique_ptr<CFileCommands> m_files;        ///< made at its first use

    CSearchCfg* m_pSearchCfg;
    CUISearchModeBean m_oSearchMode;
    stFilterCondition m_oFilterCondition;
    QTimer* m_pUptDcvDevTimer;
    QTimer* m_pCheckSearchTimer;
    QTimer* m_pCheckRefreshTimer;
    QTimer* m_pProbeTimer;
    QTimer* m_pLoginEventTimer;
    QList<CUIDeviceBean> m_camerasRead; ///< for sigCamerasRead(), at the end of the tick
    bool m_bTaskCancelled = false;      ///< the user has stopped the running logins
    QList<CUIDeviceBean> m_toSave;
    QString m_saveError; ///< why not all devices have been saved into the project; empty when they have
};
