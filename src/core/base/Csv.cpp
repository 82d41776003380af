#include "Csv.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>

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

bool holdsSerial(const QString& cell, const QString& serial)
{
    if (cell.trimmed() == serial.trimmed())
        return true;
    bool isNumber = false, isListedNumber = false;
    const double own = serial.toDouble(&isNumber);
    const double listed = QString(cell).replace(',', '.').toDouble(&isListedNumber);
    if (!isNumber || !isListedNumber)
        return false;
    constexpr int mostDigits = 15;
    static const QRegularExpression digit("[1-9]");
    // A serial number itself may have an E, but no sign behind it.
    const int exponent = cell.indexOf("E+");
    // A longer number that doesn't end in zeros has not been rounded.
    if (exponent < 0 && cell.indexOf(digit, mostDigits) >= 0)
        return false;
    // Zeros at the end of the six digits are left out.
    const int digits = exponent < 0 ? mostDigits : qBound(6, exponent - 1, mostDigits);
    const double lastDigit = std::pow(10, std::floor(std::log10(own)) + 1 - digits);
    // Rounding up adds half of the last digit at most.
    return own == listed || (own - listed < lastDigit && listed - own <= lastDigit / 2);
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
