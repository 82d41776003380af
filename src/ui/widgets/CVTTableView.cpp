/*
 * Turns mouse and keyboard input on a table into selected rows and passes the selection on to a
 * CVTTableModel as checks. Qt's own handling runs first in most handlers, and the resulting
 * selection is then read back and given to checkOnly(). Selection and current row are also
 * remembered by id, so they can be put back after a model reset. The delegate reports with
 * setOptRect() where it painted a row's buttons, and presses and hovering are measured against
 * that place. Heights of rows with a status cell are worked out only near the visible part and at
 * the end of the table, directly or through a timer.
 */
#include "CVTTableView.h"

#include "CTableHeaderView.h"
#include "CVTTableModel.h"
#include "StatusCell.h"
#include "WidgetHelpers.h"

#include <QHeaderView>
#include <QMouseEvent>
#include <QPainter>
#include <QToolTip>

#include <algorithm>

namespace
{
constexpr int CheckColumn = 0;
constexpr int PortColumn = 9;
// The same number as CVTTableModel::CellTextRole, so the tooltip shows the text that is drawn in
// the cell.
constexpr int TipRole = Qt::UserRole + 1;

const QColor FocusRing("#588DE8");

/// Rows are unlimited, so the room grows with the rows that have something to remember.
template <typename Value>
void remember(QVector<Value>& values, int row, const Value& value, const Value& unset)
{
    // With room for two rows and a value for row 5, the room grows to six and rows 2 to 4 get the
    // unset value. Storing the unset value beyond the room changes nothing, as such a row has
    // nothing to remember.
    const int known = values.size();
    if (row >= known) {
        if (value == unset)
            return;
        values.resize(row + 1);
        std::fill(values.begin() + known, values.end(), unset);
    }
    values[row] = value;
}

bool isPlainNumber(const QString& text)
{
    // Converting back rejects texts that carry more than the number: "80" passes, but "0080" comes
    // back as "80" and doesn't.
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    return isNumber && QString::number(number) == text;
}
} // namespace

CVTTableView::CVTTableView(QWidget* parent) : QTableView(parent)
{
    auto* header = new CTableHeaderView(Qt::Horizontal, this);
    setHorizontalHeader(header);
    verticalHeader()->hide();

    setSelectionBehavior(SelectRows);
    setSelectionMode(ExtendedSelection);
    setEditTriggers(NoEditTriggers);
    setShowGrid(false);
    setTabKeyNavigation(false); // Tab leaves the table instead of walking through thousands of cells
    // Without tracking, Qt sends move events only while a button is held, and hovering would go
    // unnoticed.
    setMouseTracking(true);
    setSortingEnabled(true);

    // Several requests before the timer fires end in a single pass over the row heights.
    m_fitTimer.setSingleShot(true);
    connect(&m_fitTimer, &QTimer::timeout, this, qOverload<>(&CVTTableView::fitRowHeights));
    connect(header, &QHeaderView::sectionPressed, this, &CVTTableView::onHeaderClicked);
}

CVTTableView::~CVTTableView() = default;

void CVTTableView::setModel(QAbstractItemModel* model)
{
    // Cut even when the same model is set again, so that restoreSelection() is connected once and
    // always behind the connections Qt makes in setModel().
    if (this->model())
        disconnect(this->model(), &QAbstractItemModel::modelReset, this, &CVTTableView::restoreSelection);
    QTableView::setModel(model);
    // Connected last: before that, the selection forgets everything.
    if (!model)
        return;
    connect(model, &QAbstractItemModel::modelReset, this, &CVTTableView::restoreSelection);
    // Qt lays nothing out after a reset that leaves the number of rows as it is.
    connect(model, &QAbstractItemModel::modelReset, &m_fitTimer, qOverload<>(&QTimer::start),
            Qt::UniqueConnection);
}

void CVTTableView::setOperationBtnCount(int count)
{
    m_nBtnCount = count;
    // The gap behind the last button doesn't count. If the pitch were 30 and the size 20, three
    // buttons would take 3 * 30 - 10 = 80.
    m_nBtnWidth = count >= 1 ? count * BtnPitch - (BtnPitch - BtnSize) : 0;
}

void CVTTableView::setSortIndicator(int column)
{
    setSortIndicator(column, Qt::AscendingOrder);
}

void CVTTableView::setSortIndicator(int column, Qt::SortOrder order)
{
    // Sorting is enabled, so moving the indicator also makes Qt sort the model by that column.
    horizontalHeader()->setSortIndicator(column, order);
}

