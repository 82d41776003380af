#pragma once

#include "configure/WeekPlan.h"
#include "motion/CPlanModel.h"

#include <QWidget>

class QPushButton;

/// The sub-page "Arming Schedule": the channel's week plan, edited with the mouse or in the period editor.
class CMotionPlanWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CMotionPlanWgt(QWidget* parent = nullptr);

    void setPlanCfg(qint64 devType, const KAVRIX_WEEK_PLAN_S& record);
    /// Writes the whole record anew.
    void getPlanCfg(KAVRIX_WEEK_PLAN_S& record) const;
    /// Leaves the days of the device's week, without periods and without named days.
    void clearPlan();

    /// Edit and Reset are heard, or not. A load connects them.
    void initConnect();
    void releaseConnect();

public slots:
    void slotEditBtnClicked();
    void slotReplanBtnClicked();

private:
    void updatePlanRows();

    qint64 m_devType = 0;
    stPlanInfo m_plan; ///< without days until it is loaded
    QList<stPlanRowItem> m_rows;
    QTableView* const m_table;
    CPlanModel* const m_model;
    QPushButton* const m_editButton;
    QPushButton* const m_resetButton;
};
