// The time from the start of the process until the main window with all its pages is painted, with 10,000
// devices in the database. This program starts itself several times for it, and the quickest start counts.

#include "CVTTMainWind.h"
#include "Figures.h"
#include "RealProgram.h"
#include "store/CDevManager.h"
#include "store/CProManager.h"
#include "store/DbResult.h"

#include <QApplication>
#include <QProcess>
#include <QTemporaryDir>
#include <QTimer>

namespace
{
constexpr int DeviceCount = 10000;
constexpr int Starts = 7;

void storeDevices()
{
    CDbManager::initDatabase();
    CProjectBean project;
    project.m_strProName = "Harbour";
    CProManager::instance()->AddProElement(project);
    std::list<CUIDeviceBean> devices;
    for (int id = 1; id <= DeviceCount; ++id) {
        CUIDeviceBean& dev = devices.emplace_back();
        dev.m_lDevId = id;
        dev.m_lDevType = DT_IPC_1;
        dev.m_strDevName = QStringLiteral("Camera %1").arg(id);
        dev.m_strIp = uintToIpStr(0x0A400000u + quint32(id));
        dev.m_nPort = 80;
        dev.m_strUserName = "admin";
        dev.m_strPassword = "Secret-123";
        dev.m_strSerialNum = QStringLiteral("210235C4XX%1").arg(id);
        dev.m_strMac = QString::number(0x48EA63000000 + id, 16);
    }
    if (CDevManager::instance()->SaveToProject(project.m_lProId, devices) != DB_OK)
        qFatal("The devices were not stored");
    CDbManager::CloseConnection();
}

class TimedWindow : public CVTTMainWind
{
    /// Prints the clock and the main thread's processor time once the children have been painted, too.
    void paintEvent(QPaintEvent* event) override
    {
        CVTTMainWind::paintEvent(event);
        QTimer::singleShot(0, this, [] {
            std::printf("%f %f\n", secondsOf(CLOCK_MONOTONIC), secondsOf(CLOCK_THREAD_CPUTIME_ID));
            QCoreApplication::exit(CDevManager::instance()->GetMaxDevId() == DeviceCount ? 0 : 1);
        });
    }
};

int showWindow(const QString& folder)
{
    installIn(folder);
    prepareProgram();
    TimedWindow window;
    window.show();
    return QApplication::exec();
}
} // namespace

int main(int argc, char* argv[])
{
    choosePlatform();
    const QApplication program(argc, argv);
    if (argc > 1)
        return showWindow(QApplication::arguments().at(1));

    const QTemporaryDir folder;
    installIn(folder.path());
    storeDevices();
    double clock = NAN;
    double work = NAN;
    for (int round = 0; round < Starts; ++round) {
        QProcess child;
        const double start = secondsOf(CLOCK_MONOTONIC);
        child.start(QApplication::applicationFilePath(), {folder.path()});
        if (!child.waitForFinished(-1) || child.exitCode() != 0)
            qFatal("The start has failed: %s", child.readAllStandardError().constData());
        const QByteArrayList times = child.readLine().trimmed().split(' ');
        clock = std::fmin(clock, times.first().toDouble() - start);
        work = std::fmin(work, times.last().toDouble());
    }
    printFigure("start to window, by the clock", clock * 1000, "ms", 1000);
    printFigure("start to window, the main thread's work", work * 1000, "ms", 1000);
}
