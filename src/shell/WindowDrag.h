#pragma once

#include <QPoint>

class QWidget;

/// A drag of a window by a part of itself, for windows that the desktop gives no title bar.
class WindowDrag
{
public:
    void begin(const QPoint& mouse);
    void end() { m_active = false; }
    bool isActive() const { return m_active; }
    /// How far the mouse has gone since begin(), as long as the window has not followed.
    int distance(const QPoint& mouse) const { return (mouse - m_mouse).manhattanLength(); }
    /// Moves the window along. The desktop takes over where it can, with its own snapping to edges.
    void follow(QWidget* window, const QPoint& mouse);

private:
    QPoint m_mouse;
    bool m_active = false;
};
