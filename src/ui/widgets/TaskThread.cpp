#include "TaskThread.h"

bool TaskThread::isStop() const
{
    const QReadLocker locker(&m_stopLock);
    return m_stop;
}

void TaskThread::OnSetStop(bool stop)
{
    const QWriteLocker locker(&m_stopLock);
    m_stop = stop;
}

void TaskThread::run()
{
    m_result = runTask();
}

#include "moc_TaskThread.cpp"
