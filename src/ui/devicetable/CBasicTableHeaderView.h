#pragma once

#include <QHeaderView>

/// Header of the device table. A button at its right end offers the choice of columns.
class CBasicTableHeaderView : public QHeaderView
{
    Q_OBJECT

public:
    explicit CBasicTableHeaderView(Qt::Orientation orientation, QWidget* parent = nullptr);

signals:
    void sigFilterBtnClicked();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void paintSection(QPainter* painter, const QRect& rect, int logicalIndex) const override;

private:
    void keepSortIndicator(int section, Qt::SortOrder order);

    int m_sortSection = 0;
    Qt::SortOrder m_sortOrder = Qt::AscendingOrder;
};
