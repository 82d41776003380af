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
/// Whether the cell stands for this serial number. A spreadsheet rounds one that is a number: to 15 digits,
/// or to 2.10236E+14.
bool holdsSerial(const QString& cell, const QString& serial);

enum class QuotedCells { MaySpanLines, EndAtTheirLine };
/// Splits a CSV text into lines of cells and leaves out empty lines. Also reads what spreadsheets write.
QList<QStringList> readCsv(QString text, QuotedCells quotedCells = QuotedCells::MaySpanLines);
/// True when the line has no value beyond the given number of cells. A spreadsheet pads lines with empty
/// cells; a value there means that an unquoted comma has shifted the cells.
bool endsWithin(const QStringList& line, int cells);
