// Renders every image of resources/images.txt:
//
//     draw-images <images.txt> <folder of drawings> <folder for compiled-in images> <build folder>
//
// The first folder gets the pictures and images.qrc, which lists them. Names that begin with "Resources/" are
// files beside the program and go to the build folder.

#include "Drawing.h"
#include "GifWriter.h"
#include "ImageTable.h"

#include <QBuffer>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QPainter>
#include <QTextStream>

#include <cstdio>

namespace
{
// One turn in 1.2 s.
constexpr int FRAMES = 30;
constexpr int HUNDREDTHS_PER_FRAME = 4;

QByteArray writePng(const QImage& image)
{
    QByteArray png;
    QBuffer buffer(&png);
    buffer.open(QIODevice::WriteOnly);
    image.save(&buffer, "PNG");
    return png;
}

// A GIF has no half-clear pixels: soft edges are mixed with the ground that the animation will lie on.
QImage flattened(const QImage& image, const QColor& ground)
{
    QImage flat(image.size(), QImage::Format_ARGB32_Premultiplied);
    flat.fill(ground);
    QPainter painter(&flat);
    painter.drawImage(0, 0, image);
    painter.end();
    for (int y = 0; y < flat.height(); ++y) {
        for (int x = 0; x < flat.width(); ++x) {
            if (qAlpha(image.pixel(x, y)) == 0)
                flat.setPixel(x, y, 0);
        }
    }
    return flat;
}

QByteArray drawAnimation(const ImageEntry& entry, const Drawing& drawing, int scale)
{
    QVector<QImage> frames;
    for (int i = 0; i < FRAMES; ++i) {
        const QImage frame = drawing.render(entry.size, entry.place, scale, entry.colour, 360.0 * i / FRAMES);
        frames.append(flattened(frame, entry.ground));
    }
    return writeGif(frames, HUNDREDTHS_PER_FRAME);
}

// The sizes that desktops ask for, each drawn on its own, as PNG inside an ICO file.
QByteArray drawWindowIcon(const ImageEntry& entry, const Drawing& drawing)
{
    const QVector<int> sizes{16, 24, 32, 48, 64, 128, 256};
    QByteArray directory, pictures;
    QDataStream out(&directory, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    out << quint16(0) << quint16(1) << quint16(sizes.size());
    for (int size : sizes) {
        const QByteArray png =
            writePng(drawing.render(entry.size, entry.place, qreal(size) / entry.size.width(), entry.colour));
        out << quint8(size) << quint8(size) << quint16(0) << quint16(1) << quint16(32) << quint32(png.size())
            << quint32(6 + 16 * sizes.size() + pictures.size());
        pictures.append(png);
    }
    return directory + pictures;
}

// Untouched files keep their time, so that nothing is compiled again for them.
bool writeFile(const QString& path, const QByteArray& content)
{
    QFile file(path);
    if (file.open(QIODevice::ReadOnly) && file.readAll() == content)
        return true;
    file.close();
    return QDir().mkpath(QFileInfo(path).path()) && file.open(QIODevice::WriteOnly) &&
           file.write(content) == content.size();
}

int fail(const QString& message)
{
    std::fprintf(stderr, "draw-images: %s\n", qPrintable(message));
    return 1;
}
} // namespace

int main(int argc, char* argv[])
{
    if (argc != 5)
        return fail("four arguments are needed");
    const QString drawings = argv[2], compiledIn = argv[3], beside = argv[4];

    ImageTable table;
    if (!table.read(argv[1]))
        return fail(table.error());

    QByteArray list("<RCC><qresource>\n");
    for (const ImageEntry& entry : table.entries()) {
        Drawing drawing;
        const QString source = QString("%1/%2.svg").arg(drawings, entry.drawing);
        if (!drawing.load(source))
            return fail(source + " is no drawing");

        for (int scale = 1; scale <= (entry.isWindowIcon() ? 1 : 2); ++scale) {
            const QByteArray content =
                entry.isWindowIcon() ? drawWindowIcon(entry, drawing)
                : entry.isAnimation()
                    ? drawAnimation(entry, drawing, scale)
                    : writePng(drawing.render(entry.size, entry.place, scale, entry.colour));
            const QString name = entry.nameAtScale(scale);
            const QString path = QDir(entry.isCompiledIn() ? compiledIn : beside).filePath(name);
            if (!writeFile(path, content))
                return fail("can't write " + path);
            if (entry.isCompiledIn())
                list += "<file>" + name.toUtf8() + "</file>\n";
        }
    }
    list += "</qresource></RCC>\n";
    if (!writeFile(compiledIn + "/images.qrc", list))
        return fail("can't write images.qrc");
    return 0;
}
