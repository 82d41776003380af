/*
 * Gives a frameless window a bar with a title and two buttons, and turns mouse actions on it into
 * window moves or a request to maximise. Maximising and closing are only signalled; the window
 * reports its new state back through isMaxSlot(), which also stops dragging while maximised. Moves
 * that aren't a drag are passed up to the parent.
 */
#include "DialogTitle.h"

#include <QFrame>
#include <QHBoxLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QPushButton>

namespace
{
constexpr int Height = 30;
constexpr int ButtonZone = 70; ///< right end of the bar that neither drags nor maximises

QPushButton* makeButton(const QString& name, QWidget* parent)
{
    auto* button = new QPushButton(parent);
    button->setObjectName(name);
    button->setFixedSize(24, 24);
    // Clicking the buttons then doesn't take the keyboard from a field of the form.
    button->setFocusPolicy(Qt::NoFocus);
    return button;
}
} // namespace

DialogTitle::DialogTitle(QWidget* parent) : QWidget(parent)
{
    setWindowFlags(Qt::FramelessWindowHint);
    setFixedHeight(Height);

    auto* frame = new QFrame(this);
    frame->setObjectName("DialogTitleFrame");
    m_title = new QLabel(frame);
    m_title->setObjectName("DialogTitleText");
    // A long title gives way to the buttons instead of widening the dialog.
    m_title->setTextFormat(Qt::PlainText);
    m_title->setMinimumWidth(1);
    m_maxButton = makeButton("oTitleMaxBtn", frame);
    m_maxButton->setCheckable(true);
    auto* closeButton = makeButton("CustomCloseBtn", frame);

    auto* row = new QHBoxLayout(frame);
    row->setContentsMargins(10, 0, 2, 0);
    row->setSpacing(4);
    row->addWidget(m_title, 1);
    row->addWidget(m_maxButton);
    row->addWidget(closeButton);
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(frame);

    connect(m_maxButton, &QPushButton::clicked, this, &DialogTitle::maxWdtSig);
    connect(closeButton, &QPushButton::clicked, this, &DialogTitle::closeWdtSig);
}

void DialogTitle::setTitle(const QString& title)
{
    m_title->setText(title);
}

QString DialogTitle::title() const
{
    return m_title->text();
}

void DialogTitle::setMaxBtnVisible(bool visible)
{
    m_maxButton->setVisible(visible);
}

void DialogTitle::setMaxChecked(bool checked)
{
    m_maxButton->setChecked(checked);
}

void DialogTitle::isMaxSlot(bool maximised)
{
    m_maximised = maximised;
    // A click has already toggled the button, a double click on the bar hasn't; setting it here
    // makes both agree with the window.
    setMaxChecked(maximised);
}

void DialogTitle::mousePressEvent(QMouseEvent* event)
{
    if (!isDraggable(event->pos()))
        return;
    m_pressed = true;
    m_pressPosition = event->globalPos();
}

void DialogTitle::mouseMoveEvent(QMouseEvent* event)
{
    if (!m_pressed || m_maximised || !(event->buttons() & Qt::LeftButton)) {
        event->ignore(); // the dialog watches its edges
        return;
    }
    // Adds only the step since the last event: from 500 to 510 the window goes 10 to the right,
    // and 510 is the next start. Global positions are needed because the bar moves along.
    window()->move(window()->pos() + event->globalPos() - m_pressPosition);
    m_pressPosition = event->globalPos();
}

void DialogTitle::mouseReleaseEvent(QMouseEvent*)
{
    m_pressed = false;
}

void DialogTitle::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (isDraggable(event->pos()))
        emit maxWdtSig();
}

bool DialogTitle::isDraggable(const QPoint& position) const
{
    // In a bar 400 wide, x up to 329 can be dragged; 330 already belongs to the buttons' end.
    return position.x() + ButtonZone < width();
}

#include "moc_DialogTitle.cpp"
