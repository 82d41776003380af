#pragma once

#include <QList>

#include <cstddef>

// Lists in the fixed fields of device records. Their counts come from the device and can exceed the size of
// the field.

template <typename Entry, std::size_t Room>
int entryCount(const Entry (&)[Room], qint64 count)
{
    return int(qBound<qint64>(0, count, Room));
}

template <typename Entry, std::size_t Room>
QList<Entry> recordList(const Entry (&entries)[Room], qint64 count)
{
    return QList<Entry>(entries, entries + entryCount(entries, count));
}
