#pragma once

#include <QComboBox>

/// Combo box that reports left clicks before its list opens.
class CClickComboBox : public QComboBox
{
    Q_OBJECT

public:
    explicit CClickComboBox(QWidget* parent = nullptr);

signals:
    void clicked();

protected:
    void mousePressEvent(QMouseEvent* event) override;
};
