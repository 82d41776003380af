/*
 * Routes what the wizard, main view and dialogs report to the loader, the orders and the rows, and
 * brings their results back to the views. A choice goes to the loader, and takeCase then decides
 * which rows get new targets. A check runs from offer, perhaps through a question for channels, to
 * showOffer; the ticked devices pass through order to m_orders and leave by handOver. Results
 * return through updateDevStatus. m_waitingList marks an open question, m_rowsFollowEditor a
 * choice that the rows already show, and m_runningTasks decides when solution and mode may be
 * changed again.
 */
#include "CSoultionUgdForm.h"

#include "CSolutionMainView.h"
#include "CUgdUpdateCase.h"
#include "CUpgradeCase.h"
#include "CUpgradeCheck.h"
#include "CUpgradeCheckList.h"
#include "base/CVTLogThread.h"
#include "device/LoginHelpers.h"
#include "upgrade/UpgradeTarget.h"
#include "upgradetables/CSolutionDevTableView.h"
#include "upgradetables/CUgdDownload.h"
#include "widgets/Messages.h"
#include "widgets/TipInfo.h"
#include "widgets/WaitWidget.h"

#include <QPointer>
#include <QStackedLayout>

#include <algorithm>

namespace
{

/// The last results of a task are shown before the lock opens.
constexpr int UnlockDelay = 1000;

/// False when an order for the first devices would reach another device, or fail to log in.
bool isSameOffer(const QList<CUIDeviceBean>& first, const QList<CUIDeviceBean>& second)
{
    // The lengths are compared too, and the order counts: the same two devices listed as A, B and
    // then B, A are a different offer. A change in other fields, such as the status, does not make
    // one.
    return std::equal(first.cbegin(), first.cend(), second.cbegin(), second.cend(),
                      [](const CUIDeviceBean& a, const CUIDeviceBean& b) {
                          return a.m_lDevId == b.m_lDevId && addressAndPort(a) == addressAndPort(b) &&
                                 a.m_strUserName == b.m_strUserName && a.m_strPassword == b.m_strPassword;
                      });
}

} // namespace

CSoultionUgdForm::CSoultionUgdForm(const QString& projectName, QWidget* parent)
    : QWidget(parent), m_views(new QStackedLayout(this)), m_pWizard(new CUpgradeWizard),
      m_mainView(new CSolutionMainView(m_rows)), m_pUpgradeCheckDlg(new CUpgradeCheck(this)),
      m_pUpdateCaseDlg(new CUgdUpdateCase(this)), m_pDownloadDlg(new CUgdDownload(this)),
      m_pWaitWidget(new WaitWidget(false, false, true, false))
{
    setObjectName("CSoultionUgdForm");
    // A stacked layout shows the first widget it gets, so the wizard is what is seen until
    // updateSolutionInfo has decided.
    m_views->addWidget(m_pWizard);
    m_views->addWidget(m_mainView);
    m_pWaitWidget->setParentWidget(this);
    m_pDownloadDlg->setModal(true);
    // Starting a running timer begins the delay anew, so the check comes 1000 ms after the last
    // change: with changes at 0 and 600 ms it comes at 1600 ms.
    m_unlockTimer.setInterval(UnlockDelay);
    m_unlockTimer.setSingleShot(true);
    connectViews();
    connectWork();

    m_loader.setProject(projectName);
    m_pWizard->casePage()->setProjectName(projectName);
}

