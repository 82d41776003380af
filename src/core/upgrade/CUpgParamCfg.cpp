#include "CUpgParamCfg.h"

#include "base/Common.h"

CUpgParamCfg::CUpgParamCfg()
    : m_nThreadCount(qBound(1, getConfigValue("ThreadCount").toInt(), 60)),
      m_bTimeEnable(getConfigValue("UpgradeTimeEnable").toBool()),
      m_strOnlinePath(getConfigValue("UpgradeOnlinePath").toString()),
      m_bTaskEnable(getConfigValue("UpgradeTaskEnable").toBool()),
      m_bAutoCheck(getConfigValue("UpgradeAutoCheck").toBool())
{
    const QString start = getConfigValue("UpgradeStartTime").toString();
    const QString end = getConfigValue("UpgradeEndTime").toString();
    if (start.isEmpty() || end.isEmpty()) {
        m_oStartTime = QDateTime(QDate::currentDate(), QTime(0, 0));
        m_oEndTime = QDateTime(QDate::currentDate(), QTime(23, 59));
    } else {
        m_oStartTime = QDateTime::fromString(start, "yyyy-MM-dd hh:mm");
        m_oEndTime = QDateTime::fromString(end, "yyyy-MM-dd hh:mm");
    }
}

CUpgParamCfg::CUpgParamCfg(int threadCount, bool timeEnable, const QDateTime& start, const QDateTime& end,
                           const QString& onlinePath, bool taskEnable, bool autoCheck)
    : m_nThreadCount(threadCount), m_bTimeEnable(timeEnable), m_oStartTime(start), m_oEndTime(end),
      m_strOnlinePath(onlinePath), m_bTaskEnable(taskEnable), m_bAutoCheck(autoCheck)
{
}
