#include "CustomEdt.h"

#include "model/Records.h"

CustomEdt::CustomEdt(QWidget* parent) : CVTLineEdit(parent)
{
    setInputType(Password, 32, 1);
    setPwdEyeEnabled(true);
    showCode({});
}

void CustomEdt::showCode(const QString& code)
{
    // The factory's password is no secret, unlike the one that the user has had remembered.
    setText(code.isEmpty() ? CUISearchModeBean().m_strPassword : code);
}

void CustomEdt::focusInEvent(QFocusEvent* event)
{
    selectAll();
    CVTLineEdit::focusInEvent(event);
}

void CustomEdt::keyPressEvent(QKeyEvent* event)
{
    // An arrow key would leave the cursor inside the dummy.
    if (!isModified())
        selectAll();
    CVTLineEdit::keyPressEvent(event);
}
