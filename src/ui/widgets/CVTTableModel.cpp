/*
 * Keeps the checks, the hovered row and the sorting of a table whose rows live in the owner's
 * list, reached through the functions that setRows() installs. Checks are stored by row id with a
 * rising number, so reordering or reloading the list doesn't disturb them, while the hovered row
 * is a plain row number. Sorting first works out a permutation from the cell texts and then hands
 * it to applyOrder(), which moves the rows inside a model reset. A changed check reaches
 * checkChanged(), where a derived model can adjust related rows. An owner that changes its list
 * has to call rowsChanged() afterwards.
 */
#include "CVTTableModel.h"

#include "CVTTableView.h"
#include "base/Common.h"

#include <QColor>
#include <QMetaMethod>

#include <algorithm>
#include <array>
#include <numeric>

namespace
{
const QColor HoverGround(223, 238, 255);
const QString CheckLabel = QStringLiteral("√");

/// The address as a number. Plain dotted numbers, nearly every address, are read without a conversion.
quint32 addressKey(const QString& text)
{
    quint32 address = 0;
    int octet = -1;
    int dots = 0;
    for (const QChar c : text) {
        const int digit = c.unicode() - '0';
        if (c == '.' && octet >= 0 && octet <= 255 && dots < 3) {
            address = address << 8 | quint32(octet);
            octet = -1;
            ++dots;
        } else if (digit >= 0 && digit <= 9 && octet != 0 && octet <= 25) {
            // Only the start of a part or a value from 1 to 25 may take another digit: "01" goes
            // to the conversion, while "259" is still read here and fails the limit of 255 at its
            // end.
            octet = qMax(octet, 0) * 10 + digit;
        } else {
            return ipQStrToUint(text);
        }
    }
    return dots == 3 && octet >= 0 && octet <= 255 ? address << 8 | quint32(octet) : ipQStrToUint(text);
}

QVector<int> orderOfNumbers(const QVector<quint32>& addresses, Qt::SortOrder sortOrder)
{
    // Starting with the lowest byte works only because each pass keeps rows with equal bytes in
    // the order of the pass before. Descending order sorts the complement, so equal addresses keep
    // their order in both directions.
    QVector<int> order(addresses.size());
    std::iota(order.begin(), order.end(), 0);
    QVector<int> sorted(addresses.size());
    // One pass for each number of an address, the last one first: quicker than comparing thousands of rows.
    for (int shift = 0; shift < 32; shift += 8) {
        const auto digit = [&](int row) {
            const quint32 address = sortOrder == Qt::AscendingOrder ? addresses[row] : ~addresses[row];
            return address >> shift & 0xFF;
        };
        // Counting one place higher makes starts[d] the number of rows with a smaller byte after
        // the sum. For the bytes 5, 3, 5 the starts are 0 for 3 and 1 for 5, so the rows come out
        // as 1, 0, 2.
        std::array<int, 257> starts{};
        for (int row : qAsConst(order))
            ++starts[digit(row) + 1];
        std::partial_sum(starts.begin(), starts.end(), starts.begin());
        for (int row : qAsConst(order))
            sorted[starts[digit(row)]++] = row;
        order.swap(sorted);
    }
    return order;
}

QVector<int> orderIgnoringCase(const QVector<QString>& texts, Qt::SortOrder sortOrder)
{
    QVector<int> order(texts.size());
    std::iota(order.begin(), order.end(), 0);
    // Both directions use a strict comparison, so rows with equal texts keep their order even when
    // sorting downwards; reversing an ascending result would turn them round.
    std::stable_sort(order.begin(), order.end(), [&](int a, int b) {
        const int difference = texts[a].compare(texts[b], Qt::CaseInsensitive);
        return sortOrder == Qt::AscendingOrder ? difference < 0 : difference > 0;
    });
    return order;
}
} // namespace

CVTTableModel::CVTTableModel(QObject* view, QObject* parent)
    : QAbstractTableModel(parent), m_view(qobject_cast<QTableView*>(view))
{
    if (auto* tableView = qobject_cast<CVTTableView*>(view))
        connect(tableView, &CVTTableView::mouse_over_reset, this, &CVTTableModel::OnMouseLeaveView);
}

