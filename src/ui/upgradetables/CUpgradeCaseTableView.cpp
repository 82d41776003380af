#include "CUpgradeCaseTableView.h"

#include "CUpgradeCaseTableModel.h"
#include "widgets/CTableModelFactory.h"
#include "widgets/CVTNoFocusDelegate.h"
#include "widgets/StatusCell.h"

#include <QHeaderView>

#include <algorithm>

using Model = CUpgradeCaseTableModel;

CUpgradeCaseTableView::CUpgradeCaseTableView(QWidget* parent)
    : CVTTableView(parent), m_pCaseModel(CTableModelFactory::getInstance()->createTableModel(
                                TABLE_SOLUTION_CASE, this, &m_lstCaseDev))
{
    m_pCaseModel->setParent(this);
    setModel(m_pCaseModel);
    setItemDelegate(new CVTNoFocusDelegate(this, TABLE_SOLUTION_CASE, this));
    verticalHeader()->setDefaultSectionSize(StatusCell::RowHeight);
    QHeaderView* const header = horizontalHeader();
    header->setMinimumSectionSize(24);
    header->setStretchLastSection(false);
    header->setSectionResizeMode(QHeaderView::Stretch);
    header->setSectionResizeMode(Model::CheckColumn, QHeaderView::Fixed);
    setColumnWidth(Model::CheckColumn, 30);
    setSortIndicator(Model::ModelColumn);

    connect(this, &QAbstractItemView::entered, this, [this](const QModelIndex& cell) {
        m_pCaseModel->setHoverRow(cell.row());
        showToolTip(cell);
    });
    connect(header, &QHeaderView::sectionPressed, this, [this](int section) {
        if (section == Model::CheckColumn)
            m_pCaseModel->checkAll();
    });
}

void CUpgradeCaseTableView::setCaseRows(const QList<CUIDeviceBean>& rows)
{
    m_lstCaseDev = rows;
    m_pCaseModel->clearChecked();
    m_pCaseModel->sort(horizontalHeader()->sortIndicatorSection(), horizontalHeader()->sortIndicatorOrder());
}

QList<CUIDeviceBean> CUpgradeCaseTableView::getCheckedCaseList() const
{
    QList<CUIDeviceBean> checked;
    std::copy_if(m_lstCaseDev.cbegin(), m_lstCaseDev.cend(), std::back_inserter(checked),
                 [this](const CUIDeviceBean& dev) { return m_pCaseModel->isChecked(dev.m_lDevId); });
    return checked;
}

void CUpgradeCaseTableView::hideChecks()
{
    m_pCaseModel->setCheckable(false);
    setColumnHidden(Model::CheckColumn, true);
}

void CUpgradeCaseTableView::setLowestColumnHidden(bool hide)
{
    setColumnHidden(Model::LowestColumn, hide);
}

#include "moc_CUpgradeCaseTableView.cpp"
