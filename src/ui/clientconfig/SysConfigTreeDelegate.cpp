#include "SysConfigTreeDelegate.h"

#include <QPainter>

void SysConfigTreeDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option,
                                  const QModelIndex& index) const
{
    const bool isCurrent = option.state & QStyle::State_Selected;
    const bool isPointedAt = !isCurrent && option.state.testFlag(QStyle::State_MouseOver);
    const bool hasKeyboard = isCurrent && option.state.testFlag(QStyle::State_HasFocus) &&
                             option.state.testFlag(QStyle::State_KeyboardFocusChange);
    const QColor accent(0x2C66C8);
    const QRect& row = option.rect;

    painter->save();
    painter->fillRect(row, QColor(isPointedAt ? 0xDFEEFF : isCurrent ? 0xFFFFFF : 0xFAFAFA));
    if (hasKeyboard) {
        painter->setPen(QPen(QColor(0x588DE8), 2, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
        painter->drawRect(row.adjusted(1, 1, -1, -1));
    }
    if (isCurrent)
        painter->fillRect(QRect(row.topLeft(), QSize(3, row.height())), accent);
    QFont font = option.font;
    font.setBold(isCurrent);
    painter->setFont(font);
    painter->setPen(isCurrent ? accent : QColor(isPointedAt ? 0x1C4A94 : 0x1F1F1F));
    const QRect text = row.adjusted(20, 0, -8, 0);
    painter->drawText(text, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine,
                      QFontMetrics(font).elidedText(index.data().toString(), Qt::ElideRight, text.width()));
    painter->restore();
}

QSize SysConfigTreeDelegate::sizeHint(const QStyleOptionViewItem& option, const QModelIndex&) const
{
    return {option.rect.width(), 40};
}
