#include "Scramble.h"

#include "CVTLogThread.h"

#include <cstring>

namespace
{

constexpr unsigned BufferSize = 256;
constexpr char Marker = 127;
const char EmptyPassword[] = "*****";
const char EmptyPasswordToo[] = "nullpassword";

// Letters only: the texts stand in cells of comma-separated files and in XML.
constexpr char FirstLetter = 'a';

constexpr unsigned char maskAt(unsigned position)
{
    return position % 2 == 0 ? 0x6B : 0x94;
}

constexpr char toLetter(int half)
{
    return char(FirstLetter + half);
}

/// Outside 0 to 15 for a character that scrambling never writes.
constexpr int fromLetter(char letter)
{
    return letter - FirstLetter;
}

constexpr bool isHalf(int value)
{
    return value >= 0 && value <= 15;
}

const QByteArray& standardTable()
{
    static const QByteArray table("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/");
    return table;
}

/// Replaces each character of one table by that of the other; others, such as the padding, stay.
QByteArray translate(QByteArray text, const QByteArray& from, const QByteArray& to)
{
    for (char& character : text) {
        const int index = from.indexOf(character);
        if (index >= 0)
            character = to[index];
    }
    return text;
}

} // namespace

int ClearTextEncryptBuf(const unsigned char* text, unsigned length, char* out, unsigned size)
{
    if (!text || !out) {
        LOG_ERROR("NULL == pucText || NULL == pcCipherOut");
        return SCRAMBLE_NO_BUFFER;
    }
    if (size < quint64(length) * 2 + 1) {
        LOG_ERROR(QStringLiteral("ulInputLen = %1, ulSize = %2").arg(length).arg(size));
        return SCRAMBLE_TOO_LONG;
    }
    if (length == 0) {
        if (size < sizeof EmptyPassword) {
            LOG_ERROR(QStringLiteral("ulSize = %1").arg(size));
            return SCRAMBLE_TOO_LONG;
        }
        std::memcpy(out, EmptyPassword, sizeof EmptyPassword);
        return SCRAMBLE_OK;
    }
    for (unsigned i = 0; i < length; ++i) {
        const unsigned char masked = text[i] ^ maskAt(i);
        *out++ = toLetter(masked >> 4);
        *out++ = toLetter(masked & 15);
    }
    *out = 0;
    return SCRAMBLE_OK;
}

int ClearTextDecryptBuf(const char* cipher, unsigned char* out, unsigned size)
{
    if (!cipher || !out) {
        LOG_ERROR("NULL == pucCipher || NULL == pucTextOut");
        return SCRAMBLE_NO_BUFFER;
    }
    if (std::strcmp(cipher, EmptyPassword) == 0 || std::strcmp(cipher, EmptyPasswordToo) == 0) {
        std::memset(out, 0, size);
        return SCRAMBLE_OK;
    }
    const size_t length = std::strlen(cipher);
    if (length % 2 != 0 || length / 2 >= size) {
        LOG_ERROR(QStringLiteral("ulSize = %1, ulLen = %2").arg(size).arg(length));
        return SCRAMBLE_TOO_LONG;
    }
    for (unsigned i = 0; i < length / 2; ++i) {
        const int high = fromLetter(cipher[2 * i]);
        const int low = fromLetter(cipher[2 * i + 1]);
        const int byte = isHalf(high) && isHalf(low) ? (high << 4 | low) ^ maskAt(i) : 0;
        // Bytes from 128 on belong to UTF-8 characters.
        if (byte < 32 || byte == 127) {
            LOG_ERROR(QStringLiteral("Invalid char %1").arg(byte));
            *out = 0;
            return SCRAMBLE_NOT_PRINTABLE;
        }
        *out++ = static_cast<unsigned char>(byte);
    }
    *out = 0;
    return SCRAMBLE_OK;
}

int ClearTextEncrypt(const QByteArray& text, QByteArray& out)
{
    char buffer[BufferSize] = {};
    const int result = ClearTextEncryptBuf(reinterpret_cast<const unsigned char*>(text.constData()),
                                           qstrlen(text.constData()), buffer, sizeof buffer);
    if (result == SCRAMBLE_OK)
        out = buffer;
    return result;
}

int ClearTextDecrypt(const QByteArray& cipher, QByteArray& out)
{
    unsigned char buffer[BufferSize] = {};
    const int result = ClearTextDecryptBuf(cipher.constData(), buffer, sizeof buffer);
    if (result == SCRAMBLE_OK)
        out = reinterpret_cast<const char*>(buffer);
    return result;
}

int encryptMarkedText(const QByteArray& text, QByteArray& out)
{
    if (text.isEmpty() || text.startsWith(Marker)) {
        out = text;
        return SCRAMBLE_OK;
    }
    QByteArray scrambled;
    const int result = ClearTextEncrypt(text, scrambled);
    if (result == SCRAMBLE_OK)
        out = Marker + scrambled;
    else
        LOG_ERROR(QStringLiteral("ClearTextEncrypt Fail, ErrRet = %1.").arg(result));
    return result;
}

int decryptMarkedText(const QByteArray& text, QByteArray& out)
{
    if (!text.startsWith(Marker)) {
        out = text;
        return SCRAMBLE_OK;
    }
    const int result = ClearTextDecrypt(text.mid(1), out);
    if (result != SCRAMBLE_OK)
        LOG_ERROR(QStringLiteral("ClearTextDecrypt Fail, ErrRet = %1.").arg(result));
    return result;
}

QByteArray intToBinaryString(unsigned value, int width)
{
    return QByteArray::number(value, 2).rightJustified(width, '0');
}

QByteArray base64EncodeByTable(const QByteArray& data, const QByteArray& table)
{
    if (table.size() != standardTable().size())
        return {};
    return translate(data.toBase64(), standardTable(), table);
}

QByteArray base64DecodeByTable(const QByteArray& text, const QByteArray& table)
{
    if (table.size() != standardTable().size())
        return {};
    return QByteArray::fromBase64(translate(text, table, standardTable()));
}

const QByteArray& coderTable()
{
    static const QByteArray table("kT4vZq8RbN1xJdW6sHfY0mCgP3uLaE9tKiS7oXzB2nQeV5wGjDyM-rFhU_cAplIO");
    return table;
}
