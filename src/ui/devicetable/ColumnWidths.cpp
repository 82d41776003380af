#include "ColumnWidths.h"

#include <QEvent>
#include <QHeaderView>
#include <QScopedValueRollback>
#include <QTableView>

ColumnWidths::ColumnWidths(QTableView* view) : QObject(view), m_view(view)
{
    view->viewport()->installEventFilter(this);
}

void ColumnWidths::setColumns(const QVector<Column>& columns)
{
    QHeaderView* header = m_view->horizontalHeader(); // may be another one than last time
    connect(header, &QHeaderView::sectionResized, this, &ColumnWidths::onSectionResized,
            Qt::UniqueConnection);
    // First of all: a header that stretches its last column miscounts those that are hidden.
    header->setStretchLastSection(false);
    m_columns = columns;
    for (int column = 0; column < columns.size(); ++column)
        m_view->setColumnHidden(column, !columns[column].isShown);
    m_isUserMade = false;
    shareOut();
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
        QVector<int> shown;
        int width = 0;
        int slack = 0;
        for (int column = 1; column < m_columns.size() - 1; ++column) {
            if (!m_columns[column].isShown)
                continue;
            shown.append(column);
            width += m_columns[column].width;
            slack += m_columns[column].width - m_columns[column].least;
        }
        // What there is too much is shared by width, what there is too little by what each column can spare.
        int rest = m_view->viewport()->width() - m_columns.first().width - width - m_columns.last().width;
        const bool grows = rest >= 0;
        rest = qMax(rest, -slack);
        int shares = grows ? width : slack;
        for (int column : qAsConst(shown)) {
            const Column& wish = m_columns[column];
            const int share = grows ? wish.width : wish.width - wish.least;
            const int change = shares > 0 ? rest * share / shares : 0;
            m_view->setColumnWidth(column, wish.width + change);
            rest -= change;
            shares -= share;
        }
    }
    fillLastColumn();
}

void ColumnWidths::fillLastColumn()
{
    const QScopedValueRollback<bool> ours(m_isOurs, true);
    const int last = m_columns.size() - 1;
    const int others = m_view->horizontalHeader()->length() - m_view->columnWidth(last);
    m_view->setColumnWidth(last, qMax(m_columns.last().width, m_view->viewport()->width() - others));
}

#include "moc_ColumnWidths.cpp"
