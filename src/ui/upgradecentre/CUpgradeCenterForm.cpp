#include "CUpgradeCenterForm.h"

#include "CCustomUgdForm.h"
#include "base/CCustomizedProduct.h"
#include "base/Common.h"
#include "inventory/DeviceResults.h"
#include "model/DeviceAddress.h"
#include "projects/Projects.h"
#include "solution/CSolutionSettings.h"
#include "solution/CSoultionUgdForm.h"
#include "store/CDevManager.h"
#include "upgrade/CUpgradeDispatch.h"
#include "widgets/Messages.h"

#include <algorithm>

namespace
{

QSet<qint64> idsOf(const QList<CUIDeviceBean>& devices)
{
    QSet<qint64> ids;
    for (const CUIDeviceBean& dev : devices)
        ids.insert(dev.m_lDevId);
    return ids;
}

QString defaultProjectName()
{
    CProjectBean project;
    project.m_lProId = CProjectBean::DefaultProject;
    return shownProjectName(project);
}

} // namespace

CUpgradeCenterForm::CUpgradeCenterForm(QWidget* parent)
    : QWidget(parent), m_dispatch(std::make_unique<CUpgradeDispatch>()),
      m_pCustomForm(new CCustomUgdForm(this)), m_strProName(defaultProjectName())
{
    connectDispatch();
    connectCustomPage();
    if (!CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized)
        addSolutionPage();
}

CUpgradeCenterForm::~CUpgradeCenterForm()
{
    // Results that have come are stored, although nobody will see them any more.
    m_dispatch->results().flush();
}

void CUpgradeCenterForm::connectDispatch()
{
    using Centre = CUpgradeCenterForm;
    using Dispatch = CUpgradeDispatch;
    Dispatch* const work = m_dispatch.get();
    connect(this, &Centre::sigCheckUpgrade, work, &Dispatch::takeLogin);
    connect(work, &Dispatch::sigBatchLoginDev, this, &Centre::sigBatchLoginDev);
    connect(work, &Dispatch::sigGetListed, this, &Centre::sigGetListed);
    connect(work, &Dispatch::sigUgdParamChanged, this, &Centre::sigUgdParamChanged);
    connect(&work->results(), &CUpgradeResults::sigResults, this, &Centre::slotRefreshUpgradeStatus);

    // What opens a message box waits until the dispatch has finished its step.
    connect(work, &Dispatch::sigCheckDwdFinish, this, &Centre::slotCheckDwdFinish, Qt::QueuedConnection);
    connect(work, &Dispatch::sigWindowClosed, this, &Centre::askToCancelUpgrades, Qt::QueuedConnection);
    const auto tellNothingToDownload = [this](bool cloudFailed) {
        showWarning(frontWindow(this), cloudFailed
                                           ? tr("Exception occurred while connecting to the cloud server.")
                                           : CMaintainThread::tr("Already the latest version."));
    };
    connect(work, &Dispatch::sigNothingToDownload, this, tellNothingToDownload, Qt::QueuedConnection);
    const auto tellNotStored = [this] {
        showWarning(frontWindow(this),
                    tr("The upgrade task could not be saved. Keep the program open until it has run."));
    };
    connect(work, &Dispatch::sigTaskNotStored, this, tellNotStored, Qt::QueuedConnection);
    const auto tellWindowMissed = [this] {
        showWarning(frontWindow(this), tr("The time window for upgrades is over. Nothing will be upgraded."));
    };
    connect(work, &Dispatch::sigWindowMissed, this, tellWindowMissed, Qt::QueuedConnection);
    const auto tellLeftOut = [this] {
        showWarning(frontWindow(this), tr("The time window for upgrades is over. The devices that were still "
                                          "waiting have not been upgraded."));
    };
    connect(work, &Dispatch::sigUpgradesLeftOut, this, tellLeftOut, Qt::QueuedConnection);

    connect(work, &Dispatch::sigSolutionUpgradeCancelled, this, &Centre::sigSolutionCancelWaitUpgrade);
    connect(work, &Dispatch::sigSolutionDownloadCancelled, this, &Centre::sigSolutionCancelWaitDownload);
    connect(work, &Dispatch::sigScheduledSolutionStarted, this, &Centre::sigSolutionAddUgdTaskDevs);
    connect(work, &Dispatch::sigSolutionUpgradeFinished, this, &Centre::sigSolutionSetUpgradeFinished);
}