void CVTTableView::setCheckable(bool checkable)
{
    m_bCheckable = checkable;
    // The header starts on column 0, which only sorts when it holds no checks.
    if (!checkable && horizontalHeader()->sortIndicatorSection() == CheckColumn)
        setSortIndicator(-1);
    // The arrow stays hidden until onHeaderClicked() sees a press on a column that sorts.
    horizontalHeader()->setSortIndicatorShown(false);
}

void CVTTableView::setOptRect(const QRect& rect, const QModelIndex& index)
{
    if (index.isValid())
        remember(m_arrOptRect, index.row(), rect, QRect());
}

void CVTTableView::resetBtnHover()
{
    // Works on the row in m_nHoverRow, so it has to run before that moves to another row. Id 0
    // stands for no button under the mouse.
    if (hoveredBtn(m_nHoverRow) != 0) {
        remember(m_arrHoverBtn, m_nHoverRow, 0, 0);
        viewport()->update();
    }
    setCursor(Qt::ArrowCursor);
    m_bArrowCursor = true;
}

bool CVTTableView::inBtnBand(int x, int y, const QModelIndex& index) const
{
    // A null rectangle has its bottom at -1, so no y can lie inside it and a row without painted
    // buttons has no band.
    const QRect band = optRect(index.row());
    return x > band.left() && x < band.left() + m_nBtnWidth && y > band.top() && y < band.bottom();
}

int CVTTableView::btnPositionAt(int x, const QModelIndex& index) const
{
    // The remainder tells a button from the gap behind it. With a pitch of 30 and a size of 20, a
    // distance of 65 is button 2, while 55 leaves 25 and falls into a gap.
    const int distance = x - optRect(index.row()).left();
    if (distance <= 0 || distance >= m_nBtnWidth || distance % BtnPitch >= BtnSize)
        return -1;
    return distance / BtnPitch;
}

void CVTTableView::hoverBtn(int hoverId, const QString& toolTip, const QModelIndex& index)
{
    // The id is found again by resetBtnHover() only if m_nHoverRow is this row; mouseMoveEvent()
    // sees to that before it calls btnHovered().
    remember(m_arrHoverBtn, index.row(), hoverId, 0);
    if (!toolTip.isEmpty())
        QToolTip::showText(QCursor::pos(), toolTip, this);
    setCursor(Qt::PointingHandCursor);
    m_bArrowCursor = false;
    update(index);
}

void CVTTableView::onHeaderClicked(int section)
{
    if (section != CheckColumn || !m_bCheckable)
        horizontalHeader()->setSortIndicatorShown(true);
}

void CVTTableView::showToolTip(const QModelIndex& index)
{
    if (!index.isValid())
        return;
    // The check column has no tip, and a single port such as "8080" is hidden too, whereas a text
    // like "80-90" is shown.
    const QString text = index.column() == CheckColumn ? QString() : index.data(TipRole).toString();
    if (text.isEmpty() || (index.column() == PortColumn && isPlainNumber(text))) {
        QToolTip::hideText();
        return;
    }
    // Two neighbouring cells can hold the same text; only another text moves the tip to the mouse.
    QToolTip::showText(QCursor::pos(), QStringLiteral(" "), indexWidget(index));
    QToolTip::showText(QCursor::pos(), plainToolTip(text), indexWidget(index));
}

QModelIndex CVTTableView::dataCellAt(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton && event->button() != Qt::RightButton)
        return QModelIndex();
    const QModelIndex index = indexAt(event->pos());
    // A left or right click beside the rows also takes away the current row. An invalid result
    // tells the callers to leave the checks alone.
    if (!index.isValid()) {
        if (selectionModel())
            selectionModel()->clearCurrentIndex();
        return QModelIndex();
    }
    if (event->button() == Qt::RightButton || index.column() == CheckColumn)
        return QModelIndex();
    return index;
}

QList<int> CVTTableView::checkableSelection() const
{
    QList<int> rows;
    // The rows come in the order of the selection's ranges, which need not be their order in the
    // table.
    for (const QItemSelectionRange& range : selectionModel()->selection()) {
        for (int row = range.top(); row <= range.bottom(); ++row) {
            const bool isLocked = !(model()->index(row, CheckColumn).flags() & Qt::ItemIsEnabled);
            if (!isRowHidden(row) && !isLocked)
                rows.append(row);
        }
    }
    return rows;
}

bool CVTTableView::isRowChecked(int row) const
{
    return model()->index(row, CheckColumn).data(Qt::CheckStateRole).toInt() == Qt::Checked;
}

