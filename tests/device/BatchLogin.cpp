#include "device/CDevThread.h"
#include "support/Devices.h"

#include <QtTest>

using Devices = QList<CUIDeviceBean>;

class BatchLoginTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<CDevThread> m_worker;
    QList<Devices> m_batches;
    ulong m_task = 0;
    int m_singles = 0;

private slots:
    void init()
    {
        qRegisterMetaType<CUIDeviceBean>("CUIDeviceBean&");
        qRegisterMetaType<Devices>("QList<CUIDeviceBean>&");
        QVERIFY(SiteControl::load(cameraSite(100)));
        m_batches.clear();
        m_singles = 0;
        m_worker = std::make_unique<CDevThread>();
        connect(m_worker.get(), &CDevThread::sigResult, this, [this] { ++m_singles; });
        connect(m_worker.get(), &CDevThread::sigAllResult, this, [this](Devices& devices, ulong task) {
            m_batches << devices;
            m_task = task;
        });
    }

    /// Every login was handed over, so that it can be ended.
    void cleanup()
    {
        m_worker.reset();
        for (Devices& batch : m_batches) {
            for (CUIDeviceBean& dev : batch)
                CDevThread().devLogoutSlot(dev);
        }
        QCOMPARE(SiteControl::openSessions(), 0);
    }

    void reportsEachLoginAndTheBatch()
    {
        SiteControl::inject(Fault("KAVRIX_Login_V30").takes(0.3));
        Devices devices = siteCameras(100);
        devices[4].m_strPassword = "wrong";
        m_worker->ondevLoginThread(devices, DEV_TASK_REFRESH);
        QTRY_VERIFY_WITH_TIMEOUT(m_singles == 100 && m_batches.size() == 1, 60000);
        QCOMPARE(m_task, ulong(DEV_TASK_REFRESH));
        QCOMPARE(m_batches[0].size(), 100);
        for (const CUIDeviceBean& dev : qAsConst(m_batches[0])) {
            const bool refused = dev.m_lDevId == 5;
            QCOMPARE(!dev.m_lpUserID, refused);
            QCOMPARE(dev.m_nLoginState, refused ? LOGIN_STATE_FAILED : LOGIN_STATE_ONLINE);
            QCOMPARE(dev.m_enOperateStatus,
                     refused ? OPERATE_STATUS_LOGIN_FAILED : OPERATE_STATUS_LOGIN_SUCCEED);
        }
        QCOMPARE(SiteControl::openSessions(), 99);
        QVERIFY(SiteControl::peakOfCalls() > 1 && SiteControl::peakOfCalls() <= 61);
    }

    void aBatchThatIsCutShortStillEnds()
    {
        SiteControl::inject(Fault("KAVRIX_Login_V30").takes(0.3));
        m_worker->ondevLoginThread(siteCameras(100), DEV_TASK_CAPACITY);
        m_worker.reset();
        QTRY_COMPARE(m_batches.size(), 1);
        QCOMPARE(m_batches[0].size(), 100);
        QCOMPARE(m_singles, 0);
    }

    void logsOneDeviceInAndPassesOnItsExceptions()
    {
        CUIDeviceBean dev = siteDevice("10.64.0.1");
        m_worker->devLoginSlot(dev);
        QVERIFY(dev.m_lpUserID);
        QCOMPARE(m_singles, 1);

        QPair<ULONG, int> told;
        connect(m_worker.get(), &CDevThread::sigException, [&](ULONG login, int type) {
            told = {login, type};
        });
        CDevThread::exceptionCallBack(dev.m_lpUserID, 7, nullptr, m_worker.get());
        QCOMPARE(told, qMakePair(ULONG(dev.m_lpUserID), 7));
    }
};

QTEST_GUILESS_MAIN(BatchLoginTest)
#include "BatchLogin.moc"
