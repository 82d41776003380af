#pragma once

#include "KXDisplay.h"

#include <QStringList>
#include <QVector>

class QPainter;
class QSize;

/// A text of a picture, kept beyond the call that brought it.
class OverlayText
{
public:
    OverlayText() = default;
    explicit OverlayText(const tagOverlayTextS& text);

    void paint(QPainter& painter, const QSize& picture) const;

private:
    tagOverlayTextS m_look{};
    QStringList m_lines;
};

using OverlayTexts = QVector<OverlayText>;
