/*
 * Declares a thin wrapper that repeats part of the interface of the check box it holds, so that
 * callers can use it much like the box itself.
 */
#pragma once

#include <QWidget>

class QCheckBox;

/// Check box centred in its cell. No page shows it.
class CustomCenterCheck : public QWidget
{
    Q_OBJECT

public:
    explicit CustomCenterCheck(QWidget* parent = nullptr);

    void setChecked(bool checked);
    bool isChecked() const;
    void setTristate(bool tristate);
    bool isTristate() const;
    Qt::CheckState checkState() const;
    void setCheckState(Qt::CheckState state);
    void setCheckBoxMinimumSize(int width, int height);
    void setCheckBoxMaximumSize(int width, int height);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

signals:
    void clicked();
    void clicked(bool checked);
    void toggled(bool checked);

private:
    // A child of this widget, which deletes it; created in the constructor and not replaced.
    QCheckBox* m_checkBox;
};
