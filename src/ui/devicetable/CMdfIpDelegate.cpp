#include "CMdfIpDelegate.h"

#include "CBasicMdfIpTableModel.h"
#include "widgets/CVTLineEdit.h"

#include <QPainter>

namespace
{
constexpr int DotCount = 6;
constexpr int DotsLeft = 20; ///< in line with texts and headers
constexpr int DotSize = 6;
constexpr int DotPitch = 9;

const QColor RowLine("#D8D8D8");

bool isPassword(const QModelIndex& index)
{
    return index.column() == CBasicMdfIpTableModel::PasswordColumn;
}
} // namespace

void CMdfIpDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option,
                           const QModelIndex& index) const
{
    if (!isPassword(index)) {
        CVTNoFocusDelegate::paint(painter, option, index);
        return;
    }
    QStyleOptionViewItem cell(option);
    cell.state &= ~QStyle::State_HasFocus;
    QStyledItemDelegate::paint(painter, cell, index);

    painter->save();
    painter->setPen(RowLine);
    painter->drawLine(option.rect.bottomLeft(), option.rect.bottomRight());
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(Qt::NoPen);
    painter->setBrush(Qt::black);
    for (int i = 0; i < DotCount; ++i)
        painter->drawEllipse(option.rect.left() + DotsLeft + i * DotPitch, option.rect.top() + 20, DotSize,
                             DotSize);
    painter->restore();
}

QWidget* CMdfIpDelegate::createEditor(QWidget* parent, const QStyleOptionViewItem& option,
                                      const QModelIndex& index) const
{
    QWidget* editor = nullptr;
    if (isPassword(index)) {
        auto* edit = new CVTLineEdit(parent);
        edit->setInputType(CVTLineEdit::Password, 32, 0);
        editor = edit;
    } else {
        editor = CVTNoFocusDelegate::createEditor(parent, option, index);
    }
    editor->setFixedHeight(32);
    return editor;
}

void CMdfIpDelegate::setEditorData(QWidget* editor, const QModelIndex& index) const
{
    // The view asks again whenever the row changes, if only its ground under the mouse.
    auto* edit = static_cast<QLineEdit*>(editor);
    if (edit->isModified())
        return;
    if (isPassword(index))
        edit->setText(index.data(CVTTableModel::CellTextRole).toString());
    else
        CVTNoFocusDelegate::setEditorData(editor, index);
}

void CMdfIpDelegate::setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const
{
    const auto* edit = static_cast<QLineEdit*>(editor);
    if (!edit->isModified() || (edit->text().isEmpty() && !isPassword(index)))
        return;
    model->setData(index, edit->text());
    static_cast<CBasicMdfIpTableModel*>(model)->checkEdited(index.row());
}

void CMdfIpDelegate::updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem& option,
                                          const QModelIndex&) const
{
    editor->setGeometry(option.rect.adjusted(0, 7, 1, 0));
}

#include "moc_CMdfIpDelegate.cpp"
