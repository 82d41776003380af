#pragma once

#include <QStyledItemDelegate>

/// Paints the list of the client configuration's pages like the side pages of the other dialogs.
class SysConfigTreeDelegate : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override;
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;
};
