#include "CDevCfgMainWgt.h"

#include "CBuildingCommands.h"
#include "CDisplayCommands.h"
#include "base/CCustomizedProduct.h"
#include "base/CVTLogThread.h"
#include "batch/CBatchRunner.h"
#include "batch/CPageWorkers.h"
#include "configure/CCfgCenterThread.h"
#include "devicepage/CDeviceRows.h"
#include "devicepage/CFileCommands.h"
#include "devicepage/CPageOverlay.h"
#include "devicepage/CRowCommands.h"
#include "devicepage/CSettingsCommands.h"
#include "ui_CDevCfgMainWgt.h"
#include "widgets/CWrapLayout.h"
#include "widgets/Messages.h"

#include <QMenu>
#include <QSizeGrip>
#include <QTimer>

CDevCfgMainWgt::CDevCfgMainWgt(QWidget* parent)
    : QWidget(parent), ui(std::make_unique<Ui::CDevCfgMainWgt>()),
      m_workers(std::make_unique<CPageWorkers>(&openInDesktop)), m_batches(std::make_unique<CBatchRunner>()),
      m_pLoginEventTimer(new QTimer(this))
{
    ui->setupUi(this);
    CWrapLayout::wrap(ui->oFirstRow);
    CWrapLayout::wrap(ui->oSecondRow);
    ui->horizontalLayout_9->addWidget(new QSizeGrip(this), 0, Qt::AlignRight | Qt::AlignBottom);
    ui->labelPic->setPixmap(QIcon(":/images/ugd_empty_solution.png").pixmap(132, 88));
    ui->oSelectCntLbl->setNum(0);

    CDeviceRows::Source source;
    source.rows = [this] { return listedDevices(); };
    // The rows are built anew with every change of the list, so nothing is newer than they are.
    source.find = [](qint64) { return std::optional<CUIDeviceBean>(); };
    m_rows = std::make_unique<CDeviceRows>(ui->oTableView, ui->oPageWgt, TABLE_CONFIG_CENTRE, source);
    m_overlay = std::make_unique<CPageOverlay>(this, *m_batches);
    m_rowCommands = std::make_unique<CRowCommands>(this, *m_batches, *m_workers, *m_overlay);
    CCfgCenterThread* const engine = m_workers->cfgCenter();
    m_settings = std::make_unique<CSettingsCommands>(this, *m_batches, engine, *m_overlay, *m_rowCommands);
    m_files = std::make_unique<CFileCommands>(this, *m_batches, engine, *m_rowCommands,
                                              [this] { return m_rows->checkedDevices(); });
    m_building = std::make_unique<CBuildingCommands>(this, *m_batches, engine, *m_overlay, *m_rowCommands);
    m_display = std::make_unique<CDisplayCommands>(this, *m_batches, engine, *m_overlay, *m_rowCommands);

    initButtons();
    initMenus();
    connectForm();
    connectParts();
    setDevList(nullptr);
    m_pLoginEventTimer->start(1000);
}

CDevCfgMainWgt::~CDevCfgMainWgt()
{
    slotStopActivity();
    m_building.reset();
    // Results that are still on their way hold logins, and changes that the list has to store.
    m_workers->endOperations();
    QCoreApplication::sendPostedEvents(this, QEvent::MetaCall);
}

void CDevCfgMainWgt::initButtons()
{
    const auto setUp = [](CHoverImgBtn* button, const QString& image, const QString& hoverImage) {
        button->setObjectName("BasicBtn");
        button->setToolTip(button->text());
        button->setIconSize(QSize(24, 24));
        button->setIcon(QIcon(image));
        button->setImages(hoverImage, image);
    };
    setUp(ui->oBasicCfgBtn, ":/images/config_inactive.png", ":/images/config_active.png");
    setUp(ui->oAdvanceCfgBtn, ":/images/advance_cfg_normal.png", ":/images/advance_cfg_hover.png");
    setUp(ui->oModifyDevNameBtn, ":/images/edit_devname_normal.png", ":/images/edit_devname_hover.png");
    setUp(ui->oModifyOSDBtn, ":/images/edit_osd_normal.png", ":/images/edit_osd_hover.png");
    setUp(ui->oAduBtn, ":/image/images/display_manager_inactive.png",
          ":/image/images/display_manager_active.png");
}

