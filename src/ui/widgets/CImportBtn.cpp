#include "CImportBtn.h"

#include "CEmbedBtn.h"

#include <QLineEdit>

CImportBtn::CImportBtn(QLineEdit* host)
{
    setText(tr("Browse"));
    setFixedSize(80, 30);
    CEmbedBtn::embed(this, host);
    setFocusPolicy(Qt::TabFocus);
    QWidget::setTabOrder(host, this);
    host->setTextMargins(0, 1, width(), 1);
}

#include "moc_CImportBtn.cpp"
