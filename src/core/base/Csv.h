#pragma once

#include <QList>
#include <QStringList>

// Tables that people open in a spreadsheet, edit and hand back.

/// One line, without its end. A value stands as it is, and in quotes only where it would not come back
/// otherwise.
QString toCsvLine(const QStringList& values);
/// The lines that hold something, whether the program wrote them or a spreadsheet.
QList<QStringList> readCsv(QString text);
