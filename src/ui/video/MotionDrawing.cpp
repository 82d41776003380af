#include "MotionDrawing.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace
{

constexpr int Columns = 22;
constexpr int Rows = 18;
static_assert(sizeof KAVRIX_MOTION_GRID_S::cells == Rows * Columns * sizeof(uint16_t), "another grid");

uint32_t toShare(int pixels, int length)
{
    return length > 0 ? uint32_t(float(qint64(pixels) * 10000) / float(length)) : 0;
}

/// The range of cells that a range of pixels touches; both ends count.
std::pair<int, int> span(int from, int to, int length, int count)
{
    const float size = float(length) / float(count);
    const auto holding = [=](int cell, int value) {
        while (cell + 1 < count && float(value) > float(cell + 1) * size)
            ++cell;
        return cell;
    };
    const int first = holding(0, std::min(from, to));
    return {first, holding(first, std::max(from, to))};
}

int cellUnder(int value, int length, int count)
{
    const float size = float(length) / float(count);
    int cell = 0;
    while (cell + 1 < count && float(value) >= float(cell + 1) * size)
        ++cell;
    return cell;
}

} // namespace

void drawMotionArea(KAVRIX_MOTION_AREA_ENTRY_S& area, const QPoint& from, const QPoint& to,
                    const QSize& picture)
{
    area.left = toShare(from.x(), picture.width());
    area.top = toShare(from.y(), picture.height());
    area.right = toShare(to.x(), picture.width());
    area.bottom = toShare(to.y(), picture.height());
}

void orderEdges(KAVRIX_MOTION_AREA_ENTRY_S& area)
{
    if (area.right < area.left)
        std::swap(area.left, area.right);
    if (area.bottom < area.top)
        std::swap(area.top, area.bottom);
}

MotionCell motionCellAt(const QPoint& point, const QSize& picture)
{
    return {cellUnder(point.x(), picture.width(), Columns), cellUnder(point.y(), picture.height(), Rows)};
}

void fillMotionCells(KAVRIX_MOTION_GRID_S& grid, const QPoint& from, const QPoint& to, const QSize& picture,
                     bool detects)
{
    const auto [left, right] = span(from.x(), to.x(), picture.width(), Columns);
    const auto [top, bottom] = span(from.y(), to.y(), picture.height(), Rows);
    for (int row = top; row <= bottom; ++row)
        std::fill(std::next(grid.cells[row], left), std::next(grid.cells[row], right + 1), uint16_t(detects));
}
