#pragma once

#include <QByteArray>
#include <QObject>

/// What the video-management platform asks for: AES-192 (ECB) passwords and MD5 signatures.
class CVTCryptopp : public QObject
{
    Q_OBJECT
public:
    explicit CVTCryptopp(QObject* parent = nullptr) : QObject(parent) {}

    /// Base64 cipher text to plain text; empty unless the key has exactly 24 bytes.
    static QByteArray decrypt(const QByteArray& cipherText, const QByteArray& key);
    static QByteArray base64Encode(const QByteArray& data);
    static QByteArray md5Hex(const QByteArray& data, bool lowerCase = true);
};
