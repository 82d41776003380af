/*
 * Lays out a titled panel and turns controls into pictures of their states. Row 0 of the grid is
 * for state captions and column 0 for row captions, so add and addCaption shift their indexes by
 * one, while callers of grid() address the raw cells. inState needs no card: it stages a control
 * in a window that stays off the screen, grabs it and returns a label for the caller to place.
 */
#include "Card.h"

#include <QAbstractButton>
#include <QApplication>
#include <QLabel>
#include <QMouseEvent>

Card::Card(const QString& title) : m_grid(new QGridLayout)
{
    setObjectName("GalleryCard");
    // The selectors name objects, so border and fonts do not spread to the controls in the card.
    setStyleSheet("#GalleryCard{border:1px solid #E7E7E7;background-color:#FFFFFF;}"
                  "#GalleryTitle{font-size:13px;font-weight:bold;} #GalleryCaption{color:#666666;}");
    auto* heading = new QLabel(title, this);
    heading->setObjectName("GalleryTitle");
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(14, 10, 14, 12);
    layout->setSpacing(5);
    layout->addWidget(heading);
    layout->addLayout(m_grid);
    m_grid->setHorizontalSpacing(12);
    m_grid->setVerticalSpacing(7);
}

void Card::addStates(const QStringList& captions, int nameWidth, int stateWidth)
{
    m_grid->setColumnMinimumWidth(0, nameWidth);
    for (int column = 0; column < captions.size(); ++column) {
        auto* caption = new QLabel(captions[column], this);
        caption->setObjectName("GalleryCaption");
        m_grid->addWidget(caption, 0, column + 1);
        m_grid->setColumnMinimumWidth(column + 1, stateWidth);
    }
    // Five captions fill columns 1 to 5; the empty column 6 then takes the spare width and keeps
    // the cells at the left.
    m_grid->setColumnStretch(captions.size() + 1, 1);
}

void Card::add(QWidget* widget, int row, int column)
{
    m_grid->addWidget(widget, row + 1, column + 1, Qt::AlignLeft | Qt::AlignVCenter);
}

void Card::addCaption(const QString& text, int row)
{
    m_grid->addWidget(new QLabel(text, this), row + 1, 0);
}

// For any state but Normal the control becomes a child of the window on the stack and is destroyed
// with it on return, so its pointer must not be used afterwards.
QWidget* Card::inState(QWidget* widget, State state, QWidget* mousePart)
{
    if (state == Normal)
        return widget;

    // A window of its own, on the card's ground, lets each control have the focus in turn.
    QWidget window;
    window.setAttribute(Qt::WA_DontShowOnScreen);
    widget->setParent(&window);
    widget->move(0, 0);
    widget->adjustSize();
    window.resize(widget->size());
    window.show();
    QApplication::setActiveWindow(&window);

    // Showing the window may already have focused a control, which would show up in the other
    // states.
    if (QWidget* focused = window.focusWidget())
        focused->clearFocus();
    if (state == Focus) {
        QWidget* part = widget;
        // A container may refuse the focus, so the chain is followed to the first part that takes
        // it; the control must have such a part.
        while (part->focusPolicy() == Qt::NoFocus)
            part = part->nextInFocusChain();
        part->setFocus(Qt::TabFocusReason);
    }
    if (state == Disabled)
        widget->setEnabled(false);
    if (state == Hover || state == Pressed) {
        const QList<QWidget*> parts =
            mousePart ? QList<QWidget*>{mousePart} : QList<QWidget*>{widget, widget->findChild<QWidget*>()};
        for (QWidget* part : parts) {
            if (!part)
                continue;
            // Styles read the hover look from this attribute; the move event serves controls that
            // follow the pointer themselves.
            part->setAttribute(Qt::WA_UnderMouse);
            QMouseEvent move(QEvent::MouseMove, part->rect().center(), Qt::NoButton, Qt::NoButton,
                             Qt::NoModifier);
            QApplication::sendEvent(part, &move);
            if (auto* button = qobject_cast<QAbstractButton*>(part))
                button->setDown(state == Pressed);
        }
    }
    // Pending updates have to run before the grab, or the picture could miss them.
    QApplication::processEvents();

    auto* picture = new QLabel;
    picture->setPixmap(window.grab());
    picture->setFixedSize(widget->size());
    return picture;
}

#include "moc_Card.cpp"
