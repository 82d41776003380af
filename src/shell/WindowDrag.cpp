/*
 * Moves a window by the mouse's steps since begin(), unless the desktop accepts the drag, which
 * ends it here.
 */
#include "WindowDrag.h"

#include <QWidget>
#include <QWindow>

void WindowDrag::begin(const QPoint& mouse)
{
    m_mouse = mouse;
    m_active = true;
}

void WindowDrag::follow(QWidget* window, const QPoint& mouse)
{
    if (!m_active)
        return;
    if (window->windowHandle() && window->windowHandle()->startSystemMove()) {
        m_active = false;
        return;
    }
    window->move(window->pos() + mouse - m_mouse);
    // The next step counts from here.
    m_mouse = mouse;
}
