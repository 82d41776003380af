#include "CBasicMainWgt.h"

#include "CAddDevices.h"
#include "CAddressChange.h"
#include "CDeviceCommands.h"
#include "CSearchCfg.h"
#include "base/CCustomizedProduct.h"
#include "base/CVTLogThread.h"
#include "basicsettings/CBasicCfgDlg.h"
#include "batch/CPageWorkers.h"
#include "channelsettings/CAdvCfgDlg.h"
#include "configure/CCfgCenterThread.h"
#include "configure/ChannelList.h"
#include "device/CDevLoginMgr.h"
#include "device/CDevThread.h"
#include "device/LoginHelpers.h"
#include "devicepage/CDeviceRows.h"
#include "devicepage/CFileCommands.h"
#include "devicepage/CPageOverlay.h"
#include "devicepage/CRowCommands.h"
#include "devicepage/CSettingsCommands.h"
#include "inventory/CDeviceList.h"
#include "inventory/DeviceFilter.h"
#include "store/CDbManager.h"
#include "ui_CBasicMainWgt.h"
#include "widgets/CVTTableModel.h"
#include "widgets/CWrapLayout.h"
#include "widgets/Messages.h"
#include "widgets/TipInfo.h"

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QMenu>
#include <QSizeGrip>
#include <QTimer>

#include <algorithm>

namespace
{

QTimer* makeTimer(QObject* parent, int interval)
{
    auto* timer = new QTimer(parent);
    timer->setInterval(interval);
    return timer;
}

} // namespace

CBasicMainWgt::CBasicMainWgt(QWidget* parent)
    : QWidget(parent), ui(std::make_unique<Ui::CBasicMainWgt>()),
      m_workers(std::make_unique<CPageWorkers>(&openInDesktop)),
      m_list(std::make_unique<CDeviceList>(m_workers->rpxDevLogin())),
      m_pUptDcvDevTimer(makeTimer(this, 200)), m_pCheckSearchTimer(makeTimer(this, 2000)),
      m_pCheckRefreshTimer(makeTimer(this, 2000)), m_pProbeTimer(makeTimer(this, 10000)),
      m_pLoginEventTimer(makeTimer(this, 1000))
{
    ui->setupUi(this);
    CWrapLayout::wrap(ui->oFirstRow);
    CWrapLayout::wrap(ui->oSecondRow);
    ui->oSizeGripLayout->addWidget(new QSizeGrip(this), 0, Qt::AlignRight | Qt::AlignBottom);
    CDeviceRows::Source source;
    source.rows = [this] {
        return m_list->registry().select(
            [this](const CUIDeviceBean& dev) { return matchFilter(dev, m_oFilterCondition); });
    };
    source.find = [this](qint64 id) { return m_list->registry().find(id); };
    m_rows = std::make_unique<CDeviceRows>(ui->oTableView, ui->oPageWgt, TABLE_DEVICE_LIST, source);
    m_overlay = std::make_unique<CPageOverlay>(this, m_list->batches());
    m_rowCommands = std::make_unique<CRowCommands>(this, m_list->batches(), *m_workers, *m_overlay);
    m_commands =
        std::make_unique<CDeviceCommands>(this, *m_list, *m_overlay, *m_rowCommands, m_workers->cfgCenter());
    m_addDevices = std::make_unique<CAddDevices>(this, *m_list, *m_overlay);
    m_addressChange =
        std::make_unique<CAddressChange>(this, *m_list, *m_rows, *m_overlay, m_workers->cfgCenter());
    m_pSearchCfg = new CSearchCfg(this);
    m_pSearchCfg->getSearchCfg(m_oSearchMode);

    initButtons();
    initMenu();
    connectForm();
    connectWorkers();
    connectParts();
    m_pProbeTimer->start();
    m_pLoginEventTimer->start();
}

CBasicMainWgt::~CBasicMainWgt()
{
    stopPageActivity();
    // Results that are still on their way hold logins.
    m_workers->endOperations();
    QCoreApplication::sendPostedEvents(this, QEvent::MetaCall);
}