void CDevCfgMainWgt::initMenus()
{
    const auto addMenu = [this](QPushButton* button, const char* name) {
        auto* menu = new QMenu(this);
        menu->setMinimumWidth(button->minimumWidth());
        menu->setToolTipsVisible(true);
        menu->setWindowFlag(Qt::NoDropShadowWindowHint);
        button->setObjectName(name);
        button->setToolTip(button->text());
        button->setMenu(menu);
        return menu;
    };
    QMenu* const servers = addMenu(ui->oServerCfgBtn, "ServerCfgBtn");
    servers->addAction(tr("Management Server"), this, &CDevCfgMainWgt::sloyManagServerTriggered);
    servers->addAction(tr("Intelligent Server"), this, &CDevCfgMainWgt::slotIntegServerTriggered);
    QMenu* const building = addMenu(ui->oImportBtn, "ImportBtn");
    building->addAction(tr("Download Template"), this, &CDevCfgMainWgt::slotDownloadTemplateTriggered);
    building->addAction(tr("Import"), this, &CDevCfgMainWgt::slotImportTriggered);
}

void CDevCfgMainWgt::connectForm()
{
    using Page = CDevCfgMainWgt;
    connect(ui->oBasicCfgBtn, &QPushButton::clicked, this, &Page::slotBasicCfgBtnClicked);
    connect(ui->oAdvanceCfgBtn, &QPushButton::clicked, this, &Page::slotAdvanceCfgBtnClicked);
    connect(ui->oModifyDevNameBtn, &QPushButton::clicked, this, &Page::slotModifyDevNameBtnClicked);
    connect(ui->oModifyOSDBtn, &QPushButton::clicked, this, &Page::slotoModifyOSDBtnClicked);
    connect(ui->oAduBtn, &QPushButton::clicked, this, &Page::slotAduBtnClicked);
    connect(ui->ToDevManagerBtn, &QPushButton::clicked, this, &Page::sigToDevManager);

    connect(ui->oTableView, &CBasicTableView::sigDetails, this, &Page::onDetails);
    connect(ui->oTableView, &CBasicTableView::sigRemote, this, &Page::onRemote);
    if (CCustomizedProduct::instance()->m_oProductInfo.m_nCloudService)
        connect(ui->oTableView, &CBasicTableView::sigCloudServe, this, &Page::onCloudServe);
}

void CDevCfgMainWgt::connectParts()
{
    using Page = CDevCfgMainWgt;
    m_workers->serve(*m_batches);
    connect(m_workers->cfgCenter(), &CCfgCenterThread::sigFinishedResult, this, &Page::slotDevCfgFinished);
    connect(m_workers->cfgCenter(), &CCfgCenterThread::sigDevCfgMdfIPResult, this, &Page::slotModifyIPResult);
    connect(m_pLoginEventTimer, &QTimer::timeout, this, &Page::slotDealWithLoginedEvent);
    connect(m_batches.get(), &CBatchRunner::sigEnded, this, &Page::sigCfgFinish);

    connect(m_settings.get(), &CSettingsCommands::sigResult, this, &Page::slotDevCfgFinished);
    connect(m_settings.get(), &CSettingsCommands::sigLoginFailed, this, &Page::sigUpdateDevState);
    connect(m_settings.get(), &CSettingsCommands::sigCfgFinish, this, &Page::sigCfgFinish);
    connect(&m_files->files(), &CSettingsFiles::sigUpdateDevState, this, &Page::sigUpdateDevState);
    connect(&m_building->setup(), &CBuildingSetup::sigUpdateDevState, this, &Page::sigUpdateDevState);
    connect(&m_building->setup(), &CBuildingSetup::sigProgress, this, &Page::sigUpProgress);
    connect(&m_display->batch(), &CDisplayBatch::sigUpdateDevState, this, &Page::sigUpdateDevState);

    connect(m_rows.get(), &CDeviceRows::sigUpdateColumn, this, &Page::sigUpdateColumn);
    connect(m_rows.get(), &CDeviceRows::sigCheckedCountChanged, ui->oSelectCntLbl,
            qOverload<int>(&QLabel::setNum));

    connect(m_overlay.get(), &CPageOverlay::sigHidden, this, [this] { emit sigUpProgress(1); });
    // Queued, because the overlay paints at once and lets other events in.
    connect(this, &Page::sigUpProgress, m_overlay.get(), &CPageOverlay::slotProgress, Qt::QueuedConnection);
}

void CDevCfgMainWgt::resizeEvent(QResizeEvent* event)
{
    m_overlay->fit();
    QWidget::resizeEvent(event);
}

void CDevCfgMainWgt::showEvent(QShowEvent* event)
{
    m_rows->refresh();
    QWidget::showEvent(event);
}

bool CDevCfgMainWgt::isOperating() const
{
    return m_batches->isOperating() || m_building->setup().isRunning() || m_display->batch().isRunning();
}

