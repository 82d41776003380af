#include "CVTTMainWind.h"
#include "SingleApplication.h"
#include "StartUp.h"
#include "base/CCustomizedProduct.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "device/CDevDiscovery.h"
#include "upgrade/CUgdThread.h"
#include "widgets/Look.h"

#include <QDir>
#include <QFileInfo>
#include <QSocketNotifier>

#include <csignal>
#include <fcntl.h>
#include <unistd.h>

namespace
{
int endRequest[2]; ///< a pipe: all that a signal handler may do is write to it

/// The system or a terminal wants the program to end. A second request finds no handler any more and ends it
/// at once.
void catchEndRequests()
{
    if (::pipe2(endRequest, O_CLOEXEC | O_NONBLOCK) != 0)
        return;
    struct sigaction action = {};
    action.sa_handler = [](int) { [[maybe_unused]] const ssize_t written = ::write(endRequest[1], "", 1); };
    action.sa_flags = SA_RESTART | int(SA_RESETHAND);
    for (int signal : {SIGTERM, SIGINT, SIGHUP}) {
        struct sigaction before;
        sigaction(signal, &action, &before);
        // Started with nohup, the program outlives its terminal.
        if (signal == SIGHUP && before.sa_handler == SIG_IGN)
            sigaction(signal, &before, nullptr);
    }
}

/// Ends the program then as "quit" does. Called last: an event loop that runs before the main one would take
/// the request and keep it from that.
void answerEndRequests()
{
    auto* notifier = new QSocketNotifier(endRequest[0], QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, qApp, [notifier] {
        notifier->setEnabled(false);
        QCoreApplication::quit();
    });
}

/// A device or server that closes its connection must not end the program.
void ignoreBrokenPipes()
{
    std::signal(SIGPIPE, SIG_IGN);
    sigset_t pipe;
    sigemptyset(&pipe);
    sigaddset(&pipe, SIGPIPE);
    if (pthread_sigmask(SIG_BLOCK, &pipe, nullptr) != 0)
        qDebug("Block SIGPIPE");
}
} // namespace

int main(int argc, char* argv[])
{
    // Known to Qt only once there is an application object, which the scaling has to come before.
    setAppDir(QFileInfo("/proc/self/exe").canonicalPath());
    unlockSettings();
    chooseScaling();
    catchEndRequests();
    // Nothing here is drawn with OpenGL. Loading it would hold up the first window.
    if (!qEnvironmentVariableIsSet("QT_XCB_GL_INTEGRATION"))
        qputenv("QT_XCB_GL_INTEGRATION", "none");

    // A video picture needs a native window. Were its neighbours to get one too, dragging would misplace
    // them.
    QCoreApplication::setAttribute(Qt::AA_DontCreateNativeWidgetSiblings);

    // Desktops group windows by their class, which Qt takes from this name.
    QCoreApplication::setApplicationName("Site Toolkit");
    SingleApplication application(argc, argv);
    CCustomizedProduct::instance()->load();
    CDevDiscovery::instance()->init();
    CVTLogThread::instance()->init();
    CUgdThread::instance()->init();
    ignoreBrokenPipes();
    registerTypes();
    if (application.isRunning())
        return 0;

    QDir::setCurrent(getResourcesDir());
    applyLook();
    installTranslation();

    CVTTMainWind window;
    window.collapseMenuIfNarrow();
    window.show();
    application.m_pMainWindow = &window;
    answerEndRequests();
    return application.exec();
}
