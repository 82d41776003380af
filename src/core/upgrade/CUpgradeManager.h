#pragma once

#include "model/CUIDeviceBean.h"

#include <QObject>
#include <QTimer>

#include <list>

/// A request that waits for a place.
struct CUpgradeInfo {
    QString m_strKey;
    CUIDeviceBean m_oDevInfo;
};

/// Watches the time of one running upgrade.
class CUpgradingBean : public QObject
{
    Q_OBJECT

public:
    explicit CUpgradingBean(const QString& key);

    const QString& key() const { return m_strKey; }
    void start(int milliseconds) { m_oTimer.start(milliseconds); }

public slots:
    void OnUpgradeTimeOut();

signals:
    void sig_timeout(QString key);

private:
    QString m_strKey;
    QTimer m_oTimer;
};

/// Admits at most ten upgrades at a time, in the order in which they were asked for, and watches each for six
/// minutes. It upgrades nothing itself. No page uses it: the engine has its CUpgradeQueue.
class CUpgradeManager : public QObject
{
    Q_OBJECT

public:
    static constexpr int MaxUpgradeNum = 10;
    static constexpr int CheckInterval = 5000;
    static constexpr int WatchTime = 360000;

    /// An owner that has a slot OnUpradeTimeout(QString) is told of time-outs there, through the event loop.
    explicit CUpgradeManager(QObject* owner, int checkInterval = CheckInterval, int watchTime = WatchTime);

public slots:
    void OnDevUpgrade(const QString& key, const CUIDeviceBean& dev);
    /// The call that start_upgrade asked for has returned; 0 means that the upgrade runs.
    void OnUpgradeSDKRet(const QString& key, long ret);
    void OnUpgradeFinish(const QString& key, long ret);
    /// Forgets all requests and watches.
    void OnRefreshDev();
    /// Starts waiting requests into the places that are free.
    void OnCheckListTimeout();
    void OnUpgradeTimeout(QString key);

signals:
    /// Has to be answered with OnUpgradeSDKRet(): the request keeps its place until then.
    void start_upgrade(QString key, CUIDeviceBean& dev);
    void upgrad_timeout(QString key);

private:
    void endWatch(const QString& key);

    int m_watchTime;
    int m_lStartingNum = 0;
    QTimer m_oCheckTimer;
    QList<CUpgradeInfo> m_lstWaitInfo;
    std::list<CUpgradingBean> m_lstUpgrading;
};