void CUpgradeCenterForm::connectCustomPage()
{
    using Centre = CUpgradeCenterForm;
    using Page = CCustomUgdForm;
    Page* const page = m_pCustomForm;
    connect(page, &Page::sigDeviceUpgrade, this, &Centre::slotDeviveUpgrade);
    connect(page, &Page::sigBatchLoginDev, this, &Centre::slotBatchLoginDev);
    connect(page, &Page::sigUpParamChanged, this, &Centre::slotUpParamChanged);
    connect(page, &Page::sigGetUpParam, this, &Centre::slotGetUpParam);
    connect(page, &Page::sigUpdateDevChnList, this, [this](QList<CUIDeviceBean>& recorders) {
        m_channelRequests.append(idsOf(recorders));
        emit sigUpdateDevChnList(recorders);
    });
    connect(this, &Centre::sigGetUgdCheckInfoFinish, page, &Page::sigGetUgdCheckInfoFinish);
    connect(m_dispatch.get(), &CUpgradeDispatch::sigWaitingProgress, page, &Page::sigWaitingProgress);
    connect(m_dispatch.get(), &CUpgradeDispatch::sigCheckFinished, page, &Page::slotCheckFinished);
}

void CUpgradeCenterForm::addSolutionPage()
{
    using Centre = CUpgradeCenterForm;
    using Page = CSoultionUgdForm;
    auto* const page = new Page(m_strProName, this);
    m_pSolutionForm = page;
    connect(page, &Page::sigBatchUpgradeDev, this, &Centre::slotBatchUpgradeDev);
    connect(page, &Page::sigUpdateDevChnList, this, &Centre::sigUpdateDevChnList);
    connect(page, &Page::sigOrdered, m_dispatch.get(), &CUpgradeDispatch::takeSolutionOrders);
    connect(page, &Page::sigReleased, m_dispatch.get(), &CUpgradeDispatch::releaseSolutionOrders);

    connect(this, &Centre::sigSolutionSetDevList, page, &Page::setDevList);
    connect(this, &Centre::sigSolutionTakeCameraVersions, page, &Page::takeCameraVersions);
    connect(this, &Centre::sigSolutionUpdateSolutionInfo, page, &Page::updateSolutionInfo);
    connect(this, &Centre::sigSolutionSetCurProName, page, &Page::setCurProName);
    connect(this, &Centre::sigSolutionRenameProject, page, &Page::renameProject);
    connect(this, &Centre::sigSolutionUpdateDevStatus, page, &Page::updateDevStatus);
    connect(this, &Centre::sigSolutionSetUpgradeFinished, page, &Page::setUpgradeFinished);
    connect(this, &Centre::sigSolutionSetDownloadFinished, page, &Page::setDownloadFinished);
    connect(this, &Centre::sigSolutionShowDownloadResult, page, &Page::showDownloadResult);
    connect(this, &Centre::sigSolutionCancelWaitUpgrade, page, &Page::cancelWaitUpgrade);
    connect(this, &Centre::sigSolutionCancelWaitDownload, page, &Page::cancelWaitDownload);
    connect(this, &Centre::sigSolutionAddUgdTaskDevs, page, &Page::addUgdTaskDevs);
    connect(this, &Centre::sigSolutionDevChnUpdate, page, &Page::slotDevChnUpdate);
}

// For the main window

QWidget* CUpgradeCenterForm::getUgdWidget(int page) const
{
    return page == Solution ? m_pSolutionForm : page == Custom ? m_pCustomForm : nullptr;
}

void CUpgradeCenterForm::setDevInfoMap(const QMap<qint64, CUIDeviceBean>& devices)
{
    setDevInfoList(devices.values());
}

void CUpgradeCenterForm::setDevInfoList(const QList<CUIDeviceBean>& devices)
{
    m_lstDevInfo = devices;
    QList<CUIDeviceBean> outOfDate = m_dispatch->takeListed(m_lstDevInfo);
    if (!outOfDate.isEmpty())
        emit sigSyncDevStatusToSql(outOfDate);
    emit sigSolutionSetDevList(m_lstDevInfo);
    m_pCustomForm->setDevList(m_lstDevInfo);
}

