#pragma once

#include <QPushButton>

class QLineEdit;

/// The eye at the right end of a password edit: the password is readable while it is held down.
class CPswdBtn : public QPushButton
{
    Q_OBJECT

public:
    CPswdBtn(QLineEdit* edit, QWidget* parent);

    void setFramedStyle();

signals:
    /// True when the left button goes down, false when it comes up.
    void sigMouseLeftBtnPress(bool pressed);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
};
