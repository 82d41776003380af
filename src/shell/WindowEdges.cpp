#include "WindowEdges.h"

#include <QMouseEvent>
#include <QWidget>
#include <QWindow>
#include <QX11Info>

#include <xcb/xcb.h>

static constexpr int EdgeWidth = 5;

/// On a scaled screen, the desktop can make a window a pixel wider or higher than Qt paints it. The X server
/// fills that pixel with this colour, which is that of the pages.
static void fillUnpaintedEdge(const QWindow& window)
{
    const uint32_t colour = 0xF5F5F5;
    if (QX11Info::isPlatformX11())
        xcb_change_window_attributes(QX11Info::connection(), xcb_window_t(window.winId()), XCB_CW_BACK_PIXEL,
                                     &colour);
}

WindowEdges::WindowEdges(QWidget* window) : QObject(window), m_window(window)
{
    window->installEventFilter(this);
}

bool WindowEdges::eventFilter(QObject* watched, QEvent* event)
{
    // The native window hears of the mouse before the widgets in it, which reach up to the edges.
    if (watched == m_window) {
        if (event->type() == QEvent::WinIdChange && m_window->windowHandle()) {
            m_window->windowHandle()->installEventFilter(this);
            fillUnpaintedEdge(*m_window->windowHandle());
        }
        return false;
    }

    if (event->type() == QEvent::MouseMove) {
        const auto* mouse = static_cast<QMouseEvent*>(event);
        if (mouse->buttons() == Qt::NoButton)
            showCursor(edgesAt(mouse->pos()));
    } else if (event->type() == QEvent::MouseButtonPress) {
        const auto* mouse = static_cast<QMouseEvent*>(event);
        const Qt::Edges edges = edgesAt(mouse->pos());
        return edges && mouse->button() == Qt::LeftButton &&
               m_window->windowHandle()->startSystemResize(edges);
    } else if (event->type() == QEvent::Leave) {
        showCursor({});
    }
    return false;
}

Qt::Edges WindowEdges::edgesAt(const QPoint& position) const
{
    Qt::Edges edges;
    if (m_window->windowState() & (Qt::WindowMaximized | Qt::WindowFullScreen))
        return edges;
    edges.setFlag(Qt::LeftEdge, position.x() < EdgeWidth);
    edges.setFlag(Qt::RightEdge, position.x() >= m_window->width() - EdgeWidth);
    edges.setFlag(Qt::TopEdge, position.y() < EdgeWidth);
    edges.setFlag(Qt::BottomEdge, position.y() >= m_window->height() - EdgeWidth);
    return edges;
}

void WindowEdges::showCursor(Qt::Edges edges)
{
    if (edges == m_edges)
        return;
    m_edges = edges;
    if (!edges)
        m_window->unsetCursor();
    else if (edges == (Qt::LeftEdge | Qt::TopEdge) || edges == (Qt::RightEdge | Qt::BottomEdge))
        m_window->setCursor(Qt::SizeFDiagCursor);
    else if (edges == (Qt::LeftEdge | Qt::BottomEdge) || edges == (Qt::RightEdge | Qt::TopEdge))
        m_window->setCursor(Qt::SizeBDiagCursor);
    else
        m_window->setCursor(edges & (Qt::LeftEdge | Qt::RightEdge) ? Qt::SizeHorCursor : Qt::SizeVerCursor);
}

#include "moc_WindowEdges.cpp"
