#include "Csv.h"

#include <QRegularExpression>

#include <algorithm>

QString toCsvLine(const QStringList& values)
{
    // Unless told otherwise, some spreadsheets split at tabs and semicolons too.
    const auto endsCell = [](QChar c) { return c == ',' || c == ';' || c == '\t' || c == '\n' || c == '\r'; };
    QStringList cells;
    for (QString value : values) {
        if (value.startsWith('"') || std::any_of(value.cbegin(), value.cend(), endsCell))
            value = '"' + value.replace("\"", "\"\"") + '"';
        cells.append(value);
    }
    return cells.join(',');
}

QString asPlainCell(const QString& text)
{
    return !text.isEmpty() && QStringLiteral("=+-@").contains(text.front()) ? '\'' + text : text;
}

QList<QStringList> readCsv(QString text, QuotedCells quotedCells)
{
    // A quote that no other closes belongs to the value.
    static const QRegularExpression anyCell(R"~((?|"([^"]*+(?:""[^"]*+)*+)"|([^,\n]*))([,\n]))~");
    static const QRegularExpression cellInLine(R"~((?|"([^"\n]*+(?:""[^"\n]*+)*+)"|([^,\n]*))([,\n]))~");
    const QRegularExpression& cell = quotedCells == QuotedCells::MaySpanLines ? anyCell : cellInLine;
    text.replace("\r\n", "\n").append('\n');

    QList<QStringList> lines;
    QStringList values;
    for (auto cells = cell.globalMatch(text); cells.hasNext();) {
        const QRegularExpressionMatch match = cells.next();
        const bool quoted = match.capturedStart(1) > match.capturedStart();
        values.append(quoted ? match.captured(1).replace("\"\"", "\"") : match.captured(1));
        if (match.capturedRef(2) == ",")
            continue;
        if (values != QStringList(QString("")))
            lines.append(values);
        values.clear();
    }
    return lines;
}

bool endsWithin(const QStringList& line, int cells)
{
    return line.mid(cells).join(QString()).isEmpty();
}
