#include "Csv.h"

#include <QRegularExpression>

QString toCsvLine(const QStringList& values)
{
    QStringList cells;
    for (QString value : values) {
        if (value.startsWith('"') || value.contains(',') || value.contains('\n') || value.contains('\r'))
            value = '"' + value.replace("\"", "\"\"") + '"';
        cells.append(value);
    }
    return cells.join(',');
}

QList<QStringList> readCsv(QString text)
{
    // A quote that no other closes belongs to the value.
    static const QRegularExpression cell(R"~((?|"([^"]*+(?:""[^"]*+)*+)"|([^,\n]*))([,\n]))~");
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
