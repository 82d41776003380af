#pragma once

#include "KavrixSDK.h"

#include <QPoint>
#include <QSize>

// What the mouse draws over a picture, written into the records of the motion detection.

/// An area from one point to the other, which may lie left of the first or above it.
void drawMotionArea(KAVRIX_MOTION_AREA_ENTRY_S& area, const QPoint& from, const QPoint& to,
                    const QSize& picture);
/// Devices want left before right and top before bottom.
void orderEdges(KAVRIX_MOTION_AREA_ENTRY_S& area);

struct MotionCell {
    int column = 0;
    int row = 0;
};
/// The cell under the mouse. A border belongs to the cell at its right, or below it.
MotionCell motionCellAt(const QPoint& point, const QSize& picture);
/// Every cell between two points. A border belongs to the cell at its left, or above it.
void fillMotionCells(KAVRIX_MOTION_GRID_S& grid, const QPoint& from, const QPoint& to, const QSize& picture,
                     bool detects);
