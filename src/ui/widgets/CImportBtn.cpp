#include "CImportBtn.h"

#include "CEmbedBtn.h"

#include <QLineEdit>

CImportBtn::CImportBtn(QLineEdit* host)
{
    setText(tr("Browse"));
    setFixedSize(80, 30);
    CEmbedBtn::embed(this, host);
    setFocusPolicy(Qt::TabFocus);
    // Tab reaches the button where its edit stands. Qt orders only widgets that take the focus.
    const Qt::FocusPolicy policy = host->focusPolicy();
    host->setFocusPolicy(Qt::TabFocus);
    setTabOrder(host, this);
    host->setFocusPolicy(policy);
    host->setTextMargins(0, 1, width(), 1);
}

#include "moc_CImportBtn.cpp"