void CBasicMainWgt::initButtons()
{
    struct Look {
        CHoverImgBtn* button;
        const char* name; ///< by which the style sheet knows its rank
        const char* image;
        const char* hoverImage;
    };
    const Look looks[] = {
        {ui->oManuSearchBtn, "BasicBtn", "autosearch_add_normal", "autosearch_add_active"},
        {ui->oEdtBtn, "BasicBtn", "edit_new_inactive", "edit_new_active"},
        {ui->oDeleteBtn, "BasicBtn", "delete_inactive", "delete_active"},
        {ui->oExportBtn, "BasicBtn", "export_new_inactive", "export_new_active"},
        {ui->oPswdManageBtn, "BasicBtn", "modifypwd_inactive", "modifypwd_active"},
        {ui->oSaveProjectBtn, "ClearBtn", "save_dev_normal", "save_dev_hover"},
        {ui->oClearBtn, "ClearBtn", "clear_nomal", "clear_active"},
    };
    for (const Look& look : looks) {
        const auto path = [](const char* image) { return QStringLiteral(":/images/%1.png").arg(image); };
        look.button->setObjectName(look.name);
        look.button->setToolTip(look.button->text());
        look.button->setIconSize(QSize(24, 24));
        look.button->setIcon(QIcon(path(look.image)));
        look.button->setImages(path(look.hoverImage), path(look.image));
    }
    ui->oRefreshBtn->setObjectName("MovieBtn");
    ui->oRefreshBtn->setMovies(":/gif/refresh_normal.gif", ":/gif/refresh_hover.gif");
}

void CBasicMainWgt::initMenu()
{
    auto* menu = new QMenu(this);
    menu->setMinimumWidth(140);
    menu->setToolTipsVisible(true);
    menu->setWindowFlags(menu->windowFlags() | Qt::NoDropShadowWindowHint);
    menu->addAction(tr("Restart"), this, &CBasicMainWgt::slotRestart);
    menu->addAction(
        tr("Restore Defaults (Restore all factory default settings except network and user settings)"), this,
        &CBasicMainWgt::slotEasyRestore);
    menu->addAction(tr("Restore Factory Defaults (Restore all factory default settings)"), this,
                    &CBasicMainWgt::slotAllRestore);
    menu->addAction(tr("Maintenance"), this, &CBasicMainWgt::slotMaintain);

    ui->oSysCfgBtn->setObjectName("ConfigBtn");
    ui->oSysCfgBtn->setMenu(menu);
    ui->oSysCfgBtn->setToolTip(ui->oSysCfgBtn->text());
    ui->oSysCfgBtn->adjustSize();
}

void CBasicMainWgt::connectForm()
{
    connect(ui->oRefreshBtn, &QPushButton::clicked, this, &CBasicMainWgt::slotRefreshBtnClicked);
    connect(ui->oSearchWgt, &CSearchDevWgt::sigSearchBtnClick, this, &CBasicMainWgt::slotSearchBtnClicked);
    connect(ui->oSearchWgt, &CSearchDevWgt::sigSearchSettingClick, this,
            &CBasicMainWgt::slotSearchSettingClicked);
    connect(ui->oManuSearchBtn, &QPushButton::clicked, this, &CBasicMainWgt::slotManualBtnClicked);
    connect(ui->oEdtBtn, &QPushButton::clicked, this, &CBasicMainWgt::slotEditBtnClicked);
    connect(ui->oDeleteBtn, &QPushButton::clicked, this, &CBasicMainWgt::slotDeleteBtnClicked);
    connect(ui->oMdfIPWgt, &CModifyIPWgt::sigMdfIPBtnClick, this, &CBasicMainWgt::slotMdfIPBtnClicked);
    connect(ui->oMdfIPWgt, &CModifyIPWgt::sigImportClick, this, &CBasicMainWgt::slotImportMdfIP);
    connect(ui->oClearBtn, &QPushButton::clicked, this, &CBasicMainWgt::slotClearBtnClicked);
    connect(ui->oSaveProjectBtn, &QPushButton::clicked, this, &CBasicMainWgt::sigSaveDefaultProject);

    const CBasicTableView* const view = ui->oTableView;
    connect(view, &CBasicTableView::sigEdit, this, &CBasicMainWgt::slotEditBtnClicked);
    connect(view, &CBasicTableView::sigDetails, this, &CBasicMainWgt::onDetails);
    connect(view, &CBasicTableView::sigRemote, this, &CBasicMainWgt::onRemote);
    connect(view, &CBasicTableView::sigPreview, this, &CBasicMainWgt::slotPreviewBtnClicked);
    if (CCustomizedProduct::instance()->m_oProductInfo.m_nCloudService)
        connect(view, &CBasicTableView::sigCloudServe, this, &CBasicMainWgt::onCloudServe);

    connect(m_pUptDcvDevTimer, &QTimer::timeout, this, &CBasicMainWgt::slotUptDcvDevTOut);
    connect(m_pCheckSearchTimer, &QTimer::timeout, this, &CBasicMainWgt::slotCheckSearchTOut);
    connect(m_pCheckRefreshTimer, &QTimer::timeout, this, &CBasicMainWgt::slotCheckRefreshTOut);
    connect(m_pProbeTimer, &QTimer::timeout, this, &CBasicMainWgt::slotUpdateProbeData);
    connect(m_pLoginEventTimer, &QTimer::timeout, this, &CBasicMainWgt::slotDealWithLoginedEvent);
}

