#pragma once

#include "CCustomUgdTableView.h"

/// Table over a COnlineUgdDlgTableModel. A device's row opens and closes by its expander and the arrow keys.
class COnlineUgdDlgTableView : public CCustomUgdTableView
{
    Q_OBJECT

public:
    explicit COnlineUgdDlgTableView(QWidget* parent = nullptr);

signals:
    void expand_row(int row);

protected:
    /// For a cell that has an expander; x counts from its left edge.
    virtual bool isOnExpander(const QModelIndex& cell, int x) const;

    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    int expandState(int row) const;
    /// False when the mouse is not on an expander.
    bool pressExpander(const QMouseEvent* event);

    bool m_isOnExpander = false; ///< the button that is down was pressed there
};
