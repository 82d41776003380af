// How long one saved page takes to reach 400 cameras, as a ratio to what a page's 40 logins a second allow.

#include "Figures.h"
#include "SiteControl.h"
#include "batch/CPageWorkers.h"
#include "batch/CSettingsSession.h"
#include "configure/CCfgCenterThread.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QThreadPool>
#include <QTimer>

#include <benchmark/benchmark.h>

#include <chrono>

static constexpr int Devices = 400;

static QList<CUIDeviceBean> listedCameras()
{
    SiteControl::load(
        QStringLiteral(R"({"generate": [{"count": %1, "from": "10.64.0.1", "type": 1}]})").arg(Devices));
    SiteControl::inject(Fault("KAVRIX_SetAuthModeInfo").takes(0.05));
    QList<CUIDeviceBean> devices;
    for (int i = 0; i < Devices; ++i) {
        CUIDeviceBean dev;
        dev.m_lDevId = i;
        dev.m_enDevTask = DEV_TASK_BASIC_BATCH;
        dev.m_strIp = QStringLiteral("10.64.%1.%2").arg(i / 254).arg(i % 254 + 1);
        dev.m_nPort = 80;
        dev.m_strUserName = SiteControl::device(dev.m_strIp).userName();
        dev.m_strPassword = SiteControl::device(dev.m_strIp).password();
        devices.append(dev);
    }
    return devices;
}

static void replay(benchmark::State& state)
{
    CPageWorkers workers(nullptr);
    CBatchRunner runner;
    workers.serve(runner);
    CCfgCenterThread* const engine = workers.cfgCenter();
    QObject::connect(engine, &CCfgCenterThread::sigFinishedResult, &runner, &CBatchRunner::takeAnswer);
    QTimer tick;
    QObject::connect(&tick, &QTimer::timeout, &runner, &CBatchRunner::handleLogins);
    tick.start(1000);

    CSettingsSession session(runner, listedCameras());
    QEventLoop loop;
    int succeeded = 0;
    QObject::connect(&session, &CSettingsSession::sigOpened, &loop, &QEventLoop::quit);
    QObject::connect(&session, &CSettingsSession::sigSaved, &loop, [&](const ChangeTally& tally) {
        succeeded = tally.succeeded;
        loop.quit();
    });
    session.open();
    loop.exec();

    const auto send = [&](CUIDeviceBean& dev) {
        session.countRequest(dev);
        QMetaObject::invokeMethod(
            engine, [&] { engine->onReadyModifyOnvif(1, dev); }, Qt::BlockingQueuedConnection);
    };
    for (auto _ : state) {
        // Right after a tick, which is the worst moment to save.
        const auto start = std::chrono::steady_clock::now();
        CUIDeviceBean own = session.device();
        send(own);
        session.save(send);
        loop.exec();
        const std::chrono::duration<double> spent = std::chrono::steady_clock::now() - start;
        state.counters["ratio"] = spent.count() * CBatchRunner::MostInProgress / Devices;
    }
    if (succeeded != Devices)
        state.SkipWithError("Some cameras did not take the page");
}
BENCHMARK(replay)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

int main(int argc, char* argv[])
{
    QCoreApplication program(argc, argv);
    qRegisterMetaType<CUIDeviceBean>("CUIDeviceBean&");
    QThreadPool::globalInstance()->setMaxThreadCount(64);
    const Figures figures(argc, argv);
    figures.counter("one page on 400 cameras, to 40 a second", "replay:ratio", "times", 1.2);
    return 0;
}