void CBasicMainWgt::connectWorkers()
{
    using Engine = CCfgCenterThread;
    const Engine* const engine = m_workers->cfgCenter();
    connect(engine, &Engine::sigUpdateCfgStatus, this, &CBasicMainWgt::slotUpdateDeviceCfgStatus);
    connect(engine, &Engine::sigFinishedResult, this, &CBasicMainWgt::slotDevCfgFinished);
    connect(engine, &Engine::sigMdfPswdFinished, this, &CBasicMainWgt::slotMdfPswdFinished);
    connect(engine, &Engine::sigDevCfgMdfIPResult, this, &CBasicMainWgt::slotModifyIPResult);
    connect(this, &CBasicMainWgt::sigLogout, m_workers->devThread(), &CDevThread::devLogoutSlot);
    m_workers->serve(m_list->batches());
    connect(CDevLoginMgr::instance(), &CDevLoginMgr::sigTaskFinished, this, &CBasicMainWgt::slotTaskFinished,
            Qt::QueuedConnection);
}

void CBasicMainWgt::connectParts()
{
    connect(m_list.get(), &CDeviceList::sigRowsChanged, this, &CBasicMainWgt::slotRefreList);
    connect(m_list.get(), &CDeviceList::sigUpdateDevCount, this, &CBasicMainWgt::sigUpdateDevCount);
    connect(m_list.get(), &CDeviceList::sigStatusChanged, this, [this] { m_rows->refreshSoon(); });
    connect(&m_list->sqlTasks(), &CSqlTaskQueue::sigFinished, this, &CBasicMainWgt::slotExecuteSqlFinished);
    connect(&m_list->sqlTasks(), &CSqlTaskQueue::sigUnableToSave, this, [this] { showSaveResult(false); });
    connect(&m_list->batches(), &CBatchRunner::sigProgress, this, &CBasicMainWgt::sigUpProgress);
    connect(&m_list->batches(), &CBatchRunner::sigLoggedIn, this, [this](const CUIDeviceBean& login) {
        if (login.m_lstChannel.isEmpty())
            return;
        m_camerasRead.append(login);
        m_camerasRead.last().m_lDevId = m_list->registry().identify(login);
    });
    connect(m_commands.get(), &CDeviceCommands::sigRefused, this, &CBasicMainWgt::slotDevCfgFinished);
    connect(m_addressChange.get(), &CAddressChange::sigModifyIPResult, this,
            &CBasicMainWgt::sigModifyIPResult);

    connect(m_rows.get(), &CDeviceRows::sigFilteredListChanged, this, &CBasicMainWgt::sigFilteredListChanged);
    connect(m_rows.get(), &CDeviceRows::sigUpdateColumn, this, &CBasicMainWgt::sigUpdateColumn);
    connect(m_rows.get(), &CDeviceRows::sigCheckedCountChanged, ui->oSelectCntLbl,
            qOverload<int>(&QLabel::setNum));
    ui->oSelectCntLbl->setNum(0);

    connect(m_overlay.get(), &CPageOverlay::sigStop, this, &CBasicMainWgt::slotCancelTask);
    connect(m_overlay.get(), &CPageOverlay::sigHidden, this, [this] { emit sigUpProgress(1); });
    // Not at once: the overlay paints itself, and other events come in between.
    connect(this, &CBasicMainWgt::sigUpProgress, m_overlay.get(), &CPageOverlay::slotProgress,
            Qt::QueuedConnection);
}

