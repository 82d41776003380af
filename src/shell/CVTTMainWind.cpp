/*
 * Builds the frameless main window, owns its frames and pages, and connects them so that they need
 * not know each other. The menu's signals choose the page in the stack, the title bar's signals
 * drive the window and the questions before quitting, and the device list is the source from which
 * the other pages get their devices. Data is handed over when a page is opened or when the device
 * list reports a change. The constructor depends on its order: frames, pages, project commands,
 * connections, and only then the first project.
 */
#include "CVTTMainWind.h"

#include "BuildVersion.h"
#include "CMenuFrame.h"
#include "CTitleFrame.h"
#include "ProjectCommands.h"
#include "StoreOpener.h"
#include "WindowEdges.h"
#include "about/CAboutDlg.h"
#include "about/CAppMainWgt.h"
#include "base/CCustomizedProduct.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "capacity/CCapMainWgt.h"
#include "configcentre/CDevCfgMainWgt.h"
#include "devicelist/CBasicMainWgt.h"
#include "devicetable/CFilterFrame.h"
#include "olderupgrade/CUgdMainWgt.h"
#include "projects/Projects.h"
#include "recorders/CNvrMainWgt.h"
#include "store/CDbManager.h"
#include "ui_CVTTMainWind.h"
#include "upgradecentre/CUpgradeCenterForm.h"
#include "widgets/DesktopOpener.h"
#include "widgets/Messages.h"
#include "widgets/TipInfo.h"

#include <QCloseEvent>
#include <QDir>
#include <QIcon>
#include <QPointer>
#include <QScreen>
#include <QThreadPool>
#include <QTimer>
#include <QUrl>

static constexpr QSize NormalSize(1270, 765);
/// The open menu and a device table with its usual columns.
static constexpr int WidthForOpenMenu = 1120;

// Whatever is created here gets this window as its parent, so Qt deletes what the destructor does
// not delete explicitly.
CVTTMainWind::CVTTMainWind(QWidget* parent) : QWidget(parent), ui(std::make_unique<Ui::CVTTMainWind>())
{
    const stProductInfo& product = CCustomizedProduct::instance()->m_oProductInfo;
    ui->setupUi(this);
    setWindowTitle(product.m_strSoftware);
    setWindowIcon(QIcon(getResourcesDir() + "resource/logo.ico"));
    setWindowFlags(windowFlags() | Qt::FramelessWindowHint | Qt::WindowMinMaxButtonsHint);
    // Not kept in a member: the window is passed as its parent.
    new WindowEdges(this);

    const auto* stores = new StoreOpener(this);
    // Everything that works on many devices at a time shares these threads.
    QThreadPool::globalInstance()->setMaxThreadCount(64);
    TipInfo::getInstance()->m_pParentWidget = this;

    m_pMenuFrame = new CMenuFrame(this);
    ui->oMenuLout->addWidget(m_pMenuFrame);
    m_pTitleFrame = new CTitleFrame(this);
    ui->oTitleLout->addWidget(m_pTitleFrame);
    m_pFilterFrame = new CFilterFrame(this);
    ui->oTitleLout->addWidget(m_pFilterFrame);
    // Needs the menu, whose solution entry may have to be hidden. ProjectCommands in turn needs
    // the pages, and connectFrames() needs ProjectCommands.
    addPages();
    m_projects = new ProjectCommands(this, m_pMenuFrame, m_pBasicMainWgt, m_pUpgradeCenterForm);
    connectFrames();
    connectPages();
    connect(stores, &StoreOpener::sigOpenedLate, m_projects, &ProjectCommands::slotStoresOpened);

    // Follows the connections, because it may maximise the window and the frames learn of that
    // through sigIsMaxWindow.
    onDesktopResize();
    LOG_INFO(QStringLiteral("Product Info:%1(%2  Date:%3)")
                 .arg(product.m_strSoftware, QLatin1String(BuildVersion), QLatin1String(BuildDate)));
    // Announces the default project by a signal, so it must run after sigSelectProject has been
    // connected; earlier, no device list would be loaded for it.
    m_pMenuFrame->initProjectList(storedProjects());
    m_pBasicMainWgt->setFilterCondition(m_pFilterFrame->getFilterCondition());

    QTimer::singleShot(1000, this, &CVTTMainWind::onClearTimerOut);
    QTimer::singleShot(3000, this, &CVTTMainWind::slotCheckUpgradeTask);
}

