#include "ColumnWidths.h"

#include "widgets/CTableHeaderView.h"
#include "widgets/CVTNoFocusDelegate.h"
#include "widgets/CVTTableModel.h"

#include <QEvent>
#include <QHeaderView>
#include <QScopedValueRollback>
#include <QTableView>

namespace
{
constexpr int MeasuredRows = 500;
constexpr int TextMargins = CVTNoFocusDelegate::TextIndent + 2;
/// In this width nearly every status and every reason has one line.
constexpr int AmpleStatusWidth = 270;
} // namespace

ColumnWidths::ColumnWidths(QTableView* view) : QObject(view), m_view(view)
{
    view->viewport()->installEventFilter(this);
}

void ColumnWidths::setColumns(const QVector<Column>& columns)
{
    QHeaderView* header = m_view->horizontalHeader(); // may be another one than last time
    connect(header, &QHeaderView::sectionResized, this, &ColumnWidths::onSectionResized,
            Qt::UniqueConnection);
    // The calls below resize sections and the viewport, so the columns have to be known by then.
    m_columns = columns;
    measureTexts();
    // A header that stretches its last column miscounts those that are hidden.
    header->setStretchLastSection(false);
    for (int column = 0; column < columns.size(); ++column)
        m_view->setColumnHidden(column, !columns[column].isShown);
    m_isUserMade = false;
    connect(m_view->model(), &QAbstractItemModel::modelReset, this, &ColumnWidths::onRowsChanged,
            Qt::UniqueConnection);
    shareOut();
}

void ColumnWidths::onRowsChanged()
{
    const QVector<int> before = m_textWidths;
    measureTexts();
    if (m_textWidths != before)
        shareOut();
}

void ColumnWidths::measureTexts()
{
    const QAbstractItemModel* model = m_view->model();
    const QFontMetrics metrics = m_view->fontMetrics();
    m_textWidths.fill(0, m_columns.size());
    for (int column = 0; column < m_columns.size(); ++column) {
        if (!m_columns[column].isShown || m_columns[column].fit == Given)
            continue;
        // Adding up letters is many times quicker than laying out each text; only the widest one is laid out.
        QString widest;
        int most = 0;
        for (int row = 0; row < qMin(model->rowCount(), MeasuredRows); ++row) {
            const QString text = model->index(row, column).data(CVTTableModel::CellTextRole).toString();
            int width = 0;
            for (const QChar letter : text) {
                int& known = m_letterWidths[letter];
                width += known > 0 ? known : known = metrics.horizontalAdvance(letter);
            }
            if (width > most) {
                most = width;
                widest = text;
            }
        }
        m_textWidths[column] = qMax(most, metrics.horizontalAdvance(widest)) + TextMargins;
    }
}

ColumnWidths::Column ColumnWidths::wishOf(int column) const
{
    Column wish = m_columns[column];
    // A translated heading may need more than the column was given.
    const auto* header = qobject_cast<CTableHeaderView*>(m_view->horizontalHeader());
    if (header) {
        wish.least = qMax(wish.least, header->leastWidth(column));
        wish.width = qMax(wish.width, wish.least);
    }
    if (wish.fit != Given) {
        const int needed = qMax(m_textWidths[column], m_view->horizontalHeader()->sectionSizeHint(column));
        wish.width = qMax(wish.least, qMin(needed, wish.width));
    }
    if (wish.fit == WholeContent)
        wish.least = header && header->hasTwoLines() ? qBound(wish.least, m_textWidths[column], wish.width)
                                                     : wish.width;
    return wish;
}

bool ColumnWidths::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::Resize && !m_columns.isEmpty())
        shareOut();
    return QObject::eventFilter(watched, event);
}

void ColumnWidths::onSectionResized(int section)
{
    if (m_isOurs || section == m_columns.size() - 1)
        return;
    m_isUserMade = true;
    fillLastColumn();
}

void ColumnWidths::shareOut()
{
    if (!m_isUserMade) {
        const QScopedValueRollback<bool> ours(m_isOurs, true);
        m_view->setColumnWidth(0, m_columns.first().width);
        QMap<int, Column> wishes;
        int rest = m_view->viewport()->width() - m_columns.first().width - wishOf(m_columns.size() - 1).width;
        for (int column = 1; column < m_columns.size() - 1; ++column) {
            if (m_columns[column].isShown)
                rest -= wishes.insert(column, wishOf(column))->width;
        }

        const auto* model = qobject_cast<CVTTableModel*>(m_view->model());
        if (const auto status = wishes.find(model ? model->statusColumn() : -1); status != wishes.end()) {
            const int more = qMax(0, qMin(rest, AmpleStatusWidth - status->width));
            status->width += more;
            rest -= more;
        }

        // What there is too much is shared by width, what there is too little by what each column can spare.
        const bool isTooMuch = rest >= 0;
        const auto shareOf = [isTooMuch](const Column& wish) {
            return !isTooMuch ? wish.width - wish.least : wish.grows ? wish.width : 0;
        };
        int shares = 0;
        for (const Column& wish : qAsConst(wishes))
            shares += shareOf(wish);
        rest = qMax(rest, -shares);
        for (auto wish = wishes.cbegin(); wish != wishes.cend(); ++wish) {
            const int change = shares > 0 ? rest * shareOf(*wish) / shares : 0;
            m_view->setColumnWidth(wish.key(), wish->width + change);
            rest -= change;
            shares -= shareOf(*wish);
        }
    }
    fillLastColumn();
}

void ColumnWidths::fillLastColumn()
{
    const QScopedValueRollback<bool> ours(m_isOurs, true);
    const int last = m_columns.size() - 1;
    const int others = m_view->horizontalHeader()->length() - m_view->columnWidth(last);
    m_view->setColumnWidth(last, qMax(wishOf(last).width, m_view->viewport()->width() - others));
}

#include "moc_ColumnWidths.cpp"
