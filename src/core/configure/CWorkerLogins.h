#pragma once

#include <QSet>

#include <functional>
#include <mutex>

/// The logins that one piece of work makes for itself with OwnLogin. Ending them from another thread makes
/// the calls return that wait for a silent device.
class CWorkerLogins
{
public:
    /// Calls the work; the logins that it makes on this thread are kept here.
    void run(const std::function<void()>& work);
    /// Ends the logins that are open, and those that the work still makes.
    void abort();
    bool isAborted() const;

    /// Those of the work that runs on this thread; null outside of any.
    static CWorkerLogins* current();
    /// False after abort(): the caller has to end the login itself.
    bool add(void* login);
    /// False when abort() has ended the login already.
    bool remove(void* login);

private:
    mutable std::mutex m_mutex;
    QSet<void*> m_open;
    bool m_aborted = false;
};
