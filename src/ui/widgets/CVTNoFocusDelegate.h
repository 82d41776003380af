#pragma once

#include "TableType.h"

#include <QStyledItemDelegate>

class QTableView;

/// Paints the cells of every table over a CVTTableModel: text, the line under it, and the special cells of
/// the table type, such as the operation buttons. It tells a CVTTableView where the buttons of a row are.
class CVTNoFocusDelegate : public QStyledItemDelegate
{
    Q_OBJECT

public:
    /// Operation buttons; CVTTableView's hooks know them by these ids.
    enum Button {
        BtnDetails = 0,
        BtnWeb = 4,
        BtnCloud = 7,
        BtnEdit = 10,
        BtnRetryDownload = 11,
        BtnRetryUpgrade = 12,
        BtnDelete = 13,
        BtnSwitchProject = 14,
        BtnPreview = 15,
    };

    /// What CVTTableModel::CellKindRole answers in the upgrade tables; other kinds are plain text.
    enum CellKind { CellTree = 1, CellAddress = 2, CellRetry = 8, CellStatus = 9 };

    /// Where the text starts in a cell, and the header's text above it.
    static constexpr int TextIndent = 20;

    /// Special cells are switched on only for the solution and upgrade device tables; see setCustomPaint().
    CVTNoFocusDelegate(QTableView* view, int tableType, QObject* parent);
    /// The delegate reads the rows through the view's model; the list itself is left alone.
    template <class Row>
    CVTNoFocusDelegate(QTableView* view, QList<Row>* /*rows*/, int tableType, QObject* parent)
        : CVTNoFocusDelegate(view, tableType, parent)
    {
        m_customPaint = true;
    }

    /// Switches the special cells of the table type on or off.
    void setCustomPaint(bool customPaint) { m_customPaint = customPaint; }

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override;
    /// A status cell asks for the height that its wrapped texts need.
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;

    /// The button that repeats what failed in this upgrade status; -1 when there is nothing to repeat.
    static int retryButton(qint64 upgradeStatus);

protected:
    /// The checked rows are shaded, not the selected ones, unless the table has no checks.
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override;
    QTableView* view() const { return m_view; }
    /// One line of 12 px text, vertically centred, that ends in "…" where it doesn't fit.
    static void drawText(QPainter* painter, const QRect& rect, const QString& text);
    /// Draws the buttons side by side and tells the view where they are.
    void drawButtons(QPainter* painter, const QRect& cell, const QModelIndex& index,
                     const QList<int>& buttons) const;

private:
    /// False when the cell is to get the ordinary text.
    bool paintSpecialCell(QPainter* painter, const QRect& cell, const QModelIndex& index) const;
    void paintTreeCell(QPainter* painter, const QRect& cell, const QModelIndex& index) const;
    static bool paintStatusCell(QPainter* painter, const QRect& cell, const QModelIndex& index);
    QList<int> operationButtons(const QModelIndex& index) const;
    bool isMarkedVersion(const QModelIndex& index) const;

    QTableView* m_view;
    int m_tableType;
    bool m_customPaint;
};
