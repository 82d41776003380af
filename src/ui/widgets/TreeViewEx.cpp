/*
 * Turns mouse events on tree rows into check changes, button signals and tooltips. A press stores
 * a button id and a persistent row index, and the release reports those two, not what lies under
 * the mouse by then. Rows are looked up through itemAt(), which treats an item with a null id like
 * empty space. A press in the check band toggles one row, while a left release elsewhere on a
 * childless row makes the checks follow the selection.
 */
#include "TreeViewEx.h"

#include "WidgetHelpers.h"

#include "TreeModel.h"

#include <QHeaderView>
#include <QMouseEvent>
#include <QToolTip>

namespace
{
constexpr int BtnWidth = 24;

/// Where a click toggles the check box of an item without children.
bool inCheckBand(const TreeItem* item, int x)
{
    return !item->hasChildren() && x >= 24 && x <= 80;
}

/// Position of the row button at x, counted from the right; -1 for none.
int btnPositionAt(const TreeItem* item, int x)
{
    // Division truncates toward zero, so distances from -23 to 23 all give position 0. With a
    // right edge of 300, x = 290 gives 10 / 24 = 0, x = 270 gives 30 / 24 = 1, and x = 324 gives a
    // distance of -24, which the first test rejects.
    const int distance = item->m_rectItem.right() - x;
    const int position = distance / BtnWidth;
    return distance > -BtnWidth && position < item->m_lstBtns.size() ? position : -1;
}

TreeItem* itemAt(const QModelIndex& index)
{
    TreeItem* item = index.isValid() ? TreeModel::itemAt(index) : nullptr;
    return item && !item->m_oBean.m_vId.isNull() ? item : nullptr;
}
} // namespace

TreeViewEx::TreeViewEx(QWidget* parent) : QTreeView(parent)
{
    header()->hide();
    setEditTriggers(NoEditTriggers);
    // Without tracking, move events would arrive only while a mouse button is held.
    setMouseTracking(true);
    connect(this, &QTreeView::collapsed, this, &TreeViewEx::on_collapsed);
    connect(this, &QTreeView::expanded, this, &TreeViewEx::on_expanded);
}

TreeItem* TreeViewEx::currentItem() const
{
    return itemAt(currentIndex());
}

void TreeViewEx::on_collapsed(const QModelIndex& index)
{
    if (TreeItem* item = itemAt(index))
        item->m_bExpanded = false;
}

void TreeViewEx::on_expanded(const QModelIndex& index)
{
    if (TreeItem* item = itemAt(index))
        item->m_bExpanded = true;
}

void TreeViewEx::mousePressEvent(QMouseEvent* event)
{
    QTreeView::mousePressEvent(event);
    QModelIndex index = indexAt(event->pos());
    const TreeItem* item = itemAt(index);
    // Every press starts afresh: a release must never act on the button of an earlier one.
    m_nPressBtn = 0;
    // Kept even for a press in the check band, which leaves the button id at 0 and emits no
    // onClickButton().
    m_idxPress = item ? index : QModelIndex();
    if (!item)
        return;
    if (inCheckBand(item, event->pos().x())) {
        const bool checked = index.data(Qt::CheckStateRole).toInt() == Qt::Checked;
        model()->setData(index, checked ? Qt::Unchecked : Qt::Checked, Qt::CheckStateRole);
        return;
    }
    const int position = btnPositionAt(item, event->pos().x());
    m_nPressBtn = position >= 0 ? item->m_lstBtns.at(position).m_nBtnId : 0;
    emit onClickButton(m_nPressBtn, index);
}

void TreeViewEx::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton) {
        const QModelIndex index = indexAt(event->pos());
        const TreeItem* item = itemAt(index);
        if (!item || inCheckBand(item, event->pos().x())) {
            // The view's own handling would toggle the check once more.
            if (!item)
                selectionModel()->clearCurrentIndex();
            // The base handler, which would reset the state after a press, is skipped on this
            // path.
            setState(NoState);
            return;
        }
        if (!item->hasChildren()) {
            if (auto* tree = qobject_cast<TreeModel*>(model()))
                tree->checkOnly(selectionModel()->selectedRows());
        }
    }
    // The signal takes a non-const reference, so slots get a copy. If the row was removed since
    // the press, the index is invalid and the id sent is 0.
    QModelIndex pressed = m_idxPress;
    emit onClickButtonUp(pressed.isValid() ? m_nPressBtn : 0, pressed);
    QTreeView::mouseReleaseEvent(event);
}

void TreeViewEx::mouseDoubleClickEvent(QMouseEvent* event)
{
    // The base class is not called, so a double click neither expands the row nor emits
    // doubleClicked().
    const QModelIndex index = indexAt(event->pos());
    if (index.isValid())
        emit mouse_double_click(index);
}

void TreeViewEx::mouseMoveEvent(QMouseEvent* event)
{
    QTreeView::mouseMoveEvent(event);
    const QModelIndex index = indexAt(event->pos());
    TreeItem* item = itemAt(index);
    if (!item)
        return;
    item->m_nHoverBtn = btnPositionAt(item, event->pos().x());
    if (item->m_nHoverBtn < 0) {
        setCursor(Qt::ArrowCursor);
        QToolTip::showText(event->globalPos(), plainToolTip(item->m_oBean.m_strName), this);
    } else {
        setCursor(Qt::PointingHandCursor);
        emit mouse_over_button(item->m_lstBtns.at(item->m_nHoverBtn).m_nBtnId);
    }
    update(index);
}

void TreeViewEx::focusInEvent(QFocusEvent* event)
{
    QTreeView::focusInEvent(event);
    const bool byKeyboard =
        event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason;
    // An existing selection is left alone. Selecting here does not touch the checks, as only a
    // mouse release calls checkOnly().
    if (byKeyboard && currentIndex().isValid() && !selectionModel()->hasSelection())
        selectionModel()->select(currentIndex(), QItemSelectionModel::Select);
}

#include "moc_TreeViewEx.cpp"
