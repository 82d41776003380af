#include "CommonPageWdt.h"

#include "CVTLineEdit.h"
#include "CustomBaseComboBox.h"

#include <QHBoxLayout>
#include <QIcon>
#include <QLabel>
#include <QPushButton>
#include <QRegularExpressionValidator>

namespace
{
constexpr int BarHeight = 52;
constexpr int ControlSize = 32;
constexpr int Ellipsis = 0;

/// What the page buttons of an arrangement show, from left to right.
QVector<int> pagesOf(int layoutType, int count, int current)
{
    switch (layoutType) {
    case 7:
        return {1, 2, 3, 4, 5, Ellipsis, count};
    case 8:
        return {1, Ellipsis, count - 4, count - 3, count - 2, count - 1, count};
    case 9:
        return {1, 2, 3, 4, 5, 6, Ellipsis, count};
    case 10:
        return {1, Ellipsis, count - 5, count - 4, count - 3, count - 2, count - 1, count};
    case 11:
        return {1, Ellipsis, current - 2, current - 1, current, current + 1, current + 2, Ellipsis, count};
    default: {
        QVector<int> pages(layoutType + 1);
        for (int i = 0; i < pages.size(); ++i)
            pages[i] = i + 1;
        return pages;
    }
    }
}
} // namespace

CommonPageWdt::CommonPageWdt(QWidget* parent) : QWidget(parent)
{
    buildForm();
    refreshPageBtns();
    hide();

    constexpr void (CommonPageWdt::*handlers[])() = {
        &CommonPageWdt::slotBtn0Clicked, &CommonPageWdt::slotBtn1Clicked, &CommonPageWdt::slotBtn2Clicked,
        &CommonPageWdt::slotBtn3Clicked, &CommonPageWdt::slotBtn4Clicked, &CommonPageWdt::slotBtn5Clicked,
        &CommonPageWdt::slotBtn6Clicked, &CommonPageWdt::slotBtn7Clicked, &CommonPageWdt::slotBtn8Clicked};
    for (size_t i = 0; i < m_arrPageBtn.size(); ++i)
        connect(m_arrPageBtn[i], &QPushButton::clicked, this, handlers[i]);
    connect(m_preBtn, &QPushButton::clicked, this, &CommonPageWdt::slotBtnPreClicked);
    connect(m_nextBtn, &QPushButton::clicked, this, &CommonPageWdt::slotBtnNextClicked);
    connect(m_pageEdit, &QLineEdit::returnPressed, this, &CommonPageWdt::slotCurrentPageEdit);
    connect(m_sizeCombo, qOverload<int>(&QComboBox::currentIndexChanged), this,
            &CommonPageWdt::slotBtn0Clicked);
}

CommonPageWdt::~CommonPageWdt() = default;

void CommonPageWdt::buildForm()
{
    setObjectName(QStringLiteral("CommonPageWdt"));
    setFixedHeight(BarHeight);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(8);

    const auto addLabel = [&](const QString& text) {
        auto* label = new QLabel(text, this);
        label->setObjectName(QStringLiteral("PageLabel"));
        label->setAlignment(Qt::AlignCenter);
        label->setFixedHeight(ControlSize);
        row->addWidget(label);
        return label;
    };
    const auto addButton = [&](const QString& name) {
        auto* button = new QPushButton(this);
        button->setObjectName(name);
        button->setFocusPolicy(Qt::NoFocus);
        button->setFixedHeight(ControlSize);
        button->setMinimumWidth(ControlSize);
        row->addWidget(button);
        return button;
    };

    row->addStretch();
    m_totalLabel = addLabel(tr("Total 0"));
    m_preBtn = addButton(QStringLiteral("PrePageBtn"));
    for (QPushButton*& button : m_arrPageBtn) {
        button = addButton(QStringLiteral("PageBtn"));
        button->setCheckable(true);
        button->setIconSize(QSize(24, 24));
    }
    m_nextBtn = addButton(QStringLiteral("NextPageBtn"));

    m_preBtn->setFixedWidth(ControlSize);
    m_nextBtn->setFixedWidth(ControlSize);

    m_sizeCombo = new CustomBaseComboBox(this);
    m_sizeCombo->setObjectName(QStringLiteral("PerPageComb"));
    m_sizeCombo->setFixedHeight(ControlSize);
    m_sizeCombo->setMinimumWidth(50);
    m_sizeCombo->setFocusPolicy(Qt::StrongFocus);
    row->addWidget(m_sizeCombo);

    addLabel(tr("Go To"));
    m_pageEdit = new CVTLineEdit(this);
    m_pageEdit->setObjectName(QStringLiteral("PerPageEdt"));
    m_pageEdit->setFixedSize(50, ControlSize);
    m_pageEdit->setAlignment(Qt::AlignCenter);
    m_pageEdit->setValidator(
        new QRegularExpressionValidator(QRegularExpression(QStringLiteral("[0-9]{1,}")), this));
    row->addWidget(m_pageEdit);
    addLabel(tr("Page"));
    row->addStretch();
}