void CBasicMainWgt::resizeEvent(QResizeEvent* event)
{
    m_overlay->fit();
    QWidget::resizeEvent(event);
}

void CBasicMainWgt::keyPressEvent(QKeyEvent* event)
{
    if (!event->matches(QKeySequence::Copy))
        return;
    const QPoint position = ui->oTableView->viewport()->mapFromGlobal(QCursor::pos());
    const QModelIndex cell = ui->oTableView->indexAt(position);
    if (cell.isValid())
        QApplication::clipboard()->setText(cell.data(CVTTableModel::CellTextRole).toString());
}

// The list for other pages

QMap<qint64, CUIDeviceBean> CBasicMainWgt::getDevMap() const
{
    return m_list->registry().devices();
}

QList<CUIDeviceBean> CBasicMainWgt::listedDevices() const
{
    return m_list->registry().list();
}

void CBasicMainWgt::bringUpToDate(QList<CUIDeviceBean>& devices) const
{
    m_list->registry().bringUpToDate(devices);
}

QList<CUIDeviceBean>& CBasicMainWgt::getFilteredDevList()
{
    return m_rows->filteredDevices();
}

bool CBasicMainWgt::isAllDevTypeSupported(const QList<CUIDeviceBean>& devices, const QSet<qint64>& extraTypes)
{
    return std::all_of(devices.cbegin(), devices.cend(), [&](const CUIDeviceBean& dev) {
        return isFrontEnd(dev.m_lDevType) || isRecorder(dev.m_lDevType) ||
               extraTypes.contains(dev.m_lDevType);
    });
}

void CBasicMainWgt::updateDevInfo(CUIDeviceBean& dev)
{
    m_list->takeResult(dev);
}

void CBasicMainWgt::listenTo(CBatchRunner& runner)
{
    m_list->listenTo(runner);
}

void CBasicMainWgt::slotUpdateDevList(CUIDeviceBean& dev)
{
    m_list->registry().add(dev);
    if (!m_list->isSavedProject())
        m_list->registry().store(dev.m_lDevId);
    m_list->announceChange();
}

void CBasicMainWgt::slotUpdateDevState(const CUIDeviceBean& dev)
{
    m_list->takeResult(dev);
    m_rows->refreshSoon();
}

void CBasicMainWgt::slotSyncDevUpgradeStatus(QList<CUIDeviceBean>& devices)
{
    if (m_list->takeUpgradeStatus(devices))
        m_rows->refreshSoon();
}

void CBasicMainWgt::slotRelationModifyIPSuccess(CBatchEditNetAddrBean& row)
{
    m_list->changeAddress(row);
    m_rows->refreshSoon();
}

void CBasicMainWgt::slotCapLogin(QList<CUIDeviceBean>& devices, ULONG)
{
    m_list->loginForCapacity(
        devices, [this](CUIDeviceBean& dev) { emit sigLoginAllResultCap(dev); },
        [this](QList<CUIDeviceBean>& loggedIn) { emit sigloginResultCap(loggedIn); });
}

void CBasicMainWgt::slotCapResult(CUIDeviceBean& dev)
{
    if (dev.m_lpUserID)
        emit sigLogout(dev);
    m_rows->refreshSoon();
}

void CBasicMainWgt::slotCusUgdBatchLoginDev(QList<CUIDeviceBean>& devices, bool inBackground)
{
    if (devices.isEmpty()) {
        LOG_ERROR("slotCusUgdBatchLoginDev DevList is Empty.");
        return;
    }
    if (devices.first().m_enDevTask == DEV_TASK_CHANNEL_LIST) {
        slotUpdateDevChannelInfo(devices);
        return;
    }
    m_list->loginForUpgrade(devices, inBackground, [this](CUIDeviceBean& dev) {
        if (dev.m_enDevTask == DEV_TASK_UPGRADE_INFO)
            emit sigGetUgdCheckInfoFinish(dev);
        else
            emit sigCheckUpgrade(dev);
    });
}

