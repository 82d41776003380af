#include "CVTTableView.h"

#include "WidgetHelpers.h"

#include "CVTTableModel.h"

#include <QHeaderView>
#include <QMouseEvent>
#include <QToolTip>

#include <algorithm>

namespace
{
constexpr int CheckColumn = 0;
constexpr int PortColumn = 9;
constexpr int TipRole = Qt::UserRole + 1;

/// Rows are unlimited, so the room grows with the rows that have something to remember.
template <typename Value>
void remember(QVector<Value>& values, int row, const Value& value, const Value& unset)
{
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
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    return isNumber && QString::number(number) == text;
}
} // namespace

CVTTableView::CVTTableView(QWidget* parent) : QTableView(parent)
{
    QHeaderView* header = horizontalHeader();
    header->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    header->setStretchLastSection(true);
    header->setHighlightSections(false);
    verticalHeader()->hide();

    setSelectionBehavior(SelectRows);
    setSelectionMode(ExtendedSelection);
    setEditTriggers(NoEditTriggers);
    setShowGrid(false);
    setTabKeyNavigation(false); // Tab leaves the table instead of walking through thousands of cells
    setMouseTracking(true);
    setSortingEnabled(true);

    connect(header, &QHeaderView::sectionPressed, this, &CVTTableView::onHeaderClicked);
}

CVTTableView::~CVTTableView() = default;

void CVTTableView::setModel(QAbstractItemModel* model)
{
    if (this->model())
        disconnect(this->model(), &QAbstractItemModel::modelReset, this, &CVTTableView::restoreSelection);
    QTableView::setModel(model);
    // Connected last: before that, the selection forgets everything.
    if (model)
        connect(model, &QAbstractItemModel::modelReset, this, &CVTTableView::restoreSelection);
}

void CVTTableView::setOperationBtnCount(int count)
{
    m_nBtnCount = count;
    m_nBtnWidth = count >= 1 ? count * BtnPitch - (BtnPitch - BtnSize) : 0;
}

void CVTTableView::setSortIndicator(int column)
{
    setSortIndicator(column, Qt::AscendingOrder);
}

void CVTTableView::setSortIndicator(int column, Qt::SortOrder order)
{
    horizontalHeader()->setSortIndicator(column, order);
}

void CVTTableView::setCheckable(bool checkable)
{
    m_bCheckable = checkable;
    // The header starts on column 0, which only sorts when it holds no checks.
    if (!checkable && horizontalHeader()->sortIndicatorSection() == CheckColumn)
        setSortIndicator(-1);
    horizontalHeader()->setSortIndicatorShown(false);
}

void CVTTableView::setOptRect(const QRect& rect, const QModelIndex& index)
{
    if (index.isValid())
        remember(m_arrOptRect, index.row(), rect, QRect());
}

void CVTTableView::setRowMark(qint64 value, const QModelIndex& index)
{
    if (index.isValid())
        remember(m_arrRowMark, index.row(), value, qint64(-1));
}

void CVTTableView::resetBtnHover()
{
    if (hoveredBtn(m_nHoverRow) != 0) {
        remember(m_arrHoverBtn, m_nHoverRow, 0, 0);
        viewport()->update();
    }
    setCursor(Qt::ArrowCursor);
    m_bArrowCursor = true;
}

bool CVTTableView::inBtnBand(int x, int y, const QModelIndex& index) const
{
    const QRect band = optRect(index.row());
    return x > band.left() && x < band.left() + m_nBtnWidth && y > band.top() && y < band.bottom();
}

int CVTTableView::btnPositionAt(int x, const QModelIndex& index) const
{
    const int distance = x - optRect(index.row()).left();
    if (distance <= 0 || distance >= m_nBtnWidth || distance % BtnPitch >= BtnSize)
        return -1;
    return distance / BtnPitch;
}

