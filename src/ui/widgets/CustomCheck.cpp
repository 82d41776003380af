/*
 * Pairs a small check box with a separate label and reports clicks on the box. The two
 * constructors share buildForm() but wire the signals differently: without an id the row repeats
 * the box's plain signals, with one it emits only the overload that carries id and text. Hovering
 * recolours the label.
 */
#include "CustomCheck.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QLabel>

CustomCheck::CustomCheck(QWidget* parent) : QWidget(parent)
{
    // Has to come first: it creates the box that the connections below need.
    buildForm();
    connect(m_checkBox, &QCheckBox::clicked, this, [this](bool checked) {
        emit clicked();
        emit clicked(checked);
    });
    connect(m_checkBox, &QCheckBox::toggled, this, &CustomCheck::toggled);
}

CustomCheck::CustomCheck(int id, const QString& text, QWidget* parent)
    : QWidget(parent), m_id(id), m_text(text)
{
    buildForm();
    m_label->setText(text);
    connect(m_checkBox, &QCheckBox::clicked, this, &CustomCheck::OnCheckBoxClicked);
}

void CustomCheck::buildForm()
{
    setObjectName(QStringLiteral("CustomCheck"));
    m_checkBox = new QCheckBox(this);
    m_checkBox->setFixedSize(16, 16);
    m_label = new QLabel(this);
    m_label->setStyleSheet(QStringLiteral("QLabel{color: #666666;font-size:12px;}"));
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(8, 0, 0, 0);
    row->setSpacing(3);
    row->addWidget(m_checkBox);
    row->addWidget(m_label, 1);
    // Focus given to the row goes to the box, so that keys such as Space reach it.
    setFocusProxy(m_checkBox);
}

void CustomCheck::setChecked(bool checked)
{
    m_checkBox->setChecked(checked);
}

bool CustomCheck::isChecked() const
{
    return m_checkBox->isChecked();
}

void CustomCheck::setText(const QString& text)
{
    m_label->setText(text);
}

void CustomCheck::setTextAndId(const QString& text, int id)
{
    m_label->setText(text);
    // The tool tip keeps a text readable that is too long for the label.
    m_label->setToolTip(text);
    m_id = id;
}

void CustomCheck::setTextStyleSheet(const QString& styleSheet)
{
    m_label->setStyleSheet(styleSheet);
}

void CustomCheck::OnCheckBoxClicked(bool checked)
{
    emit clicked(checked, m_id, m_text);
}

void CustomCheck::enterEvent(QEvent* event)
{
    m_label->setStyleSheet(QStringLiteral("QLabel{color: #1C4A94;}"));
    QWidget::enterEvent(event);
}

void CustomCheck::leaveEvent(QEvent* event)
{
    m_label->setStyleSheet(QStringLiteral("QLabel{color: #666666;}"));
    QWidget::leaveEvent(event);
}

#include "moc_CustomCheck.cpp"
