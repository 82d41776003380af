#pragma once

#include <QList>

#include <mutex>

class CUIDeviceBean;
struct stDiscoveryBean;

/// Leaves a line in the log for the records that subjects announce.
void logAnnouncement(const CUIDeviceBean& dev);
void logAnnouncement(const stDiscoveryBean& answer);
template <typename T>
void logAnnouncement(const T&)
{
}

/// Is told of every T that a subject announces, on the thread that announces it.
template <typename T>
class IObserver
{
public:
    virtual void update(T& item) = 0;

protected:
    ~IObserver() = default;
};

/// Announces items to its observers in the order in which they attached.
/// The mutex is recursive: an observer may attach, detach or announce from within its update.
template <typename T>
class CSubject
{
public:
    enum Result { Ok = 0, NoObserver = 2, AttachedAlready = 7 };

    CSubject() = default;
    virtual ~CSubject() = default;

    int attach(IObserver<T>* observer)
    {
        if (!observer)
            return NoObserver;
        const std::lock_guard<std::recursive_mutex> lock(m_mutex);
        if (m_lstObserver.contains(observer))
            return AttachedAlready;
        m_lstObserver.append(observer);
        return Ok;
    }

    /// Once this returns, the observer is not told anything more.
    void detach(IObserver<T>* observer)
    {
        const std::lock_guard<std::recursive_mutex> lock(m_mutex);
        m_lstObserver.removeAll(observer);
    }

    void notify(T& item)
    {
        logAnnouncement(item);
        const std::lock_guard<std::recursive_mutex> lock(m_mutex);
        const QList<IObserver<T>*> observers = m_lstObserver;
        for (IObserver<T>* observer : observers) {
            // One observer's update may have detached the next.
            if (m_lstObserver.contains(observer))
                observer->update(item);
        }
    }

private:
    QList<IObserver<T>*> m_lstObserver;
    std::recursive_mutex m_mutex;
};
