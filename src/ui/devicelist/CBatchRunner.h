#pragma once

#include "model/CUIDeviceBean.h"

#include <QHash>
#include <QObject>

#include <functional>
#include <memory>
#include <set>

/// One request that needs devices logged in: an operation of the page, or another page that lets it log
/// devices in. It brings its own steps and parameters, so any number of them run side by side.
struct DeviceBatch : std::enable_shared_from_this<DeviceBatch> {
    /// Goes on with a device whose login has ended, logged in or not. The device is in the step's hands until
    /// CBatchRunner::finish(), which may come much later.
    std::function<void(DeviceBatch& batch, CUIDeviceBean& dev)> onLogin;
    /// Follows the last device, however it left. Not called for an abandoned batch.
    std::function<void(DeviceBatch& batch)> onEnd;

    /// Another page waits for each of the devices, whatever project is on show.
    bool forOtherPage = false;
    bool showsProgress = false;
    int total = 0; ///< that the progress counts to; grows with the devices
    int done = 0;
    QList<CUIDeviceBean> results; ///< for the steps

    bool isCancelled() const { return cancelled; }
    int devicesLeft() const { return open; }

private:
    friend class CBatchRunner;
    int open = 0;
    bool cancelled = false; ///< the user wants no more of it
    bool abandoned = false; ///< nobody waits for it any more
    bool held = false;
    QList<CUIDeviceBean> heldLogins;
};
using BatchPtr = std::shared_ptr<DeviceBatch>;

/// Has devices logged in for batches and hands each back to its batch: in bunches, on the main thread, when
/// the page's tick asks for them.
///
/// Every device of a batch leaves it exactly once, through finish() or because it is dropped, and is logged
/// out then. That also holds when the batch is cancelled or abandoned, and for logins that are still under
/// way when the runner goes.
class CBatchRunner : public QObject
{
    Q_OBJECT
public:
    static constexpr int MostInProgress = 40;

    CBatchRunner();
    ~CBatchRunner() override;

    /// Logs the devices in, each for the task that its record names. More may follow for the same batch.
    void start(const BatchPtr& batch, const QList<CUIDeviceBean>& devices);
    /// The login of a platform has ended; those of devices are heard of without this.
    void takeLogin(CUIDeviceBean& dev);

    bool hasLogins() const;
    /// Lets the oldest logins go on, as long as fewer than 40 devices are being worked on. Returns how many.
    int handleLogins();
    /// Keeps the batch's logins waiting while a dialog asks what to do with them.
    void hold(DeviceBatch& batch, bool held);

    enum Ending {
        LogOut,
        KeepLogin, ///< somebody else goes on with it and logs the device out
    };
    /// The device leaves its batch. A record that belongs to none is only logged out.
    void finish(CUIDeviceBean& dev, Ending ending = LogOut);

    /// Starts no more logins for the batch. What has begun comes to its end.
    void cancel(const BatchPtr& batch);
    /// Ends the page's own batches at once; nobody waits for their devices any more.
    void abandonAll();

signals:
    void sigLogout(CUIDeviceBean& dev);
    void sigRpxLogin(QList<CUIDeviceBean>& platforms);
    void sigProgress(int percent);
    /// The last device has left. Comes before the batch's own onEnd().
    void sigEnded(const DeviceBatch* batch);

private:
    using Key = QPair<qint64, int>; ///< device id and task
    struct Work {
        BatchPtr batch;
        CUIDeviceBean dev;
    };
    class Inbox;

    static Key keyOf(const CUIDeviceBean& dev) { return {dev.m_lDevId, dev.m_enDevTask}; }
    void putBack(const Work& work);
    void takeBack(const BatchPtr& batch);
    void abandon(const BatchPtr& batch);
    void leave(const BatchPtr& batch);
    void logOut(CUIDeviceBean& dev);
    std::set<BatchPtr> openBatches() const;

    Inbox* m_inbox; ///< deletes itself after the last login
    QMultiHash<Key, BatchPtr> m_loggingIn;
    QMultiHash<Key, Work> m_inProgress;
};
