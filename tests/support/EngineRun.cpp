/*
 * Runs a configuration engine on its own thread and gathers its signals in lists that belong to
 * the test's thread. Calls go over blocking, but answers come back as queued events, so the lists
 * grow only while the test's event loop runs, as in waitForResults() and end().
 */
#include "support/EngineRun.h"

#include "SiteControl.h"
#include "device/LoginHelpers.h"
#include "support/Devices.h"

#include <QThreadPool>
#include <QtTest>

void registerQueuedTypes()
{
    // Queued connections find argument types by the name in the signal's signature, hence the
    // spellings with "&". Without them Qt drops the signal with a warning.
    qRegisterMetaType<ULONG>("ULONG");
    qRegisterMetaType<CUIDeviceBean>("CUIDeviceBean&");
    qRegisterMetaType<CBatchEditNetAddrBean>("CBatchEditNetAddrBean&");
    qRegisterMetaType<QList<CUIDeviceBean>>("QList<CUIDeviceBean>&");
    qRegisterMetaType<QList<CBatchEditNetAddrBean>>("QList<CBatchEditNetAddrBean>&");
    qRegisterMetaType<KAVRIX_OSD_CONTENT_S>("KAVRIX_OSD_CONTENT_S&");
    qRegisterMetaType<KAVRIX_OSD_CONTENT_STYLE_S>("KAVRIX_OSD_CONTENT_STYLE_S&");
}

EngineRun::EngineRun(const QString& site)
{
    registerQueuedTypes();
    QThreadPool::globalInstance()->setMaxThreadCount(64);
    SiteControl::load(site);
    SiteControl::setTimeScale(20);

    m_engine = std::make_unique<CCfgCenterThread>();
    m_engine->moveToThread(&m_thread);
    // With this object as context, the lambda runs on the test's thread, so the lists need no
    // lock. The append copies the record, as the reference ends with the event.
    connect(m_engine.get(), &CCfgCenterThread::sigFinishedResult, this,
            [this](CUIDeviceBean& dev, bool flag) {
                results.append({dev, flag});
            });
    connect(m_engine.get(), &CCfgCenterThread::sigUpdateCfgStatus, this,
            [this](CUIDeviceBean& dev) { running.append(dev); });
    connect(m_engine.get(), &CCfgCenterThread::sigDevCfgMdfIPResult, this,
            [this](CBatchEditNetAddrBean& row) { rows.append(row); });
    connect(m_engine.get(), &CCfgCenterThread::sigExportEnd, this,
            [this](const QString& message, ULONG kind) {
                exportEnds.append({message, kind});
            });
    m_thread.start(QThread::InheritPriority);
}

EngineRun::~EngineRun()
{
    end();
}

CUIDeviceBean EngineRun::record(const QString& address, int port)
{
    CUIDeviceBean dev = siteDevice(address, port);
    dev.m_strSerialNum = SiteControl::device(address, port).serial();
    return dev;
}

CUIDeviceBean EngineRun::loggedIn(const QString& address, int port)
{
    CUIDeviceBean dev = record(address, port);
    // The caller owns this login and has to end it with logoutDevice().
    dev.m_lpUserID = loginDevice(dev);
    getDevTypeAndChnNum(dev);
    getDevBasicInfo(dev);
    return dev;
}

void EngineRun::call(const std::function<void(CCfgCenterThread& engine)>& send)
{
    // Blocks until the lambda has returned, which lets it capture by reference. From the engine's
    // own thread it would deadlock.
    QMetaObject::invokeMethod(
        m_engine.get(), [&] { send(*m_engine); }, Qt::BlockingQueuedConnection);
}

EngineRun::Result EngineRun::carryOut(const std::function<void(CCfgCenterThread& engine)>& send)
{
    // With two results present, this waits for a third and returns index 2. A time-out gives an
    // empty record with a false flag.
    const int before = results.size();
    call(send);
    return waitForResults(before + 1) ? results.at(before) : Result{};
}

bool EngineRun::waitForResults(int count)
{
    return QTest::qWaitFor([&] { return results.size() >= count; }, 60000);
}

void EngineRun::end()
{
    m_thread.quit();
    m_thread.wait();
    // Deleted only after its thread has stopped and can no longer deliver events to it.
    m_engine.reset();
    // Results of the last workers are still on their way.
    QCoreApplication::processEvents();
}

bool EngineRun::leavesNothingOpen()
{
    // Comes first so that late results are in the list and get logged out too.
    end();
    for (Result& result : results)
        logoutDevice(result.dev);
    return SiteControl::openSessions() == 0 && SiteControl::openReplies() == 0;
}
