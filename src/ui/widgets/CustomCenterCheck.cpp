/*
 * Wraps a single check box in a layout that keeps it in the middle, and passes state, size limits
 * and signals through. The inner box holds the whole state; the wrapper keeps no copy that could
 * differ from it.
 */
#include "CustomCenterCheck.h"

#include <QCheckBox>
#include <QHBoxLayout>

CustomCenterCheck::CustomCenterCheck(QWidget* parent) : QWidget(parent), m_checkBox(new QCheckBox(this))
{
    m_checkBox->setMinimumSize(20, 20);
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_checkBox, 0, Qt::AlignCenter);
    // One click serves both overloads, the one without an argument first. setChecked() doesn't
    // lead here: it causes toggled alone, and that only when the state changes.
    connect(m_checkBox, &QCheckBox::clicked, this, [this](bool checked) {
        emit clicked();
        emit clicked(checked);
    });
    connect(m_checkBox, &QCheckBox::toggled, this, &CustomCenterCheck::toggled);
}

void CustomCenterCheck::setChecked(bool checked)
{
    m_checkBox->setChecked(checked);
}

bool CustomCenterCheck::isChecked() const
{
    // Also true for a partially checked box; checkState() tells the two apart.
    return m_checkBox->isChecked();
}

void CustomCenterCheck::setTristate(bool tristate)
{
    m_checkBox->setTristate(tristate);
}

bool CustomCenterCheck::isTristate() const
{
    return m_checkBox->isTristate();
}

Qt::CheckState CustomCenterCheck::checkState() const
{
    return m_checkBox->checkState();
}

void CustomCenterCheck::setCheckState(Qt::CheckState state)
{
    m_checkBox->setCheckState(state);
}

void CustomCenterCheck::setCheckBoxMinimumSize(int width, int height)
{
    m_checkBox->setMinimumSize(width, height);
}

void CustomCenterCheck::setCheckBoxMaximumSize(int width, int height)
{
    m_checkBox->setMaximumSize(width, height);
}

QSize CustomCenterCheck::sizeHint() const
{
    return m_checkBox->sizeHint();
}

QSize CustomCenterCheck::minimumSizeHint() const
{
    return m_checkBox->minimumSizeHint();
}

#include "moc_CustomCenterCheck.cpp"
