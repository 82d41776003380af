#pragma once

#include <QMetaType>
#include <QString>

class QFontMetrics;
class QPainter;
class QRect;

/// What the status column of any table shows of one device. A model hands it over for
/// CVTTableModel::StatusCellRole, and CVTNoFocusDelegate paints it.
struct StatusCell {
    enum Kind {
        Busy,  ///< black, without a sign
        Quiet, ///< grey: waiting, or nothing to tell
        Succeeded,
        Failed,
        Upgradeable,
    };
    /// Where the text starts in the cell, and the header's text above it.
    static constexpr int TextIndent = 28;
    static constexpr int RowHeight = 48;

    /// How an OPERATE_STATUS_E looks.
    static Kind kindOf(qint64 status);
    /// The cell for a status and its text. What a failure's text has in brackets at its end is the reason.
    static StatusCell of(qint64 status, const QString& text);

    /// The height that the row needs: texts wrap, and each line beyond two adds to it.
    int height(const QFontMetrics& metrics, int cellWidth) const;
    /// Paints in the painter's font. Lines that don't fit into the cell are left out.
    void paint(QPainter* painter, const QRect& cell) const;

    Kind kind = Quiet;
    QString text;
    QString reason = {}; ///< of a failure, below the text
    int percent = -1;    ///< from 0 on, a bar stands below the text
};

Q_DECLARE_METATYPE(StatusCell)
