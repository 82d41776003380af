/*
 * Shows the motion settings of one channel and turns them back into SDK records. setMotionCfg
 * stores the records and fills the simple fields and the area page at once; the schedule and the
 * linkage wait until showSubPage opens their pages. getMotionCfg collects the result, with the
 * stored record standing in for a page that wasn't opened. The linkage page works with m_device,
 * which startPlay sets, so startPlay has to run before that page is opened.
 */
#include "CAdvMotionDetWgt.h"

#include "CMotionAreaWgt.h"
#include "CMotionLinkWgt.h"
#include "CMotionPlanWgt.h"
#include "widgets/CTextTabs.h"
#include "widgets/CVTLineEdit.h"
#include "widgets/Fields.h"

#include <QBoxLayout>
#include <QRadioButton>
#include <QStackedWidget>

CAdvMotionDetWgt::CAdvMotionDetWgt(QWidget* parent)
    : QWidget(parent), m_suppressTime(makeField<CVTLineEdit>("oSupTimeEdt")),
      m_clearTime(makeField<CVTLineEdit>("oClearTimeEdt")), m_on(named<QRadioButton>("oOpenMotionBtn")),
      m_off(named<QRadioButton>("oCloseMotionBtn")), m_alarmTimes(makeAlarmTimes()), m_switch(makeSwitch()),
      m_tabs(named<CTextTabs>("oMotionFrame")), m_subPages(named<QStackedWidget>("oModulesWgt")),
      m_areaPage(new CMotionAreaWgt), m_planPage(new CMotionPlanWgt), m_linkPage(new CMotionLinkWgt)
{
    setObjectName("CAdvMotionDetWgt");
    QVBoxLayout* layout = makePageLayout(this);
    layout->addWidget(m_alarmTimes);
    layout->addWidget(m_switch);
    layout->addSpacing(FormGrid::RowGap);
    layout->addWidget(m_tabs);
    layout->addSpacing(FormGrid::TopMargin);
    layout->addWidget(m_subPages, 1);

    // Tabs and pages share one index, the SubPage value, so both are added in its order. The third
    // tab is left to setDeviceType.
    m_tabs->addTab(tr("Detection Area"));
    m_tabs->addTab(tr("Arming Schedule"));
    m_subPages->addWidget(m_areaPage);
    m_subPages->addWidget(m_planPage);
    m_subPages->addWidget(m_linkPage);
    tipWithOwnTexts(this);
    setDeviceType(DT_UNKNOWN);
    initConnect();
}

void CAdvMotionDetWgt::initConnect()
{
    // Dropping the old connections first lets a load call this again; doubled ones would emit
    // sigAreaUIChanged twice for one edit.
    releaseConnect();
    connect(m_tabs, &QTabBar::currentChanged, this, &CAdvMotionDetWgt::showSubPage);
    connect(this, &CAdvMotionDetWgt::sigEventTypeChange, m_areaPage, &CMotionAreaWgt::slotEventTypeChange);
    connect(m_areaPage, &CMotionAreaWgt::sigMotionCfgChanged, this, &CAdvMotionDetWgt::slotGetUIAreaPara);
}

void CAdvMotionDetWgt::releaseConnect()
{
    m_tabs->disconnect(this);
    disconnect(m_areaPage);
    m_areaPage->disconnect(this);
}

QWidget* CAdvMotionDetWgt::makeAlarmTimes()
{
    m_suppressTime->setNumRange(3600, 5);
    m_clearTime->setNumRange(600, 1);
    auto* group = named<QWidget>("oAlarmTimeGbx");
    QGridLayout* grid = FormGrid::make(2, group);
    FormGrid::addField(grid, 0, 0, tr("Suppress Alarm(s)"), m_suppressTime);
    FormGrid::addField(grid, 0, 1, tr("Clear Alarm(s)"), m_clearTime);
    return group;
}

QWidget* CAdvMotionDetWgt::makeSwitch()
{
    m_on->setText(tr("On"));
    m_off->setText(tr("Off"));
    auto* radios = new QWidget;
    auto* row = new QHBoxLayout(radios);
    row->setContentsMargins(0, 0, 0, 0);
    row->addWidget(m_on);
    row->addWidget(m_off);
    auto* group = named<QWidget>("oMotionEnableGbx");
    FormGrid::addField(FormGrid::make(1, group), 0, 0, tr("Motion Detection"), radios);
    return group;
}