void CUpgradeCenterForm::setCurrentProject(qint64 projectId, const QString& projectName)
{
    // The main window announces the default project when it starts, which is no switch.
    if (m_hasSwitched || projectId != CProjectBean::DefaultProject) {
        const CUpgradeSchedule& schedule = m_dispatch->schedule();
        const bool hasNewTask = schedule.state() != CUpgradeSchedule::None && !schedule.isRestored();
        if (std::exchange(m_hasSwitched, true) || hasNewTask)
            m_dispatch->cancelScheduledTask();
        cancelOpenWork();
        m_pCustomForm->dropSelection();
    }
    m_strProName = projectId == CProjectBean::DefaultProject ? defaultProjectName() : projectName;
    emit sigSolutionSetCurProName(m_strProName);
}

void CUpgradeCenterForm::renameProject(const QString& projectName)
{
    m_strProName = projectName;
    emit sigSolutionRenameProject(projectName);
}

void CUpgradeCenterForm::cancelAllTasks()
{
    // That of the program's last run may not have been read yet.
    if (m_dispatch->schedule().state() != CUpgradeSchedule::None || m_dispatch->parameters().m_bTaskEnable)
        m_dispatch->cancelScheduledTask();
    cancelOpenWork();
}

void CUpgradeCenterForm::cancelOpenWork()
{
    m_dispatch->cancelQueuedUpgrades();
    m_dispatch->cancelQueuedDownloads();
    m_dispatch->cancelChecks();
}

void CUpgradeCenterForm::refreshSolutionInfo(int page)
{
    if (page == Solution)
        emit sigSolutionUpdateSolutionInfo();
}

void CUpgradeCenterForm::loadUpgradeTask()
{
    if (!m_dispatch->parameters().m_bTaskEnable)
        return;
    // The task may belong to a project that is not on show, and the file has no login for a recorder's
    // channels.
    std::list<CUIDeviceBean> stored;
    CDevManager::instance()->GetAllElements(stored);
    m_dispatch->loadUpgradeTask(m_lstDevInfo, QList<CUIDeviceBean>(stored.cbegin(), stored.cend()));
}

void CUpgradeCenterForm::update(CUIDeviceBean& dev)
{
    const QWriteLocker lock(&m_lockObserved);
    m_mapObserved.insert(dev.m_strIp, dev);
}

// For the title bar

void CUpgradeCenterForm::slotCancelUgdTask()
{
    if (m_dispatch->schedule().state() != CUpgradeSchedule::None)
        m_dispatch->cancelScheduledTask();
    else
        askToCancelUpgrades();
}

void CUpgradeCenterForm::askToCancelUpgrades()
{
    if (m_dispatch->isUpgrading() && confirmCancel())
        m_dispatch->cancelQueuedUpgrades();
}

void CUpgradeCenterForm::slotCancelDwnTask()
{
    if (m_dispatch->isDownloading() && confirmCancel())
        m_dispatch->cancelQueuedDownloads();
}

bool CUpgradeCenterForm::confirmCancel()
{
    return confirm(frontWindow(this),
                   tr("This will only cancel the task(s) waiting in the queue. The ongoing "
                      "task(s) will not be cancelled. Continue?"));
}

void CUpgradeCenterForm::slotUpParamChanged(CUpgParamCfg param)
{
    m_dispatch->setParameters(param);
}

void CUpgradeCenterForm::slotGetUpParam(CUpgParamCfg& param)
{
    param = m_dispatch->parameters();
}

void CUpgradeCenterForm::slotGetUpgradeStatus(bool& isUpgrading)
{
    isUpgrading = m_dispatch->isUpgrading() || m_dispatch->schedule().endsWithProgram();
}

void CUpgradeCenterForm::slotOutlastsSwitch(bool& outlasts)
{
    outlasts = !m_hasSwitched && m_dispatch->schedule().isRestored() && !m_dispatch->isUpgrading();
}

// For the pages

