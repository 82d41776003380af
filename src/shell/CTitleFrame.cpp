/*
 * Runs the bar along the top of the main window and turns most clicks on it into signals, because
 * the window, the projects and the upgrades are handled by other classes. Some signals are
 * questions: they carry a bool by reference that a directly connected receiver fills in before the
 * emit returns, and the value set beforehand stands if nobody answers. Upgrade and download states
 * arrive through slotUgdParamChanged(), which shows or hides two hints and records the outcome in
 * the configuration file. The check for a newer program is a chain of signals to and from the
 * update service.
 */
#include "CTitleFrame.h"

#include "BuildVersion.h"
#include "CExitDlg.h"
#include "about/CAboutDlg.h"
#include "base/CCustomizedProduct.h"
#include "base/Common.h"
#include "clientconfig/SysConfigDlg.h"
#include "ui_CTitleFrame.h"
#include "upgrade/CUgdThread.h"
#include "widgets/DialogPtr.h"
#include "widgets/Messages.h"

#include <QActionGroup>
#include <QFileInfo>
#include <QMenu>
#include <QMouseEvent>
#include <QSettings>
#include <QUrl>

namespace
{
constexpr int ButtonZone = 140; ///< right end of the bar, where a double click is meant for a button

/// How the cloud knows this program.
const char ProgramModel[] = "VANTREL_3.0_MAC";
// Sent with the version query and compared with the answer in onCheckUpdateRet(), so both uses
// must keep the same value.
const char ProgramSerial[] = "tools2.0";

QMenu* makeMenu(QWidget* parent)
{
    auto* menu = new QMenu(parent);
    menu->setObjectName("CommMenuObj");
    menu->setWindowFlag(Qt::NoDropShadowWindowHint);
    return menu;
}
} // namespace

CTitleFrame::CTitleFrame(QWidget* parent) : QWidget(parent), ui(std::make_unique<Ui::CTitleFrame>())
{
    ui->setupUi(this);
    nameWidgets();
    // Both hints have to be hidden before saveTitleStatus() runs below, since it derives the
    // stored mark from their hidden state.
    ui->oUgdDwnHintFrame->hide();
    ui->oUgdHintFrame->hide();
    ui->oTipLbl->hide();
    ui->oVerLbl->hide();
    // Labels have no clicked signal, so eventFilter() watches for presses on these two.
    ui->oVerLbl->installEventFilter(this);
    ui->oLanLbl->installEventFilter(this);
    // A task of the last run may have left its mark; it ended with the program.
    saveTitleStatus();

    // Goes first, because both menus use m_strCurLang: one to check the current entry, the other
    // to choose the language of the documents.
    loadCurrentLang();
    initLanguageMenu();
    initHelpMenu();

    connect(ui->oCloseBtn, &QPushButton::clicked, this, &CTitleFrame::closeWndSlot);
    connect(ui->oMaxBtn, &QPushButton::clicked, this, &CTitleFrame::sigShowMax);
    connect(ui->oMinBtn, &QPushButton::clicked, this, &CTitleFrame::sigShowMin);
    connect(ui->oSystemCfg, &QPushButton::clicked, this, &CTitleFrame::slotConfigClicked);
    connect(ui->btnCancelUgd, &QPushButton::clicked, this, &CTitleFrame::sigCancelUpgrade);
    connect(ui->btnCancelDwn, &QPushButton::clicked, this, &CTitleFrame::sigCancelDownload);
    connect(ui->btnDwnHintText, &QPushButton::clicked, this, &CTitleFrame::slotBtnTextClicked);

    // Needs the help menu to exist, as a positive answer puts an icon on m_pAboutAction.
    initVersionCheck();
}

// Defined here, where the Ui class is complete; the header only declares it, and unique_ptr cannot
// delete an incomplete type.
CTitleFrame::~CTitleFrame() = default;

/// Both hints share the names by which the style sheet knows their parts.
void CTitleFrame::nameWidgets()
{
    // The names are replaced after setupUi(), so the ui pointers stay valid, but several widgets
    // now share a name and findChild() by name is ambiguous for them.
    const std::pair<QWidget*, const char*> names[] = {
        {ui->oUgdDwnHintFrame, "oUgdHintFrame"}, {ui->btnDwnIco, "oUgdHintIco"},
        {ui->btnDwnHintText, "oUgdHintText"},    {ui->line_4, "lineUgdTask"},
        {ui->btnCancelDwn, "oCannelUgdBtn"},     {ui->btnUgdHintIco, "oUgdHintIco"},
        {ui->btnUgdHintText, "oUgdHintText"},    {ui->line_2, "lineUgdTask"},
        {ui->btnCancelUgd, "oCannelUgdBtn"},     {ui->oCloseBtn, "CustomCloseBtn"},
    };
    for (const auto& [widget, name] : names)
        widget->setObjectName(name);
}

