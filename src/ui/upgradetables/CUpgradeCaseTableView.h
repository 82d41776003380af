#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/CVTTableView.h"

class CVTTableModel;

/// A solution's matching table, as far as it concerns the project. Versions that have just changed are blue.
class CUpgradeCaseTableView : public CVTTableView
{
    Q_OBJECT

public:
    explicit CUpgradeCaseTableView(QWidget* parent = nullptr);

    /// Takes all checks away.
    void setCaseRows(const QList<CUIDeviceBean>& rows);
    QList<CUIDeviceBean> getCheckedCaseList() const;
    void hideChecks();
    /// The lowest version means nothing to a full upgrade.
    void setLowestColumnHidden(bool hide);

    QString btnIconPath(int, int) override { return {}; }
    QString btnTextColor(int, int) override { return {}; }

protected:
    void btnPressed(int, int, const QModelIndex&) override {}
    void btnHovered(int, int, const QModelIndex&) override {}

private:
    QList<CUIDeviceBean> m_lstCaseDev;
    CVTTableModel* m_pCaseModel;
};
