/*
 * Turns a text table into a list of image entries, line by line, and gives up at the first line it
 * can't read. Colour lines fill a map from name to colour and picture lines look their colours up
 * there, so a colour must be defined above its first use.
 */
#include "ImageTable.h"

#include <QFile>
#include <QStringList>

namespace
{
// "24" or "132x88", "0,4"
bool readPair(const QString& text, QChar separator, int& first, int& second)
{
    const QStringList parts = text.split(separator);
    bool firstRead = false, secondRead = false;
    first = parts.first().toInt(&firstRead);
    second = parts.last().toInt(&secondRead);
    // "24" splits into one part, which is first and last at once: both numbers become 24. "1x2x3"
    // would pass the two reads and is refused by the count.
    return firstRead && secondRead && parts.size() <= 2;
}
} // namespace

QString ImageEntry::nameAtScale(int scale) const
{
    if (scale == 1)
        return name;
    const int dot = name.lastIndexOf('.');
    return QString(name).insert(dot < 0 ? name.size() : dot, QString("@%1x").arg(scale));
}

bool ImageTable::read(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) {
        m_error = QString("%1: %2").arg(path, file.errorString());
        return false;
    }
    for (int number = 1; !file.atEnd(); ++number) {
        const QString line = QString::fromUtf8(file.readLine()).simplified();
        if (line.isEmpty() || line.startsWith('#'))
            continue;
        if (!readLine(line.split(' '))) {
            m_error = QString("%1:%2: can't read \"%3\"").arg(path, QString::number(number), line);
            return false;
        }
    }
    return true;
}

bool ImageTable::readLine(const QStringList& fields)
{
    if (fields.first() == "colour") {
        const QColor colour = fields.size() == 3 ? QColor(fields[2]) : QColor();
        m_colours.insert(fields.value(1), colour);
        return colour.isValid();
    }

    if (fields.size() < 4 || fields.size() > 6)
        return false;
    ImageEntry entry;
    entry.name = fields[0];
    entry.drawing = fields[1];
    if (!readColour(fields[2], entry.colour) ||
        !readPair(fields[3], 'x', entry.size.rwidth(), entry.size.rheight()))
        return false;
    if (fields.size() > 4 && !readPair(fields[4], ',', entry.place.rx(), entry.place.ry()))
        return false;
    // A ".gif" needs all six fields, the place included; any other name is refused if it has the
    // sixth.
    if (entry.isAnimation() != (fields.size() > 5) ||
        (fields.size() > 5 && !readColour(fields[5], entry.ground)))
        return false;
    m_entries.append(entry);
    return true;
}

bool ImageTable::readColour(const QString& text, QColor& colour) const
{
    colour = m_colours.value(text);
    return colour.isValid() || text == "-";
}
