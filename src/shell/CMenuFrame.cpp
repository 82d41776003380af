#include "CMenuFrame.h"

#include "CUpgradeCardWgt.h"
#include "base/CCustomizedProduct.h"
#include "base/Common.h"
#include "projects/CProjectCardWgt.h"
#include "projects/Projects.h"
#include "ui_CMenuFrame.h"

#include <QApplication>
#include <QMouseEvent>
#include <QVariantAnimation>

namespace
{
constexpr int NoUpgradePage = 255;
constexpr int DragZone = 62;     ///< the top of the column, in line with the title bar
constexpr int CardDistance = 45; ///< from an icon to its card
} // namespace

CMenuFrame::CMenuFrame(QWidget* parent)
    : QWidget(parent), ui(std::make_unique<Ui::CMenuFrame>()), m_animation(new QVariantAnimation(this)),
      m_upgradeCard(new CUpgradeCardWgt(this)), m_projectCard(new CProjectCardWgt(this)),
      m_upgradePage(NoUpgradePage)
{
    ui->setupUi(this);
    setAttribute(Qt::WA_StyledBackground);
    setFixedWidth(CustomMenu::ExpandedWidth);
    ui->btnLaunch->hide();

    initEntries();
    initProjects();

    m_animation->setDuration(100);
    m_animation->setEasingCurve(QEasingCurve::InOutSine);
    connect(m_animation, &QVariantAnimation::valueChanged, this,
            [this](const QVariant& width) { setFixedWidth(width.toInt()); });
    connect(m_animation, &QVariantAnimation::finished, this, &CMenuFrame::slotAnimationFinished);
    connect(ui->btnShrink, &QPushButton::clicked, this, &CMenuFrame::slotSliderBtnClicked);
    connect(ui->btnLaunch, &QPushButton::clicked, this, &CMenuFrame::slotSliderBtnClicked);

    showLogo();
}

CMenuFrame::~CMenuFrame() = default;

void CMenuFrame::initEntries()
{
    const auto setUp = [](CustomMenu* entry, const QString& text, const QString& image) {
        entry->setText(text);
        entry->setMenuToolTip(text);
        entry->setIcon(QIcon(image));
    };
    setUp(ui->oProAct, tr("Project Management"), ":/images/menu_project.png");
    setUp(ui->oDevAct, tr("Device Management"), ":/images/device_active.png");
    setUp(ui->oDevCfgAct, tr("Device Configuration"), ":/images/menu_devconfig.png");
    setUp(ui->oNVRAct, tr("NVR Channel Manager"), ":/images/menu_nvr.png");
    setUp(ui->oCapAct, tr("Space Calculation"), ":/images/menu_capacity.png");
    setUp(ui->oUpgradeAct->mainEntry(), tr("Upgrade Center"), ":/images/menu_upgrade.png");
    setUp(ui->oAppAct, tr("APP Center"), ":/images/menu_app_active.png");

    // Collapsed, these two open a card that names them. A tooltip would cover it.
    ui->oProAct->setMenuToolTip({});
    ui->oUpgradeAct->mainEntry()->setMenuToolTip({});

    ui->oProAct->setStaticEntry(true);
    ui->oProAct->showExpanded();
    ui->oDevAct->setState(CustomMenu::Checked);

    const stProductInfo& product = CCustomizedProduct::instance()->m_oProductInfo;
    ui->oNVRAct->setVisible(product.m_nNvrModule != 0);
    ui->oCapAct->setVisible(product.m_nCalculationModule != 0);
    // The program has none of these pages.
    ui->oAppAct->hide();

    // The page shows before the entries change.
    const auto add = [this](CustomMenu* entry, void (CMenuFrame::*showPage)()) {
        m_pages.append(entry);
        connect(entry, &CustomMenu::sigMenuBtnClicked, this, showPage);
        connect(entry, &CustomMenu::sigMenuBtnClicked, this, [this, entry] { choosePage(entry); });
    };
    add(ui->oDevAct, &CMenuFrame::sigShowBasicMainWgt);
    add(ui->oDevCfgAct, &CMenuFrame::sigShowDevCfgMainWgt);
    add(ui->oNVRAct, &CMenuFrame::sigShowNvrMainWgt);
    add(ui->oCapAct, &CMenuFrame::sigShowCapMainWgt);
    add(ui->oAppAct, &CMenuFrame::sigShowAppMainWgt);

    ui->oUpgradeAct->mainEntry()->installEventFilter(this);
    connect(ui->oUpgradeAct->mainEntry(), &CustomMenu::sigMenuBtnClicked, this,
            &CMenuFrame::slotUpgradeBtnClicked);
    connect(ui->oUpgradeAct, &CustomUpgradeMenu::sigBtnClicked, this, &CMenuFrame::slotUpgradeCardClicked);
    connect(m_upgradeCard, &CUpgradeCardWgt::sigBtnClicked, this, &CMenuFrame::slotUpgradeCardClicked);
}

