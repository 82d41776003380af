#include "CCustomSlider.h"

#include <QMouseEvent>
#include <QtMath>

void CCustomSlider::mousePressEvent(QMouseEvent* event)
{
    QSlider::mousePressEvent(event);
    const double share = double(event->pos().x()) / width();
    setValue(minimum() + qCeil(share * (maximum() - minimum())));
}

#include "moc_CCustomSlider.cpp"