int CVTTableModel::rowCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : m_rowCount();
}

QVariant CVTTableModel::data(const QModelIndex& index, int role) const
{
    if (!index.isValid())
        return {};
    if (role == Qt::BackgroundRole && index.row() == m_hoverRow)
        return HoverGround;
    if (role == Qt::CheckStateRole && index.column() == 0 && m_checkable)
        return isChecked(m_rowId(index.row())) ? Qt::Checked : Qt::Unchecked;
    return {};
}

bool CVTTableModel::setData(const QModelIndex& index, const QVariant& value, int role)
{
    if (!index.isValid())
        return false;
    if (role == Qt::CheckStateRole && index.column() == 0) {
        const int state = value.toInt();
        if (state == Qt::Checked || state == Qt::Unchecked) {
            const bool checked = state == Qt::Checked;
            const bool changed = checked != isChecked(m_rowId(index.row()));
            setChecked(m_rowId(index.row()), checked);
            // A row that stayed selected could be checked again by
            // CVTTableView::checkSelectedRows().
            if (!checked && m_view)
                m_view->clearSelection();
            // checkChanged() may check or uncheck further rows. A different count afterwards is
            // taken as the sign of that and announces the whole check column; otherwise this cell
            // is enough.
            const int count = m_checked.size();
            if (changed)
                checkChanged(index.row(), checked);
            if (m_checked.size() == count)
                emit dataChanged(index, index);
            else
                emit dataChanged(this->index(0, 0), this->index(rowCount() - 1, 0), {Qt::CheckStateRole});
        }
    }
    emit sigChangeSelect();
    return true;
}

QVariant CVTTableModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation == Qt::Horizontal && role == Qt::CheckStateRole && section == 0 && m_checkable)
        return stateOfAll();
    if (orientation != Qt::Horizontal || role != Qt::DisplayRole)
        return QAbstractTableModel::headerData(section, orientation, role);
    const QString label = headerLabel(section);
    return label == CheckLabel ? label : "   " + label;
}

Qt::ItemFlags CVTTableModel::flags(const QModelIndex& index) const
{
    if (!index.isValid())
        return Qt::NoItemFlags;
    if (index.column() > 0 || !m_checkable)
        return Qt::ItemIsSelectable | Qt::ItemIsEnabled;
    // Leaving out ItemIsEnabled in column 0 is what marks a row as locked;
    // CVTTableView::checkableSelection() goes by that flag.
    if (!isRowCheckable(index.row()))
        return Qt::ItemIsSelectable;
    return Qt::ItemIsSelectable | Qt::ItemIsEnabled | Qt::ItemIsUserCheckable;
}

void CVTTableModel::sort(int column, Qt::SortOrder order)
{
    const int count = rowCount();
    if (count > 1 && column >= 0 && column < columnCount()) {
        if (column == m_ipColumn) {
            applyOrder(orderOfAddresses(column, order));
        } else {
            // The texts are fetched once per row, so the comparisons of the sort don't call data()
            // again.
            QVector<QString> texts(count);
            for (int row = 0; row < count; ++row)
                texts[row] = data(index(row, column), CellTextRole).toString().trimmed();
            applyOrder(orderIgnoringCase(texts, order));
        }
    }

    // A column out of range, such as the -1 of a removed sort arrow, moves no rows but is still
    // recorded and announced. Column 0 is neither.
    if (column != 0 && (column != m_sortColumn || order != m_sortOrder)) {
        m_sortColumn = column;
        m_sortOrder = order;
        emit sigSortColumnChanged(column, order);
    }
}

bool CVTTableModel::isSortable(int column) const
{
    return column > 0 || !m_checkable;
}

int CVTTableModel::statusColumn() const
{
    // Only the first row is asked, and the column found is kept for good, so a model must answer
    // StatusCellRole in row 0 and not move that column later. Without a find the next call
    // searches again.
    for (int column = 0; m_statusColumn < 0 && rowCount() > 0 && column < columnCount(); ++column) {
        if (index(0, column).data(StatusCellRole).isValid())
            m_statusColumn = column;
    }
    return m_statusColumn;
}

