#pragma once

#include "widgets/CTableHeaderView.h"

/// Header of the device table. A button at its right end offers the choice of columns.
class CBasicTableHeaderView : public CTableHeaderView
{
    Q_OBJECT

public:
    explicit CBasicTableHeaderView(Qt::Orientation orientation, QWidget* parent = nullptr);

signals:
    void sigFilterBtnClicked();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void paintSection(QPainter* painter, const QRect& rect, int logicalIndex) const override;
};
