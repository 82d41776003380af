#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"

#include <QObject>
#include <QPointer>

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

/// One change of the stored devices, with everything it needs.
struct stSqlTask {
    enum Kind {
        AddDevices = 0,
        ModifyDevices = 1,
        DeleteFromProject = 2,
        ModifyLogins = 3,
        ModifyFoundDevices = 4,
        SaveToProject = 5,
        DeleteProjects = 6,
        ClearDevices = 7,
        ModifyAddresses = 8,
    };

    int m_nKind = AddDevices;
    QList<CUIDeviceBean> m_lstDev;
    qint64 m_lProjectId = -1;
    QList<CProjectBean> m_lstProject;
    bool m_bSucceeded = false; ///< set when the task has run
};

/// Carries out changes of the stored devices one after the other, in the order in which they were added, on a
/// thread of its own. A task that the file doesn't take is kept and tried again, and the others wait behind
/// it. What is still waiting when the queue goes gets a last try.
class CSqlTaskQueue : public QObject
{
    Q_OBJECT
public:
    CSqlTaskQueue();
    ~CSqlTaskQueue() override;

    /// Queues a task, from any thread. A task without any device is left out.
    void add(const stSqlTask& task);
    /// Calls `next` when every task added so far is stored, or has failed and the user was told: at once when
    /// nothing waits, and never when the context has been deleted. Calls come in the order in which they were
    /// asked for.
    void whenStored(const QObject* context, std::function<void()> next);
    /// True while changes wait for a file that didn't take them, and ever after it has refused one for good.
    bool isFailing() const { return m_failing || m_anyRefused; }
    /// True while changes are yet to be stored, or to be known as stored.
    bool isBusy() const { return m_answered != m_added; }
    /// Makes the next failure emit sigUnableToSave() even when an earlier one was already reported.
    void tellNextFailure() { m_failureTold = false; }

signals:
    /// A task has left the queue: stored, or refused for good. Tasks of one kind may have become one.
    void sigFinished(const stSqlTask& task);
    /// A change has failed. Further failures stay silent until one has succeeded.
    void sigUnableToSave();

private:
    struct Entry {
        stSqlTask task;
        quint64 number; ///< of the last task that is part of it
    };
    struct Waiter {
        quint64 number; ///< of the task that it waits for
        QPointer<const QObject> context;
        std::function<void()> next;
    };

    void work();
    void report(const stSqlTask& task, bool kept, quint64 answered);

    std::deque<Waiter> m_waiters;
    quint64 m_answered = 0; ///< the tasks up to this number are stored or have failed
    bool m_failing = false;
    bool m_anyRefused = false;
    bool m_failureTold = false;

    std::mutex m_mutex; ///< guards what follows
    std::condition_variable m_wake;
    std::deque<Entry> m_waiting;
    std::atomic<quint64> m_added{0};
    bool m_ending = false;
    std::thread m_thread;
};
