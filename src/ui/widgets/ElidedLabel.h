#pragma once

#include <QLabel>

/// A one-line label that gives way in a layout: what no longer fits is cut, and all of it shows as tooltip.
class ElidedLabel : public QLabel
{
    Q_OBJECT

public:
    explicit ElidedLabel(QWidget* parent = nullptr);

    QSize minimumSizeHint() const override;
    /// What the label shows at its present width.
    QString shownText() const;

protected:
    bool event(QEvent* event) override;
};