CVTTMainWind::~CVTTMainWind()
{
    // A field that loses the keyboard hands in its text. That has to happen while the pages are there, and a
    // project name that was typed must not lead to a switch.
    m_pMenuFrame->setCurrentProject(m_pBasicMainWgt->getCurProjectId());
    // Hiding takes the keyboard from the focused field while its page still exists.
    hide();
    // The other pages work on the device list, so it goes last. The upgrade centre goes before its own pages,
    // which the stack deletes.
    delete m_pDevCfgMainWgt;
    delete m_pUpgradeCenterForm;
    delete m_pBasicMainWgt;
    // Comes after the deletion of the pages above, so that anything they store on their way out
    // precedes the backup.
    CDbManager::BackupAtExit();
}

void CVTTMainWind::addPages()
{
    m_pBasicMainWgt = new CBasicMainWgt(this);
    m_pDevCfgMainWgt = new CDevCfgMainWgt(this);
    m_pUgdMainWgt = new CUgdMainWgt(this);
    // Not part of the stack. As a plain child it would otherwise appear on top of the window when
    // that is shown; the same goes for the upgrade centre, of which only the two inner pages are
    // added to the stack.
    m_pUgdMainWgt->hide();
    m_pNvrMainWgt = new CNvrMainWgt(this);
    m_pCapMainWgt = new CCapMainWgt(this);
    m_pUpgradeCenterForm = new CUpgradeCenterForm(this);
    m_pUpgradeCenterForm->hide();
    // The solution page can be null. Its menu entry then goes too, and the loop below skips the
    // null pointer.
    if (!m_pUpgradeCenterForm->getUgdWidget(CUpgradeCenterForm::Solution))
        m_pMenuFrame->hideSolutionUpgrade();
    // A customised product has no such page, so m_pAppMainWgt has to be tested before use.
    if (!CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized)
        m_pAppMainWgt = new CAppMainWgt(this);

    const QWidgetList pages{m_pBasicMainWgt,
                            m_pDevCfgMainWgt,
                            m_pNvrMainWgt,
                            m_pCapMainWgt,
                            m_pUpgradeCenterForm->getUgdWidget(CUpgradeCenterForm::Solution),
                            m_pUpgradeCenterForm->getUgdWidget(CUpgradeCenterForm::Custom),
                            m_pAppMainWgt};
    for (QWidget* page : pages) {
        if (page)
            ui->oFunctionWgt->addWidget(page);
    }
}

