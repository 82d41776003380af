#pragma once

#include <QByteArray>

// Reversible scrambling of passwords in files and the database: keeps them from casual eyes, no more.

enum SCRAMBLE_RESULT_E {
    SCRAMBLE_OK = 0,
    SCRAMBLE_NOT_PRINTABLE = 1,
    SCRAMBLE_NO_BUFFER = 2,
    SCRAMBLE_TOO_LONG = 5,
};

int ClearTextEncryptBuf(const unsigned char* text, unsigned length, char* out, unsigned size);
int ClearTextDecryptBuf(const char* cipher, unsigned char* out, unsigned size);
/// Scrambles a text of at most 127 bytes into two characters per byte. On failure the output stays as it was.
int ClearTextEncrypt(const QByteArray& text, QByteArray& out);
int ClearTextDecrypt(const QByteArray& cipher, QByteArray& out);

/// Scrambles a text and puts a marker in front, for files that may hold plain passwords too.
int encryptMarkedText(const QByteArray& text, QByteArray& out);
int decryptMarkedText(const QByteArray& text, QByteArray& out);

QByteArray intToBinaryString(unsigned value, int width);
QByteArray base64EncodeByTable(const QByteArray& data, const QByteArray& table);
QByteArray base64DecodeByTable(const QByteArray& text, const QByteArray& table);
/// The 64 characters under which res/config.ini keeps remembered logins.
const QByteArray& coderTable();
