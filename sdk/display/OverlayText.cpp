/*
 * Keeps an overlay text beyond its call and paints it at the size on screen. Painting turns shares
 * into pixels, measures the lines as one block, moves the block into the picture and draws all
 * letters as one path, which can be filled or stroked.
 */
#include "OverlayText.h"

#include <QPainter>
#include <QPainterPath>

OverlayText::OverlayText(const tagOverlayTextS& text)
    : m_look(text), m_lines(QString::fromUtf8(text.text).split('\n'))
{
    // The lines are copied by now; the caller's pointer would dangle later.
    m_look.text = nullptr;
}

void OverlayText::paint(QPainter& painter, const QSize& picture) const
{
    enum { OnGround, Outlined, Hollow };
    // A share of 500 on a height of 1080 gives 54 pixels.
    const auto toPixels = [](int share, int length) { return qBound(0, share, 10000) * length / 10000; };
    QFont font = painter.font();
    font.setPixelSize(qMax(6, toPixels(m_look.height, picture.height())));
    const QFontMetrics metrics(font);

    QRect block(0, 0, 0, metrics.height() * m_lines.size());
    for (const QString& line : m_lines)
        block.setWidth(qMax(block.width(), metrics.horizontalAdvance(line)));
    const int margin = m_look.margin * font.pixelSize() / 2;
    // The left margin is applied last, so a block that is too wide starts there and runs out on
    // the right.
    block.moveTo(
        qMax(margin, qMin(toPixels(m_look.x, picture.width()), picture.width() - margin - block.width())),
        qMin(toPixels(m_look.y, picture.height()), picture.height() - block.height()));

    QPainterPath letters;
    int baseline = block.top() + metrics.ascent();
    for (const QString& line : m_lines) {
        const int indent = m_look.rightAligned ? block.width() - metrics.horizontalAdvance(line) : 0;
        letters.addText(block.left() + indent, baseline, font, line);
        baseline += metrics.height();
    }

    const QColor color(m_look.color);
    const QColor shade(0, 0, 0, 140);
    painter.setRenderHint(QPainter::Antialiasing);
    if (m_look.effect == OnGround)
        painter.fillRect(block.adjusted(-2, 0, 2, 0), shade);
    if (m_look.effect == Outlined)
        painter.strokePath(letters, QPen(shade, 2));
    if (m_look.effect == Hollow)
        painter.strokePath(letters, QPen(color, 0.6));
    else
        painter.fillPath(letters, color);
}
