#pragma once

#include <QList>
#include <QStringList>

// Tables that people open in a spreadsheet, edit and hand back.

/// One line, without its end. A value stands as it is, and in quotes only where it would not come back
/// otherwise.
QString toCsvLine(const QStringList& values);
/// A text from a device for a table that the program never reads back: with an apostrophe in front where a
/// spreadsheet would take it for a formula.
QString asPlainCell(const QString& text);

enum class QuotedCells { MaySpanLines, EndAtTheirLine };
/// The lines that hold something, whether the program wrote them or a spreadsheet.
QList<QStringList> readCsv(QString text, QuotedCells quotedCells = QuotedCells::MaySpanLines);
/// True when no value stands behind so many cells. A spreadsheet fills lines up with empty ones; a value
/// there means that a comma without quotes has moved the cells.
bool endsWithin(const QStringList& line, int cells);