void CTitleFrame::setDevCount(int count)
{
    ui->oCntLbl->setText(QString::number(count));
}

void CTitleFrame::showDevCount()
{
    ui->oCntFrame->show();
}

void CTitleFrame::hideDevCount()
{
    ui->oCntFrame->hide();
}

void CTitleFrame::loadCurrentLang()
{
    // What the program runs in has been chosen from the same settings.
    const stProductInfo& product = CCustomizedProduct::instance()->m_oProductInfo;
    // "Chs" is never used as the current language: a default of "Chs" becomes "Eng", while any
    // other code is taken as it is. The result is written back to the settings, and a code without
    // a display name is labelled "English".
    m_strCurLang = product.m_strDefLang == "Chs" ? "Eng" : product.m_strDefLang;
    setConfigValue("CurrentLang", m_strCurLang);
    ui->oLanLbl->setText(product.m_mapLanguage.value(m_strCurLang, "English"));
}

void CTitleFrame::initLanguageMenu()
{
    QMenu* menu = makeMenu(this);
    // An action group is exclusive by default, so checking one language unchecks the previous one.
    auto* group = new QActionGroup(this);
    connect(group, &QActionGroup::triggered, this, &CTitleFrame::onClickLang);

    const QMap<QString, QString>& languages = CCustomizedProduct::instance()->m_oProductInfo.m_mapLanguage;
    for (auto language = languages.cbegin(); language != languages.cend(); ++language) {
        const QString& code = language.key();
        // The size is 0 for a missing file as well as for an empty one, so a language is offered
        // only if its translation has content.
        if (code == "Chs" || QFileInfo(getResourcesDir() + "lang/lang_" + code + ".qm").size() == 0)
            continue;
        QAction* action = menu->addAction(language.value());
        action->setCheckable(true);
        action->setChecked(code == m_strCurLang);
        group->addAction(action);
        m_mapLangAction.insert(action, code);
    }
    ui->oLanBtn->setMenu(menu);
}

// Only stores the choice. m_strCurLang keeps the running language, so the manual and the licences
// still open in that one until the next start.
void CTitleFrame::onClickLang(QAction* action)
{
    // The mark stays on the language that the program runs in.
    if (QAction* current = m_mapLangAction.key(m_strCurLang))
        current->setChecked(true);
    const QString code = m_mapLangAction.value(action);
    if (code.isEmpty() || code == m_strCurLang)
        return;
    setConfigValue("CurrentLang", code);
    showMessage(this, CMsgDlg::Note,
                tr("You have changed the system language. The change will take effect at your next login."));
}

void CTitleFrame::initHelpMenu()
{
    QMenu* menu = makeMenu(this);
    const stProductInfo& product = CCustomizedProduct::instance()->m_oProductInfo;
    if (product.m_nUserManual) {
        QAction* manual =
            menu->addAction(tr("User Manual"), this, [this] { emit sigShowHelp(m_strCurLang); });
        manual->setShortcut(QKeySequence(Qt::Key_F1));
        addAction(manual); // or the shortcut works in the open menu only
    }
    if (!product.m_nCustomized)
        menu->addAction(tr("Open Source Notices"), this, [this] { emit sigShowLicense(m_strCurLang); });
    // Kept in a member because onCheckUpdateRet() marks this entry when a newer version is
    // available.
    m_pAboutAction =
        menu->addAction(tr("About %1").arg(product.m_strSoftware), this, &CTitleFrame::sigShowAbout);
    ui->oHelpBtn->setMenu(menu);
}

void CTitleFrame::initVersionCheck()
{
    // Without automatic updates nothing is connected or asked, and the version hint stays hidden.
    if (!CCustomizedProduct::instance()->m_oProductInfo.m_nAutoUpdate)
        return;
    CUgdThread* service = CUgdThread::instance();
    connect(this, &CTitleFrame::sigQueryUgdSvc, service, &CUgdThread::onQueryUgdSvc);
    connect(this, &CTitleFrame::sigCheckUpdate, service, &CUgdThread::onCheckUpdate);
    connect(service, &CUgdThread::sigQueryUgdSvcEnd, this, &CTitleFrame::onQueryUgdSvcEnd);
    connect(service, &CUgdThread::sigCheckUpdateRet, this, &CTitleFrame::onCheckUpdateRet);
    // Emitted after all four connections, so the answer cannot be missed. If the service is found,
    // onQueryUgdSvcEnd() goes on with sigCheckUpdate, whose answer ends in onCheckUpdateRet().
    emit sigQueryUgdSvc();
}

