#pragma once

#include <QWidget>

/// Number wheel of the time picker: the current number stands in a band in the middle, one notch of the
/// mouse wheel moves one step.
class ScrollBar : public QWidget
{
    Q_OBJECT

public:
    enum Direction { TopToBottom = 1, SideBySide = 2 };

    ScrollBar(QWidget* parent, int direction);

    int m_nCurValue = 0;
    int m_nMaxValue = 0;
    int m_nMinValue = 0;

signals:
    /// Tells the current value; sent with every repaint.
    void sigcurrentValueChange(int value);

protected:
    void wheelEvent(QWheelEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    int length() const;
    void takeStep(int itemLength);
    void paintNumber(QPainter* painter, int number, int position) const;

    int m_nOffset = 0; ///< how far the numbers still have to move
    int m_nShowCount = 5;
    int m_nStep = 1;
    int m_nDirection;
};
