/*
 * Shows the storage state of devices in a paged table that can be searched by name. Rows pass
 * through three lists: m_all holds what was set, m_filtered what the keyword matches, and m_shown
 * the page on view, whose address the table model is given. A change of rows, keyword or page ends
 * in slotPageChanged(), which cuts out the page and refreshes the model.
 */
#include "CStorageDetailsDlg.h"

#include "CBasicStorageTableModel.h"
#include "CBasicStorageTableView.h"
#include "widgets/CTableModelFactory.h"
#include "widgets/CommonPageWdt.h"
#include "widgets/SearchEditBox.h"
#include "widgets/TextRoom.h"

#include <QHeaderView>
#include <QVBoxLayout>

CStorageDetailsDlg::CStorageDetailsDlg(QWidget* parent)
    : DialogEx(parent), m_table(new CBasicStorageTableView), m_pages(new CommonPageWdt)
{
    setWindowTitle(tr("Storage Resource Status"));
    setResizable(false);
    resize(760, 431);
    auto* search = new SearchEditBox;
    search->setObjectName("oSearchEdit");
    search->setFixedSize(234, 30);
    m_table->setObjectName("tableView");
    m_pages->setObjectName("oPageWgt");
    m_pages->setPageSizeList({50, 100, 500, 1000, 2000, 5000, 10000});
    // Index 1 stands for 100 rows a page.
    m_pages->setPageSizeIndex(1);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(12, 40, 12, 12);
    layout->setSpacing(8);
    layout->addWidget(search, 0, Qt::AlignRight);
    layout->addWidget(m_table, 1);
    layout->addWidget(m_pages);

    connect(search, &SearchEditBox::sigTextChanged, this, &CStorageDetailsDlg::onKeywordChanged);
    connect(m_pages, &CommonPageWdt::sigPageChange, this, &CStorageDetailsDlg::slotPageChanged);
}

// Defined here because the unique_ptr needs the complete CVTTableModel to delete it, and the
// header only declares that class.
CStorageDetailsDlg::~CStorageDetailsDlg() = default;

void CStorageDetailsDlg::setStorageModel()
{
    if (m_model)
        return;
    m_model.reset(CTableModelFactory::getInstance()->createTableModel(TABLE_STORAGE, m_table, &m_shown));
    m_table->setModel(m_model.get());
    m_table->setColumnWidth(CBasicStorageTableModel::NameColumn, 280);
    m_table->setColumnWidth(CBasicStorageTableModel::StatusColumn, 120);
    m_table->setColumnWidth(CBasicStorageTableModel::FreeColumn, 176);
    widenForHeadings(m_table);
    // The dialog only ever grows here. The three columns set above take 576 pixels, and with 26
    // for both sides that is 602, which still fits into 760.
    resize(qMax(width(), m_table->horizontalHeader()->length() + 2 * 13), height());
}

void CStorageDetailsDlg::setStorageList(const QList<CUIDeviceBean>& rows)
{
    m_all = rows;
    m_pages->resetCurrentPage();
    onKeywordChanged(m_keyword);
}

void CStorageDetailsDlg::onKeywordChanged(const QString& keyword)
{
    m_keyword = keyword;
    m_filtered.clear();
    for (const CUIDeviceBean& dev : qAsConst(m_all)) {
        if (keyword.isEmpty() || dev.m_strDevName.contains(keyword))
            m_filtered.append(dev);
    }
    const int size = m_pages->getPageSize();
    // With 100 rows a page, page 3 starts at row 200. If the keyword leaves 150 rows, that page no
    // longer exists and the first is shown.
    if (size * (m_pages->getCurrentPage() - 1) >= m_filtered.size())
        m_pages->resetCurrentPage();
    slotPageChanged(size * (m_pages->getCurrentPage() - 1), size);
}

void CStorageDetailsDlg::slotPageChanged(int firstRow, int pageSize)
{
    m_pages->setTotalCount(m_filtered.size());
    // mid() stops at the end of the list: of 150 rows, the page from row 100 gets 50.
    m_shown = m_filtered.mid(firstRow, pageSize);
    if (m_model)
        m_model->rowsChanged();
    m_table->scrollToTop();
}

#include "moc_CStorageDetailsDlg.cpp"
