/*
 * Couples a slider with a number box. The slider holds the value; typed numbers go to it, and its
 * signals write the text back. The owner's valueChanged is held back while the handle is dragged
 * and sent on release.
 */
#include "CSlider.h"

#include "CCustomSlider.h"
#include "CVTLineEdit.h"
#include "FormGrid.h"

#include <QHBoxLayout>

CSlider::CSlider(QWidget* parent)
    : QWidget(parent), m_slider(new CCustomSlider(Qt::Horizontal, this)), m_edit(new CVTLineEdit(this))
{
    setFixedSize(FormGrid::FieldWidth, 24);
    m_slider->setObjectName(QStringLiteral("oAdvSlider"));
    m_slider->setFixedHeight(16);
    m_slider->setSingleStep(1);
    // With a page step of 0, the slider's page actions change nothing.
    m_slider->setPageStep(0);
    m_edit->setObjectName(QStringLiteral("oSliderEdt"));
    m_edit->setFixedSize(36, 24);
    m_edit->setAlignment(Qt::AlignCenter);

    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(6);
    layout->addWidget(m_slider);
    layout->addWidget(m_edit);

    connect(m_edit, &QLineEdit::editingFinished, this, &CSlider::slotEdtFinished);
    connect(m_slider, &QSlider::valueChanged, this, &CSlider::slotSldValueChange);
    connect(m_slider, &QSlider::sliderMoved, this, &CSlider::slotEdtMoved);
    connect(m_slider, &QSlider::sliderPressed, this, &CSlider::slotSldPressed);
    connect(m_slider, &QSlider::sliderReleased, this, &CSlider::slotSldReleased);
}

CSlider::~CSlider() = default;

int CSlider::value() const
{
    return m_slider->value();
}

void CSlider::setValue(int value)
{
    m_slider->setValue(value);
    // The slider is silent if the value is the one it has, so the text is written here as well.
    m_edit->setText(QString::number(value));
}

void CSlider::setRange(int min, int max)
{
    m_slider->setRange(min, max);
    // The edit takes the upper end first.
    m_edit->setNumRange(max, min);
}

void CSlider::setEditType(int kind, int maxLength, int minLength)
{
    m_edit->setInputType(kind, maxLength, minLength);
}

void CSlider::disconnectAll()
{
    // After this the slider and the box no longer follow each other, and valueChanged is not
    // emitted.
    m_edit->disconnect(this);
    m_slider->disconnect(this);
}

void CSlider::slotEdtFinished()
{
    // Finishing an edit with the number unchanged moves nothing, so the owner hears nothing.
    m_slider->setValue(m_edit->text().toInt());
}

void CSlider::slotSldValueChange(int value)
{
    m_edit->setText(QString::number(value));
    if (!m_dragged)
        emit valueChanged(m_slider->value());
}

void CSlider::slotEdtMoved(int value)
{
    m_edit->setText(QString::number(value));
}

void CSlider::slotSldPressed()
{
    m_dragged = true;
}

void CSlider::slotSldReleased()
{
    m_dragged = false;
    // A drag from 10 to 20 updates the text on the way and reports 20 once, here.
    emit valueChanged(m_slider->value());
}

#include "moc_CSlider.cpp"
