/*
 * Builds the archive in memory from the inside out: a text report becomes the single entry of a
 * tar archive, which is then wrapped as gzip. The device is read directly, so the site has to stay
 * locked during the call.
 */
#include "DiagnosisPack.h"

#include "Address.h"
#include "Device.h"

#include <QDateTime>
#include <QtEndian>

#include <cstdio>
#include <cstring>

static QByteArray tar(const char* name, const QByteArray& content)
{
    char header[512] = {};
    std::snprintf(header, 100, "%s", name);
    std::snprintf(header + 100, 8, "%07o", 0644u);
    std::snprintf(header + 108, 8, "%07o", 0u);
    std::snprintf(header + 116, 8, "%07o", 0u);
    std::snprintf(header + 124, 12, "%011o", unsigned(content.size()));
    std::snprintf(header + 136, 12, "%011llo", QDateTime::currentSecsSinceEpoch());
    header[156] = '0';
    // The octal escape ends after three digits, so this is "ustar", a null byte and the version
    // "00": eight bytes.
    std::memcpy(header + 257, "ustar\00000", 8);
    // The check sum counts its own field as blanks.
    std::memset(header + 148, ' ', 8);
    unsigned sum = 0;
    for (char byte : header)
        sum += uchar(byte);
    // Six digits and the terminator leave the field's eighth byte as the blank set above.
    std::snprintf(header + 148, 8, "%06o", sum);
    // Content is filled up to whole blocks: 200 bytes get 312 more, 512 get none. The 1024 further
    // zeros are the two empty blocks that end an archive.
    const int padding = (512 - content.size() % 512) % 512;
    return QByteArray(header, sizeof header) + content + QByteArray(padding + 1024, '\0');
}

static quint32 crc32(const QByteArray& bytes)
{
    quint32 crc = ~0u;
    for (char byte : bytes) {
        crc ^= uchar(byte);
        for (int bit = 0; bit < 8; ++bit)
            crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320u : 0u);
    }
    return ~crc;
}

static QByteArray gzip(const QByteArray& bytes)
{
    // Qt puts the length and zlib's own head and tail around the packed bytes.
    const QByteArray packed = qCompress(bytes).mid(6).chopped(4);
    quint32 tail[2];
    qToLittleEndian(crc32(bytes), tail);
    qToLittleEndian(quint32(bytes.size()), tail + 1);
    // The head contains null bytes, so its length must be given.
    return QByteArray("\x1f\x8b\x08\0\0\0\0\0\0\xff", 10) + packed +
           QByteArray(reinterpret_cast<const char*>(tail), sizeof tail);
}

QByteArray diagnosisPack(const Device& device)
{
    const QByteArray report = "Model: " + device.model + "\nVersion: " + device.version +
                              "\nSerial number: " + device.serial + "\nName: " + device.name +
                              "\nAddress: " + addressText(device.address) +
                              "\nStarts: " + QByteArray::number(device.starts) + "\n";
    return gzip(tar("diagnosis.txt", report));
}