void CVTTableView::selectCheckedRows()
{
    QItemSelection selection;
    // Neighbours become one range: checked rows 2, 3, 4 and 7 give 2 to 4 and 7. The inner loop
    // stops on an unchecked row, so the outer step may pass over it.
    for (int row = 0; row < model()->rowCount(); ++row) {
        const int first = row;
        while (row < model()->rowCount() && isRowChecked(row))
            ++row;
        if (row > first)
            selection.select(model()->index(first, 0), model()->index(row - 1, model()->columnCount() - 1));
    }
    selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
}

void CVTTableView::checkSelectedRows()
{
    if (auto* rows = qobject_cast<CVTTableModel*>(model()))
        rows->checkOnly(checkableSelection());
}

void CVTTableView::changeChecks(const QList<int>& unchecked, const QList<int>& checked)
{
    auto* rows = qobject_cast<CVTTableModel*>(model());
    if (!rows)
        return;
    // With rows 1 and 4 checked, dropping 4 and adding 6 leaves 1 and 6. Checked rows outside both
    // lists stay, hidden ones included, because checkOnly() would otherwise uncheck them.
    const QSet<int> dropped(unchecked.cbegin(), unchecked.cend());
    QList<int> kept;
    for (int row = 0; row < rows->rowCount(); ++row) {
        if (isRowChecked(row) && !dropped.contains(row))
            kept.append(row);
    }
    rows->checkOnly(kept + checked);
}

