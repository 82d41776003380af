#pragma once

#include <QReadWriteLock>
#include <QThread>

/// A task that runs behind a wait overlay; a subclass supplies the work. No page uses it.
class TaskThread : public QThread
{
    Q_OBJECT

public:
    using QThread::QThread;

    /// True when the user has asked to stop. The task asks between two steps.
    bool isStop() const;
    int result() const { return m_result; }

public slots:
    void OnSetStop(bool stop);

protected:
    void run() override;
    virtual int runTask() = 0;

private:
    int m_result = 0;
    bool m_stop = false;
    mutable QReadWriteLock m_stopLock;
};
