/*
 * Adds opening and closing of rows to the table, by mouse and by keyboard. The view changes no
 * rows itself: it emits expand_row() and leaves the rest to the receiver. A press on an expander
 * sets m_isOnExpander, which keeps the moves and the release that follow from the base class.
 */
#include "COnlineUgdDlgTableView.h"

#include "COnlineUgdDlgTableModel.h"

#include <QHeaderView>
#include <QMouseEvent>

using Model = COnlineUgdDlgTableModel;

/// The expander takes clicks up to where the text starts.
static constexpr int ExpanderWidth = 20;

COnlineUgdDlgTableView::COnlineUgdDlgTableView(QWidget* parent) : CCustomUgdTableView(parent)
{
    setSortingEnabled(false);
    QHeaderView* header = horizontalHeader();
    connect(header, &QHeaderView::sectionPressed, this, [header] { header->setSortIndicatorShown(false); });
}

int COnlineUgdDlgTableView::expandState(int row) const
{
    // A missing cell gives an empty variant, which toInt() turns into 0, the value of NoExpander.
    return model()->index(row, Model::IpColumn).data(Model::ExpandStateRole).toInt();
}

bool COnlineUgdDlgTableView::isOnExpander(const QModelIndex&, int x) const
{
    return x < ExpanderWidth;
}

bool COnlineUgdDlgTableView::pressExpander(const QMouseEvent* event)
{
    const QModelIndex cell = indexAt(event->pos());
    // The flag is set anew on each press. With a cell that starts at 100, a click at 115 gives x =
    // 15 and hits the expander, while one at 120 does not.
    m_isOnExpander = cell.column() == Model::IpColumn && expandState(cell.row()) != Model::NoExpander &&
                     isOnExpander(cell, event->x() - visualRect(cell).left());
    if (m_isOnExpander)
        emit expand_row(cell.row());
    return m_isOnExpander;
}

void COnlineUgdDlgTableView::mousePressEvent(QMouseEvent* event)
{
    if (!pressExpander(event))
        CVTTableView::mousePressEvent(event);
}

void COnlineUgdDlgTableView::mouseDoubleClickEvent(QMouseEvent* event)
{
    // Qt sends a double click in place of the second press, so two quick clicks on an expander ask
    // for two changes.
    if (!pressExpander(event))
        CVTTableView::mouseDoubleClickEvent(event);
}

void COnlineUgdDlgTableView::mouseMoveEvent(QMouseEvent* event)
{
    if (!m_isOnExpander)
        CVTTableView::mouseMoveEvent(event);
}

void COnlineUgdDlgTableView::mouseReleaseEvent(QMouseEvent* event)
{
    // Clears the flag while reading it, so that only the release belonging to the expander's press
    // is held back.
    if (!std::exchange(m_isOnExpander, false))
        CVTTableView::mouseReleaseEvent(event);
}

void COnlineUgdDlgTableView::keyPressEvent(QKeyEvent* event)
{
    const QModelIndex box = currentIndex().siblingAtColumn(Model::CheckColumn);
    // Without a current cell the key counts as 0, and the event goes to the base class.
    const int key = box.isValid() ? event->key() : 0;
    if (key == Qt::Key_Right || key == Qt::Key_Left) {
        if (expandState(box.row()) == (key == Qt::Key_Right ? Model::Collapsed : Model::Expanded))
            emit expand_row(box.row());
    } else if (key == Qt::Key_Space) {
        // Space does what a click on the box does, so that one channel of a checked recorder can be left out.
        const int state = box.data(Qt::CheckStateRole) == Qt::Checked ? Qt::Unchecked : Qt::Checked;
        model()->setData(box, state, Qt::CheckStateRole);
        // selectedRows() returns cells of column 0, which is CheckColumn. They take the current
        // row's new state and are not flipped one by one.
        for (const QModelIndex& selected : selectionModel()->selectedRows())
            model()->setData(selected, state, Qt::CheckStateRole);
    } else {
        CVTTableView::keyPressEvent(event);
    }
}

#include "moc_COnlineUgdDlgTableView.cpp"
