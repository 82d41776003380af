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

void CImportBtn::setBorderStyle()
{
    setFixedSize(30, 80);
    setStyleSheet("border:1px solid #E1E1E1");
}

#include "moc_CImportBtn.cpp"
