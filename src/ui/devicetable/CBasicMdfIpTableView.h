#pragma once

#include "widgets/CVTTableView.h"

/// Table of the modify-IP dialog: cells can be edited, nothing sorts, no operations.
class CBasicMdfIpTableView : public CVTTableView
{
    Q_OBJECT

public:
    explicit CBasicMdfIpTableView(QWidget* parent = nullptr);

    QString btnIconPath(int, int) override { return {}; }
    QString btnTextColor(int, int) override { return {}; }

public slots:
    void onHeaderClicked(int section);
    /// Shows the text of a cell as a tooltip, unless it is a password.
    void showToolTip(const QModelIndex& index);

protected:
    void btnPressed(int, int, const QModelIndex&) override {}
    void btnHovered(int, int, const QModelIndex&) override {}

    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    /// A click chooses its row alone, as in every table. But those that begin and end an edit choose nothing,
    /// nor does any other while typed text waits to be sent: takes such a click back.
    void keepChecks(const QMouseEvent* event);
    bool isPlainClick(const QMouseEvent* event) const;

    int m_clickedRow = -1;    ///< the row of the last click; none when that was on a check box or with a key
    QList<int> m_checkedRows; ///< what is checked again after a click that chooses nothing
    bool m_hasEdits = false;  ///< before the last click
};