void CUpgradeCenterForm::slotBatchLoginDev(QList<CUIDeviceBean>& devices, bool inBackground)
{
    emit sigBringUpToDate(devices);
    m_dispatch->batchLogin(devices, inBackground);
}

void CUpgradeCenterForm::slotDeviveUpgrade(QList<CUIDeviceBean>& devices)
{
    emit sigBringUpToDate(devices);
    // A scheduled upgrade may have started while the user chose this one.
    const auto isTaken = [this](const CUIDeviceBean& dev) { return m_dispatch->isFetchingForUpgrade(dev); };
    if (std::any_of(devices.cbegin(), devices.cend(), isTaken)) {
        showMessage(frontWindow(this), CMsgDlg::Note,
                    CCustomUgdForm::tr("Please do not operate the device that is upgrading."));
        return;
    }
    m_dispatch->upgrade(devices);
}

void CUpgradeCenterForm::slotBatchUpgradeDev(QList<CUIDeviceBean>& devices, int task)
{
    if (devices.isEmpty())
        return;
    QList<CUIDeviceBean> now = devices;
    emit sigBringUpToDate(now);
    for (int place = 0; place < devices.size(); ++place) {
        const CUIDeviceBean& listed = now.at(place);
        CUIDeviceBean& dev = devices[place];
        if (!isSameDevice(listed, dev))
            continue;
        // A download's results are known by the address that it was ordered with.
        if (task == DEV_TASK_SOLUTION_UPGRADE)
            moveDevice(dev, listed.m_strIp, listed.m_nPort);
        if (isSameAddress(listed, dev) && !hasSameLogin(listed, dev))
            copyLogin(listed, dev);
    }
    if (task == DEV_TASK_SOLUTION_DOWNLOAD) {
        emit sigSolutionSetDownloadFinished(false);
        m_dispatch->downloadSolution(devices, CSolutionSettings(m_strProName).caseName());
    } else if (!m_dispatch->solutionReplacesSchedule() ||
               confirm(frontWindow(this), tr("An upgrade task already exists. Overwrite it?"))) {
        emit sigSolutionSetUpgradeFinished(false);
        m_dispatch->upgradeSolution(devices);
    } else {
        m_dispatch->releaseSolutionOrders(devices);
        emit sigSolutionCancelWaitUpgrade(devices);
    }
}

void CUpgradeCenterForm::slotUpdateDevChannelFinished(QMap<QStringList, QList<CUIDeviceBean>>& devicesByOwner)
{
    ChannelMap channels = devicesByOwner;
    for (QList<CUIDeviceBean>& members : channels) {
        for (CUIDeviceBean& dev : members) {
            if (dev.m_lDevId == -1)
                dev.m_lDevId = m_lNextChnId++;
        }
    }
    // Both pages ask for channels, and an answer can come after its dialog was closed.
    if (!m_channelRequests.removeOne(idsOf(channels.value({}))))
        emit sigSolutionDevChnUpdate(channels);
    else if (m_pCustomForm->isChannelDlgVisible())
        m_pCustomForm->setChannelMap(channels);
}

// What the dispatch tells

void CUpgradeCenterForm::slotRefreshUpgradeStatus(QList<CUIDeviceBean>& results)
{
    emit sigSyncDevStatusToSql(results);
    m_pCustomForm->updateDevStatus(results);
    emit sigSolutionUpdateDevStatus(results);
}

void CUpgradeCenterForm::slotCheckDwdFinish(const QString& listPath, QList<CUIDeviceBean> devices, int task)
{
    const auto hasPackage = [](const CUIDeviceBean& dev) {
        return dev.m_enUpgradeStatus == OPERATE_STATUS_DOWNLOAD_SUCCEED;
    };
    if (task == DEV_TASK_SOLUTION_DOWNLOAD) {
        emit sigSolutionSetDownloadFinished(true);
        if (!devices.isEmpty())
            emit sigSolutionShowDownloadResult(listPath, devices);
    } else if (std::any_of(devices.cbegin(), devices.cend(), hasPackage)) {
        m_pCustomForm->askOpenDownPath(listPath);
    } else {
        m_pCustomForm->showDownloadFailure();
    }
}

#include "moc_CUpgradeCenterForm.cpp"
