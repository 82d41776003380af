/*
 * Starts an Xvfb server of its own, resizes a frameless window through X instead of through Qt,
 * and checks on a screen grab that the last pixel column has the window's background colour.
 */
#include "WindowEdges.h"

#include <QProcess>
#include <QScreen>
#include <QWidget>
#include <QX11Info>
#include <QtTest>

#include <xcb/xcb.h>

/// An X server that ends with the test.
class Server : public QProcess
{
public:
    ~Server() override
    {
        terminate();
        waitForFinished();
    }
};

/// A window on a real X server, whose resolution of 100 dpi has Qt work with a scale of 1.04.
class LastPixels : public QObject
{
    Q_OBJECT

public:
    // QTEST_MAIN calls this before it creates the application, which reads the display, the
    // platform and the scaling settings as it starts.
    static void initMain()
    {
        static Server server;
        server.start("Xvfb", {"-displayfd", "1", "-screen", "0", "1366x768x24", "-dpi", "100"});
        if (!server.waitForStarted() || !server.waitForReadyRead())
            qFatal("Xvfb doesn't start: %s", qPrintable(server.errorString()));
        // The server chooses a free display and prints its number, so "7" becomes ":7".
        qputenv("DISPLAY", ':' + server.readLine().trimmed());
        qputenv("QT_QPA_PLATFORM", "xcb");
        QCoreApplication::setAttribute(Qt::AA_EnableHighDpiScaling);
        QGuiApplication::setHighDpiScaleFactorRoundingPolicy(
            Qt::HighDpiScaleFactorRoundingPolicy::PassThrough);
    }

private slots:
    void areNotBlackInAWindowThatTheDesktopHasSized()
    {
        QWidget window;
        window.setWindowFlag(Qt::FramelessWindowHint);
        window.setStyleSheet("background: #F5F5F5");
        new WindowEdges(&window);
        window.move(0, 0);
        window.show();
        QVERIFY(QTest::qWaitForWindowExposed(&window));

        // At a scale of 1.04, 1366 pixels are about 1313.5 units, which no whole widget width
        // matches. The order tests shrinking and growing.
        for (uint32_t width : {1366u, 1301u, 1366u}) {
            const uint32_t size[] = {width, 768};
            xcb_configure_window(QX11Info::connection(), xcb_window_t(window.winId()),
                                 XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, size);
            xcb_flush(QX11Info::connection());
            QTRY_VERIFY(qAbs(window.width() * window.devicePixelRatioF() - width) < 1);
            const auto lastColumn = [&] {
                const QImage screen = window.screen()->grabWindow(0).toImage();
                // The window lies at 0, 0, so screen and window columns agree.
                return screen.pixelColor(int(width) - 1, 300).name();
            };
            QTRY_COMPARE(lastColumn(), QString("#f5f5f5"));
        }
    }
};

QTEST_MAIN(LastPixels)
#include "LastPixels.moc"
