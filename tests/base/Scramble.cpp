/*
 * Checks the scrambling of passwords in both directions, with and without a mark in front, and the
 * Base64 coder that takes its alphabet as a table. Output arguments start as "before" or
 * "########", so that a test can tell a value that was replaced from one that was left alone.
 * Accepted input must replace it, even with an empty password, and refused input must not touch
 * it.
 */
#include "base/Scramble.h"

#include <QSet>
#include <QtTest>

class ScrambleTest : public QObject
{
    Q_OBJECT
private slots:
    void readsBackWhatItWrites_data()
    {
        QTest::addColumn<QByteArray>("password");
        QTest::newRow("usual") << QByteArray("Abc12345");
        QTest::newRow("one byte") << QByteArray("x");
        QTest::newRow("empty") << QByteArray("");
        QTest::newRow("all printable") << QByteArray(" !\"#$%&'()*+,-./:;<=>?@[\\]^_`{|}~");
        QTest::newRow("UTF-8") << QByteArray("Zugangsschl\xC3\xBCssel \xE5\xAF\x86\xE7\xA0\x81");
        // 127 bytes are the most that is accepted; keepsWithinBuffers() shows that 128 are
        // refused.
        QTest::newRow("longest") << QByteArray(127, 'w');
    }

    void readsBackWhatItWrites()
    {
        QFETCH(QByteArray, password);
        QByteArray scrambled;
        QCOMPARE(ClearTextEncrypt(password, scrambled), int(SCRAMBLE_OK));
        // Each byte becomes two characters, so "Abc12345" gives 16. An empty password gives 5
        // characters, an odd length that no other password can have.
        QCOMPARE(scrambled.size(), password.isEmpty() ? 5 : 2 * password.size());
        QVERIFY(password.isEmpty() || !scrambled.contains(password));
        // The result must be printable, without spaces and free of characters that would need
        // escaping in XML or in separated lists. The lower bound also rejects bytes above 127
        // where char is signed.
        for (const char character : scrambled)
            QVERIFY(character > 32 && character < 127 && !strchr(",;\"'<&", character));
        QByteArray read = "before";
        QCOMPARE(ClearTextDecrypt(scrambled, read), int(SCRAMBLE_OK));
        QCOMPARE(read, password);

        QByteArray marked;
        QCOMPARE(encryptMarkedText(password, marked), int(SCRAMBLE_OK));
        // The byte 0x7F in front marks a text as scrambled already. An empty password stays empty
        // and gets no mark.
        QCOMPARE(marked, password.isEmpty() ? QByteArray() : '\x7F' + scrambled);
        QByteArray twice;
        encryptMarkedText(marked, twice);
        // Text that bears the mark passes through unchanged, so it can be encrypted again without
        // being scrambled twice.
        QCOMPARE(twice, marked);
        QCOMPARE(decryptMarkedText(marked, read), int(SCRAMBLE_OK));
        QCOMPARE(read, password);
    }

    void refusesUnreadable_data()
    {
        QTest::addColumn<QByteArray>("scrambled");
        QTest::addColumn<int>("result");
        QByteArray controlCharacter;
        // Scrambled here instead of written out, so that the row keeps to the coder if its table
        // changes.
        ClearTextEncrypt("a\tb", controlCharacter);
        QTest::newRow("control character") << controlCharacter << int(SCRAMBLE_NOT_PRINTABLE);
        QTest::newRow("not scrambled by us") << QByteArray("Abc12345") << int(SCRAMBLE_NOT_PRINTABLE);
        QTest::newRow("odd length") << QByteArray("abc") << int(SCRAMBLE_TOO_LONG);
        // An even number of characters, so the length alone is the reason to refuse it. The
        // longest password needs 254.
        QTest::newRow("too long") << QByteArray(512, 'a') << int(SCRAMBLE_TOO_LONG);
    }

    void refusesUnreadable()
    {
        QFETCH(QByteArray, scrambled);
        QByteArray read = "before";
        QTEST(ClearTextDecrypt(scrambled, read), "result");
        // The mark is taken off first, so the same text must give the same result on both ways in.
        QTEST(decryptMarkedText('\x7F' + scrambled, read), "result");
        QCOMPARE(read, QByteArray("before"));
    }

    void keepsWithinBuffers()
    {
        QByteArray out = "before";
        QCOMPARE(ClearTextEncrypt(QByteArray(128, 'w'), out), int(SCRAMBLE_TOO_LONG));
        QCOMPARE(out, QByteArray("before"));

        char buffer[] = "########";
        const auto* text = reinterpret_cast<const unsigned char*>("pass");
        // Four bytes need 8 characters and a closing zero, 9 in all, so a size of 8 is one too
        // small. The empty password needs 5 + 1 = 6 in the same way.
        QCOMPARE(ClearTextEncryptBuf(text, 4, buffer, 8), int(SCRAMBLE_TOO_LONG));
        QCOMPARE(ClearTextEncryptBuf(text, 0, buffer, 5), int(SCRAMBLE_TOO_LONG));
        QCOMPARE(buffer, "########");
        // A null pointer is refused even with a length of 0, while a valid pointer with length 0
        // means an empty password.
        QCOMPARE(ClearTextEncryptBuf(nullptr, 0, buffer, 8), int(SCRAMBLE_NO_BUFFER));
        QCOMPARE(ClearTextDecryptBuf("abab", nullptr, 8), int(SCRAMBLE_NO_BUFFER));
        unsigned char small[2];
        // Two bytes and a closing zero don't fit into two.
        QCOMPARE(ClearTextDecryptBuf("abab", small, sizeof small), int(SCRAMBLE_TOO_LONG));
    }

    void olderEmptyPassword()
    {
        QByteArray read = "before";
        // This fixed word is read as an empty password, though it is not what the encoder writes
        // for one.
        QCOMPARE(ClearTextDecrypt("nullpassword", read), int(SCRAMBLE_OK));
        QCOMPARE(read, QByteArray());
    }

    void codesByTable()
    {
        const QByteArray& table = coderTable();
        // Decoding needs 64 different characters. One that occurs twice would stand for two
        // values.
        QCOMPARE(QSet<char>(table.begin(), table.end()).size(), 64);
        QByteArray allBytes;
        // Counts down from 255, so that even the short prefixes hold bytes with the high bit set.
        for (int byte = 255; byte >= 0; --byte)
            allBytes.append(char(byte));
        for (int size = 0; size < 256; ++size) {
            const QByteArray text = base64EncodeByTable(allBytes.left(size), table);
            // Three bytes become four characters, rounded up. Size 4 gives (4 + 2) / 3 * 4 = 8
            // characters, (3 - 4 % 3) % 3 = 2 of them padding.
            QCOMPARE(text.size(), (size + 2) / 3 * 4);
            QCOMPARE(text.count('='), (3 - size % 3) % 3);
            QCOMPARE(base64DecodeByTable(text, table), allBytes.left(size));
        }
        // The standard alphabet gives standard Base64.
        const QByteArray standard("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/");
        QCOMPARE(base64EncodeByTable("admin\xFF", standard), QByteArray("YWRtaW7/"));
        // A table without its 64 characters gives an empty result.
        QCOMPARE(base64EncodeByTable("admin", QByteArray()), QByteArray());
        QCOMPARE(intToBinaryString(5, 8), QByteArray("00000101"));
    }
};

QTEST_GUILESS_MAIN(ScrambleTest)
#include "Scramble.moc"