void CBasicMainWgt::slotUpdateDevChannelInfo(QList<CUIDeviceBean>& devices)
{
    m_list->requestChannels(devices,
                            [this](COwnerTree::Tree& tree) { emit sigUpdateDevChannelFinished(tree); });
}

// Filter and table

void CBasicMainWgt::setFilterCondition(const stFilterCondition& condition)
{
    slotFilter(condition);
}

void CBasicMainWgt::applyFrameFilter(const stFilterCondition& condition)
{
    m_rows->clearCheckedRows();
    emit sigDeleteDev();
    slotFilter(condition);
}

void CBasicMainWgt::slotFilter(stFilterCondition condition)
{
    m_oFilterCondition = condition;
    m_rows->refresh();
}

void CBasicMainWgt::slotSyncFilter(stFilterCondition condition)
{
    condition.m_nStatus = m_oFilterCondition.m_nStatus;
    condition.m_strKeyword = m_oFilterCondition.m_strKeyword;
    m_oFilterCondition = condition;
}

void CBasicMainWgt::slotRefreList()
{
    m_rows->refresh();
}

void CBasicMainWgt::slotCfgFinishRefresh()
{
    m_rows->showCurrentPage();
}

void CBasicMainWgt::updateBasicColumn(const CUICustomMadeBean& choice)
{
    m_rows->setTableColumns(choice);
}

// Searching and refreshing

bool CBasicMainWgt::isBusy()
{
    if (m_list->isRefreshing())
        showWarning(this, tr("Refreshing... Please try again later."));
    else if (m_list->isSearching())
        showWarning(this, tr("Searching... Please try again later."));
    else
        return false;
    return true;
}

void CBasicMainWgt::slotSearchBtnClicked()
{
    if (!isBusy())
        startSearch();
}

void CBasicMainWgt::startSearch()
{
    m_list->startSearch(m_oSearchMode);
    m_pUptDcvDevTimer->start();
    m_pCheckSearchTimer->start();
    ui->oSearchWgt->startSearchMovie();
}

void CBasicMainWgt::slotSearchSettingClicked()
{
    m_pSearchCfg->loadSearchCfg(m_oSearchMode);
    if (m_pSearchCfg->exec() == QDialog::Accepted)
        m_pSearchCfg->getSearchCfg(m_oSearchMode);
}

void CBasicMainWgt::slotRefreshBtnClicked()
{
    const bool all = m_rows->checkedCount() == 0;
    if (isBusy() || !m_commands->refresh(all ? listedDevices() : m_rows->checkedDevices()))
        return;
    ui->oRefreshBtn->startMovie();
    m_pCheckRefreshTimer->start();
}

void CBasicMainWgt::slotUptDcvDevTOut()
{
    m_list->mergeFound();
}

void CBasicMainWgt::slotUpdateProbeData()
{
    m_list->mergeFound();
}

void CBasicMainWgt::slotCheckSearchTOut()
{
    if (!m_list->endSearch())
        return;
    m_pUptDcvDevTimer->stop();
    m_pCheckSearchTimer->stop();
    ui->oSearchWgt->stopSearchMovie();
}

void CBasicMainWgt::slotCheckRefreshTOut()
{
    if (!m_list->endRefresh())
        return;
    m_pCheckRefreshTimer->stop();
    ui->oRefreshBtn->stopMovie();
}

void CBasicMainWgt::slotDealWithLoginedEvent()
{
    m_list->handleLogins();
    if (!m_camerasRead.isEmpty())
        emit sigCamerasRead(std::exchange(m_camerasRead, {}));
}

void CBasicMainWgt::stopPageActivity()
{
    m_rows->clearCheckedRows();
    if (m_settings)
        m_settings->stop();
    if (m_files)
        m_files->stop();
    m_list->stop();
    m_addressChange->stop();
    m_pUptDcvDevTimer->stop();
    m_pCheckSearchTimer->stop();
    m_pCheckRefreshTimer->stop();
    ui->oSearchWgt->stopSearchMovie();
    ui->oRefreshBtn->stopMovie();
    m_bTaskCancelled = false;
    hideWaitDlg();
    emit sigActivityStopped();
}

