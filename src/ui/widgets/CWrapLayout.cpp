#include "CWrapLayout.h"

#include <QBoxLayout>
#include <QWidget>

namespace
{
constexpr int LineGap = 6;

bool isStretch(QLayoutItem* item)
{
    return item->spacerItem() && item->expandingDirections() & Qt::Horizontal;
}
} // namespace

CWrapLayout::CWrapLayout(QWidget* parent) : QLayout(parent)
{
    setContentsMargins(0, 0, 0, 0);
    setSpacing(8);
}

CWrapLayout::~CWrapLayout()
{
    qDeleteAll(m_items);
}

void CWrapLayout::wrap(QBoxLayout* row)
{
    QList<QLayoutItem*> items;
    while (row->count() > 0)
        items.append(row->takeAt(0));
    auto* lines = new CWrapLayout;
    lines->setSpacing(qMax(0, row->spacing()));
    row->addLayout(lines);
    for (QLayoutItem* item : qAsConst(items)) {
        if (item->layout())
            lines->addChildLayout(item->layout());
        lines->addItem(item);
    }
}

void CWrapLayout::addItem(QLayoutItem* item)
{
    m_items.append(item);
    invalidate();
}

int CWrapLayout::count() const
{
    return m_items.size();
}

QLayoutItem* CWrapLayout::itemAt(int index) const
{
    return m_items.value(index);
}

QLayoutItem* CWrapLayout::takeAt(int index)
{
    return index >= 0 && index < m_items.size() ? m_items.takeAt(index) : nullptr;
}

Qt::Orientations CWrapLayout::expandingDirections() const
{
    return Qt::Horizontal;
}

bool CWrapLayout::hasHeightForWidth() const
{
    return true;
}

int CWrapLayout::heightForWidth(int width) const
{
    const QMargins margins = contentsMargins();
    int height = -LineGap;
    for (const Line& line : linesFor(width - margins.left() - margins.right()))
        height += LineGap + line.size.height();
    return height + margins.top() + margins.bottom();
}

QSize CWrapLayout::sizeHint() const
{
    return linesFor(QWIDGETSIZE_MAX).first().size.grownBy(contentsMargins());
}

QSize CWrapLayout::minimumSize() const
{
    QSize size(0, 0);
    for (const Line& line : linesFor(0))
        size = size.expandedTo(line.size);
    return size.grownBy(contentsMargins());
}

void CWrapLayout::setGeometry(const QRect& rect)
{
    QLayout::setGeometry(rect);
    const QRect place = contentsRect();
    int y = place.top() + qMax(0, rect.height() - heightForWidth(rect.width())) / 2;
    for (const Line& line : linesFor(place.width())) {
        int x = place.left();
        for (QLayoutItem* item : line.items) {
            if (isStretch(item)) {
                x += qMax(0, place.width() - line.size.width()) / line.stretches;
                continue;
            }
            const QSize size = item->sizeHint();
            item->setGeometry({QPoint(x, y + (line.size.height() - size.height()) / 2), size});
            x += size.width() + spacing();
        }
        y += line.size.height() + LineGap;
    }
}

QList<CWrapLayout::Line> CWrapLayout::linesFor(int width) const
{
    QList<Line> lines{Line()};
    for (QLayoutItem* item : m_items) {
        if (isStretch(item)) {
            ++lines.last().stretches;
        } else if (item->isEmpty() && !item->spacerItem()) {
            continue;
        } else {
            const QSize size = item->sizeHint();
            if (const int used = lines.last().size.width();
                used > 0 && used + spacing() + size.width() > width)
                lines.append(Line());
            QSize& line = lines.last().size;
            line = {line.width() + (line.width() > 0 ? spacing() : 0) + size.width(),
                    qMax(line.height(), size.height())};
        }
        lines.last().items.append(item);
    }
    return lines;
}

#include "moc_CWrapLayout.cpp"
