#include "TreeItemDelegate.h"

#include "TreeModel.h"
#include "WidgetHelpers.h"

#include <QPainter>

namespace
{
constexpr int RowHeight = 30;
constexpr int IconSize = 24;
constexpr int CheckSize = 16;
const QColor SelectedGround(0xEA, 0xEA, 0xEA);
const QColor HoverGround(0xDF, 0xEE, 0xFF);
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
    const QColor ground = selected ? SelectedGround : hovered ? HoverGround : QColor(Qt::white);
    painter->fillRect(row.adjusted(-40, 0, 0, 0), ground);
    if (item->hasChildren()) {
        const char* arrow = item->m_bExpanded ? ":/images/tree_fold.png" : ":/images/tree_unfold.png";
        drawIcon(painter, {row.left() - 20, top}, arrow);
    }

    int left = row.left();
    if (m_bCheckable) {
        const bool checked = index.data(Qt::CheckStateRole).toInt() != Qt::Unchecked;
        const char* box = checked   ? ":/images/checked_new.png"
                          : hovered ? ":/images/checked_new_hover.png"
                                    : ":/images/checkbox_new.png";
        drawIcon(painter, {left + 2, top + 4}, box, CheckSize);
        left += 20;
    }
    drawIcon(painter, {left, top}, item->m_strIcon);
    if (item->m_oBean.m_nType == CTreeItemBean::Channel) {
        for (const QString& icon : qAsConst(item->m_lstExtraIcons))
            drawIcon(painter, {left, top}, icon);
    }

    const int buttonCount = selected || hovered ? item->m_lstBtns.size() : 0;
    const QRect textRect = row.adjusted(left + IconSize - row.left(), 0, -IconSize * buttonCount, 0);
    painter->setPen(index.data(Qt::ForegroundRole).value<QColor>());
    painter->drawText(
        textRect, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine,
        option.fontMetrics.elidedText(item->m_oBean.m_strName, Qt::ElideRight, textRect.width()));

    for (int k = 0; k < buttonCount; ++k) {
        const bool underMouse = hovered && k == item->m_nHoverBtn && k < item->m_lstHoverIcons.size();
        drawIcon(painter, {row.right() - IconSize - IconSize * k, top},
                 underMouse ? item->m_lstHoverIcons.at(k) : item->m_lstBtns.at(k).m_strBtnIcon);
    }
}

#include "moc_TreeItemDelegate.cpp"
