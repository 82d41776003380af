#include "CUpgradeCheckList.h"

#include "SolutionParts.h"
#include "upgradetables/CSolutionDevTableView.h"
#include "widgets/Fields.h"
#include "widgets/SearchEditBox.h"
#include "widgets/WaitWidget.h"

#include <QBoxLayout>
#include <QLabel>

CUpgradeCheckList::CUpgradeCheckList(QWidget* parent)
    : QWidget(parent), m_count(makeLabel("0", "oSelectCntLbl")),
      m_search(makeField<SearchEditBox>("lineEdit", 200)), m_table(named<CSolutionDevTableView>("tableView")),
      m_pWaitWidget(new WaitWidget(false, false, true, false))
{
    m_table->initModel(&m_tree, TABLE_UPGRADE_DEVICE);
    auto* top = new QHBoxLayout;
    top->setSpacing(6);
    top->addWidget(makeNote(tr("Total")));
    top->addWidget(m_count);
    top->addWidget(makeNote(tr("device(s)")));
    top->addStretch();
    top->addWidget(m_search);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(FormGrid::SideMargin, 12, FormGrid::SideMargin, FormGrid::RowGap);
    layout->setSpacing(12);
    layout->addLayout(top);
    layout->addWidget(m_table, 1);
    m_pWaitWidget->setParentWidget(this);
    connect(m_search, &QLineEdit::textChanged, m_table, &CSolutionDevTableView::refreshDevList);
}

void CUpgradeCheckList::focusInEvent(QFocusEvent*)
{
    // With a focus proxy, Tab would pass over the keyword field.
    m_table->setFocus();
}

void CUpgradeCheckList::setDevChnMap(const DeviceTree& tree)
{
    m_tree = tree;
    int count = 0;
    // "Check all" takes what is open, so everything is at first.
    for (QList<CUIDeviceBean>& list : m_tree) {
        count += list.size();
        for (CUIDeviceBean& dev : list)
            dev.m_bExpanded = true;
    }
    m_count->setNum(count);
    m_table->clearChecked();
    m_search->clear();
    m_table->refreshDevList({});
}

void CUpgradeCheckList::updateStatus(const std::function<qint64(const CUIDeviceBean&)>& statusOf)
{
    bool isChanged = false;
    for (QList<CUIDeviceBean>& list : m_tree) {
        for (CUIDeviceBean& dev : list) {
            const qint64 status = statusOf(dev);
            isChanged |= std::exchange(dev.m_enUpgradeStatus, status) != status;
        }
    }
    if (isChanged)
        m_table->refreshDevList(m_search->text());
}

QList<CUIDeviceBean> CUpgradeCheckList::getCheckedDevList() const
{
    return m_table->getCheckedDevList();
}

QList<CUIDeviceBean> CUpgradeCheckList::getParentDevList(const QList<CUIDeviceBean>& rows) const
{
    return ::getParentDevList(m_tree, rows);
}

void CUpgradeCheckList::setWaiting(bool waiting)
{
    m_pWaitWidget->setVisible(waiting);
    m_pWaitWidget->raise();
}

#include "moc_CUpgradeCheckList.cpp"
