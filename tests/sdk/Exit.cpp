#include "SiteControl.h"
#include "support/SdkLogin.h"

#include <QCoreApplication>
#include <QProcess>
#include <QtTest>

#include <cstdlib>
#include <thread>

/// Stopping the program at any moment ends the layer's threads cleanly. The layer is closed as the program
/// does it: by an exit handler, when main() has returned already.
class ExitTest : public QObject
{
    Q_OBJECT

private slots:
    void endsWhateverRuns_data()
    {
        QTest::addColumn<int>("moment");
        for (int moment : {0, 1, 10, 40, 100, 300})
            QTest::addRow("after %d ms", moment) << moment;
    }

    void endsWhateverRuns()
    {
        QFETCH(int, moment);
        QProcess program;
        program.setProcessChannelMode(QProcess::MergedChannels);
        program.start(QCoreApplication::applicationFilePath(), {"--busy", QString::number(moment)});
        QVERIFY2(program.waitForFinished(20000), "still running");
        QCOMPARE(program.exitStatus(), QProcess::NormalExit);
        QCOMPARE(program.exitCode(), 0);
        QCOMPARE(program.readAll(), QByteArray());
    }
};

/// Searches, logs in, waits for a silent device and shows a picture, all at once.
static int busyProgram(int moment)
{
    std::atexit([] {
        // Static objects that were made after this handler are gone by now, and the threads still run.
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        KAVRIX_SetDiscoveryCallBack(nullptr, nullptr);
        KAVRIX_Cleanup();
    });
    SiteControl::load();
    KAVRIX_Init();
    KAVRIX_SetDiscoveryCallBack(
        [](const KAVRIX_DISCOVERY_S*, void*) { std::this_thread::sleep_for(std::chrono::milliseconds(5)); },
        nullptr);
    KAVRIX_Discovery("0.0.0.0", "0.0.0.0");
    for (const char* address : {"192.168.61.19", "192.168.61.250", "192.168.61.11", "192.168.61.12"}) {
        std::thread([address] {
            const SdkLogin login(address);
            char url[512] = {};
            KAVRIX_REAL_PLAY_S request{};
            request.channel = -1;
            if (!KAVRIX_GetStreamUrl(login, -1, 0, url))
                return;
            void* const play = KAVRIX_RealPlayByUrl(login, url, &request, nullptr, nullptr);
            KAVRIX_SetPlayDecodeVideoCB(
                play, [](void*, void*, void*) {}, 0, nullptr);
            KAVRIX_REV_TIMEOUT_S timeouts{30, 30, {}};
            KAVRIX_SetRevTimeOut(&timeouts);
            SiteControl::inject(Fault("KAVRIX_GetDeviceInfo").timesOut());
            KAVRIX_DEVICE_INFO_S info{};
            KAVRIX_GetDeviceInfo(login, &info);
        }).detach();
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(moment));
    return 0;
}

int main(int argc, char** argv)
{
    if (argc == 3 && QByteArray(argv[1]) == "--busy")
        return busyProgram(atoi(argv[2]));
    QCoreApplication app(argc, argv);
    ExitTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "Exit.moc"
