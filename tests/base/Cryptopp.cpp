/*
 * Checks AES decryption with 24-byte keys, the removal of padding, and the MD5 and Base64 helpers
 * against known results. CVTCryptopp::decrypt() takes the cipher as Base64 and the key as raw
 * bytes, so the rows that are written in hex are converted on the way in and out.
 */
#include "base/CVTCryptopp.h"

#include <QtTest>

class CryptoppTest : public QObject
{
    Q_OBJECT
private slots:
    void deciphers_data()
    {
        QTest::addColumn<QByteArray>("key");
        QTest::addColumn<QByteArray>("cipher");
        QTest::addColumn<QByteArray>("plain");
        // FIPS 197, C.2
        QTest::newRow("standard's example") << QByteArray("000102030405060708090a0b0c0d0e0f1011121314151617")
                                            << QByteArray("dda97ca4864cdfe06eaf70a0ec0d7191")
                                            << QByteArray("00112233445566778899aabbccddeeff");
        // NIST SP 800-38A, F.1.3
        const QByteArray key("8e73b0f7da0e6452c810f32b809079e562f8ead2522c6b7b");
        // Each block is deciphered independently of the others. The plain text ends in the byte 10
        // hex, which could announce 16 bytes of padding, but the other bytes of the last block
        // differ, so nothing may be removed.
        QTest::newRow("four blocks")
            << key
            << QByteArray("bd334f1d6e45f25ff712a214571fa5cc974104846d0ad3ad7734ecb3ecee4eef"
                          "ef7afd2270e2e60adce0ba2face6444e9a4b41ba738d6c72fb16691603c18e0e")
            << QByteArray("6bc1bee22e409f96e93d7e117393172aae2d8a571e03ac9c9eb76fac45af8e51"
                          "30c81c46a35ce411e5fbc1191a0a52eff69f2445df4f9b17ad2b417be66c3710");
    }

    void deciphers()
    {
        QFETCH(QByteArray, key);
        QFETCH(QByteArray, cipher);
        // The text is Base64 of the raw cipher bytes, not of their hex digits. The result goes
        // back to hex so that a failure prints readably.
        const QByteArray text = QByteArray::fromHex(cipher).toBase64();
        QTEST(CVTCryptopp::decrypt(text, QByteArray::fromHex(key)).toHex(), "plain");
    }

    void removesPadding_data()
    {
        QTest::addColumn<QByteArray>("cipher");
        QTest::addColumn<QByteArray>("plain");
        // The eight characters are followed by eight bytes of value 8, which fill the block and
        // are removed.
        QTest::newRow("padded") << QByteArray("5WKcBXT7XoIZUl38W5fTAg==") << QByteArray("Abc12345");
        // Text that fills its block exactly gets another 16 bytes of padding, so two blocks come
        // in and one goes out.
        QTest::newRow("a whole block of padding")
            << QByteArray("lQ5VpiyW5rmFEXZav2r7PwNmdawbdlNbxzY4YMNmkmk=") << QByteArray("0123456789abcdef");
        // The last byte is the letter f, 102, which is more than a block can hold as padding, so
        // the text comes back whole.
        QTest::newRow("not padded") << QByteArray("lQ5VpiyW5rmFEXZav2r7Pw==")
                                    << QByteArray("0123456789abcdef");
        // The last byte announces three bytes of padding, but the third from the end is 2 instead
        // of 3. All 16 bytes stay.
        QTest::newRow("padding of mixed bytes")
            << QByteArray("p8Ko3dnfXG0/iuKs4SRuGg==") << QByteArray("0123456789abc\x02\x03\x03");
    }

    void removesPadding()
    {
        QFETCH(QByteArray, cipher);
        QTEST(CVTCryptopp::decrypt(cipher, "0123456789abcdefghijklmn"), "plain");
    }

    void refusesOtherKeyLengths()
    {
        const QByteArray block = QByteArray(16, 'c').toBase64();
        // AES itself also knows keys of 16 and 32 bytes, but here they give an empty result, which
        // looks the same as the result for an empty cipher.
        QCOMPARE(CVTCryptopp::decrypt(block, QByteArray(16, 'k')), QByteArray());
        QCOMPARE(CVTCryptopp::decrypt(block, QByteArray(32, 'k')), QByteArray());
        QCOMPARE(CVTCryptopp::decrypt("", QByteArray(24, 'k')), QByteArray());
        // A cut-off block still gives a whole one.
        QCOMPARE(CVTCryptopp::decrypt(QByteArray(20, 'c').toBase64(), QByteArray(24, 'k')).size(), 32);
    }

    void digests()
    {
        // RFC 1321, A.5 and RFC 4648, 10
        QCOMPARE(CVTCryptopp::md5Hex(""), QByteArray("d41d8cd98f00b204e9800998ecf8427e"));
        QCOMPARE(CVTCryptopp::md5Hex("message digest", false),
                 QByteArray("f96b697d7cb7938d525a2f31aaf161d0"));
        QCOMPARE(CVTCryptopp::base64Encode("fooba"), QByteArray("Zm9vYmE="));
    }
};

QTEST_GUILESS_MAIN(CryptoppTest)
#include "Cryptopp.moc"
