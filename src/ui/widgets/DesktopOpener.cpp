#include "DesktopOpener.h"

#include <QDeadlineTimer>
#include <QDesktopServices>
#include <QGuiApplication>
#include <QProcess>
#include <QStandardPaths>
#include <QUrl>

#include <unistd.h>

namespace
{

/// Some openers last as long as the browser that they start. An exit code after this time is the browser's.
constexpr int OpeningTime = 10000;

class OpenerProcess : public QProcess
{
    /// Ctrl+C in our terminal must not end the user's browser.
    void setupChildProcess() override { ::setsid(); }
};

bool hasDesktop()
{
    const QString platform = QGuiApplication::platformName();
    return platform == "xcb" || platform.startsWith("wayland");
}

} // namespace

void runOpener(const QString& program, const QUrl& url, const std::function<void()>& onFailure)
{
    // Without a parent: a QProcess that is deleted kills its program.
    auto* process = new OpenerProcess;
    const auto end = [process, onFailure, opening = QDeadlineTimer(OpeningTime)](bool failed) {
        process->deleteLater();
        if (failed && !opening.hasExpired())
            QMetaObject::invokeMethod(qApp, onFailure, Qt::QueuedConnection);
    };
    QObject::connect(
        process, qOverload<int, QProcess::ExitStatus>(&QProcess::finished), process,
        [end](int code, QProcess::ExitStatus status) { end(code != 0 || status != QProcess::NormalExit); });
    QObject::connect(process, &QProcess::errorOccurred, process, [end](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart)
            end(true);
    });
    process->setStandardInputFile(QProcess::nullDevice());
    process->setProcessChannelMode(QProcess::ForwardedChannels);
    process->start(program, {url.toString(QUrl::FullyEncoded)});
}

void showInDesktop(const QUrl& url, const std::function<void()>& onFailure)
{
    // Qt would start the same opener, but never looks at its exit code.
    const QString opener = hasDesktop() ? QStandardPaths::findExecutable("xdg-open") : QString();
    if (!opener.isEmpty() && !url.isRelative())
        runOpener(opener, url, onFailure);
    else if (!QDesktopServices::openUrl(url))
        QMetaObject::invokeMethod(qApp, onFailure, Qt::QueuedConnection);
}
