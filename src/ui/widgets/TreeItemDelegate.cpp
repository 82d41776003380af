#include "TreeItemDelegate.h"

#include "TreeModel.h"

#include <QPainter>

namespace
{
constexpr int RowHeight = 30;
constexpr int IconSize = 24;
const QColor SelectedGround(0xEA, 0xEA, 0xEA);
const QColor HoverGround(0xDF, 0xEE, 0xFF);

void drawImage(QPainter* painter, int x, int y, const QString& path)
{
    painter->drawPixmap(x, y, QPixmap(path));
}
} // namespace

TreeItemDelegate::TreeItemDelegate(bool checkable, QObject* parent)
    : QStyledItemDelegate(parent), m_bCheckable(checkable)
{
}

QSize TreeItemDelegate::sizeHint(const QStyleOptionViewItem& option, const QModelIndex&) const
{
    return QSize(option.rect.width(), RowHeight);
}

void TreeItemDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option,
                             const QModelIndex& index) const
{
    TreeItem* item = index.isValid() ? TreeModel::itemAt(index) : nullptr;
    if (!item || item->m_oBean.m_vId.isNull())
        return;
    const QRect& row = option.rect;
    item->m_rectItem = row;
    if (index.column() != 0)
        return;

    const bool selected = option.state & QStyle::State_Selected;
    const bool hovered = option.state & QStyle::State_MouseOver;
    const int top = row.top() + (row.bottom() - row.top() - (IconSize - 1)) / 2;

    // Covers the indentation, too, with the view's own arrow in it.
    painter->fillRect(row.adjusted(-40, 0, 0, 0), selected  ? SelectedGround
                                                  : hovered ? HoverGround
                                                            : QColor(Qt::white));
    if (item->hasChildren()) {
        drawImage(painter, row.left() - 20, top,
                  item->m_bExpanded ? QStringLiteral(":/images/tree_fold.png")
                                    : QStringLiteral(":/images/tree_unfold.png"));
    }

    int left = row.left();
    if (m_bCheckable) {
        const bool checked = index.data(Qt::CheckStateRole).toInt() != Qt::Unchecked;
        drawImage(painter, left + 2, top + 4,
                  checked   ? QStringLiteral(":/images/checked_new.png")
                  : hovered ? QStringLiteral(":/images/checked_new_hover.png")
                            : QStringLiteral(":/images/checkbox_new.png"));
        left += 20;
    }
    drawImage(painter, left, top, item->m_strIcon);
    if (item->m_oBean.m_nType == CTreeItemBean::Channel) {
        for (const QString& icon : qAsConst(item->m_lstExtraIcons))
            drawImage(painter, left, top, icon);
    }

    const int buttonCount = selected || hovered ? item->m_lstBtns.size() : 0;
    const QRect textRect = row.adjusted(left + IconSize - row.left(), 0, -IconSize * buttonCount, 0);
    painter->setPen(index.data(Qt::ForegroundRole).value<QColor>());
    painter->drawText(
        textRect, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine,
        option.fontMetrics.elidedText(item->m_oBean.m_strName, Qt::ElideRight, textRect.width()));

    for (int k = 0; k < buttonCount; ++k) {
        const bool underMouse = hovered && k == item->m_nHoverBtn && k < item->m_lstHoverIcons.size();
        drawImage(painter, row.right() - IconSize - IconSize * k, top,
                  underMouse ? item->m_lstHoverIcons.at(k) : item->m_lstBtns.at(k).m_strBtnIcon);
    }
}

#include "moc_TreeItemDelegate.cpp"
