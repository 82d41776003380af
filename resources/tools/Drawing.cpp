#include "Drawing.h"

#include <QFile>
#include <QPainter>
#include <QSvgRenderer>

bool Drawing::load(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return false;
    m_svg = file.readAll();
    return QSvgRenderer(m_svg).isValid();
}

QImage Drawing::render(QSize size, QPointF place, qreal scale, const QColor& colour, qreal angle) const
{
    QByteArray svg = m_svg;
    svg.replace("currentColor", colour.name().toLatin1());
    svg.replace("rotate(0 ", "rotate(" + QByteArray::number(angle) + ' ');
    svg.replace("rotate(-0 ", "rotate(" + QByteArray::number(-angle) + ' ');

    QImage image(size * scale, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    QSvgRenderer renderer(svg);
    renderer.render(&painter, QRectF(place * scale, QSizeF(renderer.defaultSize()) * scale));
    return image;
}