// Adding, editing and deleting

void CBasicMainWgt::slotManualBtnClicked()
{
    m_addDevices->add(m_oSearchMode);
}

void CBasicMainWgt::slotAddDevice(QList<CUIDeviceBean>& devices)
{
    m_addDevices->addWithLogin(devices);
}

void CBasicMainWgt::slotEditBtnClicked()
{
    m_commands->edit(m_rows->checkedDevices());
}

void CBasicMainWgt::slotDeleteBtnClicked()
{
    const QList<CUIDeviceBean> devices = m_rows->checkedDevices();
    if (!m_rowCommands->canStart(devices))
        return;
    m_list->remove(devices);
    m_rows->clearCheckedRows();
    emit sigDeleteDev();
    m_list->announceChange();
    if (m_list->registry().count() == 0)
        stopPageActivity();
}

void CBasicMainWgt::slotClearBtnClicked()
{
    if (m_list->registry().count() == 0)
        return;
    if (!confirm(this, tr("Are you sure you want to clear all devices under the project?")))
        return;
    stopPageActivity();
    m_list->remove(listedDevices());
    emit sigDeleteDev();
    m_list->announceChange();
}

// Projects

qint64 CBasicMainWgt::getCurProjectId() const
{
    return m_list->registry().projectId();
}

void CBasicMainWgt::switchProject(qint64 projectId)
{
    stopPageActivity();
    m_list->showProject(projectId);
    m_rows->rewind();
    ui->oClearBtn->setVisible(m_list->isSavedProject());
    ui->oSaveProjectBtn->setVisible(!m_list->isSavedProject());
    m_list->announceChange();
    if (!m_list->isSavedProject() && m_list->registry().count() == 0)
        startSearch();
}

void CBasicMainWgt::readStoredDevices()
{
    if (!m_list->readStoredDevices())
        return;
    // The devices have other ids now.
    m_rows->clearCheckedRows();
    emit sigDeleteDev();
    m_list->announceChange();
}

bool CBasicMainWgt::hasUnsavedChanges() const
{
    const CSqlTaskQueue& tasks = m_list->sqlTasks();
    // A change counts as failed only when the file has been held for some seconds.
    return tasks.isFailing() || (tasks.isBusy() && CDbManager::IsHeld()) ||
           m_list->registry().hasEarlyLogins();
}

bool CBasicMainWgt::hasUnsavedDevices() const
{
    return m_list->registry().hasUnsaved();
}

bool CBasicMainWgt::isOperating() const
{
    return m_list->batches().isOperating() || m_addressChange->isSending();
}

int CBasicMainWgt::prepareSaveDevList()
{
    // The default project's devices, also while another project is on show
    if (m_list->isSavedProject())
        m_toSave = m_list->registry().defaultDevices().values();
    else
        m_toSave = m_rows->checkedCount() == 0 ? listedDevices() : m_rows->checkedDevices();
    return m_toSave.size();
}

void CBasicMainWgt::slotSaveToPro(qlonglong projectId)
{
    const CDeviceList::SaveResult result = m_list->saveToProject(projectId, std::exchange(m_toSave, {}));
    if (result == CDeviceList::Saved)
        m_saveError.clear();
    else if (result == CDeviceList::AddressTaken)
        m_saveError = tr("Unable to save!");
    else
        m_saveError =
            tr("The number of devices to be added cannot exceed %1").arg(CDeviceRegistry::MostDevices);
    if (result == CDeviceList::ProjectFull)
        showSaveResult(true);
}

void CBasicMainWgt::showSaveResult(bool stored)
{
    TipInfo* const toast = TipInfo::getInstance();
    if (!stored)
        toast->showTip(TipInfo::Error, tr("Unable to save!"));
    else if (!m_saveError.isEmpty())
        toast->showTip(TipInfo::Error, m_saveError);
    else
        toast->showTip(TipInfo::Success, tr("Saved successfully."));
}

void CBasicMainWgt::deleteProjects(const QList<CProjectBean>& projects)
{
    m_list->deleteProjects(projects);
}

