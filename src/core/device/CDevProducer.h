#pragma once

#include "model/CUIDeviceBean.h"

#include <QList>
#include <QThreadPool>

#include <deque>
#include <functional>
#include <mutex>

/// The pool behind CDevLoginMgr: threads that stay for the whole run, and the devices that wait for one.
class CDevProducer
{
public:
    static constexpr int MaxLogins = 40;

    /// Both are called on the pool's threads: the first for every login that has ended, the second when none
    /// is left.
    CDevProducer(std::function<void(CUIDeviceBean&)> announce, std::function<void()> idle);
    ~CDevProducer();

    void produce(const QList<CUIDeviceBean>& devices, const void* owner);
    QList<CUIDeviceBean> takeBack(const void* owner);
    /// True once for everything that was produced since the last time, when all of it has ended.
    bool takeFinished();
    /// Gives up what waits and what is still to come, and waits for what runs.
    void end();

private:
    struct Login {
        CUIDeviceBean dev;
        const void* owner;
    };

    void work(CUIDeviceBean dev);
    static void loginOne(CUIDeviceBean& dev);

    std::function<void(CUIDeviceBean&)> m_announce;
    std::function<void()> m_idle;
    QThreadPool m_pool;

    std::mutex m_mutex; ///< guards all below
    std::deque<Login> m_waiting;
    int m_nInFlight = 0;
    bool m_bFinishDue = false;
    bool m_bEnded = false;
};
