#pragma once

#include "widgets/CVTTableView.h"

class CAdvTableModel;

/// Table over a CAdvTableModel: each row can be added, get a new password or show its web page. No page shows
/// it.
class CAdvTableView : public CVTTableView
{
    Q_OBJECT

public:
    enum Button { BtnWeb = 4, BtnAdd = 8, BtnResetPassword = 9 };

    explicit CAdvTableView(QWidget* parent = nullptr);

    /// Only keeps the model for the owner; setModel() shows it.
    void setTableModel(CAdvTableModel* model) { m_tableModel = model; }
    CAdvTableModel* getTableModel() const { return m_tableModel; }

    QString btnIconPath(int row, int btnId) override;
    QString btnTextColor(int row, int btnId) override;

signals:
    void sigAdds(int row);
    void sigResetPassword(int row);
    void sigRemote();

protected:
    void btnPressed(int x, int y, const QModelIndex& index) override;
    void btnHovered(int x, int y, const QModelIndex& index) override;

private:
    /// -1 beside the buttons, and for "Add" on a device that was added.
    int buttonAt(int x, const QModelIndex& index) const;

    CAdvTableModel* m_tableModel = nullptr;
};
