#include "CustomEdt.h"

#include "model/Records.h"

CustomEdt::CustomEdt(QWidget* parent) : CVTLineEdit(parent)
{
    setInputType(Password, 32, 1);
    setPwdEyeEnabled(true);
    // The factory's password is no secret, unlike the one that the user has had remembered.
    setText(CUISearchModeBean().m_strPassword);
}

void CustomEdt::focusInEvent(QFocusEvent* event)
{
    selectAll();
    CVTLineEdit::focusInEvent(event);
}

void CustomEdt::mousePressEvent(QMouseEvent*)
{
}
