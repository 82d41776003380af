#pragma once

#include <QByteArray>
#include <QColor>
#include <QImage>
#include <QPoint>

// An SVG drawing that takes its colour, and the angle of what turns in it, when it is rendered.
//
// "currentColor" stands for the colour. "rotate(0 x y)" turns with the angle, "rotate(-0 x y)" against it: a
// group inside both moves on a circle without turning itself.
class Drawing
{
public:
    bool load(const QString& path);
    QImage render(QSize size, QPointF place, qreal scale, const QColor& colour, qreal angle = 0) const;

private:
    QByteArray m_svg;
};
