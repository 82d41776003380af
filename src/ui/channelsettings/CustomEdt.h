#pragma once

#include "widgets/CVTLineEdit.h"

/// The field of an access code that the device may not tell. It then holds a dummy, which typing replaces as
/// a whole.
class CustomEdt : public CVTLineEdit
{
public:
    explicit CustomEdt(QWidget* parent = nullptr);

    /// Shows the dummy in place of an empty code.
    void showCode(const QString& code);

protected:
    void focusInEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    // The mouse gives the focus and no more.
    void mousePressEvent(QMouseEvent*) override {}
    void mouseMoveEvent(QMouseEvent*) override {}
    void mouseReleaseEvent(QMouseEvent*) override {}
};
