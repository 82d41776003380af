#include "LineOwners.h"

#include "base/Csv.h"

#include <QSet>

void restoreSerials(QList<QStringList>& lines, const OwnerCells& cells, const QList<CUIDeviceBean>& listed)
{
    QHash<QString, QSet<QString>> serials; // by address
    for (const CUIDeviceBean& dev : listed) {
        if (!dev.m_strSerialNum.trimmed().isEmpty())
            serials[cells.address < 0 ? QString() : dev.m_strIp].insert(dev.m_strSerialNum);
    }
    const auto nameIn = [&cells](const QStringList& line) {
        return QStringList{line.value(cells.address), line.value(cells.serial)};
    };
    QSet<QStringList> named;
    QSet<QStringList> namedTwice; // rounding has made two devices the same
    QSet<QStringList> entries;
    for (const QStringList& line : qAsConst(lines)) {
        const QStringList name = nameIn(line);
        const QStringList entry = name + QStringList(line.value(cells.channel));
        if (entries.contains(entry))
            namedTwice.insert(name);
        entries.insert(entry);
        named.insert(name);
    }
    for (QStringList& line : lines) {
        const QStringList name = nameIn(line);
        const QString& address = name[0];
        const QString& cell = name[1];
        const QSet<QString> known = serials.value(address);
        const bool isTwice = namedTwice.contains(name);
        const int exponent = cell.indexOf("E+");
        if ((known.contains(cell) && !isTwice) || (exponent >= 0 && exponent < 16))
            continue;
        QStringList fitting;
        for (const QString& serial : known) {
            // A device with a line of its own takes no other.
            if (holdsSerial(cell, serial) && (serial == cell || !named.contains({address, serial})))
                fitting.append(serial);
        }
        if (fitting.size() > 1)
            line[cells.serial] = UnknownSerial;
        else if (fitting.size() == 1 && !isTwice)
            line[cells.serial] = fitting.first();
    }
}
