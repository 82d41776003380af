#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"

#include <QObject>
#include <QThreadPool>

#include <deque>
#include <mutex>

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
    bool m_bSucceeded = false; ///< once it has run
};

/// Carries out changes of the stored devices one after the other, in the order in which they were added, on a
/// thread of its own. Each runs once and is reported once. What is still waiting when the queue goes is
/// carried out before.
class CSqlTaskQueue : public QObject
{
    Q_OBJECT
public:
    CSqlTaskQueue();
    ~CSqlTaskQueue() override;

    /// Queues a task, from any thread. A task without any device is left out.
    void add(const stSqlTask& task);
    /// Returns when everything is stored that was added so far.
    void waitForDone() { m_pool.waitForDone(); }
    /// The oldest task that has run and was not taken yet.
    stSqlTask takeFinished();

signals:
    /// Comes once for each task, on the queue's own thread.
    void sigFinished();

private:
    void run(stSqlTask task);

    std::mutex m_mutex; ///< guards the finished tasks
    std::deque<stSqlTask> m_finished;
    QThreadPool m_pool;
};
