#pragma once

#include "widgets/CVTTableView.h"

/// Table over a CMtnTableModel, with four buttons in each row. The receiver of their signals reads the
/// checked rows itself. No page shows it.
class CMtnTableView : public CVTTableView
{
    Q_OBJECT

public:
    enum Button { BtnDetails = 0, BtnMaintenance = 5, BtnRestart = 6, BtnCloud = 7 };

    explicit CMtnTableView(QWidget* parent = nullptr);

    QString btnIconPath(int row, int btnId) override;
    QString btnTextColor(int, int) override { return {}; }

signals:
    void sigDetails();
    void sigDevmtnDlg();
    void sigRestart();
    void sigCloudServe();

protected:
    void btnPressed(int x, int y, const QModelIndex& index) override;
    void btnHovered(int x, int y, const QModelIndex& index) override;
};
