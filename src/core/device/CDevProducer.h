#pragma once

#include "model/CUIDeviceBean.h"

#include <QList>

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

/// The pool behind CDevLoginMgr: threads that stay for the whole run, and the devices that wait for one.
class CDevProducer
{
public:
    static constexpr int MaxLogins = 40;

    /// `announce` is called for every login that has ended, on the thread that made it. `idle` is called when
    /// no login runs or waits any more, and must not call this object.
    CDevProducer(std::function<void(CUIDeviceBean&)> announce, std::function<void()> idle);
    ~CDevProducer();

    void produce(const QList<CUIDeviceBean>& devices, const void* owner, bool inBackground);
    QList<CUIDeviceBean> takeBack(const void* owner);
    /// Returns true once when all logins that were queued since the last true have ended.
    bool takeFinished();
    /// Drops the waiting logins, refuses new ones and waits for those that run.
    void end();

    /// Whether a login for this task also reads what the device says of itself.
    static bool needsDeviceInfo(int task);

private:
    /// The caller's list, shared and not copied: thousands of devices must not hold up the main thread.
    struct Request {
        QList<CUIDeviceBean> devices;
        const void* owner;
        bool inBackground;
        int next = 0; ///< index of the first device that still waits
    };

    void work();
    bool isIdle() const { return m_nRunning == 0 && m_waiting.empty(); }
    static void loginOne(CUIDeviceBean& dev);

    const std::function<void(CUIDeviceBean&)> m_announce;
    const std::function<void()> m_idle;

    std::mutex m_mutex; ///< guards all below
    std::condition_variable m_wake;
    std::vector<std::thread> m_threads;
    std::deque<Request> m_waiting; ///< requests with devices left; those in the background come last
    size_t m_nRunning = 0;
    bool m_bFinishDue = false;
    bool m_bEnded = false;
};