void CVTTMainWind::connectFrames()
{
    const auto title = m_pTitleFrame;
    const auto menu = m_pMenuFrame;
    const auto upgrades = m_pUpgradeCenterForm;

    connect(m_pFilterFrame, &CFilterFrame::sigFilter, m_pBasicMainWgt, &CBasicMainWgt::applyFrameFilter);
    connect(title, &CTitleFrame::sigShowMax, this, &CVTTMainWind::showMaxSlot);
    connect(menu, &CMenuFrame::sigShowMax, this, &CVTTMainWind::showMaxSlot);
    // The title bar reads the flag right after its emit, so this and the other signals with a
    // reference argument have to stay direct connections within one thread.
    connect(title, &CTitleFrame::sigMayQuit, this, [this](bool& may) { may = mayQuit(); });
    connect(title, &CTitleFrame::sigShowMin, this, &CVTTMainWind::showMinSlot);
    connect(title, &CTitleFrame::sigShowAbout, this, &CVTTMainWind::showAboutSlot);
    connect(title, &CTitleFrame::sigShowHelp, this, &CVTTMainWind::showHelpSlot);
    connect(title, &CTitleFrame::sigShowLicense, this, &CVTTMainWind::slotShowLicense);
    connect(this, &CVTTMainWind::sigIsMaxWindow, title, &CTitleFrame::isMaxWindowSlot);
    connect(this, &CVTTMainWind::sigIsMaxWindow, menu, &CMenuFrame::isMaxWindow);

    connect(upgrades, &CUpgradeCenterForm::sigUgdParamChanged, title, &CTitleFrame::slotUgdParamChanged);
    connect(title, &CTitleFrame::sigCancelUpgrade, upgrades, &CUpgradeCenterForm::slotCancelUgdTask);
    connect(title, &CTitleFrame::sigCancelDownload, upgrades, &CUpgradeCenterForm::slotCancelDwnTask);
    connect(title, &CTitleFrame::sigUpParamChanged, upgrades, &CUpgradeCenterForm::slotUpParamChanged);
    connect(title, &CTitleFrame::sigGetUpgradeStatus, upgrades, &CUpgradeCenterForm::slotGetUpgradeStatus);
    connect(title, &CTitleFrame::sigOutlastsSwitch, upgrades, &CUpgradeCenterForm::slotOutlastsSwitch);

    connect(menu, &CMenuFrame::sigShowBasicMainWgt, this, &CVTTMainWind::onShowBasicMainWgt);
    connect(menu, &CMenuFrame::sigShowDevCfgMainWgt, this, &CVTTMainWind::slotShowDevCfgMainWgt);
    connect(menu, &CMenuFrame::sigShowUgdWgt, this, &CVTTMainWind::onShowUgdMainWgt);
    connect(menu, &CMenuFrame::sigShowNvrMainWgt, this, &CVTTMainWind::onShowNvrMainWgt);
    connect(menu, &CMenuFrame::sigShowCapMainWgt, this, &CVTTMainWind::onShowCapMainWgt);
    connect(menu, &CMenuFrame::sigShowAppMainWgt, this, &CVTTMainWind::onShowAppMainWgt);

    connect(menu, &CMenuFrame::sigAddProjectDlg, m_projects, &ProjectCommands::slotAddProjectDlg);
    connect(menu, &CMenuFrame::sigShowProjectDlg, m_projects, &ProjectCommands::slotShowProjectDlg);
    connect(menu, &CMenuFrame::sigSelectProject, m_projects, &ProjectCommands::slotSelectProject);
    connect(title, &CTitleFrame::sigSaveDev, m_projects, &ProjectCommands::slotSaveProject);

    // Covers the screens present now and those plugged in later. A change of geometry matters only
    // on the screen that the window is on, which is looked up when the change happens, as the
    // window may have moved since.
    const auto watch = [this](QScreen* screen) {
        connect(screen, &QScreen::geometryChanged, this, [this, screen] {
            if (screen == this->screen())
                onDesktopResize();
        });
    };
    for (QScreen* screen : QGuiApplication::screens())
        watch(screen);
    connect(qApp, &QGuiApplication::screenAdded, this, watch);
}

