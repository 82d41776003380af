#include "PictureView.h"

#include <QEvent>
#include <QPainter>

PictureView::PictureView(QWidget* window) : QWidget(window)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setAttribute(Qt::WA_OpaquePaintEvent);
    setFocusPolicy(Qt::NoFocus);
    setGeometry(window->rect());
    window->installEventFilter(this);
    show();
    lower();
}

void PictureView::setPicture(const QImage& picture, const QString& caption)
{
    m_picture = picture;
    m_caption = caption;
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

    QFont font = painter.font();
    font.setPixelSize(qBound(10, height() / 16, 36));
    painter.setFont(font);
    const int margin = font.pixelSize() / 2;
    const QRect place = rect().adjusted(margin, margin, -margin, -margin);
    painter.setPen(QColor(0, 0, 0, 160));
    painter.drawText(place.translated(1, 1), Qt::AlignLeft | Qt::AlignBottom, m_caption);
    painter.setPen(Qt::white);
    painter.drawText(place, Qt::AlignLeft | Qt::AlignBottom, m_caption);
}

#include "moc_PictureView.cpp"
