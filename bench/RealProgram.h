#pragma once

#include "StartUp.h"
#include "base/CCustomizedProduct.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "device/CDevDiscovery.h"
#include "upgrade/CUgdThread.h"
#include "widgets/Look.h"

#include <QCoreApplication>
#include <QDir>

#include <ctime>

inline double secondsOf(clockid_t clock)
{
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

/// Needs no screen, unless one is asked for. The offscreen platform has 800 x 600 pixels: dialogs that are
/// larger take longer to open there.
inline void choosePlatform()
{
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_XCB_GL_INTEGRATION", "none");
}

/// Lays the folder out as an installation and makes it the program's.
inline void installIn(const QDir& folder)
{
    folder.mkdir("bin");
    QFile::link(QDir::cleanPath(QCoreApplication::applicationDirPath() + "/../../Resources"),
                folder.filePath("Resources"));
    setAppDir(folder.filePath("bin/"));
}

/// What the program does before it builds its window.
inline void prepareProgram()
{
    CCustomizedProduct::instance()->load();
    CDevDiscovery::instance()->init();
    CVTLogThread::instance()->init();
    CUgdThread::instance()->init();
    registerTypes();
    applyLook();
    installTranslation();
}
