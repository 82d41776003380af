/*
 * Shows a solution's title and its table of models, and lets the user tick the models to check for
 * updates. The caller fills it through the setters before showing it, and reads the ticks back
 * when sigCheckforUpdates arrives.
 */
#include "CUgdUpdateCase.h"

#include "CCaseTitle.h"
#include "upgradetables/ButtonBar.h"
#include "upgradetables/CUpgradeCaseTableView.h"
#include "widgets/Messages.h"

#include <QHeaderView>

CUgdUpdateCase::CUgdUpdateCase(QWidget* parent)
    : DialogEx(parent), m_title(new CCaseTitle), m_table(named<CUpgradeCaseTableView>("tableView"))
{
    setWindowTitle(tr("Solution Upgrade"));
    setResizable(false);
    setModal(true);
    // The columns share the width evenly, and a translated heading may need more than its share.
    constexpr int marginsAndChecks = 90;
    QHeaderView* const header = m_table->horizontalHeader();
    // The size hints depend on the style's font and margins, which are applied only by polishing.
    header->ensurePolished();
    int widest = 0;
    for (int column = 1; column < header->count(); ++column)
        widest = qMax(widest, header->sectionSizeHint(column));
    // Column 0 holds the checks and is covered by the fixed part. With five columns and a widest
    // heading of 150, 90 + 4 * 150 = 690 stays below the minimum, so the width is 880; with 220 it
    // becomes 970.
    resize(qMax(880, marginsAndChecks + (header->count() - 1) * widest), 580);

    auto* content = new QVBoxLayout;
    content->setContentsMargins(FormGrid::SideMargin, 0, FormGrid::SideMargin, FormGrid::RowGap);
    content->addWidget(m_title);
    content->addWidget(m_table, 1);
    QPushButton* const cancel = makeButton("oCancelBtn", tr("Cancel"));
    QPushButton* const check = makeButton("oOkBtn", tr("Check for Updates"));
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 36, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(content, 1);
    layout->addWidget(makeButtonBar({cancel, check}));
    m_table->setFocus();

    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    connect(check, &QPushButton::clicked, this, &CUgdUpdateCase::slotCheckUpdateBtnClicked);
}

void CUgdUpdateCase::setCaseDetails(const CUgdCaseDetailInfo& info)
{
    m_title->setCaseDetails(info);
}

void CUgdUpdateCase::setCaseRows(const QList<CUIDeviceBean>& rows)
{
    m_table->setCaseRows(rows);
}

void CUgdUpdateCase::setLowestColumnHidden(bool hide)
{
    m_table->setLowestColumnHidden(hide);
}

QList<CUIDeviceBean> CUgdUpdateCase::getCheckedCaseList() const
{
    return m_table->getCheckedCaseList();
}

void CUgdUpdateCase::slotCheckUpdateBtnClicked()
{
    // Listeners can rely on at least one ticked row. The dialog stays open after the signal, so
    // the receiver can read the rows and then close it.
    if (getCheckedCaseList().isEmpty())
        showWarning(this, tr("Please select devices."));
    else
        emit sigCheckforUpdates();
}

#include "moc_CUgdUpdateCase.cpp"