void CTitleFrame::onQueryUgdSvcEnd(bool found)
{
    if (!found)
        return;
    CUIDeviceBean program;
    program.m_strModel = ProgramModel;
    program.m_strSerialNum = ProgramSerial;
    // Takes what follows the last 'V': "Tools_V1.2.3" would give "1.2.3". A text without a 'V' is
    // used whole.
    program.m_strVersion = QString(BuildVersion).section('V', -1);
    emit sigCheckUpdate(program);
}

void CTitleFrame::onCheckUpdateRet(CUIDeviceBean answer)
{
    // The service is a shared instance, so answers about something else are dropped by their
    // serial number. An empty download address means there is nothing to offer.
    if (answer.m_strSerialNum != ProgramSerial || answer.m_strDownloadUrl.isEmpty())
        return;
    m_pAboutAction->setIcon(QIcon(":/images/prompt_active.png"));
    ui->oTipLbl->setPixmap(QIcon(":/images/upgrade_tips.png").pixmap(16, 16));
    ui->oTipLbl->show();
    ui->oVerLbl->show();
}

// The two hints are independent: upgrade states touch one, download states the other, and both can
// be visible together. An unknown state changes neither.
void CTitleFrame::slotUgdParamChanged(int state, const QString& argument)
{
    switch (state) {
    case UpgradeScheduled:
        ui->btnUgdHintText->setText(tr("The upgrade task will begin at %1.").arg(argument));
        ui->oUgdHintFrame->show();
        break;
    case UpgradeMissed:
        ui->btnUgdHintText->setText(tr("The upgrade task missed its time, %1.").arg(argument));
        ui->oUgdHintFrame->show();
        break;
    case UpgradeStarted:
        ui->btnUgdHintText->setText(tr("Device upgrading..."));
        ui->oUgdHintFrame->show();
        break;
    case Downloading:
        ui->btnDwnHintText->setText(tr("Downloading the upgrade package, %1.").arg(argument));
        ui->oUgdDwnHintFrame->show();
        break;
    case UpgradeEnded:
        ui->oUgdHintFrame->hide();
        break;
    case DownloadEnded:
        ui->oUgdDwnHintFrame->hide();
        break;
    default:
        break;
    }
    for (QPushButton* text : {ui->btnUgdHintText, ui->btnDwnHintText})
        text->setToolTip(text->text());
    // Has to follow the switch, since it reads which hints are hidden now.
    saveTitleStatus();
}

/// Whoever switches projects reads there whether that would interrupt a task.
void CTitleFrame::saveTitleStatus()
{
    // Stays false while no receiver is connected, as during construction. An upgrade hint counts
    // only if the upgrade would not outlast the switch; a download hint counts regardless.
    // isHidden() is used rather than isVisible() because it does not depend on whether the main
    // window itself is shown.
    bool outlastsSwitch = false;
    emit sigOutlastsSwitch(outlastsSwitch);
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    settings.setValue("TitleStatus/IsShow", (!ui->oUgdHintFrame->isHidden() && !outlastsSwitch) ||
                                                !ui->oUgdDwnHintFrame->isHidden());
}

void CTitleFrame::slotConfigClicked()
{
    // The connection is made before exec(), so changed upgrade parameters are passed on while the
    // dialog is still open.
    const DialogPtr dialog(new SysConfigDlg(this));
    connect(dialog.get(), &SysConfigDlg::sigUpParamChanged, this, &CTitleFrame::sigUpParamChanged);
    dialog->exec();
}

void CTitleFrame::slotBtnTextClicked()
{
    openInDesktop(QUrl::fromLocalFile(getConfigValue("UpgradeOnlinePath").toString()));
}

void CTitleFrame::closeWndSlot()
{
    if (mayEnd())
        QCoreApplication::quit();
}

