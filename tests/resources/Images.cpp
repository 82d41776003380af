/*
 * Checks that the pictures, the animation, the icon and the font that the program uses are there
 * and look as expected. The image table is read once before all tests and is then compared both
 * with the names written in the sources and with the pictures themselves. Compiled-in pictures are
 * read from the resource system, the others from folders relative to the test's own executable, so
 * the test has to run from its place in the build tree.
 */
#include "ImageTable.h"

#include <QDirIterator>
#include <QFontDatabase>
#include <QFontMetrics>
#include <QIcon>
#include <QImageReader>
#include <QMovie>
#include <QRegularExpression>
#include <QtTest>

namespace
{
// What sources, forms and style sheets write: ":/images/add.png", url(:/images/add.png),
// ":/images/area_%1.png"
const QRegularExpression NAME("[\"'(>]:/(\\w+/[^\"')<\\s]+)");

// One pixel that isn't fully transparent is enough. An image without any pixels counts as empty.
bool isDrawn(const QImage& image)
{
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            if (qAlpha(image.pixel(x, y)))
                return true;
        }
    }
    return false;
}
} // namespace

class Images : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // If this fails, Qt Test runs none of the tests, so they can rely on a table that was
        // read.
        QVERIFY2(m_table.read(SOURCE_FOLDER "/resources/images.txt"), qPrintable(m_table.error()));
    }

    void everyNameInUseHasAPicture()
    {
        // Counted because a wrong folder would give no files, hence no missing names, and the test
        // would pass without having looked at anything.
        int files = 0;
        // Collected instead of failing at the first one, so that a single run names them all.
        QStringList missing;
        for (const char* folder : {"/src", "/res"}) {
            QDirIterator it(SOURCE_FOLDER + QString(folder), {"*.cpp", "*.h", "*.ui", "*.qss"}, QDir::Files,
                            QDirIterator::Subdirectories);
            while (it.hasNext()) {
                QFile file(it.next());
                QVERIFY(file.open(QIODevice::ReadOnly));
                ++files;
                auto names = NAME.globalMatch(QString::fromUtf8(file.readAll()));
                while (names.hasNext()) {
                    // The capture leaves out the ":/", as the table does: ":/images/add.png"
                    // becomes "images/add.png".
                    const QString name = names.next().captured(1);
                    if (!hasPicture(name))
                        missing << QFileInfo(file).fileName() + ": " + name;
                }
            }
        }
        QVERIFY(files > 0);
        QVERIFY2(missing.isEmpty(), qPrintable(missing.join("\n")));
    }

    void everyPictureHasTheSizeOfTheTable()
    {
        for (const ImageEntry& entry : m_table.entries()) {
            const QString folder =
                entry.isCompiledIn() ? ":/" : QCoreApplication::applicationDirPath() + "/../../";
            for (int scale : {1, 2}) {
                // A window icon holds its sizes in one file, so there is no second file at double
                // scale, and no single size to compare below.
                if (scale == 2 && entry.isWindowIcon())
                    continue;
                const QString path = folder + entry.nameAtScale(scale);
                const QImage image(path);
                QVERIFY2(!image.isNull(), qPrintable(path));
                // An entry of 24 by 24, for example, needs a picture of 48 by 48 at scale 2.
                if (!entry.isWindowIcon())
                    QCOMPARE(image.size(), entry.size * scale);
                QVERIFY2(isDrawn(image), qPrintable(path + " is empty"));
            }
        }
    }

    void animationsTurnOnceInTheirTimeAndLeaveNoTrace()
    {
        QMovie movie(":/gif/refresh_normal.gif");
        QVERIFY(movie.jumpToFrame(0));
        const QImage first = movie.currentImage();
        for (int frame = 0; frame < movie.frameCount(); ++frame) {
            QVERIFY(movie.jumpToFrame(frame));
            // The middle stays free in every frame, and so do the corners.
            QCOMPARE(qAlpha(movie.currentImage().pixel(12, 12)), 0);
            QCOMPARE(qAlpha(movie.currentImage().pixel(0, 0)), 0);
            // Frame 0 must equal the first image and each later one must differ from it, so no
            // frame merely repeats the start.
            QCOMPARE(frame > 0, movie.currentImage() != first);
        }
        // A movie takes its own decoding time off each delay; the reader tells what the file says.
        QImageReader reader(movie.fileName());
        int duration = 0;
        // The delay belongs to the frame just read, so it is added after each read; a null image
        // ends the loop. The sum is in milliseconds.
        while (!reader.read().isNull())
            duration += reader.nextImageDelay();
        QCOMPARE(duration, 1200);
        // For QMovie, -1 means that it repeats forever.
        QCOMPARE(movie.loopCount(), -1);
    }

    void windowIconHasItsOwnPictureForEachSize()
    {
        const QIcon icon(QCoreApplication::applicationDirPath() + "/../../Resources/resource/logo.ico");
        QVERIFY(icon.availableSizes().contains(QSize(16, 16)));
        QVERIFY(icon.availableSizes().contains(QSize(256, 256)));
    }

    void fontShowsLatinAndChinese()
    {
        const QString path =
            QCoreApplication::applicationDirPath() + "/../../Resources/res/SourceHanSansCN-Regular.ttf";
        // The font is optional in a build, so its absence skips the test instead of failing it.
        if (!QFile::exists(path))
            QSKIP("built without fonts-noto-cjk");
        const int id = QFontDatabase::addApplicationFont(path);
        QVERIFY(id >= 0);
        // value(0) gives an empty name if the file holds no family.
        const QString family = QFontDatabase::applicationFontFamilies(id).value(0);
        const QFontMetrics metrics{QFont(family)};
        // A Latin capital A and two Chinese characters.
        for (uint character : {0x41u, 0x7f51u, 0x8bbeu})
            QVERIFY(metrics.inFontUcs4(character));
        QVERIFY(QFontDatabase().writingSystems(family).contains(QFontDatabase::SimplifiedChinese));
    }

private:
    // A name with a place to fill in needs one picture at least.
    bool hasPicture(const QString& name) const
    {
        // escape() turns "%1" into "\%1", which is then replaced by ".+", so "images/area_%1.png"
        // matches an entry such as "images/area_3.png". The anchors keep a name from matching just
        // a part of a longer one.
        const QRegularExpression pattern(
            "^" + QRegularExpression::escape(name).replace(QRegularExpression("\\\\%\\d"), ".+") + "$");
        const auto& entries = m_table.entries();
        return std::any_of(entries.begin(), entries.end(), [&](const ImageEntry& entry) {
            // Being listed isn't enough; the picture must also be compiled in under that name.
            return pattern.match(entry.name).hasMatch() && QFileInfo(":/" + entry.name).isFile();
        });
    }

    ImageTable m_table;
};

QTEST_MAIN(Images)
#include "Images.moc"
