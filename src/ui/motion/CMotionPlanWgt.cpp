/*
 * Keeps the week plan in m_plan, which the table and the period editor work on directly through
 * pointers. Records are converted on the way in and out, both times with the device type of the
 * last load. A change of the set of days goes through updatePlanRows, while a change of periods
 * just needs a repaint.
 */
#include "CMotionPlanWgt.h"

#include "CPlanEditDlg.h"
#include "CPlanTableView.h"
#include "IconButton.h"
#include "widgets/DialogPtr.h"
#include "widgets/FormGrid.h"

#include <QBoxLayout>
#include <QPushButton>

CMotionPlanWgt::CMotionPlanWgt(QWidget* parent)
    : QWidget(parent), m_table(new CPlanTableView(&m_plan)), m_model(new CPlanModel(m_table, &m_rows)),
      m_editButton(makeIconButton("oEditBtn", tr("Edit"), ":/images/edit_new_inactive.png",
                                  ":/images/edit_new_active.png")),
      m_resetButton(makeIconButton("oReplanBtn", tr("Reset"), ":/images/restart_inactive.png",
                                   ":/images/restart_active.png"))
{
    m_table->setObjectName("oPlanTableView");
    m_table->setModel(m_model);

    auto* buttons = new QHBoxLayout;
    for (QPushButton* button : {m_editButton, m_resetButton}) {
        button->setMinimumWidth(FormGrid::LeastButtonWidth);
        buttons->addWidget(button);
    }
    buttons->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(FormGrid::RowGap);
    layout->addLayout(buttons);
    layout->addWidget(m_table);
}

void CMotionPlanWgt::setPlanCfg(qint64 devType, const KAVRIX_WEEK_PLAN_S& record)
{
    m_devType = devType;
    m_plan = WeekPlan::fromRecord(record, devType);
    updatePlanRows();
    initConnect();
}

void CMotionPlanWgt::clearPlan()
{
    m_plan = WeekPlan::emptyPlan(m_devType);
    updatePlanRows();
}

void CMotionPlanWgt::initConnect()
{
    // Without this a second load would connect the buttons twice, and one click would open the
    // editor two times.
    releaseConnect();
    connect(m_editButton, &QPushButton::clicked, this, &CMotionPlanWgt::slotEditBtnClicked);
    connect(m_resetButton, &QPushButton::clicked, this, &CMotionPlanWgt::slotReplanBtnClicked);
}

void CMotionPlanWgt::releaseConnect()
{
    m_editButton->disconnect(this);
    m_resetButton->disconnect(this);
}

void CMotionPlanWgt::getPlanCfg(KAVRIX_WEEK_PLAN_S& record) const
{
    record = WeekPlan::toRecord(m_plan, m_devType);
}

void CMotionPlanWgt::updatePlanRows()
{
    m_rows.clear();
    for (int day = 0; day < m_plan.days.size(); ++day)
        m_rows.append({day, CPlanTableView::dayName(day)});
    // Named days follow the weekdays and go on with their numbers: after 7 days, the first named
    // day gets row 7.
    for (const stPlanNamedDay& day : qAsConst(m_plan.namedDays))
        m_rows.append({m_rows.size(), day.name});
    m_model->rowsChanged();
}

void CMotionPlanWgt::slotEditBtnClicked()
{
    if (m_plan.days.isEmpty())
        return;
    const DialogPtr editor(new CPlanEditDlg(&m_plan, m_devType, this));
    editor->exec();
    // The dialog is a child of this page and may be destroyed with it while exec runs, so the
    // table is touched only if the dialog is still there.
    if (editor)
        m_table->viewport()->update();
}

void CMotionPlanWgt::slotReplanBtnClicked()
{
    // The days are emptied but stay in the plan, so the rows don't change. Named days keep their
    // periods.
    for (stPlanDayInfo& day : m_plan.days)
        day.fill({});
    m_table->viewport()->update();
}

#include "moc_CMotionPlanWgt.cpp"
