#pragma once

#include "WatchedEngine.h"
#include "device/LoginHelpers.h"
#include "upgrade/CUpgradeDispatch.h"

using Dispatch = CUpgradeDispatch;

const char Site[] = R"({"generate": [{"count": 4, "from": "10.64.0.1", "type": 1, "model": "IPC-R4"}],
    "devices": [{"address": "10.64.1.1", "type": 101, "model": "REC-8", "profile": "recorder", "channels": 3}],
    "latestVersions": {"IPC-R4": "X.5.4.D2"}})";
const QString Old = "X.5.1.D1";
const QString FromCloud = "X.5.4.D2";
const QString FromFile = "X.9.9.D9";

/// Gives a device of the site, which has the factory login, another address.
inline void moveTo(const char* newAddress, const DeviceControl& device)
{
    KAVRIX_MODIFY_ADDRESS_S address{};
    qstrncpy(address.userName, "admin", sizeof address.userName);
    qstrncpy(address.password, "870293", sizeof address.password);
    qstrncpy(address.address, newAddress, sizeof address.address);
    qstrncpy(address.subnetMask, "255.255.0.0", sizeof address.subnetMask);
    qstrncpy(address.gateway, "10.64.0.254", sizeof address.gateway);
    qstrncpy(address.serial, device.serial().toUtf8(), sizeof address.serial);
    QVERIFY(KAVRIX_ModifyDeviceAddr(&address));
    QTRY_VERIFY(SiteControl::device(newAddress));
}

/// A dispatch on the simulated site, with what it has said. Logins wait until the test lets them end.
struct Centre : WatchedEngine {
    explicit Centre(int threadCount = 10, const QString& site = Site) : WatchedEngine(site, threadCount)
    {
        engine.reset();
        restart();
    }
    void restart()
    {
        work.reset();
        work = std::make_unique<Dispatch>();
        upgradeHint = Dispatch::UpgradeEnded;
        QObject::connect(work.get(), &Dispatch::sigUgdParamChanged, [this](int hint) {
            (hint == Dispatch::Downloading || hint == Dispatch::DownloadEnded ? downloadHint : upgradeHint) =
                hint;
        });
        QObject::connect(work.get(), &Dispatch::sigBatchLoginDev,
                         [this](QList<CUIDeviceBean>& devices) { logins += devices; });
        QObject::connect(work.get(), &Dispatch::sigCheckFinished, [this] { ++checksFinished; });
        QObject::connect(&work->results(), &CUpgradeResults::sigResults,
                         [this](QList<CUIDeviceBean>& bunch) { results += bunch; });
    }
    Dispatch* operator->() const { return work.get(); }

