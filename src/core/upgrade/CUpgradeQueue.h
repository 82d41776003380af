#pragma once

#include "CUpgParamCfg.h"
#include "base/CWorkScheduler.h"
#include "model/CUIDeviceBean.h"

#include <QHash>
#include <QMap>
#include <QObject>

/// Runs at most ThreadCount upgrade jobs, never two on one device. The others wait, grouped by their file.
class CUpgradeQueue : public QObject
{
    Q_OBJECT

public:
    CUpgradeQueue(const CUpgParamCfg& params, int timeOutSeconds);
    /// Aborts the jobs and waits for them.
    ~CUpgradeQueue() override;

    /// More places are filled when the next job ends.
    void setParams(const CUpgParamCfg& params);
    void add(const QString& path, const CUIDeviceBean& dev);
    /// Takes waiting devices out, in the order in which they would have started.
    QList<CUIDeviceBean> take(const std::function<bool(const CUIDeviceBean&)>& wanted);

    bool isIdle() const { return m_running.isEmpty() && m_mapWaitUpgrade.isEmpty(); }
    bool isRunning(const CUIDeviceBean& dev) const;

signals:
    /// Emitted on the jobs' threads.
    void sigResult(const CUIDeviceBean& dev);
    /// Names the device by address and port.
    void sigJobFinished(const QString& device);
    /// The time window is over, and what still waited has been dropped.
    void sigDropped();

private:
    bool tryToStart(const QString& path, const CUIDeviceBean& dev);
    void jobFinished(const QString& device);
    void startNextWaiting();

    CUpgParamCfg m_oUpgParam;
    const int m_timeOutSeconds;
    QHash<QString, QStringList> m_running;                ///< lastingNames() by address and port
    QMap<QString, QList<CUIDeviceBean>> m_mapWaitUpgrade; ///< by file; no list is empty
    CWorkScheduler m_scheduler;
};