void CSoultionUgdForm::connectViews()
{
    using Page = CSoultionUgdForm;
    using View = CSolutionMainView;
    connect(m_pWizard, &CUpgradeWizard::sigWizardOperType, this, &Page::slotWizardOperType);
    connect(m_pWizard->casePage(), &CUpgradeCase::sigGetCaseDetails, &m_loader,
            &CSolutionLoader::slotGetCaseDetails);
    connect(m_pWizard->casePage(), &CUpgradeCase::sigUgdModeChanged, this, &Page::slotUgdModeChangedFromCase);

    connect(m_mainView, &View::sigModeChosen, this, &Page::takeMode);
    connect(m_mainView, &View::sigGetLatest, &m_loader, &CSolutionLoader::slotCheckLatestCase);
    connect(m_mainView, &View::sigChangeSolution, this, &Page::slotModifyCaseClicked);
    connect(m_mainView, &View::sigCheckForUpdates, this, &Page::slotCheckUgdClicked);
    connect(m_mainView, &View::sigRetryDownload, &m_orders, &CSolutionOrders::slotDownloadDev);
    connect(m_mainView, &View::sigRetryUpgrade, &m_orders, &CSolutionOrders::slotUpgradeDev);

    connect(m_pUpdateCaseDlg, &CUgdUpdateCase::sigCheckforUpdates, this,
            &Page::slotCheckUpdatesFromGetLatestVer);
    connect(m_pDownloadDlg, &CUgdDownload::sigUpgrade, &m_orders, &CSolutionOrders::slotUpgradeDev);
    // The dialog's own list goes along with the chosen devices, because order looks up their
    // parents in it. The wizard's orders pass the list of their own page for the same reason.
    connect(m_pUpgradeCheckDlg, &CUpgradeCheck::sigDownloadDev, this,
            [this](const QList<CUIDeviceBean>& chosen) {
                order(m_pUpgradeCheckDlg->list(), chosen, DEV_TASK_SOLUTION_DOWNLOAD);
            });
    connect(m_pUpgradeCheckDlg, &CUpgradeCheck::sigUpgradeDev, this,
            [this](const QList<CUIDeviceBean>& chosen) {
                order(m_pUpgradeCheckDlg->list(), chosen, DEV_TASK_SOLUTION_UPGRADE);
            });
}

void CSoultionUgdForm::connectWork()
{
    using Page = CSoultionUgdForm;
    connect(&m_loader, &CSolutionLoader::sigStarted, this, &Page::showOverlay);
    connect(&m_loader, &CSolutionLoader::sigProfilesLoaded, this, &Page::takeProfiles);
    connect(&m_loader, &CSolutionLoader::sigProfilesFailed, this, &Page::takeNoProfiles);
    connect(&m_loader, &CSolutionLoader::sigCaseLoaded, this, &Page::takeCase);
    connect(&m_loader, &CSolutionLoader::sigLatestLoaded, this, &Page::takeLatest);
    connect(&m_orders, &CSolutionOrders::sigChanged, this, &Page::followOrders);
    connect(&m_orders, &CSolutionOrders::sigBatchUpgradeDev, this, &Page::handOver);
    connect(&m_orders, &CSolutionOrders::sigOrdered, this, &Page::sigOrdered);
    connect(&m_orders, &CSolutionOrders::sigReleased, this, &Page::sigReleased);
    connect(&m_unlockTimer, &QTimer::timeout, this, &Page::checkEnableCtrls);
}

// Putting the wizard back to its first step matters although it is hidden: setDevList, takeCase
// and updateDevStatus go by its mode, and would otherwise act as if the user were still editing or
// picking devices.
void CSoultionUgdForm::showMainView()
{
    m_mainView->showChoice(m_loader.settings());
    m_views->setCurrentWidget(m_mainView);
    m_pWizard->setWizardMode(CUpgradeWizard::SolutionStep);
    showOverlay();
}

void CSoultionUgdForm::showOverlay()
{
    // Loader and orders share one overlay, so the end of one must not hide it while the other is
    // busy. That is why both are asked each time.
    m_pWaitWidget->setVisible(m_loader.isBusy() || m_orders.isBusy());
    m_pWaitWidget->raise();
}

// The project