void CVTTableView::hoverBtn(int hoverId, const QString& toolTip, const QModelIndex& index)
{
    remember(m_arrHoverBtn, index.row(), hoverId, 0);
    if (!toolTip.isEmpty())
        QToolTip::showText(QCursor::pos(), toolTip, this);
    setCursor(Qt::PointingHandCursor);
    m_bArrowCursor = false;
    update(index);
}

void CVTTableView::onHeaderClicked(int section)
{
    horizontalHeader()->setSortIndicatorShown(section != CheckColumn || !m_bCheckable);
}

void CVTTableView::showToolTip(const QModelIndex& index)
{
    if (!index.isValid())
        return;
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
    for (const QItemSelectionRange& range : selectionModel()->selection()) {
        for (int row = range.top(); row <= range.bottom(); ++row) {
            const bool isLocked = !(model()->index(row, CheckColumn).flags() & Qt::ItemIsEnabled);
            if (!isRowHidden(row) && !isLocked)
                rows.append(row);
        }
    }
    return rows;
}

void CVTTableView::checkSelectedRows()
{
    if (auto* rows = qobject_cast<CVTTableModel*>(model()))
        rows->checkOnly(checkableSelection());
}

void CVTTableView::toggleSelectedRows()
{
    auto* rows = qobject_cast<CVTTableModel*>(model());
    if (!rows)
        return;
    const auto isChecked = [rows](int row) {
        return rows->index(row, CheckColumn).data(Qt::CheckStateRole).toInt() == Qt::Checked;
    };
    const QList<int> selected = checkableSelection();
    const QSet<int> toggled(selected.cbegin(), selected.cend());
    QList<int> checked;
    for (int row = 0; row < rows->rowCount(); ++row) {
        if (isChecked(row) && !toggled.contains(row))
            checked.append(row);
    }
    if (!std::all_of(selected.cbegin(), selected.cend(), isChecked))
        checked += selected;
    rows->checkOnly(checked);
}

void CVTTableView::mousePressEvent(QMouseEvent* event)
{
    QTableView::mousePressEvent(event);
    const QModelIndex index = dataCellAt(event);
    if (!index.isValid())
        return;
    checkSelectedRows();
    btnPressed(event->pos().x(), event->pos().y(), index);
}

void CVTTableView::mouseReleaseEvent(QMouseEvent* event)
{
    QTableView::mouseReleaseEvent(event);
    if (dataCellAt(event).isValid())
        checkSelectedRows();
}

void CVTTableView::mouseMoveEvent(QMouseEvent* event)
{
    QTableView::mouseMoveEvent(event);
    const QModelIndex index = indexAt(event->pos());
    if (!index.isValid()) {
        resetHover();
        return;
    }
    if (!currentIndex().isValid())
        resetBtnHover();
    if (index.row() != m_nHoverRow) {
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
}

void CVTTableView::resetHover()
{
    resetBtnHover();
    emit mouse_over_reset();
    viewport()->update();
}

void CVTTableView::selectionChanged(const QItemSelection& selected, const QItemSelection& deselected)
{
    QTableView::selectionChanged(selected, deselected);
    const auto* rows = qobject_cast<CVTTableModel*>(model());
    if (!rows)
        return;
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
    m_currentId = rows && current.isValid() ? rows->rowId(current.row()) : -1;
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
    selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
    selectionModel()->setCurrentIndex(current, QItemSelectionModel::NoUpdate);
}

void CVTTableView::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Space && event->modifiers() == Qt::NoModifier && m_bCheckable)
        toggleSelectedRows();
    else
        QTableView::keyPressEvent(event);
}

void CVTTableView::focusInEvent(QFocusEvent* event)
{
    QTableView::focusInEvent(event);
    const bool byKeyboard =
        event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason;
    if (byKeyboard && currentIndex().isValid() && !selectionModel()->hasSelection())
        selectRow(currentIndex().row());
}

#include "moc_CVTTableView.cpp"
