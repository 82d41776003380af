#pragma once

#include "base/Common.h"
#include "support/Devices.h"
#include "support/Files.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"
#include "upgrade/CMaintainThread.h"
#include "upgrade/UpgradeTarget.h"

#include <QtTest>

#define WAIT_FOR(condition) QTRY_VERIFY_WITH_TIMEOUT(condition, 60000)

/// An upgrade engine in a fresh program folder, on a fast simulated site, with everything that it has said.
class WatchedEngine
{
public:
    explicit WatchedEngine(const QString& site = {}, int threadCount = 10, int timeOutSeconds = 100000)
    {
        SiteControl::load(site);
        KAVRIX_Init();
        setTimeScale(200);
        setConfigValue("ThreadCount", threadCount);
        setConfigValue("SDKTimeOut", 10);
        setConfigValue("UpgradeTimeOut", timeOutSeconds);
        setConfigValue("UpgradeOnlinePath", packages());

        engine = std::make_unique<CMaintainThread>();
        CMaintainThread* const e = engine.get();
        QObject::connect(e, &CMaintainThread::sigResult, [this](CUIDeviceBean& dev) { results << dev; });
        QObject::connect(e, &CMaintainThread::sigCheckResult, [this](CUIDeviceBean& dev) { checks << dev; });
        QObject::connect(e, &CMaintainThread::sigUpgradeFinish, [this] { ++finishes; });
    }

    CMaintainThread* operator->() const { return engine.get(); }

    static void setTimeScale(double scale)
    {
        SiteControl::setTimeScale(scale);
        CMaintainThread::setTimeScale(scale);
    }

    QString packages() const { return folder.path() + "packages"; }

    /// Writes a firmware file and returns its path.
    QString firmware(const QString& name, const QString& model = "*",
                     const QString& version = "X.9.9.D9") const
    {
        folder.write(name, QStringLiteral("KXFW model=%1 version=%2\n").arg(model, version).toUtf8());
        return folder.path() + name;
    }

    QList<CUIDeviceBean> resultsOf(const CUIDeviceBean& dev) const
    {
        QList<CUIDeviceBean> own;
        for (const CUIDeviceBean& result : results) {
            if (addressAndPort(result) == addressAndPort(dev))
                own << result;
        }
        return own;
    }

    CUIDeviceBean last(const CUIDeviceBean& dev) const
    {
        const QList<CUIDeviceBean> own = resultsOf(dev);
        return own.value(own.size() - 1);
    }

    /// The statuses that the device went through, such as "14 15 16".
    QString steps(const CUIDeviceBean& dev) const
    {
        QStringList statuses;
        for (const CUIDeviceBean& result : resultsOf(dev))
            statuses << QString::number(result.m_enUpgradeStatus);
        statuses.erase(std::unique(statuses.begin(), statuses.end()), statuses.end());
        return statuses.join(' ');
    }

    ProgramFolder folder;
    WarningGuard guard;
    QList<CUIDeviceBean> results;
    QList<CUIDeviceBean> checks;
    int finishes = 0;
    std::unique_ptr<CMaintainThread> engine;
};

inline QString versionOf(const CUIDeviceBean& dev)
{
    return SiteControl::device(dev.m_strIp, dev.m_nPort).version();
}

inline void choose(CUIDeviceBean& recorder, const QList<int>& channels)
{
    recorder.m_nUpgradeTarget |= UPGRADE_TARGET_CHANNELS;
    for (const int channel : channels)
        recorder.m_arrUpgChnId.set(int(recorder.m_lUpgChnNum++), channel);
}
