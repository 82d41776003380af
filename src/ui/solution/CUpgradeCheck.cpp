#include "CUpgradeCheck.h"

#include "CUpgradeCheckList.h"
#include "SolutionParts.h"
#include "upgradetables/ButtonBar.h"

CUpgradeCheck::CUpgradeCheck(QWidget* parent) : DialogEx(parent), m_list(new CUpgradeCheckList)
{
    setWindowTitle(tr("Check for Updates"));
    setResizable(false);
    setModal(true);
    resize(980, 660);

    QPushButton* const download = makeButton("BasicBtn", tr("Download Upgrade"));
    QPushButton* const upgrade = makeButton("oSaveBtn", tr("Download and Upgrade"));
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 32, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_list, 1);
    layout->addWidget(makeButtonBar({download, upgrade}));
    // Return in the search field must not order anything.
    download->setAutoDefault(false);
    upgrade->setAutoDefault(false);
    m_list->setFocus();

    connect(download, &QPushButton::clicked, this, [this] { order(false); });
    connect(upgrade, &QPushButton::clicked, this, [this] { order(true); });
}

void CUpgradeCheck::order(bool upgrades)
{
    const QList<CUIDeviceBean> checked = m_list->getCheckedDevList();
    if (!confirmOrder(this, !checked.isEmpty(), upgrades))
        return;
    accept();
    if (upgrades)
        emit sigUpgradeDev(checked);
    else
        emit sigDownloadDev(checked);
}

#include "moc_CUpgradeCheck.cpp"
