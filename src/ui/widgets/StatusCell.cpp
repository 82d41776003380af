/*
 * Sorts status codes into a few kinds, splits the reason off a failure's text, and measures and
 * paints the resulting cell. of() builds the cell, and its kind then decides the sign and the
 * colours. height() and paint() break the lines with the same helpers, so they agree on the number
 * of lines as long as font and cell width are the same. In a lower cell, paint() squeezes the
 * remaining lines into the last one that fits.
 */
#include "StatusCell.h"

#include "WidgetHelpers.h"
#include "model/Codes.h"

#include <QPainter>
#include <QRegularExpression>

namespace
{
constexpr int LineHeight = 16;
constexpr int SignIndent = 6;
constexpr int RightMargin = 8;
constexpr int BarWidth = 160;

const QColor FailedText("#B7262D");
const QColor QuietText("#666666");
const QColor BarGround("#D8D8D8");
const QColor BarFill("#2C66C8");

int textWidth(int cellWidth)
{
    // A cell 200 wide leaves 164 for text, and a bar is never wider than this either.
    return cellWidth - StatusCell::TextIndent - RightMargin;
}

/// Breaks the text between words. Widths are rounded, so a line that fills the width exactly may not fit.
QStringList wrapped(const QString& text, const QFontMetrics& metrics, int width)
{
    QStringList lines;
    // An empty text gives no line at all. A single word that is too wide still gets a line of its
    // own, which paint() shortens.
    for (const QString& word : text.split(' ', Qt::SkipEmptyParts)) {
        if (!lines.isEmpty() && metrics.horizontalAdvance(lines.last() + ' ' + word) < width)
            lines.last() += ' ' + word;
        else
            lines.append(word);
    }
    return lines;
}

const char* signOf(StatusCell::Kind kind)
{
    switch (kind) {
    case StatusCell::Succeeded:
        return ":/images/dev_cfg_succeed.png";
    case StatusCell::Failed:
        return ":/images/dev_cfg_failed.png";
    case StatusCell::Upgradeable:
        return ":/images/upgrade_tips.png";
    // Busy and Quiet have no sign; paint() tests for null.
    default:
        return nullptr;
    }
}

void paintBar(QPainter* painter, QRectF bar, int percent)
{
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(Qt::NoPen);
    painter->setBrush(BarGround);
    painter->drawRoundedRect(bar, 2, 2);
    // Values above 100 fill the bar and no more. A bar 160 wide is filled to 40 at 25 percent.
    bar.setWidth(bar.width() * qMin(percent, 100) / 100);
    painter->setBrush(BarFill);
    painter->drawRoundedRect(bar, 2, 2);
}
} // namespace

StatusCell::Kind StatusCell::kindOf(qint64 status)
{
    switch (status) {
    case OPERATE_STATUS_LOGIN_SUCCEED:
    case OPERATE_STATUS_OPERATE_SUCCEED:
    case OPERATE_STATUS_UPGRADE_SUCCEED:
    case OPERATE_STATUS_CHN_UPGRADE_SUCCEED:
    case OPERATE_STATUS_UPLOAD_SUCCEED:
    case OPERATE_STATUS_EXPORT_SUCCEED:
    case OPERATE_STATUS_IMPORT_SUCCEED:
    case OPERATE_STATUS_MODIFY_SUCCEED:
    case OPERATE_STATUS_DOWNLOAD_SUCCEED:
    case OPERATE_STATUS_RESTART_SUCCEED:
    case OPERATE_STATUS_RESTORE_SUCCEED:
    case OPERATE_STATUS_FACTORY_RESTORE_SUCCEED:
    case OPERATE_STATUS_RELATION_CFG_SUCCEED:
        return Succeeded;
    case OPERATE_STATUS_LOGIN_FAILED:
    case OPERATE_STATUS_OPERATE_FAILED:
    case OPERATE_STATUS_UPGRADE_FAILED:
    case OPERATE_STATUS_UPGRADE_TIMEOUT:
    case OPERATE_STATUS_VERSION_MISMATCH:
    case OPERATE_STATUS_CHN_UPGRADE_FAILED:
    case OPERATE_STATUS_CHN_UPGRADE_TIMEOUT:
    case OPERATE_STATUS_UPGRADE_PREPARE_FAILED:
    case OPERATE_STATUS_UPLOAD_FAILED:
    case OPERATE_STATUS_EXPORT_FAILED:
    case OPERATE_STATUS_IMPORT_FAILED:
    case OPERATE_STATUS_MODIFY_FAILED:
    case OPERATE_STATUS_MODIFY_IP_CONFLICT:
    case OPERATE_STATUS_MODIFY_INVALID_IP:
    case OPERATE_STATUS_DOWNLOAD_FAILED:
    case OPERATE_STATUS_NOT_SUPPORT:
    case OPERATE_STATUS_LOGIN_WEAK_PSWD:
    case OPERATE_STATUS_LOGIN_TIMEOUT:
    case OPERATE_STATUS_RESTART_FAILED:
    case OPERATE_STATUS_RESTORE_FAILED:
    case OPERATE_STATUS_FACTORY_RESTORE_FAILED:
    case OPERATE_STATUS_CLOUD_EXCEPTION:
    case OPERATE_STATUS_UPGRADE_PATH_EMPTY:
    case OPERATE_STATUS_IMPORT_NAME_TOO_LONG:
    case OPERATE_STATUS_UPGRADE_FAILED_EX:
    case OPERATE_STATUS_DOWNLOAD_FAILED_EX:
    case OPERATE_STATUS_UPGRADE_LOGIN_FAILED:
    case OPERATE_STATUS_GET_CFG_FAILED:
    case OPERATE_STATUS_RELATION_CFG_FAILED:
        return Failed;
    case OPERATE_STATUS_UPGRADEABLE:
        return Upgradeable;
    case OPERATE_STATUS_NONE:
    case OPERATE_STATUS_IDLE:
    case OPERATE_STATUS_WAIT_UPGRADE:
    case OPERATE_STATUS_WAIT_DOWNLOAD:
    case OPERATE_STATUS_DOWNLOAD_ENDED:
    case OPERATE_STATUS_ALREADY_LATEST:
    case OPERATE_STATUS_UNUPGRADED:
        return Quiet;
    default:
        // A code that isn't listed above looks like work in progress, so a new code for a final
        // state has to be added to one of the lists.
        return Busy;
    }
}

