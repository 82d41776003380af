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
    header->setStretchLastSection(false);
    m_columns = columns;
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
        QVector<int> shown;
        int width = m_columns.first().width + m_columns.last().width;
        int growing = 0;
        int yielding = 0;
        for (int column = 1; column < m_columns.size() - 1; ++column) {
            if (m_view->isColumnHidden(column))
                continue;
            shown.append(column);
            growing += m_columns[column].width;
            yielding += m_columns[column].width - m_columns[column].least;
        }
        const int room = m_view->viewport()->width() - width - growing;
        m_view->setColumnWidth(0, m_columns.first().width);
        for (int column : qAsConst(shown)) {
            const auto [wanted, least] = m_columns[column];
            const int change = room >= 0 ? room * wanted / growing
                                         : qMax(room, -yielding) * (wanted - least) / qMax(yielding, 1);
            m_view->setColumnWidth(column, wanted + change);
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