void CSoultionUgdForm::setDevList(const QList<CUIDeviceBean>& devices)
{
    // The match comes first, because the models and the offer below are read from it. A list that
    // the user is looking at is offered again only if its devices, addresses or logins differ, so
    // a plain status change does not start a new question.
    m_match.setDevices(devices);
    m_rows.takeListed(devices);
    m_mainView->refreshTable();
    m_pWizard->casePage()->setCaseRows(m_match.models());
    if (m_pWizard->mode() == CUpgradeWizard::DeviceStep && !isSameOffer(m_offered, m_match.devices()))
        offer(m_pWizard->checkPage(), m_match.devices());
}

void CSoultionUgdForm::takeCameraVersions(const QList<CUIDeviceBean>& recorders)
{
    if (m_rows.takeCameraVersions(recorders))
        m_mainView->refreshTable();
}

void CSoultionUgdForm::setCurProName(const QString& name)
{
    // The orders work on m_rows, so they are ended before the rows are emptied. m_runningTasks is
    // left as it is: a task that the centre still runs keeps solution and mode locked in the new
    // project too.
    m_orders.clear();
    m_loader.setProject(name);
    m_rows.clear();
    // The next takeCase then gives rows to devices that are still at work. Before that the
    // solution of the new project is not loaded, and there is nothing to match them with.
    m_bNeedReload = true;
    m_opensEditor = false;
    m_rowsFollowEditor = false;
    // Without a waiting list, slotDevChnUpdate drops an answer that was asked for the previous
    // project.
    m_waitingList = nullptr;

    for (QDialog* dialog : QList<QDialog*>{m_pUpgradeCheckDlg, m_pUpdateCaseDlg, m_pDownloadDlg})
        dialog->hide();
    m_pWizard->setWizardMode(CUpgradeWizard::SolutionStep);
    m_pWizard->casePage()->setProjectName(name);
    m_mainView->table()->clearChecked();
    m_mainView->refreshTable();
    showOverlay();
}

void CSoultionUgdForm::renameProject(const QString& name)
{
    // Only the name changes here. Rows, orders and open questions stay, unlike in setCurProName.
    m_loader.renameProject(name);
    m_pWizard->casePage()->renameProject(name);
}

// The solution

void CSoultionUgdForm::updateSolutionInfo()
{
    const CSolutionSettings& settings = m_loader.settings();
    LOG_INFO(QStringLiteral(
                 "checkCaseCsvFile::check case file finished,isWizard[%1],solution case name[%2],version[%3]")
                 .arg(QString::number(!settings.hasCase()), settings.caseName(), settings.caseVersion()));
    if (settings.hasCase())
        showMainView();
    else
        m_views->setCurrentWidget(m_pWizard);
    m_opensEditor = false;
    m_loader.loadProfiles();
}

void CSoultionUgdForm::takeProfiles(const QList<stSolutionProfile>& profiles)
{
    m_pWizard->setOperEnabled(true);
    m_pWizard->casePage()->updateSolutionList(profiles);
    // Without a stored solution the unsaved choice is put back into the page, after the list it is
    // chosen from was filled, and its details are fetched only if it is complete. With a stored
    // one, a busy loader is left to finish.
    if (!m_loader.settings().hasCase()) {
        const CUgdCaseDetailInfo unsaved = m_loader.currentCase();
        m_pWizard->casePage()->RecoverCaseInfo(unsaved);
        if (unsaved.isComplete())
            m_loader.slotGetCaseDetails(unsaved);
    } else if (!m_loader.isBusy()) {
        // The service no longer lists the project's case.
        loadStoredCase();
    }
    // The exchange makes the request count once, so a later reload of the list does not throw the
    // user into the editor again.
    if (std::exchange(m_opensEditor, false)) {
        m_pWizard->setWizardMode(CUpgradeWizard::Editing);
        m_views->setCurrentWidget(m_pWizard);
    }
    showOverlay();
}

void CSoultionUgdForm::takeNoProfiles()
{
    m_pWizard->setOperEnabled(false);
    showOverlay();
    // The list may fail to load while another page is in front, and then no message box should
    // appear over it.
    if (isVisible())
        showWarning(this, tr("Failed to get solution list."));
}

