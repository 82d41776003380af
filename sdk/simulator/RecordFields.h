#pragma once

#include <QByteArray>

#include <algorithm>
#include <cstring>
#include <iterator>
#include <vector>

// Between typed records and the bytes that devices keep.

template <class Record>
QByteArray toBytes(const Record& record)
{
    return QByteArray(reinterpret_cast<const char*>(&record), int(sizeof record));
}

/// Zeros where the bytes end early.
template <class Record>
Record fromBytes(const QByteArray& bytes)
{
    Record record{};
    std::memcpy(&record, bytes.constData(), std::min(size_t(bytes.size()), sizeof record));
    return record;
}

/// Cut so that the text keeps its zero at the end.
template <size_t Size>
void setText(char (&field)[Size], const QByteArray& text)
{
    std::memset(field, 0, Size);
    std::memcpy(field, text.constData(), std::min(size_t(text.size()), Size - 1));
}

/// Also for a text that fills its field without a zero.
template <size_t Size>
QByteArray textOf(const char (&field)[Size])
{
    return QByteArray(field, int(strnlen(field, Size)));
}

template <class Number, class Entry, size_t Size, class Value>
void setList(Number& count, Entry (&list)[Size], const std::vector<Value>& values)
{
    count = Number(std::min(values.size(), Size));
    std::copy_n(values.begin(), size_t(count), list);
}