    void endLogins()
    {
        for (const CUIDeviceBean& dev : std::exchange(logins, {}))
            work->takeLogin(dev);
    }
    QList<CUIDeviceBean> cameras(int count, int task) const
    {
        QList<CUIDeviceBean> devices = siteCameras(count, task);
        for (CUIDeviceBean& dev : devices) {
            dev.m_strModel = "IPC-R4";
            dev.m_strVersion = versionOf(dev);
            dev.m_nUpgradeTarget = UPGRADE_TARGET_DEVICE;
            if (task == DEV_TASK_LOCAL_UPGRADE)
                dev.m_strUpgradeFilePath = firmware("new, tested.zip");
        }
        return devices;
    }
    /// As the solution page hands them over.
    QList<CUIDeviceBean> solutionCameras(int count, int task)
    {
        work->batchLogin(cameras(1, DEV_TASK_CHECK_UPGRADE), true);
        endLogins();
        if (!QTest::qWaitFor([this] { return !results.isEmpty(); }, 60000))
            qFatal("The cloud doesn't answer");
        QList<CUIDeviceBean> devices = cameras(count, task);
        for (CUIDeviceBean& dev : devices) {
            dev.m_bCheckFlag = true;
            dev.m_strDownloadUrl = results.first().m_strDownloadUrl;
            dev.m_enUpgradeStatus = task == DEV_TASK_SOLUTION_UPGRADE ? OPERATE_STATUS_WAIT_UPGRADE
                                                                      : OPERATE_STATUS_WAIT_DOWNLOAD;
        }
        results.clear();
        return devices;
    }
    /// What a solution orders for a recorder itself, and for its channels.
    static QPair<CUIDeviceBean, CUIDeviceBean> recorderOrders()
    {
        const auto package = [](const char* model) {
            return QString("http://cloud.example/firmware/%1_X.5.4.D2.zip").arg(model);
        };
        CUIDeviceBean channels = siteDevice("10.64.1.1");
        channels.m_lDevId = 7;
        channels.m_lDevType = DT_NVR_101;
        channels.m_enDevTask = DEV_TASK_SOLUTION_UPGRADE;
        channels.m_bCheckFlag = true;
        CUIDeviceBean itself = channels;
        choose(channels, {1, 2, 3});
        channels.m_lstChnDownloadUrl = QStringList{package("IPC-R4"), package("IPC-R4"), package("IPC-R4")};
        itself.m_nUpgradeTarget = UPGRADE_TARGET_DEVICE;
        itself.m_strDownloadUrl = package("REC-8");
        return {itself, channels};
    }
    /// The row that the solution page has for the camera below a recorder, with its package ordered.
    static CUIDeviceBean channelOf(CUIDeviceBean camera)
    {
        camera.m_lDevId = 100000;
        camera.m_strIp = "10.64.1.1_Channel1";
        camera.m_lChannelId = 1;
        camera.m_enDevTask = DEV_TASK_SOLUTION_DOWNLOAD;
        camera.m_enUpgradeStatus = OPERATE_STATUS_WAIT_DOWNLOAD;
        camera.m_bCheckFlag = true;
        camera.m_strDownloadUrl = "http://cloud.example/firmware/IPC-R4_X.5.4.D2.zip";
        return camera;
    }
    /// Has a solution upgrade the channels of a recorder, and returns the order for the recorder itself.
    CUIDeviceBean recorderWithBusyChannels() const
    {
        const auto [itself, channels] = recorderOrders();
        setTimeScale(15); // slow enough to be seen at it
        work->takeSolutionOrders({channels});
        work->upgradeSolution({channels});
        if (!QTest::qWaitFor([&] { return last(itself).m_enUpgradeStatus == OPERATE_STATUS_CHN_UPGRADING; },
                             60000))
            qFatal("The channels are not upgraded");
        return itself;
    }
    /// Has the recorder itself upgraded from a file, and returns that order.
    CUIDeviceBean flashRecorder() const
    {
        CUIDeviceBean recorder = recorderOrders().first;
        recorder.m_enDevTask = DEV_TASK_LOCAL_UPGRADE;
        recorder.m_strUpgradeFilePath = firmware("new, tested.zip");
        work->upgrade({recorder});
        return recorder;
    }
    /// Has a solution upgrade one of that recorder's channels.
    void upgradeChannel(int channel) const
    {
        CUIDeviceBean order = recorderOrders().second;
        setUpgradeTarget(order, 0);
        choose(order, {channel});
        order.m_lstChnDownloadUrl << "http://cloud.example/firmware/IPC-R4_X.5.4.D2.zip";
        work->upgradeSolution({order});
    }
    /// Seconds from now; the settings keep whole minutes only.
    void setWindow(int start, int end)
    {
        CUpgParamCfg param;
        param.m_bTimeEnable = true;
        param.m_oStartTime = QDateTime::currentDateTime().addSecs(start);
        param.m_oEndTime = QDateTime::currentDateTime().addSecs(end);
        storeWindow(start, end);
        work->setParameters(param);
    }
    static void storeWindow(int start, int end)
    {
        const QDateTime now = QDateTime::currentDateTime();
        setConfigValue("UpgradeTimeEnable", true);
        setConfigValue("UpgradeStartTime", now.addSecs(start).toString("yyyy-MM-dd hh:mm"));
        setConfigValue("UpgradeEndTime", now.addSecs(end).toString("yyyy-MM-dd hh:mm"));
    }
    bool waits(const CUIDeviceBean& dev) const
    {
        return last(dev).m_enUpgradeStatus == OPERATE_STATUS_WAIT_UPGRADE;
    }
    bool isIdle() const { return upgradeHint == Dispatch::UpgradeEnded && !work->isUpgrading(); }
    QStringList versions() const
    {
        QStringList all;
        for (const CUIDeviceBean& dev : siteCameras(4))
            all << versionOf(dev);
        return all;
    }

    QList<CUIDeviceBean> logins;
    int upgradeHint = Dispatch::UpgradeEnded;
    int downloadHint = Dispatch::DownloadEnded;
    int checksFinished = 0;
    std::unique_ptr<Dispatch> work;
};
