#include "CActivityPaintWgt.h"

#include <QPainter>

static constexpr int MostSamples = 300;

CActivityPaintWgt::CActivityPaintWgt(QWidget* parent) : QWidget(parent)
{
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void CActivityPaintWgt::addActivity(qint64 threshold, qint64 value, int alarm, bool clear)
{
    m_threshold = threshold;
    m_samples.append({alarm != 0, value});
    if (m_samples.size() > MostSamples)
        m_samples.removeFirst();
    if (clear)
        m_samples.clear();
    update();
}

void CActivityPaintWgt::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const auto yOf = [this](qint64 value) { return height() - int(qBound<qint64>(0, value, height() + 1)); };
    int x = MostSamples - m_samples.size();
    for (const Sample& sample : qAsConst(m_samples)) {
        ++x;
        painter.setPen(sample.alarm ? QColor(255, 0, 0) : QColor(128, 128, 128));
        painter.drawLine(x, height(), x, yOf(sample.value));
    }
    painter.setPen(Qt::black);
    painter.drawLine(0, yOf(m_threshold), width(), yOf(m_threshold));
}
