#pragma once

#include "widgets/CVTTableView.h"

/// The table of the project dialog, with buttons to edit, delete and switch to each project.
class CProjectTableView : public CVTTableView
{
    Q_OBJECT

public:
    explicit CProjectTableView(QWidget* parent = nullptr);

    QString btnIconPath(int row, int btnId) override;
    QString btnTextColor(int row, int btnId) override;

signals:
    void sigEdit(const QModelIndex& index);
    /// A row's delete icon was clicked. That row is the only checked one by then.
    void sigDelete();
    void sigChange(int row);

protected:
    void btnPressed(int x, int y, const QModelIndex& index) override;
    void btnHovered(int x, int y, const QModelIndex& index) override;

private:
    /// Id of the operation button there; -1 for none.
    int btnAt(int x, const QModelIndex& index) const;
};
