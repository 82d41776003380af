#pragma once

#include "SiteControl.h"
#include "base/Common.h"
#include "solution/CSolutionMatch.h"
#include "solution/CSolutionService.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"

#include <QtTest>

// What the tests of solutions share.

inline CUIDeviceBean device(int number, const QString& model = "IPC-R4", const QString& version = "X.5.1.D1",
                            int type = DT_IPC_1)
{
    CUIDeviceBean dev;
    dev.m_lDevId = number;
    dev.m_strDevName = QStringLiteral("Device %1").arg(number);
    dev.m_strIp = QStringLiteral("10.0.0.%1").arg(number);
    dev.m_nPort = 80;
    dev.m_strModel = model;
    dev.m_strVersion = version;
    dev.m_lDevType = type;
    return dev;
}

inline CUIDeviceBean recorder(int number)
{
    return device(number, "REC-8", "X.5.1.D1", DT_NVR_101);
}

inline CUIDeviceBean platform(int number)
{
    return device(number, "RPX-P", "A.1.2.3.P1.0", DT_RPX_861);
}

inline CUIDeviceBean below(const CUIDeviceBean& owner, CUIDeviceBean dev)
{
    dev.m_lstParentKey = childKey(owner);
    return dev;
}

inline CUIDeviceBean channel(const CUIDeviceBean& owner, int number, const QString& model = "IPC-R4")
{
    CUIDeviceBean dev = below(owner, device(int(owner.m_lDevId) * 1000 + number, model));
    dev.m_lChannelId = number;
    dev.m_strIp = owner.m_strIp + "_Channel" + QString::number(number);
    return dev;
}

inline stCaseVerInfo range(const QString& lowest, const QString& highest)
{
    return {-1, lowest, highest};
}

inline QList<qint64> idsOf(const QList<CUIDeviceBean>& devices)
{
    QList<qint64> ids;
    for (const CUIDeviceBean& dev : devices)
        ids.append(dev.m_lDevId);
    return ids;
}

inline CUgdCaseDetailInfo campus(const QString& version)
{
    CUgdCaseDetailInfo info;
    info.type = "Campus";
    info.name = "Standard";
    info.version = version;
    return info;
}

/// A fresh program folder beside the built-in site and its solution service.
struct SolutionCloud {
    SolutionCloud()
    {
        SiteControl::load();
        KAVRIX_Init();
        setConfigValue("UpgradeOnlinePath", folder.path() + "UpgradeBag");
    }
    ~SolutionCloud() { CSolutionService::setTimeScale(1); }

    const WarningGuard guard;
    const ProgramFolder folder;
};
