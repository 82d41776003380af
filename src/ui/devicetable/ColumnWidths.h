#pragma once

#include <QObject>
#include <QVector>

class QTableView;

/// Shares out the room of a table among its columns, now and whenever the table changes its width.
///
/// The first column, the checks, keeps its width. The last one, the operations, fills what is left, but is
/// never cut: where there is too little room, the table scrolls sideways. Once the user has moved the edge of
/// a column, the widths are his.
class ColumnWidths : public QObject
{
    Q_OBJECT

public:
    struct Column {
        int width; ///< where there is just enough room
        int least; ///< what the column keeps where there is too little
        bool isShown = true;
    };

    explicit ColumnWidths(QTableView* view);

    /// One entry per column of the model.
    void setColumns(const QVector<Column>& columns);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void onSectionResized(int section);
    void shareOut();
    void fillLastColumn();

    QTableView* m_view;
    QVector<Column> m_columns;
    bool m_isOurs = false; ///< the widths change because we change them
    bool m_isUserMade = false;
};
