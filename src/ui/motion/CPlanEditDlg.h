#pragma once

#include "configure/WeekPlan.h"
#include "widgets/DialogEx.h"

class CResultBanner;
class QCheckBox;
class QTabBar;
class QTableWidget;
class QTimeEdit;

/// The periods of an arming schedule as times to type, one day after the other. It works on a copy of the
/// plan and writes that back on OK.
class CPlanEditDlg : public DialogEx
{
    Q_OBJECT

public:
    CPlanEditDlg(stPlanInfo* plan, qint64 devType, QWidget* parent);

public slots:
    void slotAllBoxClicked();
    void slotCheckBoxClicked();
    void slotCopyBtnClicked();
    void slotOkBtnClicked();

private:
    struct RowEdits {
        QTimeEdit* start;
        QTimeEdit* end;
    };

    QTableWidget* initTable();
    QLayout* makeCopyChoice();
    QWidget* makeButtons();

    void onDayChosen(int day);
    void showDay(int day);
    /// Checks the rows and writes them into the day on show. Warns and returns false when they can't stand.
    bool takeRows();

    stPlanInfo* const m_callersPlan;
    stPlanInfo m_plan;
    const bool m_withSeconds;
    int m_shownDay = 0;

    QTabBar* m_dayTabs;
    QVector<RowEdits> m_rows;
    QCheckBox* m_allBox = nullptr;
    QVector<QCheckBox*> m_dayBoxes;
    CResultBanner* m_banner = nullptr;
};