void CVTTMainWind::connectPages()
{
    const auto devices = m_pBasicMainWgt;
    const auto title = m_pTitleFrame;
    const auto configuration = m_pDevCfgMainWgt;
    const auto upgrades = m_pUpgradeCenterForm;
    const auto capacity = m_pCapMainWgt;

    connect(devices, &CBasicMainWgt::sigUpdateDevCount, this, &CVTTMainWind::slotUpdateDevCount);
    // The lambda has the device list as its context object, so the connection ends when that page
    // is deleted.
    connect(title, &CTitleFrame::sigHasUnsavedDevices, devices,
            [devices](bool& has) { has = devices->hasUnsavedDevices(); });
    connect(this, &CVTTMainWind::sigRefreshList, devices, &CBasicMainWgt::slotRefreList);
    connect(devices, &CBasicMainWgt::sigDeleteProFinished, m_projects,
            &ProjectCommands::slotDeleteProFinished);
    connect(devices, &CBasicMainWgt::sigSaveDefaultProject, m_projects, &ProjectCommands::slotSaveProject);

    // The upgrade centre asks for the devices through the argument, so it gets the list as it is
    // at that moment.
    connect(upgrades, &CUpgradeCenterForm::sigGetListed, devices,
            [devices](QList<CUIDeviceBean>& listed) { listed = devices->listedDevices(); });
    connect(upgrades, &CUpgradeCenterForm::sigBringUpToDate, devices, &CBasicMainWgt::bringUpToDate);
    connect(upgrades, &CUpgradeCenterForm::sigSyncDevStatusToSql, devices,
            &CBasicMainWgt::slotSyncDevUpgradeStatus);
    connect(upgrades, &CUpgradeCenterForm::sigUpdateDevChnList, devices,
            &CBasicMainWgt::slotUpdateDevChannelInfo);
    connect(upgrades, &CUpgradeCenterForm::sigBatchLoginDev, devices,
            &CBasicMainWgt::slotCusUgdBatchLoginDev);
    connect(devices, &CBasicMainWgt::sigCheckUpgrade, upgrades, &CUpgradeCenterForm::sigCheckUpgrade);
    connect(devices, &CBasicMainWgt::sigGetUgdCheckInfoFinish, upgrades,
            &CUpgradeCenterForm::sigGetUgdCheckInfoFinish);
    connect(devices, &CBasicMainWgt::sigUpdateDevChannelFinished, upgrades,
            &CUpgradeCenterForm::slotUpdateDevChannelFinished);
    connect(devices, &CBasicMainWgt::sigCamerasRead, upgrades,
            &CUpgradeCenterForm::sigSolutionTakeCameraVersions);

    connect(capacity, &CCapMainWgt::sigloginCap, devices, &CBasicMainWgt::slotCapLogin);
    // Slots run in the order of their connection: the changed device is stored and the list
    // refreshed before slotCapResult() sees the same result.
    connect(capacity, &CCapMainWgt::sendResult, this, &CVTTMainWind::onBasicCfgRet);
    connect(capacity, &CCapMainWgt::sendResult, devices, &CBasicMainWgt::slotCapResult);
    connect(capacity, &CCapMainWgt::sigGetDevList, this, &CVTTMainWind::slotGetDevList);
    connect(devices, &CBasicMainWgt::sigloginResultCap, capacity, &CCapMainWgt::onsigloginResultCapslot);
    connect(devices, &CBasicMainWgt::sigLoginAllResultCap, capacity, &CCapMainWgt::slotUpdateDev);

    connect(devices, &CBasicMainWgt::sigFilteredListChanged, this, &CVTTMainWind::slotFilteredListChanged);
    connect(devices, &CBasicMainWgt::sigDeleteDev, configuration, &CDevCfgMainWgt::slotClearCheckList);
    connect(devices, &CBasicMainWgt::sigActivityStopped, configuration, &CDevCfgMainWgt::slotStopActivity);
    // Together with the next connection this keeps the columns of both tables alike, each page
    // handing its choice to the other.
    connect(devices, &CBasicMainWgt::sigUpdateColumn, this, &CVTTMainWind::slotUpdateDevCfgColumn);
    connect(configuration, &CDevCfgMainWgt::sigUpdateColumn, this, &CVTTMainWind::slotUpdateBasicColumn);
    connect(configuration, &CDevCfgMainWgt::sigToDevManager, this, &CVTTMainWind::slotToDevManager);
    connect(configuration, &CDevCfgMainWgt::sigCfgFinish, devices, &CBasicMainWgt::slotCfgFinishRefresh);
    connect(configuration, &CDevCfgMainWgt::sigRelationMdfIpSuccess, devices,
            &CBasicMainWgt::slotRelationModifyIPSuccess);
    connect(configuration, &CDevCfgMainWgt::sigUpdateDevState, devices, &CBasicMainWgt::slotUpdateDevState);
    devices->listenTo(configuration->batches());

    if (m_pAppMainWgt)
        connect(this, &CVTTMainWind::sigAppCheckUpdate, m_pAppMainWgt, &CAppMainWgt::sigAppCheckUpdate);
}

// The window itself

void CVTTMainWind::onDesktopResize()
{
    // The size is cut to the space the desktop leaves. An area of 1366 x 728 gives 1270 x 728 as
    // the minimum and, as 728 is not above 765, a maximised window. An area of 1920 x 1040 at the
    // origin has its centre at (959, 519), so the window is placed at (959 - 635, 519 - 382) =
    // (324, 137).
    const QRect area = screen()->availableGeometry();
    const QSize size = NormalSize.boundedTo(area.size());
    setMinimumSize(size);
    m_oNormalPos = area.center() - QPoint(size.width() / 2, size.height() / 2);
    if (m_bMax || area.width() <= NormalSize.width() || area.height() <= NormalSize.height())
        setWindowState(windowState() | Qt::WindowMaximized);
    else
        setGeometry({m_oNormalPos, size});
}

void CVTTMainWind::collapseMenuIfNarrow()
{
    // Compares the width of the desktop, not that of the window: 1119 collapses the menu, 1120
    // leaves it. The menu is not opened again here.
    if (screen()->availableSize().width() < WidthForOpenMenu)
        m_pMenuFrame->collapse();
}

