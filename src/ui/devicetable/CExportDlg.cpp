#include "CExportDlg.h"

#include <QHBoxLayout>

CExportDlg::CExportDlg(QWidget* parent) : QDialog(parent)
{
    setObjectName("CExportDlg");
    setWindowTitle(tr("Export"));
    resize(638, 361);
    auto* layout = new QHBoxLayout(this);
    layout->setSpacing(6);
    layout->setContentsMargins(11, 11, 11, 11);
}

#include "moc_CExportDlg.cpp"
