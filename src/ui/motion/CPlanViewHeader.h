#pragma once

#include <QHeaderView>

/// The hour axis above the bars of the arming schedule.
class CPlanViewHeader : public QHeaderView
{
public:
    static constexpr int Height = 30;

    explicit CPlanViewHeader(QWidget* parent);

protected:
    void paintSection(QPainter* painter, const QRect& rect, int section) const override;
};
