#pragma once

#include <QHeaderView>

/// Header of every CVTTableView. Each text starts where the texts of its cells start, the check column has a
/// box that tells whether all, some or no rows are checked, and the sort arrow stays with the column that the
/// rows are sorted by.
class CTableHeaderView : public QHeaderView
{
    Q_OBJECT

public:
    explicit CTableHeaderView(Qt::Orientation orientation, QWidget* parent = nullptr);

    /// Whether long headings break into two lines.
    bool hasTwoLines() const;
    /// The width below which the heading of the section is cut.
    int leastWidth(int section) const;

protected:
    void paintSection(QPainter* painter, const QRect& rect, int logicalIndex) const override;
    QSize sectionSizeFromContents(int logicalIndex) const override;
    /// Treats a double click as two clicks.
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    bool isSortable(int section) const;
    void keepSortIndicator(int section, Qt::SortOrder order);

    int m_sortSection = -1;
    Qt::SortOrder m_sortOrder = Qt::AscendingOrder;
};
