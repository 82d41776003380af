/*
 * Works out what a label shows at its width and offers the full text as tooltip while part of it
 * is cut.
 */
#include "ElidedLabel.h"

#include "WidgetHelpers.h"

#include <QHelpEvent>
#include <QToolTip>

ElidedLabel::ElidedLabel(QWidget* parent) : QLabel(parent)
{
    // Plain text is drawn through the style's drawItemText(), where Look.cpp puts the ellipsis;
    // rich text isn't.
    setTextFormat(Qt::PlainText);
}

// QLabel's own hint would hold the layout at the full text.
QSize ElidedLabel::minimumSizeHint() const
{
    return {fontMetrics().horizontalAdvance(QChar(0x2026)), QLabel::minimumSizeHint().height()};
}

QString ElidedLabel::shownText() const
{
    return fontMetrics().elidedText(text(), Qt::ElideRight, contentsRect().width());
}

bool ElidedLabel::event(QEvent* event)
{
    if (event->type() == QEvent::ToolTip && toolTip().isEmpty() && shownText() != text()) {
        QToolTip::showText(static_cast<QHelpEvent*>(event)->globalPos(), plainToolTip(text()), this);
        return true;
    }
    return QLabel::event(event);
}

#include "moc_ElidedLabel.cpp"
