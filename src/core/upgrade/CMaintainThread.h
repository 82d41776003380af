#pragma once

#include "CUpgParamCfg.h"
#include "model/CUIDeviceBean.h"

#include <QObject>

#include <functional>
#include <memory>

/// The upgrade engine: asks the cloud for newer firmware, fetches packages and installs them.
///
/// The engine stays on its owner's thread (don't move it) and is called directly. No call blocks: jobs,
/// downloads and copies run on threads of the engine's own. A cancellation therefore meets everything that
/// was asked for before it. All signals come later, through the event loop and in order, never from inside a
/// call. The records that jobs report carry no login handle.
class CMaintainThread : public QObject
{
    Q_OBJECT

public:
    /// The task code with which sigCheckDwdFinish says that all download tasks have ended.
    static constexpr int AllDownloadTasks = 45;

    explicit CMaintainThread(QObject* owner = nullptr);
    /// Aborts jobs and downloads and waits for their threads.
    ~CMaintainThread() override;

    /// Lets the waits of all upgrade jobs pass so many times faster, to keep up with a simulated site.
    static void setTimeScale(double scale);

    /// True while a job runs, or a device that is to be upgraded waits for its turn, package or check.
    bool isUpgrading() const;
    /// Takes back every upgrade that has not begun: first the queue, by file, then the devices that wait for
    /// their package or check. They get no status. Download tasks, running jobs and downloads go on.
    void takeWaitingDevices(QList<CUIDeviceBean>& out);

    /// Names the UpgradeFile.csv of a download task (code 39 or 42); its folder receives the packages.
    bool setDownloadTaskPath(QString& path, int taskCode);
    /// Each of the devices still has to be given to slotDownload(). False for an empty list, which the owner
    /// answers with "Already the latest version.".
    bool addDownloadTask(const QList<CUIDeviceBean>& devs, int taskCode);
    QList<CUIDeviceBean> getDownloadTaskDevs(int taskCode) const;

public slots:
    /// Upgrades the devices with one file.
    void on_devUpgradeThread(const QString& path, const QList<CUIDeviceBean>& devs);
    /// Upgrades each device with the files that its record names.
    void slotLocalUpgrade(const QList<CUIDeviceBean>& devs);
    /// Check, download and upgrade in one go.
    void slotOnlineUpgrade(const CUIDeviceBean& dev);

    /// Chooses the version server. Without it every check ends with status 63.
    void queryUpgradeSvc();
    /// Answered by exactly one sigCheckResult.
    void checkUpdate(const CUIDeviceBean& dev);

    /// Fetches the packages that m_nUpgradeTarget asks for and then upgrades the device. With task code 39 or
    /// 42 the packages go to the download task instead.
    void slotDownload(const CUIDeviceBean& dev);
    /// Fetches one package at a time, for sigUpgrade. CBufferThread keeps the requests that have to wait.
    void downloadSlot(const CUIDeviceBean& dev);

    void slotMaxUpThreadChanged(const CUpgParamCfg& cfg);
    /// Takes the devices out of the queue, the packages' waiting lists and the download tasks. An empty list
    /// means all that wait for a package and all tasks, but not the queue.
    /// A device that was reported as downloading still learns how that download ends.
    void slotDelUpgradeDev(const QList<CUIDeviceBean>& devs);

signals:
    /// The upgrade status or the progress of a device has changed.
    void sigResult(CUIDeviceBean& dev);
    /// The record that was checked, with the answer (m_bCheckFlag, m_strNewVersion, ...) or with status 63.
    void sigCheckResult(CUIDeviceBean& dev);
    /// isUpgrading() has become false, also through a cancellation. Follows the last sigResult of the jobs.
    void sigUpgradeFinish();
    /// The time window is over: the upgrades of these, which had their packages and waited for their turn,
    /// won't come.
    void sigQueueDropped(const QList<CUIDeviceBean>& devices);

    /// A download task has ended and its list is written; or all have (no path, no devices, code 45).
    void sigCheckDwdFinish(QString listPath, QList<CUIDeviceBean>& devs, int taskCode);
    void sigCheckDwdProg(int done, int total);

    // The download of one package at a time
    void sigUpgrade(QString path, CUIDeviceBean& dev);
    void sigWaitForDownLoad(CUIDeviceBean& dev);
    void sigStartDownLoad();

private:
    void connectTasks();
    void connectPackages();
    void connectSingleDownload();
    void later(std::function<void()> emission);
    void report(const CUIDeviceBean& dev);
    void reportCheck(const CUIDeviceBean& dev);
    void takePackages(const CUIDeviceBean& dev);
    void dispatchUpgrade(const QString& path, const CUIDeviceBean& dev);
    void finishWhenIdle();

    struct Parts;
    std::unique_ptr<Parts> d;
};
