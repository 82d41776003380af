// How long the configuration engine takes for 2,000 devices whose calls last 50 ms each, beside the same
// calls from 40 threads that have nothing else to do.

#include "Figures.h"
#include "SiteControl.h"
#include "configure/CCfgCenterThread.h"
#include "configure/Network.h"
#include "device/LoginHelpers.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QThread>
#include <QThreadPool>

#include <benchmark/benchmark.h>

#include <atomic>
#include <thread>

// Two benchmarks write a DNS setting to the same logged-in devices of a simulated site. The bare
// one lets threads call the SDK directly; the other hands every device to CCfgCenterThread, which
// lives on its own QThread, and counts the results as they come back. Logging in happens before
// the timed loop in both. At best, 2,000 calls of 50 ms over 40 threads take 2.5 s, and main wants
// the engine to stay within 1.1 times the bare threads' time.
static constexpr int Devices = 2000;
static constexpr int AtOnce = 40;
static KAVRIX_DNS_CFG_S dns{};

static QList<CUIDeviceBean> loggedInDevices()
{
    SiteControl::load(QStringLiteral(R"({"generate": [{"count": %1, "from": "10.64.0.1", "type": 1,
        "model": "IPC-R4", "profile": "poor", "name": "Camera %n"}]})")
                          .arg(Devices));
    SiteControl::setTimeScale(1000);
    QList<CUIDeviceBean> devs;
    for (int i = 0; i < Devices; ++i) {
        CUIDeviceBean dev;
        dev.m_strIp =
            QStringLiteral("10.64.%1.%2").arg(QString::number(i / 254), QString::number(i % 254 + 1));
        dev.m_nPort = 80;
        dev.m_strUserName = QStringLiteral("admin");
        dev.m_strPassword = QStringLiteral("870293");
        dev.m_lpUserID = loginDevice(dev);
        devs.append(dev);
    }
    // Back to real time before the measured calls, so that the injected 0.05 s really lasts 50 ms.
    SiteControl::setTimeScale(1);
    SiteControl::inject(Fault("KAVRIX_SetDevConfig").takes(0.05));
    return devs;
}

static void threadsAlone(benchmark::State& state)
{
    const QList<CUIDeviceBean> devs = loggedInDevices();
    for (auto _ : state) {
        std::atomic<int> next{0};
        std::vector<std::thread> threads;
        for (int i = 0; i < AtOnce; ++i) {
            threads.emplace_back([&] {
                // The shared counter gives each device to exactly one thread. A thread ends at its
                // first number past the last device, so the counter stops at 2,040.
                for (int device = next++; device < Devices; device = next++)
                    KAVRIX_SetDevConfig(devs.at(device).m_lpUserID, 0, KAVRIX_SET_DNS_CFG, &dns, sizeof dns);
            });
        }
        for (std::thread& thread : threads)
            thread.join();
    }
}

static void engine(benchmark::State& state)
{
    QList<CUIDeviceBean> devs = loggedInDevices();
    QThreadPool::globalInstance()->setMaxThreadCount(64);
    QThread thread;
    CCfgCenterThread engine;
    engine.moveToThread(&thread);
    thread.start();
    for (auto _ : state) {
        int succeeded = 0;
        int results = 0;
        QEventLoop loop;
        // With the loop as context, results are queued to the main thread. The counters therefore
        // need no lock, and results that come before exec() wait for it.
        QObject::connect(&engine, &CCfgCenterThread::sigFinishedResult, &loop, [&](CUIDeviceBean&, bool ok) {
            succeeded += ok;
            if (++results == Devices)
                loop.quit();
        });
        QMetaObject::invokeMethod(&engine, [&] {
            for (CUIDeviceBean& dev : devs)
                engine.onReadyModifyNet(NETWORK_SERVICE_DNS, &dns, dev);
        });
        loop.exec();
        if (succeeded != Devices)
            state.SkipWithError("Some devices were not written");
    }
    // The thread must have ended before the two locals are destroyed: Qt aborts when a running
    // QThread is.
    thread.quit();
    thread.wait();
}

// Real time is needed because the measuring thread mostly waits; its processor time would say
// almost nothing.
BENCHMARK(threadsAlone)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(1);
BENCHMARK(engine)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(1);

int main(int argc, char** argv)
{
    QCoreApplication app(argc, argv);
    // A queued signal looks its argument type up by this spelling. It must be registered before
    // Figures, whose constructor runs the benchmarks.
    qRegisterMetaType<CUIDeviceBean>("CUIDeviceBean&");
    const Figures figures(argc, argv);
    figures.ratio("2,000 devices, to 40 bare threads", "engine", "threadsAlone", 1.1);
}