void CSoultionUgdForm::loadStoredCase()
{
    m_loader.slotGetCaseDetails(m_loader.settings().storedCase());
}

void CSoultionUgdForm::takeCase(CSolutionLoader::TableResult result)
{
    showCase();
    // Missing rows are added before any are re-evaluated, so that the new ones are covered as
    // well.
    if (std::exchange(m_bNeedReload, false))
        rematchUgdDevs();
    // There are three cases. Rows that follow the editor are all re-evaluated, and go on following
    // only while it is open. Outside the editor only failures get new targets. In an open editor
    // that the rows do not follow, they stay untouched, since the choice may be cancelled.
    if (m_rowsFollowEditor) {
        m_rowsFollowEditor = m_pWizard->mode() == CUpgradeWizard::Editing;
        reevaluateRows();
    } else if (m_pWizard->mode() != CUpgradeWizard::Editing) {
        reevaluateRows(true);
    }
    showOverlay();
    if (result != CSolutionLoader::TableLoaded && isVisible()) {
        showWarning(this, result == CSolutionLoader::DownloadFailed
                              ? tr("Failed to download the solution matching table file.")
                              : tr("Failed to parse the solution matching table file."));
    }
}

void CSoultionUgdForm::showCase()
{
    m_mainView->showChoice(m_loader.settings());
    m_pWizard->casePage()->setCaseDetails(m_loader.currentCase());
    m_pWizard->casePage()->setCaseRows(m_match.models());
}

void CSoultionUgdForm::rematchUgdDevs()
{
    // A device that already has a row keeps it with all it shows; only the others are added, with
    // the range of the present solution.
    for (CUIDeviceBean& dev : m_match.devicesAtWork()) {
        m_match.renewRange(dev);
        if (!m_rows.find(dev))
            m_rows.updateDevChnMap(dev);
    }
    followOrders();
}

void CSoultionUgdForm::takeLatest(CSolutionLoader::LatestResult result)
{
    showCase();
    reevaluateRows();
    showOverlay();
    // A message may let other events run, in which this page can be deleted. After the switch no
    // member may be touched before this pointer has been tested.
    const QPointer<CSoultionUgdForm> alive(this);
    switch (result) {
    case CSolutionLoader::AlreadyLatest:
        return TipInfo::getInstance()->showTip(TipInfo::Tip, tr("Already the latest version."));
    case CSolutionLoader::TableFailed:
        return showWarning(this, tr("Failed to download the solution matching table file."));
    case CSolutionLoader::NoAnswer:
    case CSolutionLoader::NotStored:
        return showWarning(this, tr("Failed to get latest solution version."));
    // The new version is stored in this case, so after the warning the dialog still opens. The
    // cases that return have no new version to offer.
    case CSolutionLoader::StoredWithoutTable:
        showWarning(this, tr("Failed to get latest solution version."));
        break;
    case CSolutionLoader::Stored:
        TipInfo::getInstance()->showTip(TipInfo::Success,
                                        tr("Latest solution version obtained successfully."));
        break;
    }
    if (!alive || !isVisible())
        return;
    m_pUpdateCaseDlg->setCaseDetails(m_loader.currentCase());
    m_pUpdateCaseDlg->setCaseRows(m_match.models());
    m_pUpdateCaseDlg->setLowestColumnHidden(m_match.mode() == UpgradeMode::Full);
    m_pUpdateCaseDlg->show();
}

void CSoultionUgdForm::slotModifyCaseClicked()
{
    // The order is needed: updateSolutionInfo resets m_opensEditor, so the flag must be set after
    // it. takeProfiles opens the editor once the list has arrived.
    updateSolutionInfo();
    m_opensEditor = true;
}

