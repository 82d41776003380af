#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/DialogEx.h"

class CUpgradeCheckList;

/// "Check for Updates": the user picks what the solution is to download or upgrade.
class CUpgradeCheck : public DialogEx
{
    Q_OBJECT

public:
    explicit CUpgradeCheck(QWidget* parent = nullptr);

    CUpgradeCheckList* list() const { return m_list; }

signals:
    // The checked rows, once the user has confirmed.
    void sigDownloadDev(QList<CUIDeviceBean> devices);
    void sigUpgradeDev(QList<CUIDeviceBean> devices);

private:
    void order(bool upgrades);

    CUpgradeCheckList* m_list;
};
