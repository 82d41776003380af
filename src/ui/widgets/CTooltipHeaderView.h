#pragma once

#include "CTableHeaderView.h"

/// Table header with a tooltip for each section: the model's text for row 0 under Qt::UserRole + 4.
class CTooltipHeaderView : public CTableHeaderView
{
    Q_OBJECT

public:
    explicit CTooltipHeaderView(Qt::Orientation orientation, QWidget* parent = nullptr);

protected:
    bool viewportEvent(QEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent* event) override;
};