void CSoultionUgdForm::slotWizardOperType(CUpgradeWizard::Operation operation)
{
    switch (operation) {
    case CUpgradeWizard::Next:
        return offer(m_pWizard->checkPage(), m_match.devices());
    case CUpgradeWizard::WentBack:
        m_waitingList = nullptr;
        return;
    case CUpgradeWizard::Download:
    case CUpgradeWizard::DownloadAndUpgrade:
        // Ordering from the wizard also settles the choice, so the rows take it over first. The
        // ticks are read only after showMainView has reset the wizard's mode, so that reset must
        // leave them in place.
        takeSavedCase();
        showMainView();
        return order(m_pWizard->checkPage(), m_pWizard->getCheckedDevList(),
                     operation == CUpgradeWizard::Download ? DEV_TASK_SOLUTION_DOWNLOAD
                                                           : DEV_TASK_SOLUTION_UPGRADE);
    case CUpgradeWizard::Saved:
        takeSavedCase();
        return updateSolutionInfo();
    case CUpgradeWizard::SavedAndCheck:
        takeSavedCase();
        showMainView();
        return slotCheckUgdClicked();
    case CUpgradeWizard::Cancelled:
        // The stored case is loaded again only if the editor had moved to another one. The mode is
        // applied in either case, as it can change without the case.
        if (!m_loader.currentCase().isSameCase(m_loader.settings().storedCase()))
            loadStoredCase();
        m_loader.applyMode();
        return showMainView();
    }
}

/// What a row shows is what it gets, so the rows follow the choice at once, and again when it is loaded.
void CSoultionUgdForm::takeSavedCase()
{
    // With this flag the next takeCase renews all rows; without it, only the failures would get
    // the targets of the new solution.
    m_rowsFollowEditor = true;
    reevaluateRows();
}

void CSoultionUgdForm::takeMode(UpgradeMode mode)
{
    // The setting is written before the page is told, so a mode change that the page reports finds
    // it stored. Applying the mode and renewing the rows is left to slotUgdModeChangedFromCase.
    m_loader.settings().setSmartMode(mode == UpgradeMode::Smart);
    m_pWizard->casePage()->updateUgdMode(mode);
}

void CSoultionUgdForm::slotUgdModeChangedFromCase()
{
    m_loader.applyMode();
    showCase();
    // A mode changed outside the editor is final, so the rows need not be renewed as a whole when
    // the next case is loaded.
    m_rowsFollowEditor = m_pWizard->mode() == CUpgradeWizard::Editing;
    reevaluateRows();
}

void CSoultionUgdForm::reevaluateRows(bool onlyFailures)
{
    m_rows.reevaluate(m_match, onlyFailures);
    m_mainView->refreshTable();
}

// Checks for updates

void CSoultionUgdForm::slotCheckUgdClicked()
{
    // Filling comes before showing, so the dialog appears either with its devices or in its
    // waiting state.
    offer(m_pUpgradeCheckDlg->list(), m_match.devices());
    m_pUpgradeCheckDlg->show();
}

void CSoultionUgdForm::slotCheckUpdatesFromGetLatestVer()
{
    // A ticked row stands for a model, not for one device. If two models are ticked and three of
    // the project's five devices are of these models, those three are offered.
    QSet<QString> models;
    for (const CUIDeviceBean& row : m_pUpdateCaseDlg->getCheckedCaseList())
        models.insert(row.m_strModel);
    QList<CUIDeviceBean> devices;
    for (const CUIDeviceBean& dev : m_match.devices()) {
        if (models.contains(dev.m_strModel))
            devices.append(dev);
    }
    m_pUpdateCaseDlg->accept();
    offer(m_pUpgradeCheckDlg->list(), devices);
    m_pUpgradeCheckDlg->show();
}

