#include "CVTCryptopp.h"

#include <QCryptographicHash>

#include <algorithm>
#include <array>

namespace
{

// AES-192, inverse cipher only (FIPS 197).
constexpr int KeyWords = 6;
constexpr int Rounds = 12;
constexpr int BlockSize = 16;

using Block = std::array<quint8, BlockSize>;
using RoundKeys = std::array<Block, Rounds + 1>;

/// Multiplication in GF(2^8) modulo x^8 + x^4 + x^3 + x + 1.
constexpr quint8 multiply(quint8 a, quint8 b)
{
    quint8 product = 0;
    for (; b; b >>= 1) {
        if (b & 1)
            product ^= a;
        a = quint8(a << 1 ^ (a & 0x80 ? 0x1B : 0));
    }
    return product;
}

struct SubstitutionBoxes {
    std::array<quint8, 256> forward = {};
    std::array<quint8, 256> inverse = {};
};

constexpr SubstitutionBoxes makeBoxes()
{
    SubstitutionBoxes boxes;
    // 3 generates every non-zero element and 0xF6 is its inverse, so p and q stay each other's inverse.
    quint8 p = 1;
    quint8 q = 1;
    do {
        p = multiply(p, 3);
        q = multiply(q, 0xF6);
        quint8 value = 0x63;
        for (int turn = 0; turn < 5; ++turn)
            value ^= quint8(q << turn | q >> (8 - turn));
        boxes.forward[p] = value;
    } while (p != 1);
    boxes.forward[0] = 0x63;
    for (int i = 0; i < 256; ++i)
        boxes.inverse[boxes.forward[i]] = quint8(i);
    return boxes;
}

constexpr SubstitutionBoxes Boxes = makeBoxes();

RoundKeys expandKey(const QByteArray& key)
{
    std::array<std::array<quint8, 4>, 4 * (Rounds + 1)> words = {};
    quint8 roundConstant = 1;
    for (int i = 0; i < int(words.size()); ++i) {
        if (i < KeyWords) {
            for (int j = 0; j < 4; ++j)
                words[i][j] = quint8(key[4 * i + j]);
            continue;
        }
        std::array<quint8, 4> word = words[i - 1];
        if (i % KeyWords == 0) {
            word = {quint8(Boxes.forward[word[1]] ^ roundConstant), Boxes.forward[word[2]],
                    Boxes.forward[word[3]], Boxes.forward[word[0]]};
            roundConstant = multiply(roundConstant, 2);
        }
        for (int j = 0; j < 4; ++j)
            words[i][j] = words[i - KeyWords][j] ^ word[j];
    }
    RoundKeys keys = {};
    for (int i = 0; i < BlockSize * (Rounds + 1); ++i)
        keys[i / BlockSize][i % BlockSize] = words[i / 4][i % 4];
    return keys;
}

void addRoundKey(Block& block, const Block& key)
{
    for (int i = 0; i < BlockSize; ++i)
        block[i] ^= key[i];
}

void unshiftAndSubstitute(Block& block)
{
    const Block old = block;
    for (int column = 0; column < 4; ++column) {
        for (int row = 0; row < 4; ++row)
            block[4 * ((column + row) % 4) + row] = Boxes.inverse[old[4 * column + row]];
    }
}

void unmixColumns(Block& block)
{
    constexpr quint8 factors[4] = {14, 11, 13, 9};
    const Block old = block;
    for (int i = 0; i < BlockSize; ++i) {
        const int column = i / 4 * 4;
        block[i] = 0;
        for (int j = 0; j < 4; ++j)
            block[i] ^= multiply(old[column + (i + j) % 4], factors[j]);
    }
}

void decipher(Block& block, const RoundKeys& keys)
{
    addRoundKey(block, keys[Rounds]);
    for (int round = Rounds - 1; round > 0; --round) {
        unshiftAndSubstitute(block);
        addRoundKey(block, keys[round]);
        unmixColumns(block);
    }
    unshiftAndSubstitute(block);
    addRoundKey(block, keys[0]);
}

void removePadding(QByteArray& text)
{
    const int length = text.isEmpty() ? 0 : quint8(text.back());
    if (length >= 1 && length <= BlockSize && text.endsWith(QByteArray(length, char(length))))
        text.chop(length);
}

} // namespace

QByteArray CVTCryptopp::decrypt(const QByteArray& cipherText, const QByteArray& key)
{
    if (key.size() != 4 * KeyWords)
        return {};
    QByteArray text = QByteArray::fromBase64(cipherText);
    if (const int rest = text.size() % BlockSize)
        text.append(QByteArray(BlockSize - rest, char(BlockSize - rest)));

    const RoundKeys keys = expandKey(key);
    for (int start = 0; start < text.size(); start += BlockSize) {
        Block block;
        std::copy_n(text.constData() + start, BlockSize, block.begin());
        decipher(block, keys);
        std::copy(block.begin(), block.end(), text.begin() + start);
    }
    removePadding(text);
    return text;
}

QByteArray CVTCryptopp::base64Encode(const QByteArray& data)
{
    return data.toBase64();
}

QByteArray CVTCryptopp::md5Hex(const QByteArray& data, bool /*lowerCase*/)
{
    // toHex() knows lower case only.
    return QCryptographicHash::hash(data, QCryptographicHash::Md5).toHex();
}

#include "moc_CVTCryptopp.cpp"
