#pragma once

#include <QByteArray>
#include <QString>

#include <cstddef>
#include <cstring>

// Texts in the fixed fields of device records.

/// Writes the text as UTF-8 and ends it with a zero; cuts between two characters what is too long.
template <std::size_t Size>
void setRecordText(char (&field)[Size], const QString& text)
{
    QByteArray bytes = text.toUtf8();
    if (bytes.size() >= int(Size)) {
        int end = int(Size) - 1;
        while (end > 0 && (uchar(bytes.at(end)) & 0xC0) == 0x80)
            --end;
        bytes.truncate(end);
    }
    std::memcpy(field, bytes.constData(), std::size_t(bytes.size()) + 1);
}

/// The text up to its zero, or the whole field when it has none.
template <std::size_t Size>
QString recordText(const char (&field)[Size])
{
    return QString::fromUtf8(field, int(qstrnlen(field, Size)));
}
