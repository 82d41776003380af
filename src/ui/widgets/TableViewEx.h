#pragma once

#include "CVTTableView.h"

/// Table with two fixed buttons in column 10: configure the device, open its web page. No page shows it.
class TableViewEx : public CVTTableView
{
    Q_OBJECT

public:
    explicit TableViewEx(QWidget* parent = nullptr);

    QString btnIconPath(int row, int btnId) override;
    QString btnTextColor(int row, int btnId) override;

signals:
    void sigOpenCfgDlg();
    void sigRemote();

protected:
    void btnPressed(int x, int y, const QModelIndex& index) override;
    void btnHovered(int x, int y, const QModelIndex& index) override;
};
