/*
 * Plays single-colour pictures into Qt widgets through the KXDisplay calls and reads the result
 * back by grabbing the widget. Each test runs between a KXDisplay_Init and a KXDisplay_CleanUp,
 * binds a stream number to a native window id, then feeds pictures from a second thread.
 */
#include "DisplayControl.h"
#include "KXDisplay.h"

#include <QtTest>
#include <QtWidgets>

#include <thread>

/// Pictures in windows.
class WindowsTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { QCOMPARE(KXDisplay_Init(), 1); }

    void cleanup()
    {
        // Runs after the test's local widgets are destroyed, so the library outlives them.
        QCOMPARE(KXDisplay_CleanUp(), 1);
        QCOMPARE(displayUsers(), 0);
    }

    void aPictureFillsItsWindow()
    {
        QWidget window;
        window.resize(200, 150);
        window.show();
        QCOMPARE(KXDisplay_StartPlay(play(1), reinterpret_cast<void*>(window.winId())), 1);
        input(1, Qt::red);
        QTRY_COMPARE(colorOf(window), QColor(Qt::red));

        window.resize(400, 300);
        // No new picture is sent, so the last one must be redrawn at the new size. Keeping 16:9 in
        // 400x300 would leave bars about 37 pixels high, so red at y = 10 also proves the picture
        // is stretched.
        QTRY_COMPARE(window.grab().toImage().pixelColor(390, 10), QColor(Qt::red));
    }

    /// Nobody tells the library that a stream has ended.
    void theNextStreamTakesTheWindow()
    {
        QWidget window;
        window.resize(200, 150);
        window.show();
        KXDisplay_StartPlay(play(1), reinterpret_cast<void*>(window.winId()));
        KXDisplay_StartPlay(play(2), reinterpret_cast<void*>(window.winId()));
        input(2, Qt::blue);
        // The replaced stream sends last, yet its red must not cover the blue.
        input(1, Qt::red);
        QTRY_COMPARE(colorOf(window), QColor(Qt::blue));
        QCOMPARE(window.findChildren<QWidget*>().size(), 1);
    }

    /// Full screen makes another native window of the same widget.
    void outlivesTheNativeWindow()
    {
        QWidget page;
        page.resize(300, 200);
        QWidget video(&page);
        video.resize(200, 150);
        page.show();
        KXDisplay_StartPlay(play(1), reinterpret_cast<void*>(video.winId()));
        // The id passed above belonged to the child window, so the picture has to follow the
        // widget, not that id.
        video.setWindowFlags(Qt::Window | Qt::BypassWindowManagerHint);
        video.showFullScreen();
        input(1, Qt::green);
        QTRY_COMPARE(colorOf(video), QColor(Qt::green));
    }

    void letsTheMouseThrough()
    {
        struct Window : QWidget {
            int presses = 0;
            void mousePressEvent(QMouseEvent*) override { ++presses; }
        } window;
        window.resize(200, 150);
        window.show();
        KXDisplay_StartPlay(play(1), reinterpret_cast<void*>(window.winId()));
        QVERIFY(QTest::qWaitForWindowExposed(&window));
        // Clicking the QWindow lets Qt choose the widget under the point; clicking the QWidget
        // would bypass anything lying on top.
        QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, {50, 50});
        QCOMPARE(window.presses, 1);
    }

    void aClosedWindowIsForgotten()
    {
        auto window = std::make_unique<QWidget>();
        KXDisplay_StartPlay(play(1), reinterpret_cast<void*>(window->winId()));
        input(1, Qt::red);
        window.reset();
        input(1, Qt::red);
        // Lets work queued for the destroyed window run before the test ends.
        QCoreApplication::processEvents();
        QCOMPARE(KXDisplay_StartPlay(play(1), reinterpret_cast<void*>(quintptr(0xABCDEF))), 0);
    }

private:
    static void* play(quintptr number) { return reinterpret_cast<void*>(number); }

    /// A picture of one colour, from a thread as streams have it.
    static void input(quintptr number, const QColor& color)
    {
        // The pixels die with the lambda, so the library can't rely on them after
        // KXDisplay_InputMedia returns. join() keeps successive input() calls in order.
        std::thread([=] {
            const std::vector<uint32_t> pixels(16 * 9, color.rgb());
            tagCodeDisplayDataS picture{};
            picture.pixels = pixels.data();
            picture.width = 16;
            picture.height = 9;
            KXDisplay_InputMedia(play(number), &picture);
        }).join();
    }

    static QColor colorOf(QWidget& window) { return window.grab().toImage().pixelColor(20, 20); }
};

QTEST_MAIN(WindowsTest)
#include "Windows.moc"
