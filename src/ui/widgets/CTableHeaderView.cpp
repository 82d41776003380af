/*
 * Paints table headers with a check box or a text of one or two lines and a sort arrow, and keeps
 * the arrow off columns that can't be sorted. Text, check state and, with a CVTTableModel,
 * sortability come from the model. The size methods use the same indents and arrow sizes as
 * paintSection(), so a change to one has to be made in the others.
 */
#include "CTableHeaderView.h"

#include "CVTNoFocusDelegate.h"
#include "CVTTableModel.h"
#include "StatusCell.h"
#include "WidgetHelpers.h"

#include <QMouseEvent>
#include <QPainter>

namespace
{
constexpr int Height = 36;
constexpr int TwoLineHeight = 44;
constexpr int LineHeight = 16;
constexpr int BoxSize = 16;
constexpr int BoxLeft = 3; ///< in line with the boxes of the rows
constexpr int ArrowSize = 8;
constexpr int ArrowGap = 4;

const QColor Ground("#FAFAFA");
const QColor Rule("#E7E7E7");
const QColor Text("#666666");

const char* boxImage(int state)
{
    return state == Qt::Checked            ? ":/style/check-on.png"
           : state == Qt::PartiallyChecked ? ":/style/check-some.png"
                                           : ":/style/check-off.png";
}

/// A text that is too long breaks at a blank, in a header that is high enough.
QStringList linesOf(QString text, const QFontMetrics& metrics, const QRect& place)
{
    if (place.height() >= TwoLineHeight && !text.contains('\n')) {
        // Starts behind the end, so a text that fits stays whole. Otherwise it steps back a blank
        // at a time: if "Last Online" fits but "Last Online Time" does not, it goes from 16 to 11
        // and "Time" gets the second line. It stops at the first word even if that is too wide;
        // the painter then shortens it.
        int blank = text.size();
        while (metrics.horizontalAdvance(text.left(blank)) > place.width() && text.left(blank).contains(' '))
            blank = text.lastIndexOf(' ', blank - 1);
        if (blank < text.size())
            text[blank] = '\n';
    }
    return text.split('\n');
}
} // namespace

CTableHeaderView::CTableHeaderView(Qt::Orientation orientation, QWidget* parent)
    : QHeaderView(orientation, parent)
{
    setSectionsClickable(true);
    setStretchLastSection(true);
    setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    connect(this, &QHeaderView::sortIndicatorChanged, this, &CTableHeaderView::keepSortIndicator);
}

void CTableHeaderView::paintSection(QPainter* painter, const QRect& rect, int logicalIndex) const
{
    if (!model())
        return;
    painter->fillRect(rect, Rule);
    // One pixel of the rule colour stays free at the top and at the bottom.
    painter->fillRect(rect.adjusted(0, 1, 0, -1), Ground);

    const QVariant check = model()->headerData(logicalIndex, orientation(), Qt::CheckStateRole);
    // A section with a check state shows its box and no text.
    if (check.isValid()) {
        drawIcon(painter, {rect.left() + BoxLeft, rect.top() + (rect.height() - BoxSize) / 2},
                 boxImage(check.toInt()), BoxSize);
        return;
    }

    const auto* rows = qobject_cast<const CVTTableModel*>(model());
    const bool isStatus = rows && rows->statusColumn() == logicalIndex;
    QRect place = rect.adjusted(isStatus ? StatusCell::TextIndent : CVTNoFocusDelegate::TextIndent, 0, 0, 0);
    if (isSortIndicatorShown() && sortIndicatorSection() == logicalIndex && isSortable(logicalIndex)) {
        // In a section from 0 to 99 the arrow covers 92 to 99 and the text ends at 87, which
        // leaves the gap of 4.
        place.setRight(rect.right() - ArrowSize - ArrowGap);
        drawIcon(painter, {rect.right() + 1 - ArrowSize, rect.center().y() - ArrowSize / 2},
                 sortIndicatorOrder() == Qt::AscendingOrder ? ":/style/sort-up.png" : ":/style/sort-down.png",
                 ArrowSize);
    }

    const QString text = model()->headerData(logicalIndex, orientation()).toString().trimmed();
    const QStringList lines = linesOf(text, fontMetrics(), place);
    // Centres the lines as a block: two lines in a height of 44 start 6 below the top.
    QRect line(place.left(), place.top() + (place.height() - lines.size() * LineHeight) / 2, place.width(),
               LineHeight);
    painter->setFont(font());
    painter->setPen(Text);
    for (const QString& part : lines) {
        painter->drawText(line, Qt::AlignVCenter | Qt::TextDontClip,
                          fontMetrics().elidedText(part, Qt::ElideRight, line.width()));
        line.translate(0, LineHeight);
    }
}

QSize CTableHeaderView::sectionSizeFromContents(int logicalIndex) const
{
    if (!model())
        return {0, Height};
    const QString text = model()->headerData(logicalIndex, orientation()).toString().trimmed();
    // Room for the arrow is counted even while it is not shown, so sorting by the column later
    // doesn't shorten its text.
    return {CVTNoFocusDelegate::TextIndent + fontMetrics().size(0, text).width() + ArrowGap + ArrowSize + 1,
            text.contains('\n') ? TwoLineHeight : Height};
}

bool CTableHeaderView::hasTwoLines() const
{
    // The owner turns on two lines by setting the minimum height to 44 or more.
    return minimumHeight() >= TwoLineHeight;
}

int CTableHeaderView::leastWidth(int section) const
{
    // Needs a model to be set, unlike the methods above.
    const QString text = model()->headerData(section, orientation()).toString().trimmed();
    const QFontMetrics metrics = fontMetrics();
    int width = metrics.size(0, text).width();
    if (hasTwoLines()) {
        // Tries a break at each blank and keeps the narrowest result: "Last Online Time" is
        // measured as "Last" over "Online Time" and as "Last Online" over "Time".
        for (int blank = text.indexOf(' '); blank >= 0; blank = text.indexOf(' ', blank + 1))
            width = qMin(width, metrics.size(0, QString(text).replace(blank, 1, '\n')).width());
    }
    const bool hasArrow = isSortIndicatorShown() && sortIndicatorSection() == section;
    return CVTNoFocusDelegate::TextIndent + width + 1 + (hasArrow ? ArrowGap + ArrowSize : 0);
}

void CTableHeaderView::mouseDoubleClickEvent(QMouseEvent* event)
{
    // The split cursor means the mouse is on a section's edge, where Qt's own double click is
    // kept. Elsewhere the second of two quick clicks counts as a press, so it sorts again.
    if (cursor().shape() == Qt::SplitHCursor)
        QHeaderView::mouseDoubleClickEvent(event);
    else
        mousePressEvent(event);
}

bool CTableHeaderView::isSortable(int section) const
{
    const auto* rows = qobject_cast<const CVTTableModel*>(model());
    // Other models have no say in this, so each of their sections counts as sortable.
    return !rows || rows->isSortable(section);
}

void CTableHeaderView::keepSortIndicator(int section, Qt::SortOrder order)
{
    // A negative section means that no arrow is shown, and is remembered like a sortable one.
    if (section < 0 || isSortable(section)) {
        m_sortSection = section;
        m_sortOrder = order;
    } else {
        // Qt has already moved the arrow. If column 2 was sorted and 5 can't be, it goes back to
        // 2, with signals blocked so that the return is not announced as a new sort.
        const QSignalBlocker blocker(this);
        setSortIndicator(m_sortSection, m_sortOrder);
    }
}

#include "moc_CTableHeaderView.cpp"
