/*
 * Packs a device's settings into JSON with a model and a SHA-256 sum and, when there is a key,
 * enciphers and seals that text. A protected file is the mark, 16 bytes of salt, a 32-byte seal
 * and the secret, which therefore starts at byte 54. Reading takes these steps backwards and
 * checks the seal before it deciphers anything.
 */
#include "ConfigFile.h"

#include <QCryptographicHash>
#include <QJsonDocument>
#include <QMessageAuthenticationCode>
#include <QRandomGenerator>

static const QByteArray protectedMark = "KXCFG1";
constexpr int saltSize = 16;
constexpr int sealSize = 32;

static QByteArray sha256(const QByteArray& bytes)
{
    return QCryptographicHash::hash(bytes, QCryptographicHash::Sha256);
}

/// Enciphers and deciphers: the bytes combined with a stream that the key and the salt give.
static QByteArray mixed(QByteArray bytes, const QByteArray& key, const QByteArray& salt)
{
    QByteArray block;
    // A new block starts at each multiple of 32: byte 40 uses position 8 of the block made from
    // the salt and "32". XOR undoes itself, so the same call deciphers.
    for (int i = 0; i < bytes.size(); ++i) {
        if (i % sealSize == 0)
            block = QMessageAuthenticationCode::hash(salt + QByteArray::number(i), key,
                                                     QCryptographicHash::Sha256);
        bytes[i] = char(bytes.at(i) ^ block.at(i % sealSize));
    }
    return bytes;
}

static QByteArray sealOf(const QByteArray& bytes, const QByteArray& key)
{
    return QMessageAuthenticationCode::hash(bytes, key, QCryptographicHash::Sha256);
}

QByteArray writeConfigFile(const QByteArray& model, const QJsonObject& settings, const QByteArray& key)
{
    const QByteArray body = QJsonDocument(settings).toJson(QJsonDocument::Compact);
    // The sum covers the compact form, which readConfigFile rebuilds from the parsed settings. The
    // indentation of the file therefore doesn't matter.
    const QJsonObject file{{"model", QString::fromUtf8(model)},
                           {"settings", settings},
                           {"checkSum", QString::fromLatin1(sha256(model + body).toHex())}};
    const QByteArray text = QJsonDocument(file).toJson();
    if (key.isEmpty())
        return text;
    // A fresh salt gives another stream even for the same key and settings.
    QByteArray salt(saltSize, '\0');
    for (char& byte : salt)
        byte = char(QRandomGenerator::global()->bounded(256));
    const QByteArray secret = mixed(text, key, salt);
    return protectedMark + salt + sealOf(salt + secret, key) + secret;
}

bool readConfigFile(const QByteArray& file, const QByteArray& model, const QByteArray& key,
                    QJsonObject& settings)
{
    QByteArray text = file;
    // A key for a plain file fails just like a missing key for a protected one.
    if (file.startsWith(protectedMark) != !key.isEmpty())
        return false;
    if (!key.isEmpty()) {
        const QByteArray salt = file.mid(protectedMark.size(), saltSize);
        const QByteArray secret = file.mid(protectedMark.size() + saltSize + sealSize);
        if (file.mid(protectedMark.size() + saltSize, sealSize) != sealOf(salt + secret, key))
            return false;
        text = mixed(secret, key, salt);
    }
    const QJsonObject json = QJsonDocument::fromJson(text).object();
    // Replaced before the checks below, so settings counts only when the result is true.
    settings = json.value("settings").toObject();
    const QByteArray body = QJsonDocument(settings).toJson(QJsonDocument::Compact);
    return json.value("model").toString().toUtf8() == model &&
           json.value("checkSum").toString().toLatin1() == sha256(model + body).toHex();
}
