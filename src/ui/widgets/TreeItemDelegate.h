#pragma once

#include <QStyledItemDelegate>

/// Paints a whole row of the check-box tree: ground, fold arrow, check box, icon, text and row buttons. No
/// page uses it.
class TreeItemDelegate : public QStyledItemDelegate
{
    Q_OBJECT

public:
    TreeItemDelegate(bool checkable, QObject* parent);

    void setCheckable(bool checkable) { m_bCheckable = checkable; }
    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override;
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;

private:
    bool m_bCheckable;
};