void CAdvMotionDetWgt::setDeviceType(qint64 devType)
{
    m_devType = devType;
    m_alarmTimes->setVisible(!isRecorder(devType));
    m_switch->setVisible(isRecorder(devType));
    // Taken out first, so that loading a second recorder doesn't add the tab twice; removeTab
    // ignores an index that doesn't exist. startPlay and setMotionCfg go to the area page
    // beforehand, so the removed tab isn't the current one.
    m_tabs->removeTab(LinkPage);
    if (isRecorder(devType))
        m_tabs->addTab(tr("Trigger Actions"));
}

bool CAdvMotionDetWgt::startPlay(const CUIDeviceBean& dev)
{
    m_device = dev;
    slotAreaBtnClicked();
    setDeviceType(dev.m_lDevType);
    return m_areaPage->startPlay(dev);
}

void CAdvMotionDetWgt::stopPlay()
{
    m_areaPage->stopPlay();
}

void CAdvMotionDetWgt::setMotionCfg(qint64 devType, const KAVRIX_MOTION_MODE_S& mode,
                                    const KAVRIX_MOTION_AREA_S& areas, const KAVRIX_MOTION_GRID_S& grid,
                                    const KAVRIX_MOTION_INTERVAL_S& interval,
                                    const KAVRIX_WEEK_PLAN_S& schedule,
                                    const KAVRIX_MOTION_LINKAGE_S& linkage)
{
    // Pages are filled when they are opened, so a schedule page left open would go on showing the
    // previous channel's plan.
    slotAreaBtnClicked();
    setDeviceType(devType);
    m_mode = mode;
    m_areas = areas;
    m_interval = interval;
    m_schedule = schedule;
    m_linkage = linkage;
    m_planLoaded = m_linkLoaded = false;

    m_suppressTime->setText(QString::number(interval.suppressTime));
    m_clearTime->setText(QString::number(interval.clearTime));
    (grid.enabled ? m_on : m_off)->setChecked(true);
    m_areaPage->setAreaCfg(devType, mode, areas, grid);
    initConnect();
}

void CAdvMotionDetWgt::getMotionCfg(KAVRIX_MOTION_MODE_S& mode, KAVRIX_MOTION_AREA_S& areas,
                                    KAVRIX_MOTION_GRID_S& grid, KAVRIX_MOTION_INTERVAL_S& interval,
                                    KAVRIX_WEEK_PLAN_S& schedule, KAVRIX_MOTION_LINKAGE_S& linkage) const
{
    mode = m_mode;
    areas = m_areas;
    // The grid has no copy here; reading it from the page now also catches changes that came
    // without a signal.
    grid = m_areaPage->grid();
    // Until it is opened, the plan page holds no plan of this channel, so the loaded schedule
    // stands.
    schedule = m_schedule;
    if (m_planLoaded)
        m_planPage->getPlanCfg(schedule);

    if (isRecorder(m_devType)) {
        grid.enabled = m_on->isChecked();
        // Copied first because getLinkCfg changes just the entries that have a check box.
        linkage = m_linkage;
        if (m_linkLoaded)
            m_linkPage->getLinkCfg(&linkage);
    } else {
        interval = m_interval;
        interval.suppressTime = m_suppressTime->text().toUInt();
        interval.clearTime = m_clearTime->text().toUInt();
    }
}

void CAdvMotionDetWgt::showSubPage(int page)
{
    // std::exchange tests and sets the flag in one step: the first opening after a load gets false
    // and fills the page, later ones get true and keep the user's edits. The page is compared
    // first, so opening another one leaves the flag alone.
    if (page == PlanPage && !std::exchange(m_planLoaded, true))
        m_planPage->setPlanCfg(m_devType, m_schedule);
    if (page == LinkPage && !std::exchange(m_linkLoaded, true))
        m_linkPage->setLinkCfg(m_device, m_linkage);
    // A change of tab emits currentChanged, which enters this method again; the inner call finds
    // the tab current and the flag set, so it goes no deeper.
    m_tabs->setCurrentIndex(page);
    m_subPages->setCurrentIndex(page);
}

// The pointers lead to the area page's own records, in the order in which slotMotionInfoChanged
// emits them, hence the copies. The grid is ignored because getMotionCfg fetches it.
void CAdvMotionDetWgt::slotGetUIAreaPara(void* mode, void* areas, void*)
{
    // Other devices keep the mode and the areas that they came with.
    if (isCamera(m_devType)) {
        m_mode = *static_cast<const KAVRIX_MOTION_MODE_S*>(mode);
        m_areas = *static_cast<const KAVRIX_MOTION_AREA_S*>(areas);
    }
    emit sigAreaUIChanged();
}

#include "moc_CAdvMotionDetWgt.cpp"
