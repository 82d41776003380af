#pragma once

#include "model/CSubject.h"
#include "model/CUIDeviceBean.h"
#include "upgrade/CUpgParamCfg.h"

#include <QMap>
#include <QReadWriteLock>
#include <QWidget>

#include <memory>

class CCustomUgdForm;
class CUpgradeDispatch;

/// The upgrade centre. It is never on show itself: its two pages stand among those of the main window. It
/// connects them to CUpgradeDispatch and to the device list, which logs devices in for them, and it asks the
/// user what the dispatch can't decide.
class CUpgradeCenterForm : public QWidget, public IObserver<CUIDeviceBean>
{
    Q_OBJECT

public:
    enum Page { Solution = 1, Custom = 2 };
    using ChannelMap = QMap<QStringList, QList<CUIDeviceBean>>;

    explicit CUpgradeCenterForm(QWidget* parent = nullptr);
    ~CUpgradeCenterForm() override;

    /// Null for a page that this edition doesn't have.
    QWidget* getUgdWidget(int page) const;
    void setDevInfoMap(const QMap<qint64, CUIDeviceBean>& devices);
    /// The same for a list in the order of the ids, which is shared and not copied.
    void setDevInfoList(const QList<CUIDeviceBean>& devices);
    /// Ends what is scheduled, queued or being checked. The program starts in the default project, so the
    /// first switch spares a task from its last run.
    void setCurrentProject(qint64 projectId, const QString& projectName);
    /// The current project has another name; everything goes on.
    void renameProject(const QString& projectName);
    /// Ends what is scheduled, queued or being checked, whatever project it belongs to.
    void cancelAllTasks();
    void refreshSolutionInfo(int page);
    /// Takes up the upgrade task that was waiting for its time when the program ended.
    void loadUpgradeTask();

    using QWidget::update;
    /// Keeps the record under its address. May be called from any thread.
    void update(CUIDeviceBean& dev) override;

signals:
    /// A hint for the title bar: see CTitleFrame::slotUgdParamChanged().
    void sigUgdParamChanged(int state, const QString& argument);

    // To the device list, and its answers
    /// Answered through the argument.
    void sigGetListed(QList<CUIDeviceBean>& devices);
    /// The pages have had their rows since they were opened, and a change may have ended meanwhile.
    void sigBringUpToDate(QList<CUIDeviceBean>& devices);
    void sigSyncDevStatusToSql(QList<CUIDeviceBean>& devices);
    void sigUpdateDevChnList(QList<CUIDeviceBean>& devices);
    void sigBatchLoginDev(QList<CUIDeviceBean>& devices, bool inBackground);
    void sigCheckUpgrade(CUIDeviceBean& dev);
    void sigGetUgdCheckInfoFinish(CUIDeviceBean& dev);

    // To the solution page. Each is named after the page's function that takes it.
    void sigSolutionSetDevList(const QList<CUIDeviceBean>& devices);
    void sigSolutionTakeCameraVersions(const QList<CUIDeviceBean>& recorders);
    void sigSolutionUpdateSolutionInfo();
    void sigSolutionSetCurProName(const QString& name);
    void sigSolutionRenameProject(const QString& name);
    void sigSolutionUpdateDevStatus(QList<CUIDeviceBean>& results);
    void sigSolutionSetUpgradeFinished(bool finished);
    void sigSolutionSetDownloadFinished(bool finished);
    void sigSolutionShowDownloadResult(const QString& listPath, QList<CUIDeviceBean>& devices);
    void sigSolutionCancelWaitUpgrade(QList<CUIDeviceBean>& devices);
    void sigSolutionCancelWaitDownload(QList<CUIDeviceBean>& devices);
    void sigSolutionAddUgdTaskDevs(QList<CUIDeviceBean>& devices);
    void sigSolutionDevChnUpdate(const CUpgradeCenterForm::ChannelMap& devicesByOwner);

public slots:
    void slotUpdateDevChannelFinished(QMap<QStringList, QList<CUIDeviceBean>>& devicesByOwner);
    void slotCancelUgdTask();
    void slotCancelDwnTask();
    void slotUpParamChanged(CUpgParamCfg param);
    void slotGetUpParam(CUpgParamCfg& param);
    /// True while an upgrade runs or waits. A scheduled task only counts when it could not be stored.
    void slotGetUpgradeStatus(bool& isUpgrading);
    /// True while all that there is to upgrade is a task that the first switch of projects spares.
    void slotOutlastsSwitch(bool& outlasts);

    // From the pages
    void slotBatchLoginDev(QList<CUIDeviceBean>& devices, bool inBackground);
    void slotDeviveUpgrade(QList<CUIDeviceBean>& devices);
    /// A solution's upgrade (task code 41) or download (42).
    void slotBatchUpgradeDev(QList<CUIDeviceBean>& devices, int task);

private:
    void connectDispatch();
    void connectCustomPage();
    void addSolutionPage();
    void slotRefreshUpgradeStatus(QList<CUIDeviceBean>& results);
    void slotCheckDwdFinish(const QString& listPath, QList<CUIDeviceBean> devices, int task);
    void cancelOpenWork();
    void askToCancelUpgrades();
    bool confirmCancel();

    std::unique_ptr<CUpgradeDispatch> m_dispatch;
    QWidget* m_pSolutionForm = nullptr;
    CCustomUgdForm* m_pCustomForm;
    QList<CUIDeviceBean> m_lstDevInfo;
    QString m_strProName;
    bool m_hasSwitched = false;
    /// The custom page's open requests for channels, each as the ids of its recorders.
    QList<QSet<qint64>> m_channelRequests;
    qint64 m_lNextChnId = 100000;

    QReadWriteLock m_lockObserved;
    QMap<QString, CUIDeviceBean> m_mapObserved;
};