void CVTTableModel::rowsChanged()
{
    // The list has already changed at this point, so nothing stands between the two calls. The
    // reset drops Qt's selection, which CVTTableView::restoreSelection() brings back by row ids.
    beginResetModel();
    endResetModel();
}

void CVTTableModel::checkAll()
{
    // A partly checked table counts as not checked. With five rows, two of them hidden and one of
    // the others checked, the call leaves exactly the three shown rows checked, provided none is
    // locked; checks of hidden rows are dropped as well.
    m_allChecked = stateOfAll() != Qt::Checked;
    m_checked.clear();
    if (m_view)
        m_view->clearSelection();
    if (m_allChecked) {
        for (int row = 0; row < rowCount(); ++row) {
            if (isOffered(row))
                setChecked(m_rowId(row), true);
        }
    }
    emit sigChangeSelect();
    rowsChanged();
}

void CVTTableModel::clearChecked()
{
    m_checked.clear();
    m_allChecked = false;
    // This also empties the ids that the view remembers, otherwise the reset below would select
    // the rows again.
    if (m_view)
        m_view->clearSelection();
    emit sigChangeSelect();
    rowsChanged();
}

void CVTTableModel::uncheckMissing()
{
    if (m_checked.isEmpty())
        return;
    QHash<qint64, quint64> listed;
    for (int row = 0; row < rowCount(); ++row) {
        if (const auto check = m_checked.constFind(m_rowId(row)); check != m_checked.cend())
            listed.insert(check.key(), *check);
    }
    // The numbers were copied along with the ids, which preserves the order of checkedIds(). After
    // the swap listed holds the old checks, so the sizes tell whether one was dropped.
    m_checked.swap(listed);
    if (m_checked.size() < listed.size())
        emit sigChangeSelect();
}

void CVTTableModel::checkByKey(qint64 id)
{
    for (int row = 0; row < rowCount(); ++row) {
        if (m_rowId(row) == id)
            setChecked(id, true);
    }
    emit sigChangeSelect();
    rowsChanged();
}

void CVTTableModel::checkOnly(const QList<int>& rows)
{
    if (rowCount() == 0)
        return;
    // Only listed rows are touched: a checked id without a row keeps its check until
    // uncheckMissing(). Rows that stay checked get new numbers, so checkedIds() then follows the
    // order of the given rows.
    const auto before = m_checked;
    for (int row = 0; row < rowCount(); ++row)
        setChecked(m_rowId(row), false);
    for (int row : rows)
        setChecked(m_rowId(row), true);
    // Rows that lost their check are told first: what follows from a new check must not be undone by them.
    const auto wanted = m_checked;
    for (const bool checked : {false, true}) {
        for (int row = 0; row < rowCount(); ++row) {
            const qint64 id = m_rowId(row);
            if (wanted.contains(id) == checked && before.contains(id) != checked) {
                // An earlier checkChanged() may have altered this row, so the wanted state is set
                // again before the row is reported.
                setChecked(id, checked);
                checkChanged(row, checked);
            }
        }
    }
    // Equal sizes alone don't prove equal sets: going from ids 7 and 9 to 7 and 8 keeps the size,
    // but 9 is no longer checked and the change is signalled.
    if (m_checked.size() == before.size() &&
        std::all_of(before.keyBegin(), before.keyEnd(), [this](qint64 id) { return isChecked(id); }))
        return;
    emit dataChanged(index(0, 0), index(rowCount() - 1, 0), {Qt::CheckStateRole});
    emit sigChangeSelect();
}

int CVTTableModel::filterByText(const QString&)
{
    return 0;
}

QList<qint64> CVTTableModel::checkedIds() const
{
    QList<qint64> ids = m_checked.keys();
    // The hash has no order of its own. If id 12 was checked before id 5, their numbers are 1 and
    // 2 and the result is 12, 5.
    std::sort(ids.begin(), ids.end(), [this](qint64 a, qint64 b) { return m_checked[a] < m_checked[b]; });
    return ids;
}

void CVTTableModel::setHoverRow(int row)
{
    if (row == m_hoverRow)
        return;
    // The new row is stored before either signal, because a view that repaints the previous row
    // asks data() for its background again. Row -1 stands for none.
    const int previous = std::exchange(m_hoverRow, row);
    emitRowChanged(previous);
    emitRowChanged(row);
}