void CSoultionUgdForm::offer(CUpgradeCheckList* list, const QList<CUIDeviceBean>& devices)
{
    // List and devices are noted before anything is asked, because the answer may arrive while the
    // signal is still being emitted. If no device has anything below it to ask for, the answer is
    // made here: a tree with one entry, whose empty key puts the devices at the top.
    m_waitingList = list;
    m_offered = devices;
    QList<CUIDeviceBean> owners = ownersToAsk(devices);
    if (owners.isEmpty())
        return showOffer({{QStringList(), devices}});
    list->setDevChnMap({});
    list->setWaiting(true);
    emit sigUpdateDevChnList(owners);
}

void CSoultionUgdForm::slotDevChnUpdate(const DeviceTree& answer)
{
    // The answer to an earlier question may come after its dialog was closed, and name other devices.
    if (m_waitingList && isAnswerFor(ownersToAsk(m_offered), answer))
        showOffer(m_match.upgradableTree(m_offered, answer));
}

void CSoultionUgdForm::showOffer(DeviceTree tree)
{
    // Both callers make sure that a list is waiting. It is taken out of m_waitingList here, so a
    // second answer to the same question is ignored.
    m_rows.carryOver(tree);
    CUpgradeCheckList* const list = std::exchange(m_waitingList, nullptr);
    list->setDevChnMap(tree);
    list->setWaiting(false);
}

// Downloads and upgrades

void CSoultionUgdForm::order(const CUpgradeCheckList* list, const QList<CUIDeviceBean>& chosen, int task)
{
    // The parents get their rows before the order is placed, so that ordered channels find the
    // recorder or platform they belong to. Its latest known status is put in, as the list may be
    // older.
    for (const CUIDeviceBean& parent : list->getParentDevList(chosen))
        m_rows.addParent(m_match.withStatus(parent));
    if (task == DEV_TASK_SOLUTION_DOWNLOAD)
        m_orders.slotDownloadDev(chosen);
    else
        m_orders.slotUpgradeDev(chosen);
}

void CSoultionUgdForm::followOrders()
{
    m_mainView->refreshTable();
    showOverlay();
    m_unlockTimer.start();
}

void CSoultionUgdForm::handOver(QList<CUIDeviceBean>& devices, int task)
{
    // The centre may ask the user a question, and the program may end meanwhile.
    const QPointer<CSoultionUgdForm> alive(this);
    // While this is set, cancelWaiting leaves the orders and the running tasks alone. The devices
    // travel by reference, so what a receiver changes in the list reaches the caller.
    m_isHandingOver = true;
    emit sigBatchUpgradeDev(devices, task);
    if (alive)
        m_isHandingOver = false;
}

void CSoultionUgdForm::updateDevStatus(const QList<CUIDeviceBean>& results)
{
    m_match.takeStatus(results);
    m_rows.updateDevStatus(results);
    m_mainView->refreshTable();
    // The row's status wins, since it follows the orders of this page. A device without a row gets
    // what the match last heard.
    const auto statusOf = [this](const CUIDeviceBean& dev) {
        const CUIDeviceBean* const row = m_rows.find(dev);
        return row ? row->m_enUpgradeStatus : m_match.statusOf(dev);
    };
    // Each is filled anew before it is shown again.
    if (m_pWizard->mode() == CUpgradeWizard::DeviceStep)
        m_pWizard->checkPage()->updateStatus(statusOf);
    if (!m_pUpgradeCheckDlg->isHidden())
        m_pUpgradeCheckDlg->list()->updateStatus(statusOf);
    // This comes last, when rows and lists already show the results that the orders react to.
    m_orders.giveWayTo(results);
}

void CSoultionUgdForm::showDownloadResult(const QString& listPath, QList<CUIDeviceBean> devices)
{
    for (CUIDeviceBean& dev : devices) {
        // Any status other than a successful download clears the mark, so a device that failed
        // this time does not keep it from an earlier download.
        dev.m_bDownloaded = dev.m_enUpgradeStatus == OPERATE_STATUS_DOWNLOAD_SUCCEED;
        // A device whose package came early may be further on by now, and one of another project has no row.
        const CUIDeviceBean* const row = m_rows.find(dev);
        if (row && row->m_enUpgradeStatus == dev.m_enUpgradeStatus)
            m_rows.updateDevChnMap(dev);
    }
    // The rows are brought up to date even when the page is hidden; only the dialog is left out
    // then.
    m_mainView->refreshTable();
    if (!isVisible())
        return;
    m_pDownloadDlg->setDownloadResult(listPath, devices);
    m_pDownloadDlg->show();
}