void CMenuFrame::hideSolutionUpgrade()
{
    ui->oUpgradeAct->hideSolution();
    m_upgradeCard->hideSolution();
}

void CMenuFrame::initProjects()
{
    ui->oProAct->installEventFilter(this);
    connect(ui->btnAddPro, &QPushButton::clicked, this, &CMenuFrame::slotAddProBtnClicked);
    connect(ui->btnShowPro, &QPushButton::clicked, this, &CMenuFrame::slotShowProBtnClicked);
    connect(ui->comboProject, qOverload<int>(&QComboBox::currentIndexChanged), this,
            &CMenuFrame::slotSelectProject);
    connect(m_projectCard, &CProjectCardWgt::sigAddProject, this, &CMenuFrame::sigAddProjectDlg);
    connect(m_projectCard, &CProjectCardWgt::sigShowProject, this, &CMenuFrame::sigShowProjectDlg);
    connect(m_projectCard, &CProjectCardWgt::sigSelectProject, this, &CMenuFrame::slotCardSelectProject);
}

void CMenuFrame::choosePage(CustomMenu* entry)
{
    clearPages(entry);
    ui->oUpgradeAct->setItemState(CustomUpgradeMenu::AllNormal);
    m_upgradePage = NoUpgradePage;
    m_upgradeCard->clearChecked();
}

void CMenuFrame::clearPages(CustomMenu* except)
{
    for (CustomMenu* entry : qAsConst(m_pages)) {
        if (entry != except)
            entry->setState(CustomMenu::Normal);
    }
}

void CMenuFrame::selectDevManagement()
{
    ui->oDevAct->setState(CustomMenu::Checked);
    choosePage(ui->oDevAct);
}

void CMenuFrame::slotUpgradeBtnClicked()
{
    if (!m_expanded) {
        ui->oUpgradeAct->setItemState(CustomUpgradeMenu::MainHover);
        return;
    }
    m_upgradeUnfolded = !m_upgradeUnfolded;
    if (m_upgradeUnfolded && m_upgradePage != NoUpgradePage)
        ui->oUpgradeAct->setItemState(m_upgradePage == 1 ? CustomUpgradeMenu::SolutionChecked
                                                         : CustomUpgradeMenu::CustomChecked);
    ui->oUpgradeAct->setUnfolded(m_upgradeUnfolded);
    clearPages();
}

void CMenuFrame::slotUpgradeCardClicked(int page)
{
    m_upgradeCard->hide();
    m_upgradePage = page;
    clearPages();
    ui->oUpgradeAct->setItemState(m_expanded ? CustomUpgradeMenu::MainNormal
                                             : CustomUpgradeMenu::MainChecked);
    emit sigShowUgdWgt(page);
}

void CMenuFrame::collapse()
{
    m_animation->stop();
    m_expanded = false;
    setFixedWidth(CustomMenu::CollapsedWidth);
    slotAnimationFinished();
}

void CMenuFrame::slotSliderBtnClicked()
{
    m_expanded = !m_expanded;
    m_projectCard->hide();
    m_upgradeCard->hide();
    m_animation->stop();
    m_animation->setStartValue(width());
    m_animation->setEndValue(m_expanded ? CustomMenu::ExpandedWidth : CustomMenu::CollapsedWidth);
    m_animation->start();
}

void CMenuFrame::slotAnimationFinished()
{
    QList<CustomMenu*> entries = m_pages;
    entries << ui->oUpgradeAct->mainEntry() << ui->oProAct;
    for (CustomMenu* entry : qAsConst(entries)) {
        if (m_expanded) {
            entry->showExpanded();
        } else {
            entry->hideText();
            entry->setFixedWidth(CustomMenu::CollapsedWidth);
        }
    }
    if (!m_expanded && m_upgradeUnfolded) {
        m_upgradeUnfolded = false;
        ui->oUpgradeAct->setUnfolded(false);
        if (m_upgradePage != NoUpgradePage)
            ui->oUpgradeAct->setItemState(CustomUpgradeMenu::MainChecked);
    }

    QPushButton* const back = m_expanded ? ui->btnShrink : ui->btnLaunch;
    back->show();
    // Whatever hides with the keyboard on it would pass it on to the title bar. The entries stay.
    const QWidget* focus = QApplication::focusWidget();
    if (isAncestorOf(focus) && !qobject_cast<CustomMenu*>(focus->parentWidget()))
        back->setFocus(focus->property("keyboardFocus").toBool() ? Qt::TabFocusReason : Qt::OtherFocusReason);
    ui->oProBtnFrame->setVisible(m_expanded);
    ui->oProFrame->setVisible(m_expanded);
    ui->btnShrink->setVisible(m_expanded);
    ui->btnLaunch->setVisible(!m_expanded);
    showLogo();
}

