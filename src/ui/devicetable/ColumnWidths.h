#pragma once

#include <QHash>
#include <QObject>
#include <QVector>

class QTableView;

/// Shares out the width of a table among its columns, now and whenever the table changes its width.
///
/// The first column, the checks, keeps its width. The last one, the operations, fills what is left, but is
/// never cut: where the table is too narrow, it scrolls sideways. Spare width goes to the status
/// column first, then to the columns that grow. Once the user has moved the edge of a column, the widths
/// stay.
class ColumnWidths : public QObject
{
    Q_OBJECT

public:
    enum Fit {
        Given,        ///< the width is the one given
        Content,      ///< as wide as its texts, between the least and the given width
        WholeContent, ///< the same, and it doesn't shrink: its texts are never cut
    };
    struct Column {
        int width; ///< the preferred width
        int least; ///< the width that the column keeps in a narrow table
        bool isShown = true;
        Fit fit = Given;
        bool grows = true; ///< takes a share of the width that is left over
    };

    explicit ColumnWidths(QTableView* view);

    /// One entry per column of the model, which the view has by now.
    void setColumns(const QVector<Column>& columns);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void onSectionResized(int section);
    void onRowsChanged();
    /// Finds the widest text of each column that fits its content, among the first rows.
    void measureTexts();
    /// The column's entry, with its width fitted to its texts.
    Column wishOf(int column) const;
    void shareOut();
    void fillLastColumn();

    QTableView* m_view;
    QVector<Column> m_columns;
    QVector<int> m_textWidths;
    QHash<QChar, int> m_letterWidths;
    bool m_isOurs = false; ///< true while this class sets the widths, not the user
    bool m_isUserMade = false;
};
