#include "SceneCells.h"

#include "CCustomTimeEdt.h"
#include "widgets/CLimitValidator.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QRadioButton>

namespace
{

void centre(QWidget* cell, QWidget* content)
{
    auto* layout = new QHBoxLayout(cell);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(content, 0, Qt::AlignCenter);
}

void layOutPair(QWidget* cell, QWidget* from, QWidget* to)
{
    auto* tilde = new QLabel(QStringLiteral("~"));
    tilde->setProperty("caption", true);
    tilde->setAlignment(Qt::AlignCenter);
    tilde->setFixedWidth(14);
    auto* layout = new QHBoxLayout(cell);
    layout->setContentsMargins(4, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(from);
    layout->addWidget(tilde);
    layout->addWidget(to);
    layout->addStretch();
}

} // namespace

CCustomQCheckBox::CCustomQCheckBox() : box(new QCheckBox(this))
{
    centre(this, box);
    connect(box, &QCheckBox::stateChanged, this, &CCustomQCheckBox::sigStateChanged);
    connect(box, &QCheckBox::clicked, this, &CCustomQCheckBox::sigClicked);
}

void CCustomQCheckBox::mousePressEvent(QMouseEvent* event)
{
    emit pressed();
    QWidget::mousePressEvent(event);
}

CCustomLabel::CCustomLabel(const QString& text)
{
    centre(this, new QLabel(text));
}

void CCustomLabel::mousePressEvent(QMouseEvent* event)
{
    emit pressed();
    QWidget::mousePressEvent(event);
}

CTimeEditPack::CTimeEditPack()
    : start(new CCustomTimeEdt(tr("Start Time"), this)), end(new CCustomTimeEdt(tr("End Time"), this))
{
    layOutPair(this, start, end);
}

CCustomLineEdt::CCustomLineEdt(int max, QWidget* parent) : QLineEdit(parent)
{
    setFixedSize(35, 27);
    setMaxLength(3);
    setAlignment(Qt::AlignCenter);
    setPlaceholderText(QStringLiteral("0"));
    setValidator(new CLimitValidator(0, max, this));
    connect(this, &QLineEdit::editingFinished, this, &CCustomLineEdt::onEditEnd);
}

void CCustomLineEdt::onEditEnd()
{
    setText(QString::number(text().toInt()));
}

void CCustomLineEdt::focusInEvent(QFocusEvent* event)
{
    selectAll();
    QLineEdit::focusInEvent(event);
}

void CCustomLineEdt::focusOutEvent(QFocusEvent* event)
{
    // The validator lets no empty text finish.
    if (text().isEmpty())
        onEditEnd();
    QLineEdit::focusOutEvent(event);
}

CCustomRangeEdit::CCustomRangeEdit(int max)
    : m_first(new CCustomLineEdt(max, this)), m_second(new CCustomLineEdt(max, this))
{
    layOutPair(this, m_first, m_second);
}

SceneSchedule::Range CCustomRangeEdit::range() const
{
    return {m_first->text().toInt(), m_second->text().toInt()};
}

void CCustomRangeEdit::setRange(SceneSchedule::Range range)
{
    m_first->setText(QString::number(range.start));
    m_second->setText(QString::number(range.end));
}

CCustomButton::CCustomButton(int index) : button(new QRadioButton(this))
{
    button->setObjectName("SceneBtn");
    button->setAutoExclusive(false);
    centre(this, button);
    connect(button, &QRadioButton::clicked, this, [this, index] { emit sigBtnClicked(index); });
}

#include "moc_SceneCells.cpp"