void CVTTMainWind::showMaxSlot()
{
    if (m_bMax) {
        // Copied first, so that nothing set off by the change of state can alter where the window
        // goes.
        const QPoint position = m_oNormalPos;
        showNormal();
        setGeometry({position, NormalSize.boundedTo(screen()->availableSize())});
    } else {
        // Has to be read before maximising, which moves the window to the corner of the screen.
        // m_bMax is not set here; changeEvent() does that for both directions.
        m_oNormalPos = pos();
        showMaximized();
    }
}

void CVTTMainWind::showMinSlot()
{
    showMinimized();
}

void CVTTMainWind::changeEvent(QEvent* event)
{
    QWidget::changeEvent(event);
    // The desktop maximises and restores windows as well.
    const bool isMaximised = windowState() & Qt::WindowMaximized;
    // Other changes of state, such as minimising, leave the maximised flag as it was and are not
    // announced. The comparison also keeps the frames from being told the same state twice.
    if (event->type() == QEvent::WindowStateChange && isMaximised != m_bMax) {
        m_bMax = isMaximised;
        emit sigIsMaxWindow(m_bMax);
    }
}

void CVTTMainWind::closeEvent(QCloseEvent* event)
{
    // Reached when the desktop closes the window; the title bar's close button goes through
    // closeWndSlot() and the same mayEnd(). An event that is not accepted leaves the window open.
    event->setAccepted(m_pTitleFrame->mayEnd());
    if (event->isAccepted())
        QCoreApplication::quit();
}

bool CVTTMainWind::mayQuit()
{
    // The title bar asks this first, through sigMayQuit. Declining the question about running
    // operations returns at once, and the question about unsaved changes appears only if there are
    // some. With neither, the answer is true without a dialog.
    if ((m_pBasicMainWgt->isOperating() || m_pDevCfgMainWgt->isOperating()) &&
        !confirm(this,
                 tr("An operation on devices is currently in progress. It may reach only some of them if you "
                    "close the program now. Continue?"),
                 YesNo))
        return false;
    return !m_pBasicMainWgt->hasUnsavedChanges() ||
           confirm(this, tr("Some changes could not be saved yet and will be lost. Continue?"), YesNo);
}

// Pages

void CVTTMainWind::showPage(QWidget* page, bool withFilter)
{
    // Takes back one override cursor and does nothing if there is none.
    QApplication::restoreOverrideCursor();
    m_pTitleFrame->showDevCount();
    m_pFilterFrame->setVisible(withFilter);
    // A null page leaves the stack as it is, though the device count and the filter have been
    // changed already.
    if (page)
        ui->oFunctionWgt->setCurrentWidget(page);
}

void CVTTMainWind::onShowBasicMainWgt()
{
    showPage(m_pBasicMainWgt, true);
}

void CVTTMainWind::slotShowDevCfgMainWgt()
{
    // Hands over the current filtered list before the page becomes visible.
    slotFilteredListChanged();
    showPage(m_pDevCfgMainWgt, true);
}

void CVTTMainWind::onShowUgdMainWgt(int page)
{
    // Addresses and passwords may have changed on any other page.
    const QWidget* const current = ui->oFunctionWgt->currentWidget();
    // Moving between the two upgrade pages keeps the list they already have; only arriving from
    // another page renews it.
    if (current != m_pUpgradeCenterForm->getUgdWidget(CUpgradeCenterForm::Solution) &&
        current != m_pUpgradeCenterForm->getUgdWidget(CUpgradeCenterForm::Custom))
        m_pUpgradeCenterForm->setDevInfoList(m_pBasicMainWgt->listedDevices());
    showPage(m_pUpgradeCenterForm->getUgdWidget(page), false);
    if (page == CUpgradeCenterForm::Solution)
        m_pUpgradeCenterForm->refreshSolutionInfo(page);
}

void CVTTMainWind::onShowNvrMainWgt()
{
    m_pNvrMainWgt->SetDevMap(m_pBasicMainWgt->getDevMap());
    showPage(m_pNvrMainWgt, false);
}

void CVTTMainWind::onShowCapMainWgt()
{
    showPage(m_pCapMainWgt, false);
}

void CVTTMainWind::onShowAppMainWgt()
{
    showPage(m_pAppMainWgt, false);
    // Must follow showPage(), which shows the device count for every page.
    m_pTitleFrame->hideDevCount();
    emit sigAppCheckUpdate();
}

