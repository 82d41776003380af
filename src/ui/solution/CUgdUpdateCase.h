#pragma once

#include "model/CUIDeviceBean.h"
#include "solution/SolutionCase.h"
#include "widgets/DialogEx.h"

class CCaseTitle;
class CUpgradeCaseTableView;

/// Shows the newer version of a solution that has just been fetched. The user checks the models to look at.
class CUgdUpdateCase : public DialogEx
{
    Q_OBJECT

public:
    explicit CUgdUpdateCase(QWidget* parent = nullptr);

    void setCaseDetails(const CUgdCaseDetailInfo& info);
    void setCaseRows(const QList<CUIDeviceBean>& rows);
    void setLowestColumnHidden(bool hide);
    QList<CUIDeviceBean> getCheckedCaseList() const;

signals:
    /// At least one model is checked. The dialog stays open until the page accepts it.
    void sigCheckforUpdates();

private:
    void slotCheckUpdateBtnClicked();

    CCaseTitle* m_title;
    CUpgradeCaseTableView* m_table;
};
