#pragma once

#include <functional>

class QString;
class QUrl;

/// Has the desktop show a link, a file or a folder. Returns at once; a failure is reported later, through the
/// event loop. For the main thread.
void showInDesktop(const QUrl& url, const std::function<void()>& onFailure);

/// The same with a given opener program, which tells of a failure by its exit code. The program outlives
/// ours.
void runOpener(const QString& program, const QUrl& url, const std::function<void()>& onFailure);
