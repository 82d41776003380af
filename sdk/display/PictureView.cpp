/*
 * Keeps a child widget as large as its window and paints the latest picture with the texts on top.
 * setPicture() stores both and requests a repaint, which Qt delivers to paintEvent() later.
 */
#include "PictureView.h"

#include <QEvent>
#include <QPainter>

PictureView::PictureView(QWidget* window) : QWidget(window)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    // paintEvent() fills the whole area, black or picture, so Qt needn't clear it first.
    setAttribute(Qt::WA_OpaquePaintEvent);
    setFocusPolicy(Qt::NoFocus);
    setGeometry(window->rect());
    window->installEventFilter(this);
    // A child of a window that is already visible stays hidden until it is shown.
    show();
    lower();
}

void PictureView::setPicture(const QImage& picture, const OverlayTexts& texts)
{
    m_picture = picture;
    m_texts = texts;
    update();
}

bool PictureView::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::Resize && watched == parentWidget())
        setGeometry(parentWidget()->rect());
    return QWidget::eventFilter(watched, event);
}

void PictureView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    if (m_picture.isNull()) {
        painter.fillRect(rect(), Qt::black);
        return;
    }
    // Positions on the picture are fractions of the window: it fills the window whatever its shape.
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(rect(), m_picture);
    for (const OverlayText& text : qAsConst(m_texts))
        text.paint(painter, size());
}

#include "moc_PictureView.cpp"
