#pragma once

#include "KavrixSDK.h"
#include "model/CUIDeviceBean.h"

#include <QWidget>

class CMotionAreaWgt;
class CMotionLinkWgt;
class CMotionPlanWgt;
class CVTLineEdit;
class QRadioButton;
class QStackedWidget;
class QTabBar;

/// The motion detection of one channel: alarm times or, on a recorder, the switch, and three sub-pages below
/// them. A sub-page gets its record when it is first opened; until then the record goes back as it came.
/// Too large for the stack.
class CAdvMotionDetWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CAdvMotionDetWgt(QWidget* parent = nullptr);

    void setMotionCfg(qint64 devType, const KAVRIX_MOTION_MODE_S& mode, const KAVRIX_MOTION_AREA_S& areas,
                      const KAVRIX_MOTION_GRID_S& grid, const KAVRIX_MOTION_INTERVAL_S& interval,
                      const KAVRIX_WEEK_PLAN_S& schedule, const KAVRIX_MOTION_LINKAGE_S& linkage);
    /// Leaves the interval of a recorder and the linkage of any other device untouched.
    void getMotionCfg(KAVRIX_MOTION_MODE_S& mode, KAVRIX_MOTION_AREA_S& areas, KAVRIX_MOTION_GRID_S& grid,
                      KAVRIX_MOTION_INTERVAL_S& interval, KAVRIX_WEEK_PLAN_S& schedule,
                      KAVRIX_MOTION_LINKAGE_S& linkage) const;

    /// Keeps the logged-in device for the trigger actions. Shows a message box when the stream doesn't start.
    bool startPlay(const CUIDeviceBean& dev);
    void stopPlay();
    void setPageEnabled(bool enabled) { setEnabled(enabled); }
    /// The tabs and the area editor are heard, or not. A load connects them again.
    void initConnect();
    void releaseConnect();

public slots:
    void slotAreaBtnClicked() { showSubPage(AreaPage); }
    void slotPlanBtnClicked() { showSubPage(PlanPage); }
    void slotLinkBtnClicked() { showSubPage(LinkPage); }
    void slotGetUIAreaPara(void* mode, void* areas, void* grid);

signals:
    /// Emitted by the page's owner, for the live picture.
    void sigEventTypeChange(ulong type);
    /// An edit of the detection area is finished, and is to be saved at once.
    void sigAreaUIChanged();

private:
    enum SubPage { AreaPage, PlanPage, LinkPage };

    QWidget* makeAlarmTimes();
    QWidget* makeSwitch();
    void setDeviceType(qint64 devType);
    void showSubPage(int page);

    CUIDeviceBean m_device;
    qint64 m_devType = DT_UNKNOWN;
    KAVRIX_MOTION_MODE_S m_mode{};
    KAVRIX_MOTION_AREA_S m_areas{};
    KAVRIX_MOTION_INTERVAL_S m_interval{};
    KAVRIX_WEEK_PLAN_S m_schedule{};
    KAVRIX_MOTION_LINKAGE_S m_linkage{};
    bool m_planLoaded = false;
    bool m_linkLoaded = false;

    CVTLineEdit* const m_suppressTime;
    CVTLineEdit* const m_clearTime;
    QRadioButton* const m_on;
    QRadioButton* const m_off;
    QWidget* const m_alarmTimes;
    QWidget* const m_switch;
    QTabBar* const m_tabs;
    QStackedWidget* const m_subPages;
    CMotionAreaWgt* const m_areaPage; ///< holds the grid record
    CMotionPlanWgt* const m_planPage;
    CMotionLinkWgt* const m_linkPage;
};