void CSoultionUgdForm::addUgdTaskDevs(const QList<CUIDeviceBean>& devices)
{
    for (CUIDeviceBean dev : devices) {
        // A row that was ordered in this run knows more than the task does. A platform may have no row any
        // more.
        if (m_rows.find(dev))
            continue;
        dev.m_lstParentKey.clear();
        // A recorder or platform that is in the task only for its channels gets no status of its
        // own. The channels chosen below it are added in the second loop.
        if (!targetsItself(dev))
            dev.m_enUpgradeStatus = OPERATE_STATUS_NONE;
        m_match.include(dev);
        // The task may come from another version of the solution.
        CUIDeviceBean matched = dev;
        // The present solution's range is used only if the task names no target or the same one.
        // If the task says 2.0 and the solution now says 2.1, the row keeps 2.0, which is what
        // will be installed.
        m_match.renewRange(matched);
        if (dev.m_strTargetVersion.isEmpty() || dev.m_strTargetVersion == matched.m_strTargetVersion)
            dev = matched;
        m_rows.updateDevChnMap(dev);
    }
    // This runs over the list as it was given, as the loop above changed copies. It also reaches
    // devices that were skipped there, whose row may still lack channels of this task.
    for (const CUIDeviceBean& dev : devices)
        m_rows.addChosenChannels(dev);
    setUpgradeFinished(false);
    followOrders();
}

void CSoultionUgdForm::cancelWaitUpgrade(const QList<CUIDeviceBean>& devices)
{
    m_rows.release(devices, OPERATE_STATUS_WAIT_UPGRADE);
    cancelWaiting(DEV_TASK_SOLUTION_UPGRADE);
}

void CSoultionUgdForm::cancelWaitDownload(const QList<CUIDeviceBean>& devices)
{
    m_rows.release(devices, OPERATE_STATUS_WAIT_DOWNLOAD);
    cancelWaiting(DEV_TASK_SOLUTION_DOWNLOAD);
}

void CSoultionUgdForm::cancelWaiting(int task)
{
    // While the centre takes a batch it may give back that batch, or a scheduled one. Other work goes on
    // then.
    if (!m_isHandingOver) {
        // The task is closed through setFinished and not setUpgradeFinished, so taking back an
        // order does not re-evaluate the failed rows.
        m_orders.cancel(task);
        setFinished(task, true);
    }
    followOrders();
}

void CSoultionUgdForm::setUpgradeFinished(bool finished)
{
    setFinished(DEV_TASK_SOLUTION_UPGRADE, finished);
    // A retry goes by the present solution. The task may have come from another one.
    if (finished)
        reevaluateRows(true);
}

void CSoultionUgdForm::setDownloadFinished(bool finished)
{
    setFinished(DEV_TASK_SOLUTION_DOWNLOAD, finished);
}

void CSoultionUgdForm::setFinished(int task, bool finished)
{
    // Locking is immediate and unlocking waits for the timer. The tasks form a set, not a count: a
    // task reported twice as begun is over after one end.
    if (finished) {
        m_runningTasks.remove(task);
        m_unlockTimer.start();
    } else {
        m_runningTasks.insert(task);
        m_mainView->setLocked(true);
    }
}

void CSoultionUgdForm::checkEnableCtrls()
{
    // The tasks are looked at when the timer fires. If the upgrade ended but a download still
    // runs, or a new task began within that second, the lock stays.
    m_mainView->setLocked(!m_runningTasks.isEmpty());
}

#include "moc_CSoultionUgdForm.cpp"
