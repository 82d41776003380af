/*
 * Watches a window's native handle, which must exist already, and restores the window's position
 * at the first exposure.
 */
#include "PlaceKeeper.h"

#include <QWidget>
#include <QWindow>

PlaceKeeper::PlaceKeeper(QWidget* window) : QObject(window), m_window(window), m_place(window->pos())
{
    window->windowHandle()->installEventFilter(this);
}

bool PlaceKeeper::eventFilter(QObject* handle, QEvent* event)
{
    if (event->type() != QEvent::Expose || !m_window->windowHandle()->isExposed())
        return false;
    if (!m_window->testAttribute(Qt::WA_Moved) && m_window->pos() != m_place) {
        m_window->move(m_place);
        // move() sets this attribute itself, though here nobody else has moved the window.
        m_window->setAttribute(Qt::WA_Moved, false);
    }
    handle->removeEventFilter(this);
    deleteLater();
    return false;
}
