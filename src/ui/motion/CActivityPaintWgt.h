#pragma once

#include <QList>
#include <QWidget>

/// A bar graph of the latest 300 samples of motion, one pixel for each, under the line of their threshold. No
/// page shows it.
class CActivityPaintWgt : public QWidget
{
public:
    explicit CActivityPaintWgt(QWidget* parent = nullptr);

    /// Threshold and value are heights in pixels. With clear, the graph is empty afterwards.
    void addActivity(qint64 threshold, qint64 value, int alarm, bool clear);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    struct Sample {
        bool alarm;
        qint64 value;
    };

    QList<Sample> m_samples;
    qint64 m_threshold = 0;
};
