/*
 * Builds a heading line that holds both of its forms at once: a mark with a label, and a check
 * box. The text goes to both, and setCheckable() merely swaps which form is hidden.
 */
#include "CGroupHeading.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QLabel>

CGroupHeading::CGroupHeading(QWidget* parent)
    : QFrame(parent), m_layout(new QHBoxLayout(this)), m_mark(new QLabel(this)), m_title(new QLabel(this)),
      m_checkBox(new QCheckBox(this))
{
    setFixedHeight(30);
    m_mark->setObjectName("labHint");
    m_mark->setFixedSize(4, 14);
    m_title->setObjectName("titleLbl");
    m_title->setTextFormat(Qt::PlainText);
    m_checkBox->setProperty("heading", true);
    m_layout->setContentsMargins(0, 0, 0, 0);
    m_layout->setSpacing(8);
    m_layout->addWidget(m_mark);
    m_layout->addWidget(m_title);
    m_layout->addWidget(m_checkBox);
    m_layout->addStretch();
    setCheckable(false);
}

CGroupHeading::CGroupHeading(const QString& text, QWidget* parent) : CGroupHeading(parent)
{
    setText(text);
}

QString CGroupHeading::text() const
{
    return m_title->text();
}

void CGroupHeading::setText(const QString& text)
{
    m_title->setText(text);
    // A check box takes a single & as a shortcut mark, so "A & B" is passed as "A && B".
    m_checkBox->setText(QString(text).replace('&', "&&"));
}

bool CGroupHeading::isCheckable() const
{
    // Unlike isVisible(), this is right even before the window is shown.
    return !m_checkBox->isHidden();
}

void CGroupHeading::setCheckable(bool checkable)
{
    m_mark->setHidden(checkable);
    m_title->setHidden(checkable);
    m_checkBox->setHidden(!checkable);
}

void CGroupHeading::addWidget(QWidget* widget, Qt::Alignment side)
{
    // Mark, title and box fill places 0 to 2, so left widgets go in at 3, 4 and so on, before the
    // stretch; -1 appends behind it.
    m_layout->insertWidget(side & Qt::AlignRight ? -1 : m_leftWidgets++, widget);
}

#include "moc_CGroupHeading.cpp"
