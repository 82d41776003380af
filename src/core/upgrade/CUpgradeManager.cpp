#include "CUpgradeManager.h"

#include "base/CVTLogThread.h"

#include <algorithm>

CUpgradingBean::CUpgradingBean(const QString& key) : m_strKey(key)
{
    m_oTimer.setSingleShot(true);
    connect(&m_oTimer, &QTimer::timeout, this, &CUpgradingBean::OnUpgradeTimeOut);
}

void CUpgradingBean::OnUpgradeTimeOut()
{
    emit sig_timeout(m_strKey);
}

CUpgradeManager::CUpgradeManager(QObject* owner, int checkInterval, int watchTime) : m_watchTime(watchTime)
{
    if (owner && owner->metaObject()->indexOfSlot("OnUpradeTimeout(QString)") >= 0)
        connect(this, SIGNAL(upgrad_timeout(QString)), owner, SLOT(OnUpradeTimeout(QString)),
                Qt::QueuedConnection);
    connect(&m_oCheckTimer, &QTimer::timeout, this, &CUpgradeManager::OnCheckListTimeout);
    m_oCheckTimer.start(checkInterval);
}

void CUpgradeManager::OnDevUpgrade(const QString& key, const CUIDeviceBean& dev)
{
    m_lstWaitInfo.append({key, dev});
    LOG_DEBUG(QStringLiteral("Dev:%1 OnDevUpgrade").arg(dev.m_strIp));
}

void CUpgradeManager::OnCheckListTimeout()
{
    int places = MaxUpgradeNum - m_lStartingNum - int(m_lstUpgrading.size());
    for (; places > 0 && !m_lstWaitInfo.isEmpty(); --places) {
        CUpgradeInfo request = m_lstWaitInfo.takeFirst();
        ++m_lStartingNum;
        emit start_upgrade(request.m_strKey, request.m_oDevInfo);
        LOG_DEBUG(QStringLiteral("Dev:%1 emit start_upgrade").arg(request.m_oDevInfo.m_strIp));
    }
}

void CUpgradeManager::OnUpgradeSDKRet(const QString& key, long ret)
{
    // An answer that comes after a refresh must not make an eleventh place.
    m_lStartingNum = std::max(m_lStartingNum - 1, 0);
    if (ret != 0)
        return;
    CUpgradingBean& watch = m_lstUpgrading.emplace_back(key);
    connect(&watch, &CUpgradingBean::sig_timeout, this, &CUpgradeManager::OnUpgradeTimeout);
    watch.start(m_watchTime);
}

void CUpgradeManager::OnUpgradeFinish(const QString& key, long ret)
{
    endWatch(key);
    LOG_DEBUG(QStringLiteral("Dev:%1 OnUpgradeFinish, Ret:%2").arg(key, QString::number(ret)));
}

void CUpgradeManager::OnUpgradeTimeout(QString key)
{
    endWatch(key);
    emit upgrad_timeout(key);
    LOG_ERROR(QStringLiteral("Dev:%1 OnUpgradeTimeout").arg(key));
}

void CUpgradeManager::OnRefreshDev()
{
    m_lStartingNum = 0;
    m_lstWaitInfo.clear();
    m_lstUpgrading.clear();
}

void CUpgradeManager::endWatch(const QString& key)
{
    const auto found = std::find_if(m_lstUpgrading.begin(), m_lstUpgrading.end(),
                                    [&key](const CUpgradingBean& watch) { return watch.key() == key; });
    if (found != m_lstUpgrading.end())
        m_lstUpgrading.erase(found);
}

#include "moc_CUpgradeManager.cpp"
