#pragma once

#include <QString>

class QGridLayout;
class QLabel;
class QWidget;

/// The grid that all settings forms stand on. A block is a label and its field; blocks stand side by side.
namespace FormGrid
{

constexpr int LabelWidth = 144;
constexpr int FieldWidth = 176;
constexpr int BlockWidth = LabelWidth + FieldWidth;
constexpr int HalfFieldWidth = 81; ///< of two values in one field, or of a number with its range
constexpr int BlockGap = 24;
constexpr int FieldHeight = 30;
constexpr int RowGap = 8;
constexpr int SideMargin = 24;
constexpr int TopMargin = 16;
constexpr int ButtonBarHeight = 50;
constexpr int LeastButtonWidth = 80;

/// An empty grid of so many blocks, without margins. It becomes the layout of the widget, if one is given.
QGridLayout* make(int blocks, QWidget* widget = nullptr);
/// Puts a field and a new label for it into a block of a row, both counted from 0. Returns the label.
QLabel* addField(QGridLayout* grid, int row, int block, const QString& label, QWidget* field);

} // namespace FormGrid