void CommonPageWdt::setPageSizeList(const QList<int>& sizes)
{
    m_sizeCombo->clear();
    for (int size : sizes)
        m_sizeCombo->addItem(tr("%1 per page").arg(size), size);
}

void CommonPageWdt::setPageSizeIndex(int index)
{
    m_sizeCombo->setCurrentIndex(index);
}

int CommonPageWdt::getPageSize() const
{
    return m_sizeCombo->currentData().toInt();
}

void CommonPageWdt::setTotalCount(int total)
{
    m_nTotalCount = qMax(total, 0);
    setVisible(m_nTotalCount > 0);
    m_totalLabel->setText(m_nTotalCount > 0 ? tr("Total %1").arg(m_nTotalCount) : tr("Total 0"));
    const int size = getPageSize();
    if (size > 0)
        m_nPageCount = (m_nTotalCount + size - 1) / size;
    refreshPageBtns();
}

void CommonPageWdt::resetCurrentPage()
{
    m_nCurPage = 1;
    m_pageEdit->setText(QStringLiteral("1"));
}

void CommonPageWdt::resetPage()
{
    m_nTotalCount = 0;
    refreshEnabled();
    resetCurrentPage();
}

void CommonPageWdt::setPageSizeVisible(bool visible)
{
    m_sizeCombo->setVisible(visible);
}

void CommonPageWdt::hidePageBtnsFrom(int first)
{
    for (size_t i = size_t(qMax(first, 0)); i < m_arrPageBtn.size(); ++i)
        m_arrPageBtn[i]->hide();
}

void CommonPageWdt::emitPageChange()
{
    emit sigPageChange(getPageSize() * (m_nCurPage - 1), getPageSize());
}

int CommonPageWdt::getLayoutType(int pageCount, int curPage)
{
    if (pageCount <= 7)
        return qMax(pageCount - 1, 0);
    if (curPage >= 1 && curPage <= 3)
        return 7;
    if (curPage == 4)
        return 9;
    if (curPage == pageCount - 3)
        return 10;
    return curPage >= pageCount - 2 && curPage <= pageCount ? 8 : 11;
}

void CommonPageWdt::refreshPageBtns()
{
    // Fewer rows can leave the current page beyond the last one; the buttons then show the last pages.
    m_nLayoutType = getLayoutType(m_nPageCount, qMin(m_nCurPage, qMax(m_nPageCount, 1)));
    const QVector<int> pages = pagesOf(m_nLayoutType, m_nPageCount, m_nCurPage);
    // It can't be clicked, yet it isn't to look dimmed.
    QIcon ellipsis;
    ellipsis.addFile(QStringLiteral(":/images/page_btn.png"), QSize(), QIcon::Disabled);
    for (int i = 0; i < int(m_arrPageBtn.size()); ++i) {
        QPushButton* button = m_arrPageBtn[i];
        const int page = pages.value(i, Ellipsis);
        const bool isEllipsis = i < pages.size() && page == Ellipsis;
        button->setVisible(i < pages.size());
        button->setText(page == Ellipsis ? QString() : QString::number(page));
        button->setIcon(isEllipsis ? ellipsis : QIcon());
        button->setChecked(page == m_nCurPage);
    }
    // New rows keep coming in while the user types a page.
    if (!m_pageEdit->hasFocus() || !m_pageEdit->isModified())
        m_pageEdit->setText(QString::number(m_nCurPage));
    refreshEnabled();
}

void CommonPageWdt::refreshEnabled()
{
    for (QPushButton* button : m_arrPageBtn)
        button->setEnabled(!button->text().isEmpty());
    m_preBtn->setEnabled(m_nCurPage > 1);
    m_nextBtn->setEnabled(m_nCurPage < m_nPageCount);
}

void CommonPageWdt::goToBtn(int btn)
{
    const int page = m_arrPageBtn[btn]->text().toInt();
    if (page > 0)
        goToPage(page);
}

void CommonPageWdt::goToPage(int page)
{
    m_nCurPage = page;
    m_pageEdit->setModified(false);
    refreshPageBtns();
    emitPageChange();
}

void CommonPageWdt::slotBtnPreClicked()
{
    if (m_nCurPage >= 2)
        goToPage(m_nCurPage - 1);
}

void CommonPageWdt::slotBtnNextClicked()
{
    if (m_nCurPage < m_nPageCount)
        goToPage(m_nCurPage + 1);
}

void CommonPageWdt::slotCurrentPageEdit()
{
    // As a floating-point number even the longest entry stays comparable.
    const double entered = m_pageEdit->text().toDouble();
    const int page = int(qBound(1.0, entered, double(qMax(m_nPageCount, 1))));
    if (page != m_nCurPage)
        goToPage(page);
    else
        m_pageEdit->setText(QString::number(page));
}

#include "moc_CommonPageWdt.cpp"
