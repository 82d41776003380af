#pragma once

#include <QString>

#include <array>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <vector>

class QThreadPool;

/// Decides which of an engine's entries run now, on a thread pool, and which wait.
///
/// An entry brings everything it needs, so entries of different operations mix freely. Each one that was
/// added reports exactly once: after its work, or, when the scheduler stops before its turn, without it.
class CWorkScheduler
{
public:
    static constexpr int MaxRunning = 40;

    /// When an entry may start. Those that may not yet wait in the order in which they came.
    enum Rule {
        Shared,      ///< starts while fewer entries run than the limit allows
        ChannelCopy, ///< like Shared, but may exceed the limit by one
        Alone,       ///< starts while nothing else runs
        AtOnce,      ///< starts at once and counts towards the limit
        Aside,       ///< starts at once and doesn't count towards the limit
    };

    struct Ending {
        bool worked = false;     ///< false: stopped before its turn
        bool othersWait = false; ///< entries of the same group were still waiting when this one ended
    };

    struct Entry {
        Rule rule = Shared;
        int group = 0;   ///< entries that are waited for, or taken back, together
        QString subject; ///< what the entry works on, for whoever takes it back
        std::function<void()> work;
        /// Tells how the entry ended. Its place is free by then, and what waited for the place has started.
        std::function<void(const Ending&)> report;
        /// Called after the last report of a group, on the entry that reported last.
        std::function<void()> groupEnd;
        /// Called from another thread to make long work return early. The work may already have ended.
        std::function<void()> abort;
    };

    /// Runs at most MaxRunning entries on the global pool.
    CWorkScheduler();
    /// Has a pool of its own, for long work that must neither wait for the global pool nor hold it up.
    explicit CWorkScheduler(int limit);
    ~CWorkScheduler();
    CWorkScheduler(const CWorkScheduler&) = delete;
    CWorkScheduler& operator=(const CWorkScheduler&) = delete;

    /// Running entries go on, and waiting ones meet the new limit when the next entry ends.
    void setLimit(int limit);
    void add(Entry entry);
    bool isWaiting(int group) const;
    int running() const;
    /// Removes what waits in the group. The caller answers for these entries: none reports by itself any
    /// more.
    std::vector<Entry> takeBack(int group);

    /// Reports what has not begun as not done and waits for what runs; aborts it when the patience ends.
    /// Nothing starts afterwards.
    void stop(int patienceMs = 3000);
    bool isStopping() const { return m_stopping; }
    /// Lets a worker sleep. Returns false, without sleeping on, as soon as the scheduler stops.
    bool pause(int milliseconds);

private:
    struct Task {
        Entry entry;
        std::atomic<bool> claimed{false}; ///< set by the worker or by stop(), whichever takes the task first
    };
    using TaskPtr = std::shared_ptr<Task>;
    struct Group {
        int waiting = 0;
        int open = 0; ///< entries of the group that have not reported yet
    };

    bool mayStart(Rule rule) const;
    void start(const TaskPtr& task);
    void startWaiting();
    void end(const TaskPtr& task, bool worked);

    mutable std::mutex m_mutex;
    std::condition_variable m_changed;
    std::array<std::deque<TaskPtr>, 3> m_waiting; ///< by Rule; AtOnce and Aside never wait
    std::set<TaskPtr> m_started;
    std::map<int, Group> m_groups;
    int m_limit = MaxRunning;
    int m_running = 0;
    int m_open = 0;
    std::atomic<bool> m_stopping{false};
    std::unique_ptr<QThreadPool> m_ownPool;
};
