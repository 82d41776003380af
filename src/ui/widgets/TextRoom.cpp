#include "TextRoom.h"

#include "CTableHeaderView.h"
#include "FormGrid.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTableView>

static int widthOf(const QWidget* widget, const QString& text)
{
    widget->ensurePolished();
    return widget->fontMetrics().horizontalAdvance(text);
}

static void widen(QWidget* widget, int width)
{
    widget->setMaximumWidth(qMax(widget->maximumWidth(), width));
    widget->setMinimumWidth(qMax(widget->minimumWidth(), width));
}

int sidePageWidth(const QWidget* widget, const QString& title)
{
    constexpr int margins = 33;
    widget->ensurePolished();
    QFont bold = widget->font();
    bold.setBold(true);
    return QFontMetrics(bold).horizontalAdvance(title) + margins;
}

void widenForPageButtons(QWidget* menu)
{
    for (const QPushButton* button : menu->findChildren<QPushButton*>())
        widen(menu, sidePageWidth(button, button->text()));
}

void widenForPlaceholder(QLineEdit* edit)
{
    constexpr int marginsAndButton = 48;
    widen(edit, widthOf(edit, edit->placeholderText()) + marginsAndButton);
}

int widenLabels(const QList<QLabel*>& labels)
{
    int width = FormGrid::LabelWidth;
    for (const QLabel* label : labels)
        width = qMax(width, widthOf(label, label->text()) + FormGrid::RowGap);
    for (QLabel* label : labels)
        widen(label, width);
    return width;
}

void widenForEntries(QComboBox* combo)
{
    constexpr int marginsAndArrow = 38;
    for (int entry = 0; entry < combo->count(); ++entry)
        widen(combo, widthOf(combo, combo->itemText(entry)) + marginsAndArrow);
}

void widenForHeadings(QTableView* table)
{
    constexpr int plainMargins = 10;
    const QHeaderView* header = table->horizontalHeader();
    const auto* ownHeader = qobject_cast<const CTableHeaderView*>(header);
    header->ensurePolished();
    // The first column holds the checks.
    for (int column = 1; column < header->count(); ++column) {
        const QString heading = table->model()->headerData(column, Qt::Horizontal).toString();
        const int needed =
            ownHeader ? ownHeader->leastWidth(column) : widthOf(header, heading) + plainMargins;
        if (needed > table->columnWidth(column))
            table->setColumnWidth(column, needed);
    }
}