void CBasicMainWgt::slotExecuteSqlFinished(const stSqlTask& task)
{
    QList<CProjectBean> projects = task.m_lstProject;
    if (task.m_nKind == stSqlTask::DeleteProjects || task.m_nKind == stSqlTask::ClearDevices)
        emit sigDeleteProFinished(projects);
    if (task.m_nKind == stSqlTask::SaveToProject && task.m_bSucceeded)
        showSaveResult(true);
}

// Operations on the checked devices

void CBasicMainWgt::slotRestart()
{
    m_commands->restart(m_rows->checkedDevices());
}

void CBasicMainWgt::slotEasyRestore()
{
    m_commands->restoreDefaults(m_rows->checkedDevices());
}

void CBasicMainWgt::slotAllRestore()
{
    m_commands->restoreFactoryDefaults(m_rows->checkedDevices());
}

void CBasicMainWgt::slotMaintain()
{
    m_commands->maintain(m_rows->checkedDevices());
}

void CBasicMainWgt::on_oPswdManageBtn_clicked()
{
    m_commands->managePasswords(m_rows->checkedDevices());
}

void CBasicMainWgt::on_oExportBtn_clicked()
{
    m_commands->exportInfo(m_rows->columnTitles(), m_rows->devicesAsChecked());
}

// Settings dialogs

CSettingsCommands& CBasicMainWgt::settingsCommands()
{
    if (!m_settings) {
        m_settings = std::make_unique<CSettingsCommands>(this, m_list->batches(), m_workers->cfgCenter(),
                                                         *m_overlay, *m_rowCommands);
        connect(m_settings.get(), &CSettingsCommands::sigResult, this, &CBasicMainWgt::slotDevCfgFinished);
        connect(m_settings.get(), &CSettingsCommands::sigLoginFailed, this,
                &CBasicMainWgt::slotUpdateDevState);
    }
    return *m_settings;
}

void CBasicMainWgt::connectBasicCfgDlg(CBasicCfgDlg* dialog)
{
    settingsCommands().openBasic(m_rows->checkedDevices(), dialog);
}

void CBasicMainWgt::connectAdvCfgDlg(CAdvCfgDlg* dialog)
{
    settingsCommands().openAdvanced(m_rows->checkedDevices(), dialog);
}

void CBasicMainWgt::disconnectBasicCfgDlg(CBasicCfgDlg* dialog)
{
    settingsCommands().disconnectDlg(dialog);
}

void CBasicMainWgt::disconnectAdvCfgDlg(CAdvCfgDlg* dialog)
{
    settingsCommands().disconnectDlg(dialog);
}

void CBasicMainWgt::slotBasicStartBatch()
{
    settingsCommands().slotBasicStartBatch();
}

void CBasicMainWgt::slotAdvStartBatch()
{
    settingsCommands().slotAdvStartBatch();
}

void CBasicMainWgt::slotCancelBaiscBatch()
{
    settingsCommands().stop();
}

void CBasicMainWgt::slotCancelAdvBatch()
{
    settingsCommands().stop();
}

// Results of the engine

void CBasicMainWgt::slotUpdateDeviceCfgStatus(CUIDeviceBean& dev)
{
    m_list->updateDevInfo(dev);
    m_rows->refreshSoon();
}

void CBasicMainWgt::slotDevCfgFinished(CUIDeviceBean& dev, bool succeeded)
{
    m_list->takeResult(dev);
    if (dev.m_enDevTask == DEV_TASK_DHCP)
        m_addressChange->takeDhcpResult(dev);
    m_list->batches().takeAnswer(dev, succeeded);
    m_rows->refreshSoon();
}

void CBasicMainWgt::slotMdfPswdFinished(bool anySucceeded, QString newPassword, ULONG devType)
{
    if (anySucceeded)
        saveLoginPassword(newPassword, devType);
}

// Settings files

CFileCommands& CBasicMainWgt::fileCommands()
{
    if (!m_files) {
        m_files =
            std::make_unique<CFileCommands>(this, m_list->batches(), m_workers->cfgCenter(), *m_rowCommands,
                                            [this] { return m_rows->checkedDevices(); });
        m_files->setStatusColumn(false);
        connect(&m_files->files(), &CSettingsFiles::sigUpdateDevState, this,
                &CBasicMainWgt::slotUpdateDevState);
    }
    return *m_files;
}