void CVTTMainWind::slotToDevManager()
{
    // Shows the page itself, since selectDevManagement() only marks the menu entry and is meant
    // for a page that was shown without a click.
    onShowBasicMainWgt();
    m_pMenuFrame->selectDevManagement();
}

// Help

void CVTTMainWind::showAboutSlot()
{
    CAboutDlg(this).exec();
}

void CVTTMainWind::showHelpSlot(const QString& language)
{
    openDocument("User_Manual", language, tr("Failed to open user manual. Please check PDF tools."),
                 tr("No user manual is found."));
}

void CVTTMainWind::slotShowLicense(const QString& language)
{
    openDocument("Open_Source_Software_Licenses", language, tr("Failed to open the file."),
                 tr("No file is found."));
}

void CVTTMainWind::openDocument(const QString& name, const QString& language, const QString& openFailed,
                                const QString& missing)
{
    const QString folder = getResourcesDir() + "res/";
    // For the language "Fra" this tries User_Manual_Fra.pdf first and then User_Manual_Eng.pdf.
    // Only if both are missing does the user get the message about a missing file.
    QString file = folder + name + '_' + language + ".pdf";
    if (!QFile::exists(file))
        file = folder + name + "_Eng.pdf";
    if (!QFile::exists(file)) {
        showWarning(this, missing);
        return;
    }
    // The callback may run after this function has returned, so the window is held by a QPointer,
    // which becomes null if the window is gone, and the text is captured by value.
    showInDesktop(QUrl::fromLocalFile(file), [window = QPointer<QWidget>(this), openFailed] {
        showMessage(frontWindow(window), CMsgDlg::Error, openFailed, tr("Error"));
    });
}

// Between pages

void CVTTMainWind::slotUpdateDevCount(int count)
{
    m_pTitleFrame->setDevCount(count);
    // The recorder page needs this only while it is visible, because onShowNvrMainWgt() hands over
    // the devices each time it is opened.
    if (ui->oFunctionWgt->currentWidget() == m_pNvrMainWgt)
        m_pNvrMainWgt->SetDevMap(m_pBasicMainWgt->getDevMap());
}

void CVTTMainWind::slotGetDevList()
{
    QList<CUIDeviceBean> devices = m_pBasicMainWgt->listedDevices();
    m_pCapMainWgt->setDevList(devices);
}

void CVTTMainWind::onBasicCfgRet(CUIDeviceBean& dev)
{
    // The device is updated first, so that the refresh requested by the signal shows the new
    // values.
    m_pBasicMainWgt->updateDevInfo(dev);
    emit sigRefreshList();
}

void CVTTMainWind::slotFilteredListChanged()
{
    // Passes the address of the filtered list that the device list page holds, which is one reason
    // why the destructor deletes the configuration page first. The second argument tells an empty
    // project from one whose devices are all filtered out.
    m_pDevCfgMainWgt->setDevList(&m_pBasicMainWgt->getFilteredDevList(),
                                 !m_pBasicMainWgt->listedDevices().isEmpty());
}

void CVTTMainWind::slotUpdateDevCfgColumn(CUICustomMadeBean& choice)
{
    m_pDevCfgMainWgt->updateColumn(choice);
}

void CVTTMainWind::slotUpdateBasicColumn(CUICustomMadeBean& choice)
{
    m_pBasicMainWgt->updateBasicColumn(choice);
}

// Once, soon after the start

void CVTTMainWind::onClearTimerOut()
{
    // Relative paths are resolved against the program's own folder from here on.
    QDir::setCurrent(getAppDir());
    // Left over from updates of the program, one for each start.
    QDir downloads(getAppDir() + "UpgradeBag");
    // Sorted by name, so the first match in that order goes. The match itself is case-sensitive:
    // "Tools_1.zip" is removed, "tools_1.zip" is not.
    for (const QString& file : downloads.entryList(QDir::Files, QDir::Name | QDir::IgnoreCase)) {
        if (file.contains("Tools")) {
            downloads.remove(file);
            break;
        }
    }
}

void CVTTMainWind::slotCheckUpgradeTask()
{
    // The devices come first, so the upgrade centre knows them when it loads its tasks. The start
    // delays this by three seconds, after the first project has been chosen.
    m_pUpgradeCenterForm->setDevInfoList(m_pBasicMainWgt->listedDevices());
    m_pUpgradeCenterForm->loadUpgradeTask();
}

#include "moc_CVTTMainWind.cpp"