void CVTTableModel::setCheckable(bool checkable)
{
    m_checkable = checkable;
    if (auto* tableView = qobject_cast<CVTTableView*>(m_view))
        tableView->setCheckable(checkable);
}

void CVTTableModel::OnMouseLeaveView()
{
    setHoverRow(-1);
}

void CVTTableModel::checkChanged(int, bool)
{
}

bool CVTTableModel::isRowCheckable(int) const
{
    return true;
}

QVector<int> CVTTableModel::orderOfAddresses(int column, Qt::SortOrder order) const
{
    QVector<quint32> addresses(rowCount());
    for (int row = 0; row < addresses.size(); ++row)
        addresses[row] = addressKey(data(index(row, column), CellTextRole).toString());
    return orderOfNumbers(addresses, order);
}

QVector<int> CVTTableModel::orderOfTexts(int column, Qt::SortOrder order, const QString& placeholder) const
{
    QVector<QString> texts(rowCount());
    QVector<int> withText;
    QVector<int> withoutText;
    for (int row = 0; row < texts.size(); ++row) {
        texts[row] = data(index(row, column), CellTextRole).toString();
        (texts[row].isEmpty() || texts[row] == placeholder ? withoutText : withText).append(row);
    }
    // For "b", "", "a", "b" this gives rows 0, 3, 2. Descending order appends the empty row 1;
    // ascending order puts it first and reverses the others to 1, 2, 3, 0.
    std::stable_sort(withText.begin(), withText.end(), [&](int a, int b) { return texts[a] > texts[b]; });
    if (order == Qt::DescendingOrder)
        return withText + withoutText;
    std::reverse(withText.begin(), withText.end());
    return withoutText + withText;
}

// The order must hold each row number exactly once, or a cycle would not lead back to its start.
// It is passed by value because finished places are overwritten with their own number.
void CVTTableModel::applyOrder(QVector<int> order)
{
    // A model that moves its rows itself is asked to; for the others it happens here.
    const bool asked = isSignalConnected(QMetaMethod::fromSignal(&CVTTableModel::changePos));
    beginResetModel();
    // Each cycle of the permutation is followed once, which takes one swap less than it has rows.
    for (int start = 0; start < order.size(); ++start) {
        // For rows A, B, C and the order 2, 0, 1, swapping 0 with 2 gives C, B, A and swapping 2
        // with 1 gives C, A, B. A row that is already in place needs no swap.
        int row = start;
        while (order[row] != start) {
            const int next = order[row];
            if (asked)
                emit changePos(row, next);
            else
                m_swapRows(row, next);
            order[row] = row;
            row = next;
        }
        order[row] = row;
    }
    endResetModel();
}

void CVTTableModel::setChecked(qint64 id, bool checked)
{
    // Checking a checked id again keeps its number, and with it its place in checkedIds().
    if (!checked)
        m_checked.remove(id);
    else if (!m_checked.contains(id))
        m_checked.insert(id, ++m_checkMoment);
}

bool CVTTableModel::isOffered(int row) const
{
    return isRowCheckable(row) && !(m_view && m_view->isRowHidden(row));
}

Qt::CheckState CVTTableModel::stateOfAll() const
{
    if (m_checked.isEmpty())
        return Qt::Unchecked;
    // Hidden and locked rows don't count, so a table that offers no row is Unchecked. The loop
    // stops as soon as both states have been seen, since the answer is then settled.
    bool anyChecked = false;
    bool anyUnchecked = false;
    for (int row = 0; row < rowCount() && !(anyChecked && anyUnchecked); ++row) {
        if (isOffered(row))
            (isChecked(m_rowId(row)) ? anyChecked : anyUnchecked) = true;
    }
    return !anyChecked ? Qt::Unchecked : anyUnchecked ? Qt::PartiallyChecked : Qt::Checked;
}

void CVTTableModel::emitRowChanged(int row)
{
    // The view recognises a change of BackgroundRole alone as hovering and spares itself the work
    // on row heights.
    if (row >= 0 && row < rowCount())
        emit dataChanged(index(row, 0), index(row, columnCount() - 1), {Qt::BackgroundRole});
}

#include "moc_CVTTableModel.cpp"