void CBasicMainWgt::startImportExport(int kind)
{
    fileCommands().openSettingsFileDlg(CSettingsFiles::Kind(kind));
}

void CBasicMainWgt::slotImportDeviceName(const QString& path, QList<CUIDeviceBean>& devices)
{
    fileCommands().files().start({CSettingsFiles::DeviceNames, false, path}, devices);
}

void CBasicMainWgt::slotImportOSDCfg(const QString& path, QList<CUIDeviceBean>& devices)
{
    fileCommands().files().start({CSettingsFiles::OsdSettings, false, path}, devices);
}

void CBasicMainWgt::applyDevNameImport(CUIDeviceBean& dev)
{
    fileCommands().files().applyLastFile(CSettingsFiles::DeviceNames, dev);
}

void CBasicMainWgt::applyOsdImport(CUIDeviceBean& dev)
{
    fileCommands().files().applyLastFile(CSettingsFiles::OsdSettings, dev);
}

void CBasicMainWgt::slotGetDevCapFinished(const QString& ip, const QPair<QString, bool>& element)
{
    fileCommands().files().slotGetDevCapFinished(ip, element);
}

void CBasicMainWgt::slotExportServerCfgResult(bool succeeded, CUIDeviceBean& dev, void* record)
{
    fileCommands().files().slotExportServerCfgResult(succeeded, dev, record, -1);
}

QList<CChannelBean> CBasicMainWgt::getRecorderChannelList(CUIDeviceBean& dev)
{
    if (!dev.m_lpUserID) {
        showWarning(this, tr("Device offline!"));
        return {};
    }
    getDevTypeAndChnNum(dev);
    return listChannels(dev);
}

// Operations on one device

void CBasicMainWgt::onDetails()
{
    if (const CUIDeviceBean* dev = m_rows->currentDevice())
        m_rowCommands->showDetails(*dev);
}

void CBasicMainWgt::onCloudServe()
{
    if (const CUIDeviceBean* dev = m_rows->currentDevice())
        m_rowCommands->showCloudService(*dev);
}

void CBasicMainWgt::slotPreviewBtnClicked()
{
    if (const CUIDeviceBean* dev = m_rows->currentDevice())
        m_commands->showPreview(*dev);
}

void CBasicMainWgt::onRemote()
{
    if (const CUIDeviceBean* dev = m_rows->currentDevice())
        m_rowCommands->openWebPage(*dev);
}

// New addresses

void CBasicMainWgt::slotMdfIPBtnClicked()
{
    const QList<CUIDeviceBean> devices = m_rows->checkedDevices();
    if (m_rowCommands->canStart(devices, CAddressChange::isModifyIpSupported))
        m_addressChange->readNetwork(devices);
}

void CBasicMainWgt::slotModifyIPResult(CBatchEditNetAddrBean& row)
{
    m_addressChange->takeResult(row);
}

void CBasicMainWgt::slotImportMdfIP()
{
    if (m_rowCommands->canStart(m_rows->checkedDevices(), CAddressChange::isModifyIpSupported))
        m_addressChange->openFileDialog();
}

// The overlay

void CBasicMainWgt::showWaitDlg(bool stopBtn, bool progress)
{
    m_overlay->show(stopBtn, progress);
}

void CBasicMainWgt::showWaitDlg(bool stopBtn)
{
    m_overlay->show(stopBtn, false);
}

void CBasicMainWgt::showWaitDlg()
{
    m_overlay->show(false, false);
}

void CBasicMainWgt::hideWaitDlg()
{
    m_overlay->hide();
}

void CBasicMainWgt::slotCancelTask()
{
    m_bTaskCancelled = true;
    m_addressChange->stop();
    m_overlay->cancel();
}

/// Nothing is logged in any more. After a stop that uncovers the page, whatever other pages do.
void CBasicMainWgt::slotTaskFinished()
{
    if (!m_bTaskCancelled)
        return;
    m_bTaskCancelled = false;
    hideWaitDlg();
}

#include "moc_CBasicMainWgt.cpp"
