#pragma once

#include <QLineEdit>

/// One of the four boxes of an IPv4 address: takes 0 to 255. "." goes on to the next box, Backspace in an
/// empty box back to the one before.
class IpPartLineEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit IpPartLineEdit(QWidget* parent = nullptr);

    IpPartLineEdit* m_pNextPart = nullptr;
    IpPartLineEdit* m_pPrevPart = nullptr;

protected:
    void focusInEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
};
