#pragma once

#include "SiteControl.h"
#include "base/Common.h"
#include "upgrade/CMaintainThread.h"

#include <QDateTime>

/// Lets upgrades run a hundred times faster, and never time out. Call it before the program starts.
inline void hurryUpgrades(int threadCount)
{
    SiteControl::setTimeScale(100);
    CMaintainThread::setTimeScale(100);
    setConfigValue("ThreadCount", threadCount);
    setConfigValue("UpgradeTimeOut", 100000);
}

/// The time window for upgrades, in seconds from now.
inline void storeUpgradeWindow(int start, int end)
{
    const QDateTime now = QDateTime::currentDateTime();
    setConfigValue("UpgradeTimeEnable", true);
    setConfigValue("UpgradeStartTime", now.addSecs(start).toString("yyyy-MM-dd hh:mm"));
    setConfigValue("UpgradeEndTime", now.addSecs(end).toString("yyyy-MM-dd hh:mm"));
}
