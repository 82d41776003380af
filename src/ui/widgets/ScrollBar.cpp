/*
 * Draws a column or row of numbers around the current one and lets the mouse wheel change it.
 * wheelEvent() only stores a distance in pixels; painting uses it up, one step for each paint, and
 * asks for another paint while a whole step is left. With equal limits nothing is painted and no
 * value is sent.
 */
#include "ScrollBar.h"

#include <QPainter>
#include <QWheelEvent>

ScrollBar::ScrollBar(QWidget* parent, int direction) : QWidget(parent), m_nDirection(direction)
{
    if (parent)
        setFixedSize(parent->size());
    setFixedWidth(140);
}

int ScrollBar::length() const
{
    return m_nDirection == TopToBottom ? height() : width();
}

void ScrollBar::wheelEvent(QWheelEvent* event)
{
    // At a length of 200 with 5 numbers shown, one notch gives an offset of 40, the room of one
    // number.
    m_nOffset = event->angleDelta().y() / QWheelEvent::DefaultDeltasPerStep * (length() / m_nShowCount);
    update();
    event->accept();
}

void ScrollBar::takeStep(int itemLength)
{
    // Turning the wheel up lowers the value. From 5 with an offset of 80 and an item length of 40,
    // the first paint gives 4 and leaves 40, the second gives 3 and leaves 0.
    if (m_nOffset >= itemLength && m_nCurValue > m_nMinValue) {
        m_nCurValue -= m_nStep;
        m_nOffset -= itemLength;
    } else if (m_nOffset <= -itemLength && m_nCurValue < m_nMaxValue) {
        m_nCurValue += m_nStep;
        m_nOffset += itemLength;
    }
    // At a limit the rest is dropped, or paintEvent() would ask for new paints without end.
    if (m_nCurValue == m_nMinValue || m_nCurValue == m_nMaxValue)
        m_nOffset = 0;
}

void ScrollBar::paintEvent(QPaintEvent*)
{
    if (m_nMinValue == m_nMaxValue)
        return;
    const int itemLength = length() / m_nShowCount;
    takeStep(itemLength);

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(palette().color(QPalette::Mid), 1));
    for (const int fifth : {2, 3}) {
        // The lines enclose the middle fifth, at 80.5 and 120.5 for a length of 200; the half puts
        // a line one pixel wide onto whole pixels.
        const qreal line = length() * fifth / 5 + 0.5;
        if (m_nDirection == TopToBottom)
            painter.drawLine(QPointF(0, line), QPointF(width(), line));
        else
            painter.drawLine(QPointF(line, 0), QPointF(line, height()));
    }

    const int middle = length() / 2 + m_nOffset;
    painter.setPen(palette().color(QPalette::Text));
    paintNumber(&painter, m_nCurValue, middle);
    painter.setPen(palette().color(QPalette::PlaceholderText));
    for (int i = 1; i <= m_nShowCount / 2; ++i) {
        if (m_nCurValue - i * m_nStep >= m_nMinValue)
            paintNumber(&painter, m_nCurValue - i * m_nStep, middle - i * itemLength);
        if (m_nCurValue + i * m_nStep <= m_nMaxValue)
            paintNumber(&painter, m_nCurValue + i * m_nStep, middle + i * itemLength);
    }

    // Several notches at once: the next step follows with the next paint.
    if (qAbs(m_nOffset) >= itemLength)
        update();
    emit sigcurrentValueChange(m_nCurValue);
}

void ScrollBar::paintNumber(QPainter* painter, int number, int position) const
{
    const int lineHeight = painter->fontMetrics().height();
    const QRect box = m_nDirection == TopToBottom ? QRect(0, position - lineHeight / 2, width(), lineHeight)
                                                  : QRect(position - 7, 0, 14, height());
    painter->drawText(box, Qt::AlignCenter | Qt::TextDontClip, QString::number(number));
}

#include "moc_ScrollBar.cpp"
