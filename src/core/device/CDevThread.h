#pragma once

#include "model/CUIDeviceBean.h"

#include <QObject>

#include <memory>
#include <mutex>

class CWorkScheduler;

/// Logs devices out, which may take a while: a page moves it to a thread of its own and reaches it by queued
/// signal. To end that thread, queue the quit behind the logouts, or those that still wait are lost.
///
/// It can also log a batch of devices in, 61 at a time. No page does that: they all use CDevLoginMgr.
class CDevThread : public QObject
{
    Q_OBJECT
public:
    CDevThread();
    /// Waits for the logins that run; those that still wait are reported as failed.
    ~CDevThread() override;

    /// What the SDK calls, on a thread of its own, once the worker has logged a device in.
    static void exceptionCallBack(void* login, qint32 type, void* exception, void* worker);

public slots:
    /// Logs one device in, on the caller's thread, and reports it like a batch of one. Returns 0.
    ULONG devLoginSlot(CUIDeviceBean& dev);
    /// Logs the device out and returns 0. A device that is being upgraded stays logged in; the result then
    /// has all bits set.
    ULONG devLogoutSlot(CUIDeviceBean& dev);
    /// Returns at once. Devices that come while a batch runs join it, and it takes their task code.
    void ondevLoginThread(const QList<CUIDeviceBean>& devices, ulong task);

signals:
    /// The batch in the order in which its logins ended. The receiver has to log the devices out.
    void sigAllResult(QList<CUIDeviceBean>& devices, ulong task);
    /// A login has ended; not in a batch for the capacity calculator. Comes on the thread that made it.
    void sigResult(CUIDeviceBean& dev);
    void sigException(ULONG login, qint32 type);

private:
    void logIn(CUIDeviceBean& dev);
    void report(CUIDeviceBean& dev);

    std::unique_ptr<CWorkScheduler> m_logins;
    std::mutex m_mutex; ///< guards the members below
    QList<CUIDeviceBean> m_results;
    int m_open = 0; ///< logins that run or wait
    ulong m_task = DEV_TASK_NONE;
};
