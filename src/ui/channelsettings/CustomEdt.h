#pragma once

#include "widgets/CVTLineEdit.h"

/// The field of an access code that the device doesn't tell. It holds a dummy, which typing replaces as a
/// whole.
class CustomEdt : public CVTLineEdit
{
public:
    explicit CustomEdt(QWidget* parent = nullptr);

protected:
    void focusInEvent(QFocusEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
};
