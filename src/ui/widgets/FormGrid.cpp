#include "FormGrid.h"

#include <QGridLayout>
#include <QLabel>

namespace FormGrid
{

/// Label, field and the gap to the next block.
static constexpr int ColumnsPerBlock = 3;

QGridLayout* make(int blocks, QWidget* widget)
{
    auto* grid = new QGridLayout(widget);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setHorizontalSpacing(0);
    grid->setVerticalSpacing(RowGap);
    for (int block = 0; block < blocks; ++block) {
        const int column = block * ColumnsPerBlock;
        grid->setColumnMinimumWidth(column, LabelWidth);
        grid->setColumnMinimumWidth(column + 1, FieldWidth);
        grid->setColumnMinimumWidth(column + 2, block + 1 < blocks ? BlockGap : 0);
    }
    grid->setColumnStretch(blocks * ColumnsPerBlock - 1, 1);
    return grid;
}

QLabel* addField(QGridLayout* grid, int row, int block, const QString& label, QWidget* field)
{
    auto* caption = new QLabel(label);
    caption->setTextFormat(Qt::PlainText);
    caption->setMinimumHeight(FieldHeight);
    // A label that is too long for its column takes a second line, so that the fields stay in line.
    caption->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    caption->setWordWrap(true);
    caption->setContentsMargins(0, 0, 4, 0);
    grid->addWidget(caption, row, block * ColumnsPerBlock);
    grid->addWidget(field, row, block * ColumnsPerBlock + 1);
    return caption;
}

} // namespace FormGrid
