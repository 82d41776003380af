#pragma once

#include <QDialog>

/// An empty dialog titled "Export". No page shows it: exports only ask for their file.
class CExportDlg : public QDialog
{
    Q_OBJECT

public:
    explicit CExportDlg(QWidget* parent = nullptr);
};
