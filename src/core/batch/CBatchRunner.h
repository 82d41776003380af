#pragma once

#include "model/CUIDeviceBean.h"

#include <QHash>
#include <QObject>

#include <functional>
#include <memory>

/// One request that needs devices logged in: an operation of the page, or another page that lets it log
/// devices in. It brings its own steps and parameters, so any number of them run side by side.
struct DeviceBatch : std::enable_shared_from_this<DeviceBatch> {
    /// Goes on with a device whose login has ended, logged in or not. The device is in the step's hands until
    /// CBatchRunner::finish(), which may come much later.
    std::function<void(DeviceBatch& batch, CUIDeviceBean& dev)> onLogin;
    /// Takes a result for one of the devices, also when the batch is abandoned. Without this step the first
    /// result finishes the device.
    std::function<void(DeviceBatch& batch, CUIDeviceBean& dev, bool succeeded)> onAnswer;
    /// Follows the last device, however it left. Not called for an abandoned batch.
    std::function<void(DeviceBatch& batch)> onEnd;

    /// Another page waits for each of the devices, whatever project is on show.
    bool forOtherPage = false;
    /// Nobody sits waiting for these logins, as in a search: those of other batches go ahead of them.
    bool inBackground = false;
    bool showsProgress = false;
    int total = 0; ///< the number of devices that makes 100 percent; start() adds its devices
    int done = 0;
    QList<CUIDeviceBean> results; ///< where the steps may collect devices

    bool isCancelled() const { return cancelled; }
    bool isAbandoned() const { return abandoned; }
    int devicesLeft() const { return open; }
    /// What the records of this batch carry in m_asker.
    const void* asker() const { return token.get(); }

private:
    friend class CBatchRunner;
    /// Lives until the batch's last login is announced, so that no later batch gets the same address.
    const std::shared_ptr<const char> token = std::make_shared<const char>();
    int open = 0;
    bool cancelled = false; ///< the user wants no more of it
    bool abandoned = false; ///< nobody waits for it any more
    bool held = false;
    QList<CUIDeviceBean> heldLogins;
};
using BatchPtr = std::shared_ptr<DeviceBatch>;

/// Has devices logged in for the batches of one page and hands each back to its batch: in bunches, on the
/// main thread, when the page's tick asks for them. It never sees the logins of another runner.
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

    using Listed = std::function<void(QList<CUIDeviceBean>& devices)>;
    using AllListed = std::function<QList<CUIDeviceBean>()>;
    /// Sets a function that brings records up to date, which may be copies from the time when a dialog
    /// opened, and one that tells all listed devices.
    void setListed(Listed listed, AllListed allListed);
    /// Gives the records the address, port, identity and login that their devices have in the list now.
    /// start() does so itself; whoever sends records to the engine without its logins has to ask.
    void bringUpToDate(QList<CUIDeviceBean>& devices) const;
    /// All devices of the project on show, whichever are chosen.
    QList<CUIDeviceBean> listedDevices() const;

    /// Logs the devices in, each for the task that its record names. More may follow for the same batch.
    void start(const BatchPtr& batch, QList<CUIDeviceBean> devices);

    /// True while a batch of this page runs that somebody waits for.
    bool isOperating() const;
    bool hasLogins() const;
    int inProgress() const { return m_inProgress.size(); }
    /// Lets the oldest logins go on, those in the background last, as long as fewer than 40 devices are being
    /// worked on. Returns how many.
    int handleLogins();
    /// Keeps the batch's logins waiting while a dialog asks what to do with them.
    void hold(DeviceBatch& batch, bool held);

    using StoreWait = std::function<void(const QObject* context, std::function<void()> next)>;
    /// Sets a function that calls `next` once the changes so far are written. A batch ends only after that.
    void setStoreWait(StoreWait wait) { m_storeWait = std::move(wait); }
    /// Calls `next` through that function, for work that is reported before its batch ends.
    void whenStored(const QObject* context, std::function<void()> next);

    /// The record as the batch's step was given it; null when the device is not being worked on.
    const CUIDeviceBean* loginOf(const CUIDeviceBean& dev) const;
    /// Hands a result of the engine to the batch that the device is in.
    void takeAnswer(CUIDeviceBean& dev, bool succeeded);
    enum Ending {
        LogOut,
        KeepLogin, ///< somebody else goes on with it and logs the device out
    };
    /// The device leaves its batch. A record that belongs to none is only logged out.
    void finish(CUIDeviceBean& dev, Ending ending = LogOut);

    /// Starts no more logins for the batch. What has begun comes to its end.
    void cancel(const BatchPtr& batch);
    /// Ends the batch at once: nobody waits for its devices any more.
    void abandon(const BatchPtr& batch);
    /// Abandons every batch that is not for another page.
    void abandonAll();

signals:
    /// A device has accepted its login. Comes before its batch goes on with it.
    void sigLoggedIn(const CUIDeviceBean& dev);
    void sigLogout(CUIDeviceBean& dev);
    void sigRpxLogin(QList<CUIDeviceBean>& platforms);
    void sigProgress(int percent);
    /// The last device has left and its changes are written. Comes before the batch's own onEnd().
    void sigEnded(const DeviceBatch* batch);

public slots:
    /// Takes the login of a platform, which doesn't come through the login manager.
    void slotRPXDevLoginResult(CUIDeviceBean& platform);

private:
    using Key = QPair<const void*, qint64>; ///< asker and device id
    class Inbox;

    static Key keyOf(const CUIDeviceBean& dev) { return {dev.m_asker, dev.m_lDevId}; }
    void takeBack(const BatchPtr& batch);
    void leave(const BatchPtr& batch);
    void end(const BatchPtr& batch);
    void logOut(CUIDeviceBean& dev);

    Inbox* m_inbox;                         ///< deletes itself after the last login
    QHash<const void*, BatchPtr> m_batches; ///< those that have not ended, by asker
    QMultiHash<Key, CUIDeviceBean> m_inProgress;
    StoreWait m_storeWait;
    Listed m_listed;
    AllListed m_allListed;
};
