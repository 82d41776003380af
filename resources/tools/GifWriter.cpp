#include "GifWriter.h"

#include <QHash>

namespace
{
constexpr int CLEAR_PIXEL = 255;
constexpr int COLOUR_BITS = 8;

void appendWord(QByteArray& out, int value)
{
    out.append(char(value & 0xff)).append(char(value >> 8 & 0xff));
}

// The colours of all frames. When there are more than a GIF can hold, neighbours are merged until they fit.
class Palette
{
public:
    explicit Palette(const QVector<QImage>& frames)
    {
        while (!collect(frames))
            ++m_step;
    }

    uchar indexOf(QRgb pixel) const { return qAlpha(pixel) ? m_indexes.value(merged(pixel)) : CLEAR_PIXEL; }

    QByteArray colours() const
    {
        QByteArray colours(3 << COLOUR_BITS, '\0');
        for (auto it = m_indexes.begin(); it != m_indexes.end(); ++it) {
            colours[3 * it.value()] = char(qRed(it.key()));
            colours[3 * it.value() + 1] = char(qGreen(it.key()));
            colours[3 * it.value() + 2] = char(qBlue(it.key()));
        }
        return colours;
    }

private:
    bool collect(const QVector<QImage>& frames)
    {
        m_indexes.clear();
        for (const QImage& frame : frames) {
            for (int y = 0; y < frame.height(); ++y) {
                for (int x = 0; x < frame.width(); ++x) {
                    const QRgb pixel = frame.pixel(x, y);
                    if (!qAlpha(pixel) || m_indexes.contains(merged(pixel)))
                        continue;
                    if (m_indexes.size() == CLEAR_PIXEL)
                        return false;
                    m_indexes.insert(merged(pixel), uchar(m_indexes.size()));
                }
            }
        }
        return true;
    }

    // Counted down from white, so that white stays white.
    int merged(int channel) const { return 255 - (255 - channel) / m_step * m_step; }
    QRgb merged(QRgb pixel) const
    {
        return qRgb(merged(qRed(pixel)), merged(qGreen(pixel)), merged(qBlue(pixel)));
    }

    QHash<QRgb, uchar> m_indexes;
    int m_step = 1;
};

// Codes of growing width, lowest bit first, in blocks of up to 255 bytes.
class CodeStream
{
public:
    void append(int code, int width)
    {
        m_bits |= quint32(code) << m_count;
        for (m_count += width; m_count >= 8; m_count -= 8, m_bits >>= 8)
            m_bytes.append(char(m_bits & 0xff));
    }

    QByteArray blocks()
    {
        if (m_count > 0)
            m_bytes.append(char(m_bits));
        QByteArray blocks;
        for (int at = 0; at < m_bytes.size(); at += 255) {
            const QByteArray block = m_bytes.mid(at, 255);
            blocks.append(char(block.size())).append(block);
        }
        return blocks.append('\0');
    }

private:
    QByteArray m_bytes;
    quint32 m_bits = 0;
    int m_count = 0;
};

QByteArray compress(const QImage& frame, const Palette& palette)
{
    constexpr int RESET = 1 << COLOUR_BITS, END = RESET + 1, FIRST_FREE = RESET + 2, LIMIT = 4096;

    CodeStream stream;
    QHash<int, int> strings; // (code of a string, next pixel) -> code of the longer string
    int free = FIRST_FREE, width = COLOUR_BITS + 1, current = -1;
    stream.append(RESET, width);
    for (int y = 0; y < frame.height(); ++y) {
        for (int x = 0; x < frame.width(); ++x) {
            const int pixel = palette.indexOf(frame.pixel(x, y));
            if (current < 0) {
                current = pixel;
                continue;
            }
            const int key = current << COLOUR_BITS | pixel;
            const auto longer = strings.constFind(key);
            if (longer != strings.constEnd()) {
                current = *longer;
                continue;
            }
            stream.append(current, width);
            current = pixel;
            if (free == LIMIT) {
                stream.append(RESET, width);
                strings.clear();
                free = FIRST_FREE;
                width = COLOUR_BITS + 1;
                continue;
            }
            if (free == 1 << width)
                ++width;
            strings.insert(key, free++);
        }
    }
    stream.append(current, width);
    stream.append(END, width);
    return stream.blocks();
}
} // namespace

QByteArray writeGif(const QVector<QImage>& frames, int delay)
{
    const Palette palette(frames);
    const QSize size = frames.first().size();

    QByteArray gif("GIF89a");
    appendWord(gif, size.width());
    appendWord(gif, size.height());
    gif.append(char(0xf0 | (COLOUR_BITS - 1)))
        .append(char(CLEAR_PIXEL))
        .append('\0')
        .append(palette.colours());
    gif.append("\x21\xff\x0bNETSCAPE2.0\x03\x01", 16);
    appendWord(gif, 0);
    gif.append('\0');

    for (const QImage& frame : frames) {
        // Each frame is cleared before the next: what turns must not leave a trace.
        gif.append("\x21\xf9\x04\x09", 4);
        appendWord(gif, delay);
        gif.append(char(CLEAR_PIXEL)).append('\0');

        gif.append('\x2c');
        appendWord(gif, 0);
        appendWord(gif, 0);
        appendWord(gif, size.width());
        appendWord(gif, size.height());
        gif.append('\0').append(char(COLOUR_BITS)).append(compress(frame, palette));
    }
    return gif.append('\x3b');
}