// Asks in a fixed order, and the first refusal ends it: the receiver of sigMayQuit, then a running
// upgrade, then unsaved devices or a plain confirmation. The caller does the quitting.
bool CTitleFrame::mayEnd()
{
    bool mayQuit = true;
    emit sigMayQuit(mayQuit);
    if (!mayQuit)
        return false;
    bool isUpgrading = false;
    emit sigGetUpgradeStatus(isUpgrading);
    const bool asksToSave = isAskExit();
    if (isUpgrading &&
        !askToQuit(tr("An upgrade task is currently in progress. The upgrade progress will be lost if you "
                      "close the program now. Continue?")))
        return false;
    // Someone who has just agreed to lose a running upgrade is not asked a second time whether to
    // quit.
    if (!asksToSave)
        return isUpgrading || askToQuit(tr("Do you want to quit?"));
    CExitDlg dialog(this);
    bool savesNothing = false;
    connect(&dialog, &CExitDlg::sigDlgRet, this,
            [&savesNothing](qlonglong result) { savesNothing = result == CExitDlg::DoNotSave; });
    // Accepting the dialog starts the saving but does not by itself let the program end. True is
    // returned only if the dialog reported DoNotSave, so closing it without an answer keeps the
    // program running.
    if (dialog.exec() == QDialog::Accepted)
        emit sigSaveDev();
    return savesNothing;
}

bool CTitleFrame::isAskExit()
{
    bool hasUnsaved = false;
    emit sigHasUnsavedDevices(hasUnsaved);
    // Both must hold: the setting that asks for the question, and devices that would be lost. A
    // setting that was never stored reads as false.
    return getConfigValue("IsAsk").toBool() && hasUnsaved;
}

bool CTitleFrame::askToQuit(const QString& question)
{
    return confirm(this, question, YesNo);
}

void CTitleFrame::isMaxWindowSlot(bool maximised)
{
    m_bMax = maximised;
    const QString image = maximised ? "restore" : "max";
    // arg() replaces both places marked %1, so a maximised window gets frame_restore_inactive.png
    // and frame_restore_active.png.
    ui->oMaxBtn->setStyleSheet(
        QString("QPushButton{background-image:url(:/images/frame_%1_inactive.png);}"
                "QPushButton:hover,QPushButton:pressed{background-image:url(:/images/frame_%1_active.png);}")
            .arg(image));
}

bool CTitleFrame::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == ui->oLanLbl && event->type() == QEvent::MouseButtonPress) {
        ui->oLanBtn->showMenu();
        // Consumes the press, so the label does not handle it and it cannot travel up to this
        // widget and begin a drag.
        return true;
    }
    if (watched == ui->oVerLbl && event->type() == QEvent::MouseButtonPress) {
        // exec() returns when the dialog is closed; the hint has served its purpose then and
        // disappears.
        CAboutDlg(this).exec();
        ui->oTipLbl->hide();
        ui->oVerLbl->hide();
    }
    return QWidget::eventFilter(watched, event);
}

void CTitleFrame::mousePressEvent(QMouseEvent* event)
{
    m_drag.begin(event->globalPos());
}

void CTitleFrame::mouseReleaseEvent(QMouseEvent*)
{
    m_drag.end();
}

void CTitleFrame::mouseMoveEvent(QMouseEvent* event)
{
    // A drag must have begun with a press on the bar itself. Moves that follow a press handled
    // elsewhere are ignored.
    if (!(event->buttons() & Qt::LeftButton) || !m_drag.isActive())
        return;
    const QPoint mouse = event->globalPos();
    if (m_bMax) {
        // Not for the little that the mouse moves in a double click.
        if (m_drag.distance(mouse) < QApplication::startDragDistance())
            return;
        // Read before sigShowMax, which restores the window at once. The horizontal position is
        // then scaled: with the mouse at 960 of 1920 and a restored width of 1270, the scaled
        // offset is 960 * 1270 / 1920 = 635.
        const int maximisedWidth = window()->width();
        emit sigShowMax();
        // The mouse keeps its place on the now shorter bar.
        window()->move(mouse.x() - event->x() * window()->width() / maximisedWidth - 70,
                       mouse.y() - event->y());
        m_drag.begin(mouse); // the desktop needs a moment before it can take over
    } else {
        m_drag.follow(window(), mouse);
    }
}

void CTitleFrame::mouseDoubleClickEvent(QMouseEvent* event)
{
    // On a bar 1270 wide, a double click counts up to x = 1129; from 1130 on it is ignored.
    if (event->pos().x() + ButtonZone < width())
        emit sigShowMax();
}

#include "moc_CTitleFrame.cpp"
