/*
 * Offers the two upgrade pages on a small frameless tool window and reports a click as the page
 * number, which is also the button's id in the group. Its owner shows it with showCard() and can
 * start the hide timer, while the card's own enter and leave events record whether the mouse is
 * over it. When the timer fires, the card hides unless it is hovered.
 */
#include "CUpgradeCardWgt.h"

#include "base/CCustomizedProduct.h"

#include <QButtonGroup>
#include <QFrame>
#include <QLabel>
#include <QPushButton>
#include <QTimer>
#include <QVBoxLayout>

CUpgradeCardWgt::CUpgradeCardWgt(QWidget* parent)
    : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint), m_pages(new QButtonGroup(this)),
      m_hideTimer(new QTimer(this))
{
    // Keeps the keyboard focus in the window the user is working in.
    setAttribute(Qt::WA_ShowWithoutActivating);
    auto* frame = new QFrame(this);
    frame->setObjectName("oUpgradeCardFrm");
    auto* outer = new QVBoxLayout(this);
    outer->setContentsMargins(0, 0, 0, 0);
    outer->addWidget(frame);

    auto* title = new QLabel(tr("Upgrade Center"), frame);
    title->setObjectName("oUpgradeCardLbl");
    title->setFixedHeight(30);
    title->setIndent(12);
    auto* layout = new QVBoxLayout(frame);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(title);

    // An exclusive group would not let clearChecked() uncheck its last button. The price is that
    // showCard() has to set both buttons itself.
    m_pages->setExclusive(false);
    m_solution = addPage("oSoluUgdBtn", tr("Solution Upgrade"), 1);
    m_custom = addPage("oCustUgdBtn", tr("Custom Upgrade"), 2);
    layout->addWidget(m_solution);
    layout->addWidget(m_custom);

    // The style sheet can change fonts and margins, so it is applied before the width is measured.
    // The height is the title plus two buttons: 30 + 2 * 36 = 102.
    ensurePolished();
    setFixedSize(qMax(120, layout->sizeHint().width()), 102);
    if (CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized)
        hideSolution();

    m_hideTimer->setInterval(100);
    connect(m_hideTimer, &QTimer::timeout, this, &CUpgradeCardWgt::slotTimeout);
    connect(m_pages, &QButtonGroup::idClicked, this, &CUpgradeCardWgt::sigBtnClicked);
}

QPushButton* CUpgradeCardWgt::addPage(const QString& name, const QString& text, int page)
{
    auto* button = new QPushButton(text, this);
    button->setObjectName(name);
    button->setCheckable(true);
    button->setFixedHeight(36);
    button->setFocusPolicy(Qt::NoFocus);
    m_pages->addButton(button, page);
    return button;
}

void CUpgradeCardWgt::hideSolution()
{
    m_solution->hide();
    // One button fewer: 30 + 36 = 66. In the constructor this has to come after setFixedSize(),
    // which would set 102 again.
    setFixedHeight(66);
}

void CUpgradeCardWgt::showCard(int page)
{
    if (page == 1 || page == 2) {
        m_solution->setChecked(page == 1);
        m_custom->setChecked(page == 2);
    }
    show();
}

void CUpgradeCardWgt::clearChecked()
{
    m_solution->setChecked(false);
    m_custom->setChecked(false);
}

void CUpgradeCardWgt::setTimerActive(bool active)
{
    if (active)
        m_hideTimer->start();
    else
        m_hideTimer->stop();
}

void CUpgradeCardWgt::slotTimeout()
{
    if (!m_hovered)
        hide();
    // Stopped in either case, so each start gives one check. A hovered card stays until
    // leaveEvent() starts the timer again.
    m_hideTimer->stop();
}

void CUpgradeCardWgt::enterEvent(QEvent*)
{
    m_hovered = true;
}

void CUpgradeCardWgt::leaveEvent(QEvent*)
{
    m_hovered = false;
    m_hideTimer->start();
}

#include "moc_CUpgradeCardWgt.cpp"
