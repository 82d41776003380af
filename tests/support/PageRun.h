#pragma once

#include "batch/CBatchRunner.h"
#include "batch/CPageWorkers.h"
#include "support/Devices.h"
#include "support/EngineRun.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"

#include <QtTest>

/// What a page gives its flows, without the page: a runner, an engine and a quick tick, beside the simulated
/// site. Fails the test when a device is still logged in at the end.
class PageRun : public QObject
{
public:
    /// JSON text of the site; nothing for the default site.
    explicit PageRun(const QString& site = {})
    {
        registerQueuedTypes();
        QThreadPool::globalInstance()->setMaxThreadCount(64);
        SiteControl::load(site);
        SiteControl::setTimeScale(20);
        KAVRIX_Init();
        workers.serve(runner);
        connect(engine(), &CCfgCenterThread::sigFinishedResult, this, [this](CUIDeviceBean& dev, bool flag) {
            note(dev);
            runner.takeAnswer(dev, flag);
        });
        connect(&m_tick, &QTimer::timeout, &runner, &CBatchRunner::handleLogins);
        m_tick.start(5);
    }
    ~PageRun() override
    {
        if (!QTest::qWaitFor([] { return SiteControl::openSessions() == 0; }, 20000))
            QTest::qFail("Devices are still logged in", __FILE__, __LINE__);
    }

    CCfgCenterThread* engine() const { return workers.cfgCenter(); }
    void note(const CUIDeviceBean& dev) { statuses[dev.m_lDevId] = int(dev.m_enOperateStatus); }
    /// Devices of the default site by the last number of their address, which is also their id.
    static QList<CUIDeviceBean> devices(const QList<int>& hosts)
    {
        QList<CUIDeviceBean> devices;
        for (const int host : hosts) {
            CUIDeviceBean dev = siteDevice(QStringLiteral("192.168.61.%1").arg(host));
            dev.m_lDevId = host;
            dev.m_strSerialNum = device(host).serial();
            devices.append(dev);
        }
        return devices;
    }
    static DeviceControl device(int host)
    {
        return SiteControl::device(QStringLiteral("192.168.61.%1").arg(host));
    }

    const WarningGuard guard;
    const ProgramFolder folder;
    CPageWorkers workers{[](const QUrl&) {}};
    CBatchRunner runner;
    QMap<qint64, int> statuses; ///< the last of each device

private:
    QTimer m_tick;
};
