#pragma once

#include <QPersistentModelIndex>
#include <QTreeView>

class TreeItem;

/// View of the check-box tree: toggles checks, lets them follow the selection and reports the row buttons.
/// No page shows it.
class TreeViewEx : public QTreeView
{
    Q_OBJECT

public:
    explicit TreeViewEx(QWidget* parent = nullptr);

    TreeItem* currentItem() const;

signals:
    /// A press on an item; 0 when it hit none of its buttons.
    void onClickButton(int btnId, QModelIndex& index);
    /// A release, with the button and the item of the press before it.
    void onClickButtonUp(int btnId, QModelIndex& index);
    void mouse_over_button(int btnId);
    void mouse_double_click(const QModelIndex& index);

public slots:
    void on_collapsed(const QModelIndex& index);
    void on_expanded(const QModelIndex& index);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    /// Shows where the keyboard is by selecting the current row.
    void focusInEvent(QFocusEvent* event) override;

private:
    int m_nPressBtn = 0;              ///< id of the button under the last press
    QPersistentModelIndex m_idxPress; ///< the row of that press, as long as it exists
};
