// Writes one face of a font collection as a font file of its own:
//
//     extract-font <collection.ttc> <name of the face> <font file>

#include <QByteArray>
#include <QFile>
#include <QtEndian>

#include <cstdio>

namespace
{
constexpr int HEADER = 12;
constexpr int TABLE_RECORD = 16;

// A slice of the file that reads as empty, or zero, beyond its end.
class Slice
{
public:
    explicit Slice(const QByteArray& bytes) : m_bytes(bytes) {}

    quint32 number(qint64 at) const { return has(at, 4) ? qFromBigEndian<quint32>(m_bytes.data() + at) : 0; }
    quint16 shortNumber(qint64 at) const
    {
        return has(at, 2) ? qFromBigEndian<quint16>(m_bytes.data() + at) : 0;
    }
    QByteArray bytes(qint64 at, qint64 size) const
    {
        return has(at, size) ? m_bytes.mid(int(at), int(size)) : QByteArray();
    }

private:
    bool has(qint64 at, qint64 size) const { return at >= 0 && size >= 0 && at + size <= m_bytes.size(); }

    const QByteArray& m_bytes;
};

QByteArray table(const Slice& collection, quint32 face, const char* tag)
{
    for (int i = 0; i < collection.shortNumber(face + 4); ++i) {
        const qint64 record = face + HEADER + i * TABLE_RECORD;
        if (collection.bytes(record, 4) == tag)
            return collection.bytes(collection.number(record + 8), collection.number(record + 12));
    }
    return {};
}

// True when one of the face's full names is `name`, as Windows entries write it: big-endian UTF-16.
bool isNamed(const Slice& collection, quint32 face, const QString& name)
{
    constexpr int WINDOWS = 3, FULL_NAME = 4;
    const QByteArray names = table(collection, face, "name");
    const Slice slice(names);
    for (int i = 0; i < slice.shortNumber(2); ++i) {
        const int record = 6 + i * 12;
        if (slice.shortNumber(record) != WINDOWS || slice.shortNumber(record + 6) != FULL_NAME)
            continue;
        const QByteArray text =
            slice.bytes(slice.shortNumber(4) + slice.shortNumber(record + 10), slice.shortNumber(record + 8));
        QString fullName;
        for (int at = 0; at + 1 < text.size(); at += 2)
            fullName.append(QChar(qFromBigEndian<quint16>(text.data() + at)));
        if (fullName == name)
            return true;
    }
    return false;
}

// The face's tables lie anywhere in the collection, often shared with other faces: set them one behind the
// other.
QByteArray extract(const Slice& collection, quint32 face)
{
    const int tables = collection.shortNumber(face + 4);
    QByteArray font = collection.bytes(face, HEADER + tables * TABLE_RECORD);
    for (int i = 0; i < tables; ++i) {
        const int record = HEADER + i * TABLE_RECORD;
        const QByteArray content =
            collection.bytes(collection.number(face + record + 8), collection.number(face + record + 12));
        qToBigEndian<quint32>(quint32(font.size()), font.data() + record + 8);
        font.append(content).append(QByteArray(-content.size() & 3, '\0'));
    }
    return font;
}

int fail(const QString& message)
{
    std::fprintf(stderr, "extract-font: %s\n", qPrintable(message));
    return 1;
}
} // namespace

int main(int argc, char* argv[])
{
    if (argc != 4)
        return fail("three arguments are needed");

    QFile source(argv[1]);
    if (!source.open(QIODevice::ReadOnly))
        return fail(source.errorString());
    const QByteArray bytes = source.readAll();
    const Slice collection(bytes);
    if (!bytes.startsWith("ttcf"))
        return fail("no font collection");

    for (quint32 i = 0; i < collection.number(8); ++i) {
        const quint32 face = collection.number(HEADER + 4 * i);
        if (!isNamed(collection, face, argv[2]))
            continue;
        const QByteArray font = extract(collection, face);
        QFile target(argv[3]);
        if (!target.open(QIODevice::WriteOnly) || target.write(font) != font.size())
            return fail(target.errorString());
        return 0;
    }
    return fail(QString("no face is named %1").arg(argv[2]));
}
