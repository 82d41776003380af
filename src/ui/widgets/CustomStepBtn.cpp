/*
 * Shows one step as an icon button with a caption below it and a line to its right. setState()
 * turns a look into the icon and the "state" property of caption and line, and an event filter on
 * the button changes the look while the mouse is over it. The done and current flags draw nothing
 * themselves: they tell the filter which look to use, so a caller sets them along with setState().
 */
#include "CustomStepBtn.h"

#include "WidgetHelpers.h"

#include <QEvent>
#include <QGridLayout>
#include <QIcon>
#include <QLabel>
#include <QPushButton>
#include <QVariant>

CustomStepBtn::CustomStepBtn(QWidget* parent)
    : QWidget(parent), m_button(new QPushButton(this)), m_caption(new QLabel(this)), m_line(new QFrame(this))
{
    m_button->setObjectName("oStepBtn");
    m_button->setFixedSize(32, 32);
    m_button->setIconSize({32, 32});
    m_button->installEventFilter(this);
    m_caption->setObjectName("oStepCaption");
    m_caption->setMinimumSize(200, 26);
    m_caption->setAlignment(Qt::AlignCenter);
    m_line->setObjectName("oStepLine");
    m_line->setFixedHeight(1);
    m_line->setMinimumWidth(100);
    m_line->setMaximumWidth(174);

    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setHorizontalSpacing(5);
    grid->setVerticalSpacing(10);
    grid->addWidget(m_button, 0, 0, Qt::AlignCenter);
    grid->addWidget(m_line, 0, 1, Qt::AlignVCenter);
    grid->addWidget(m_caption, 1, 0);

    connect(m_button, &QPushButton::clicked, this, &CustomStepBtn::slotBtnClicked);
    setState(Normal);
}

void CustomStepBtn::setIndex(int index)
{
    m_index = index;
    setTitle(tr("Step %1").arg(index + 1));
}

void CustomStepBtn::setTitle(const QString& title)
{
    m_caption->setText(title);
}

void CustomStepBtn::setImages(const QString& normal, const QString& active, const QString& done)
{
    m_normalImage = normal;
    m_activeImage = active;
    m_doneImage = done;
    // Applies the present look again, because the icon is chosen in setState() only and would
    // otherwise stay the old one.
    setState(m_look);
}

void CustomStepBtn::setState(int look)
{
    m_look = look;
    const bool active = look == Hover || look == Current;
    m_button->setIcon(QIcon(active ? m_activeImage : look == Done ? m_doneImage : m_normalImage));
    const QString state = look == Done ? "done" : active ? "current" : "normal";
    setStyleProperty(m_caption, "state", state);
    setStyleProperty(m_line, "state", state);
}

void CustomStepBtn::setLineVisible(bool visible)
{
    m_line->setVisible(visible);
}

void CustomStepBtn::setButtonText(const QString& text)
{
    m_button->setText(text);
}

bool CustomStepBtn::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == m_button) {
        // Hover and Current share icon and property, so the current step looks the same under the
        // mouse and needs no reset when the mouse leaves.
        if (event->type() == QEvent::Enter)
            setState(m_done ? Done : Hover);
        else if (event->type() == QEvent::Leave && !m_current)
            setState(m_done ? Done : Normal);
    }
    // The base class returns false, so the button still gets the event.
    return QWidget::eventFilter(watched, event);
}

void CustomStepBtn::slotBtnClicked()
{
    emit sigBtnClicked(m_index);
}

#include "moc_CustomStepBtn.cpp"
