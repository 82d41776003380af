#include "KavrixSDK.h"

#include <QApplication>

#include <csignal>

int main(int argc, char* argv[])
{
    QApplication application(argc, argv);
    std::signal(SIGTERM, [](int) { QCoreApplication::quit(); });
    KAVRIX_Init();
    const int result = application.exec();
    KAVRIX_Cleanup();
    return result;
}
