#pragma once

#include "widgets/CVTNoFocusDelegate.h"

/// Cells and editors of the modify-IP dialog's table. Every password looks the same.
class CMdfIpDelegate : public CVTNoFocusDelegate
{
    Q_OBJECT

public:
    using CVTNoFocusDelegate::CVTNoFocusDelegate;

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override;
    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem& option,
                          const QModelIndex& index) const override;
    void setEditorData(QWidget* editor, const QModelIndex& index) const override;
    void setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const override;
    void updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem& option,
                              const QModelIndex& index) const override;
};