void CMenuFrame::showLogo()
{
    const QString name = m_expanded ? "res/custom/logo_big.png" : "res/custom/logo_small.png";
    // As an icon, it comes in the resolution of the screen.
    ui->oLogoLbl->setPixmap(QIcon(getResourcesDir() + name).pixmap(width(), 50));
}

void CMenuFrame::initProjectList(const QList<CProjectBean>& projects)
{
    ui->comboProject->setProjects(projects);
    ui->comboProject->selectSilently(0);
    m_projectCard->updateProjectList(projects);
    m_projectCard->setCurrentProject(0);
    m_project = CProjectBean::DefaultProject;
    emit sigSelectProject(m_project);
}

void CMenuFrame::updateProjectList(const QList<CProjectBean>& projects, bool keepSelection)
{
    ProjectComboBox* box = ui->comboProject;
    const int countBefore = box->count();
    box->setProjects(projects);
    m_projectCard->updateProjectList(projects);

    if (box->count() > countBefore && !keepSelection)
        box->setCurrentIndex(box->count() - 1);
    else if (box->currentProjectId() != m_project)
        announceProject(); // the chosen one was deleted
    m_projectCard->setCurrentProject(box->currentIndex());
}

void CMenuFrame::setCurrentProject(qint64 projectId)
{
    const int index = ui->comboProject->findData(projectId);
    if (index < 0)
        return;
    ui->comboProject->selectSilently(index);
    m_projectCard->setCurrentProject(index);
    m_project = projectId;
}

QString CMenuFrame::currentProjectName() const
{
    return ui->comboProject->itemText(ui->comboProject->currentIndex());
}

void CMenuFrame::slotSelectProject(int index)
{
    if (ui->comboProject->projectId(index) == m_project)
        return;
    if (confirmProjectSwitch(window()))
        announceProject();
    else
        setCurrentProject(m_project);
}

void CMenuFrame::announceProject()
{
    m_project = ui->comboProject->currentProjectId();
    m_projectCard->setCurrentProject(ui->comboProject->currentIndex());
    emit sigSelectProject(m_project);
}

void CMenuFrame::slotCardSelectProject(int index)
{
    ui->comboProject->setCurrentIndex(index);
}

void CMenuFrame::slotAddProBtnClicked()
{
    emit sigAddProjectDlg(false);
}

void CMenuFrame::slotShowProBtnClicked()
{
    emit sigShowProjectDlg();
}

void CMenuFrame::isMaxWindow(bool maximised)
{
    m_maximised = maximised;
}

bool CMenuFrame::eventFilter(QObject* watched, QEvent* event)
{
    // The keyboard can't reach the card of the upgrade pages, so the column opens for it.
    if (!m_expanded && watched == ui->oUpgradeAct->mainEntry() && CustomMenu::isChoosingKey(event))
        slotSliderBtnClicked();

    const bool entered = event->type() == QEvent::Enter;
    if (!m_expanded && (entered || event->type() == QEvent::Leave)) {
        if (watched == ui->oProAct) {
            m_projectCard->setTimerActive(!entered);
            if (entered) {
                m_projectCard->move(ui->oProAct->iconGlobalPos() + QPoint(CardDistance, 0));
                m_projectCard->show();
            }
        } else {
            m_upgradeCard->setTimerActive(!entered);
            if (entered) {
                m_upgradeCard->move(ui->oUpgradeAct->iconGlobalPos() + QPoint(CardDistance, 0));
                m_upgradeCard->showCard(m_upgradePage);
            }
        }
    }
    return QWidget::eventFilter(watched, event);
}

void CMenuFrame::mousePressEvent(QMouseEvent* event)
{
    if (!m_maximised && event->pos().y() < DragZone)
        m_drag.begin(event->globalPos());
}

void CMenuFrame::mouseMoveEvent(QMouseEvent* event)
{
    if (event->buttons() & Qt::LeftButton)
        m_drag.follow(window(), event->globalPos());
}

void CMenuFrame::mouseReleaseEvent(QMouseEvent*)
{
    m_drag.end();
}

void CMenuFrame::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (event->pos().y() < DragZone)
        emit sigShowMax();
}

#include "moc_CMenuFrame.cpp"
