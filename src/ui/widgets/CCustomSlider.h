#pragma once

#include <QSlider>

/// Slider that jumps to the clicked place.
class CCustomSlider : public QSlider
{
    Q_OBJECT

public:
    using QSlider::QSlider;

protected:
    void mousePressEvent(QMouseEvent* event) override;
};