void CVTTableView::toggleSelectedRows()
{
    // Ctrl and an arrow key can move the current row away from the selection; Space then means the
    // current row alone.
    if (currentIndex().isValid() && !selectionModel()->isRowSelected(currentIndex().row(), {}))
        selectionModel()->select(currentIndex(),
                                 QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    const QList<int> selected = checkableSelection();
    // A mixed selection becomes checked as a whole, and only a fully checked one is unchecked. An
    // empty selection counts as fully checked, but then there is nothing to drop.
    if (std::all_of(selected.cbegin(), selected.cend(), [this](int row) { return isRowChecked(row); })) {
        changeChecks(selected, {});
        clearSelection();
    } else {
        changeChecks({}, selected);
    }
}

void CVTTableView::mousePressEvent(QMouseEvent* event)
{
    if (std::exchange(m_usesKeyboard, false))
        viewport()->update();
    // A click with Ctrl adds to the rows that are checked, however they came to be.
    if (event->modifiers() == Qt::ControlModifier && m_bCheckable && dataCellAt(event).isValid())
        selectCheckedRows();
    // Qt updates the selection here, so checked rows had to be selected before it and the checks
    // can be taken over only after it.
    QTableView::mousePressEvent(event);
    const QModelIndex index = dataCellAt(event);
    m_dragChecks = index.isValid();
    if (!index.isValid())
        return;
    auto* rows = qobject_cast<CVTTableModel*>(model());
    if (rows && event->modifiers() == Qt::NoModifier)
        rows->uncheckMissing(); // this row alone, also when a search hides others
    // The checks are brought up to date before btnPressed(), so the button's action already finds
    // its row checked.
    checkSelectedRows();
    btnPressed(event->pos().x(), event->pos().y(), index);
}

void CVTTableView::mouseReleaseEvent(QMouseEvent* event)
{
    QTableView::mouseReleaseEvent(event);
    // Qt can put off a change of the selection until the release. When nothing has changed,
    // checkOnly() sends no signal.
    if (dataCellAt(event).isValid())
        checkSelectedRows();
}

void CVTTableView::mouseMoveEvent(QMouseEvent* event)
{
    const int rowBefore = currentIndex().row();
    QTableView::mouseMoveEvent(event);
    // While dragging, the selection grows or shrinks with the current row, so the checks follow
    // only when that row changes. m_dragChecks is false for a drag that began in the check column
    // or beside the rows.
    if (m_dragChecks && currentIndex().row() != rowBefore)
        checkSelectedRows();
    const QModelIndex index = indexAt(event->pos());
    if (!index.isValid()) {
        resetHover();
        return;
    }
    if (!currentIndex().isValid())
        resetBtnHover();
    if (index.row() != m_nHoverRow) {
        // The old row's button has to be forgotten first, because resetBtnHover() reads the row
        // number that the next line replaces.
        resetBtnHover();
        m_nHoverRow = index.row();
    }
    btnHovered(event->pos().x(), event->pos().y(), index);
}

void CVTTableView::leaveEvent(QEvent* event)
{
    QTableView::leaveEvent(event);
    resetHover();
}

void CVTTableView::scrollContentsBy(int dx, int dy)
{
    QTableView::scrollContentsBy(dx, dy);
    // The row that was under the mouse moves away from it.
    resetHover();
    // Rows that have just scrolled into view may not have their height yet.
    fitRowHeights();
}

void CVTTableView::resetHover()
{
    resetBtnHover();
    // CVTTableModel answers this by clearing its hovered row.
    emit mouse_over_reset();
    viewport()->update();
}

void CVTTableView::selectionChanged(const QItemSelection& selected, const QItemSelection& deselected)
{
    QTableView::selectionChanged(selected, deselected);
    const auto* rows = qobject_cast<CVTTableModel*>(model());
    if (!rows)
        return;
    // Qt clears a selection during a model reset without a signal, so this slot isn't called then
    // and the ids outlive the reset. An empty selection after an ordinary change really means that
    // none is wanted.
    if (!selectionModel()->hasSelection()) {
        m_selectedIds.clear();
        return;
    }
    for (const QItemSelectionRange& range : deselected) {
        for (int row = range.top(); row <= range.bottom(); ++row)
            m_selectedIds.remove(rows->rowId(row));
    }
    for (const QItemSelectionRange& range : selected) {
        for (int row = range.top(); row <= range.bottom(); ++row)
            m_selectedIds.insert(rows->rowId(row));
    }
}

void CVTTableView::currentChanged(const QModelIndex& current, const QModelIndex& previous)
{
    QTableView::currentChanged(current, previous);
    const auto* rows = qobject_cast<CVTTableModel*>(model());
    // The value -1 stands for no current row, and restoreSelection() relies on it.
    m_currentId = rows && current.isValid() ? rows->rowId(current.row()) : -1;
    viewport()->update(); // the outline goes round the whole row
}

void CVTTableView::restoreSelection()
{
    const auto* rows = qobject_cast<CVTTableModel*>(model());
    if (!rows || (m_selectedIds.isEmpty() && m_currentId == -1))
        return;
    const int count = rows->rowCount();
    QItemSelection selection;
    QModelIndex current;
    int first = -1; // of neighbours that are all selected
    // One step past the last row closes a range that reaches the end: with rows 1 and 2 of three
    // selected, row 3 is what ends the range 1 to 2.
    for (int row = 0; row <= count; ++row) {
        const qint64 id = row < count ? rows->rowId(row) : -1;
        const bool isSelected = row < count && m_selectedIds.contains(id);
        if (isSelected && first < 0) {
            first = row;
        } else if (!isSelected && first >= 0) {
            selection.select(rows->index(first, 0), rows->index(row - 1, rows->columnCount() - 1));
            first = -1;
        }
        if (row < count && id == m_currentId)
            current = rows->index(row, 0);
    }
    // For everybody else nothing has changed, and the table must not scroll to the current row.
    const QSignalBlocker blocker(selectionModel());
    // With the signals blocked, selectionChanged() doesn't run and m_selectedIds stays as it was.
    // An id whose row is gone can therefore be selected again by a later reset, unless the user
    // has changed the selection meanwhile.
    selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
    selectionModel()->setCurrentIndex(current, QItemSelectionModel::NoUpdate);
}

void CVTTableView::keyPressEvent(QKeyEvent* event)
{
    // Qt numbers Shift, Control, Meta and Alt in a row. Pressing one of them alone, as for a click
    // with Ctrl, doesn't bring up the focus outline.
    const bool isModifier = event->key() >= Qt::Key_Shift && event->key() <= Qt::Key_Alt;
    if (!isModifier && !std::exchange(m_usesKeyboard, true))
        viewport()->update();
    if (!m_bCheckable || !model()) {
        QTableView::keyPressEvent(event);
    } else if (event->key() == Qt::Key_Space && event->modifiers() == Qt::NoModifier) {
        toggleSelectedRows();
    } else if (event->modifiers() & Qt::ShiftModifier || event->matches(QKeySequence::SelectAll)) {
        // Only the rows that were selected before lose their checks. If rows 2 and 3 are selected
        // and row 9 is checked apart from them, Shift and Down gives 9, 2, 3, 4; shrinking the
        // selection again drops 4.
        const QList<int> before = checkableSelection();
        QTableView::keyPressEvent(event);
        if (const QList<int> selected = checkableSelection(); selected != before)
            changeChecks(before, selected);
    } else {
        // Other keys, such as a plain arrow, move the selection without changing a check.
        QTableView::keyPressEvent(event);
    }
}

void CVTTableView::focusInEvent(QFocusEvent* event)
{
    QTableView::focusInEvent(event);
    if (event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason)
        m_usesKeyboard = true;
}

void CVTTableView::paintEvent(QPaintEvent* event)
{
    QTableView::paintEvent(event);
    if (!m_usesKeyboard || !hasFocus())
        return;
    QRectF outline = viewport()->rect(); // without a current row the whole table shows the focus
    if (const int row = currentIndex().row(); row >= 0)
        outline = QRectF(0, rowViewportPosition(row), viewport()->width(), rowHeight(row));
    QPainter painter(viewport());
    painter.setPen(QPen(FocusRing, 2, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    // A pen two pixels wide reaches one pixel to each side of its line, so the rectangle is drawn
    // one pixel further in to keep the outline from being cut off.
    painter.drawRect(outline.adjusted(1, 1, -1, -1));
}

bool CVTTableView::viewportEvent(QEvent* event)
{
    // Cells and buttons show their tooltips at once. Qt's own, a second later, is empty and would end them.
    if (event->type() == QEvent::ToolTip &&
        !indexAt(static_cast<QHelpEvent*>(event)->pos()).data(Qt::ToolTipRole).isValid())
        return true;
    return QTableView::viewportEvent(event);
}

QItemSelectionModel::SelectionFlags CVTTableView::selectionCommand(const QModelIndex& index,
                                                                   const QEvent* event) const
{
    if (index.isValid() && event && event->type() == QEvent::MouseButtonPress) {
        // A row's button acts at the press, and on that row alone. Qt would keep a selection until the
        // release.
        const auto* press = static_cast<const QMouseEvent*>(event);
        // The row is known from the index, so only x is compared. A press on a button with Ctrl or
        // Shift also ends up here and replaces the rows that mousePressEvent() has just selected.
        const QRect band = optRect(index.row());
        const bool isOnButtons =
            band.isValid() && press->x() > band.left() && press->x() < band.left() + m_nBtnWidth;
        if (press->button() == Qt::LeftButton && (press->modifiers() == Qt::NoModifier || isOnButtons))
            return QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows;
    }
    return QTableView::selectionCommand(index, event);
}

void CVTTableView::dataChanged(const QModelIndex& topLeft, const QModelIndex& bottomRight,
                               const QVector<int>& roles)
{
    QTableView::dataChanged(topLeft, bottomRight, roles);
    // Hovering changes only the background, which Qt has already been told to repaint, and it
    // can't alter a height.
    if (roles == QVector<int>{Qt::BackgroundRole})
        return;
    // A check shades its whole row and shows in the header.
    if (topLeft.column() == CheckColumn) {
        viewport()->update();
        horizontalHeader()->viewport()->update();
    }
    // A running timer isn't started anew, so a steady stream of changes can't keep putting the
    // layout off.
    if (!m_fitTimer.isActive())
        m_fitTimer.start();
}

void CVTTableView::updateGeometries()
{
    // Qt works out the scroll range from the row heights, so they have to be right before its part
    // runs.
    fitRowHeights();
    QTableView::updateGeometries();
}

void CVTTableView::fitRowHeights()
{
    const auto* rows = qobject_cast<CVTTableModel*>(model());
    const int column = rows && isVisible() ? rows->statusColumn() : -1;
    // While the header's count differs from the model's, a row number might not name a section
    // there, so the heights are left for a later call.
    if (column < 0 || isColumnHidden(column) || verticalHeader()->count() != rows->rowCount())
        return;
    // With no row at the top of the viewport rowAt() gives -1, and the loop ends before its first
    // step.
    fitRowHeights(rowAt(0), 1, column);
    fitRowHeights(rows->rowCount() - 1, -1, column); // the last rows decide how far the table scrolls
}

void CVTTableView::fitRowHeights(int firstRow, int step, int statusColumn)
{
    // The extra row makes up for a first row that is partly scrolled out. If RowHeight were 40, a
    // viewport of 300 would give 340, which six rows of 60 use up, however many rows the table
    // has. Hidden rows take nothing from it.
    int rest = viewport()->height() + StatusCell::RowHeight;
    for (int row = firstRow; row >= 0 && row < model()->rowCount() && rest > 0; row += step) {
        if (isRowHidden(row))
            continue;
        const auto status = model()->index(row, statusColumn).data(CVTTableModel::StatusCellRole);
        const int needed = status.value<StatusCell>().height(fontMetrics(), columnWidth(statusColumn));
        // A row whose status needs no extra room goes back to the default height, so it shrinks
        // again after a longer text is gone.
        const int height = needed > StatusCell::RowHeight ? needed : verticalHeader()->defaultSectionSize();
        setRowHeight(row, height);
        rest -= height;
    }
}

#include "moc_CVTTableView.cpp"
