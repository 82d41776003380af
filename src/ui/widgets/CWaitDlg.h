#pragma once

#include <QDialog>

/// A busy ring without frame or background. Only the window that opened it can close it.
class CWaitDlg : public QDialog
{
    Q_OBJECT

public:
    explicit CWaitDlg(QWidget* parent = nullptr);

protected:
    void showEvent(QShowEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
};