StatusCell StatusCell::of(qint64 status, const QString& text)
{
    // Takes plain and full-width brackets. "Login failed (timeout)" gives "Login failed" and
    // "timeout"; the split is at the first opening bracket that has text before it, and the
    // closing one must end the text.
    static const QRegularExpression withReason(QStringLiteral(R"(^(.+?)\s*[(（](.+)[)）]\s*$)"));
    const Kind kind = kindOf(status);
    if (kind == Failed) {
        // Only failures are split; the brackets in other texts stay where they are.
        if (const QRegularExpressionMatch parts = withReason.match(text); parts.hasMatch())
            return {kind, parts.captured(1), parts.captured(2)};
    }
    return {kind, text};
}

int StatusCell::height(const QFontMetrics& metrics, int cellWidth) const
{
    const int width = textWidth(cellWidth);
    const int lines = wrapped(text, metrics, width).size() + wrapped(reason, metrics, width).size() +
                      (percent >= 0 ? 1 : 0);
    // The ordinary row has room for two lines, so three lines need 48 + 16 = 64. The bar counts as
    // a line.
    return RowHeight + qMax(0, lines - 2) * LineHeight;
}

void StatusCell::paint(QPainter* painter, const QRect& cell) const
{
    const QFontMetrics metrics = painter->fontMetrics();
    const int width = textWidth(cell.width());
    QStringList lines = wrapped(text, metrics, width);
    const int textLines = lines.size();
    lines += wrapped(reason, metrics, width);
    const int barLines = percent >= 0 ? 1 : 0;
    // The bar's line is set aside first. A cell 48 high has three lines, so two remain for text
    // beside a bar; however low the cell is, one line of text is kept.
    const int shown = qMin(lines.size(), qMax(1, cell.height() / LineHeight - barLines));
    if (shown < lines.size())
        lines[shown - 1] = lines.mid(shown - 1).join(' ');

    painter->save();
    // Text and bar are centred as one block: two lines in a cell 48 high start 8 below its top.
    QRect line(cell.left() + TextIndent, cell.top() + (cell.height() - (shown + barLines) * LineHeight) / 2,
               width, LineHeight);
    if (const char* sign = signOf(kind))
        drawIcon(painter, {cell.left() + SignIndent, line.top()}, sign, 16);
    for (int i = 0; i < shown; ++i) {
        // Lines from textLines on belong to the reason and are grey, even below a failure's red
        // text.
        painter->setPen(i >= textLines || kind == Quiet ? QuietText
                        : kind == Failed                ? FailedText
                                                        : QColor(Qt::black));
        painter->drawText(line, Qt::AlignVCenter | Qt::TextSingleLine | Qt::TextDontClip,
                          metrics.elidedText(lines[i], Qt::ElideRight, width));
        line.translate(0, LineHeight);
    }
    if (barLines > 0)
        paintBar(painter, QRect(line.left(), line.top() + 6, qMin(BarWidth, width), 4), percent);
    painter->restore();
}