// The table

void CDevCfgMainWgt::setDevList(QList<CUIDeviceBean>* devices, bool projectHasDevices)
{
    m_pDevList = devices;
    const bool isEmpty = !projectHasDevices && listedDevices().isEmpty();
    ui->frame_2->setVisible(isEmpty);
    ui->frame_3->setVisible(!isEmpty);
    if (isEmpty)
        m_rows->clearCheckedRows();
    // A search changes the list several times a second. A page that nobody sees catches up when it is shown.
    if (isEmpty || isVisible())
        m_rows->refresh();
}

QList<CUIDeviceBean> CDevCfgMainWgt::listedDevices() const
{
    return m_pDevList ? *m_pDevList : QList<CUIDeviceBean>();
}

void CDevCfgMainWgt::updateColumn(const CUICustomMadeBean& choice)
{
    m_rows->setTableColumns(choice);
}

void CDevCfgMainWgt::slotClearCheckList()
{
    m_rows->clearCheckedRows();
}

// Logins and results

void CDevCfgMainWgt::showWaitDlg(bool showStop, bool showProgress)
{
    m_overlay->show(showStop, showProgress);
}

void CDevCfgMainWgt::slotDealWithLoginedEvent()
{
    if (!m_batches->hasLogins())
        return;
    LOG_INFO(
        QStringLiteral("slotDealWithLoginedEvent, m_nCurrentBatchCfgNum:%1").arg(m_batches->inProgress()));
    m_batches->handleLogins();
}

void CDevCfgMainWgt::slotDevCfgFinished(CUIDeviceBean& dev, bool succeeded)
{
    emit sigUpdateDevState(dev);
    if (dev.m_enDevTask == DEV_TASK_DISPLAY_CONTROL)
        m_display->batch().onXWResult(dev);
    else
        m_batches->takeAnswer(dev, succeeded);
}

void CDevCfgMainWgt::slotModifyIPResult(CBatchEditNetAddrBean& row)
{
    // The list learns of each move at once: the program may end before the last.
    if (row.m_enStatus == OPERATE_STATUS_MODIFY_SUCCEED)
        emit sigRelationMdfIpSuccess(row);
    if (m_building)
        m_building->setup().takeAddressResult(row);
}

void CDevCfgMainWgt::slotStopActivity()
{
    m_rows->clearCheckedRows();
    m_settings->stop();
    m_files->stop();
    m_display->stop();
    m_batches->abandonAll();
    if (!m_building->setup().isRunning())
        m_overlay->hide();
}

// Settings dialogs

void CDevCfgMainWgt::slotBasicCfgBtnClicked()
{
    m_settings->openBasic(m_rows->checkedDevices());
}

void CDevCfgMainWgt::slotAdvanceCfgBtnClicked()
{
    m_settings->openAdvanced(m_rows->checkedDevices());
}

// Settings files, buildings and display controllers

void CDevCfgMainWgt::slotModifyDevNameBtnClicked()
{
    m_files->openSettingsFileDlg(CSettingsFiles::DeviceNames);
}

void CDevCfgMainWgt::slotoModifyOSDBtnClicked()
{
    m_files->openSettingsFileDlg(CSettingsFiles::OsdSettings);
}

void CDevCfgMainWgt::slotIntegServerTriggered()
{
    m_files->openSettingsFileDlg(CSettingsFiles::IntelligentServer);
}

void CDevCfgMainWgt::sloyManagServerTriggered()
{
    m_files->openSettingsFileDlg(CSettingsFiles::ManagementServer);
}

void CDevCfgMainWgt::slotDownloadTemplateTriggered()
{
    m_building->downloadTemplate();
}

void CDevCfgMainWgt::slotImportTriggered()
{
    m_building->import(m_rows->checkedDevices());
}

void CDevCfgMainWgt::slotAduBtnClicked()
{
    m_display->open(listedDevices());
}

// Operations on one device

void CDevCfgMainWgt::onDetails()
{
    if (const CUIDeviceBean* dev = m_rows->currentDevice())
        m_rowCommands->showDetails(*dev);
}

void CDevCfgMainWgt::onCloudServe()
{
    if (const CUIDeviceBean* dev = m_rows->currentDevice())
        m_rowCommands->showCloudService(*dev);
}

void CDevCfgMainWgt::onRemote()
{
    if (const CUIDeviceBean* dev = m_rows->currentDevice())
        m_rowCommands->openWebPage(*dev);
}

#include "moc_CDevCfgMainWgt.cpp"
