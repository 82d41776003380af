#pragma once

#include "Sessions.h"
#include "TestPicture.h"

#include <atomic>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

struct tagCodeDisplayDataS;

/// A live stream: 25 pictures a second on a thread of its own, from the moment somebody wants them.
/// It falls silent when its device restarts or vanishes. Only made with the site locked; everything else is
/// called without that lock, because pictures need it.
class LiveStream : public std::enable_shared_from_this<LiveStream>
{
public:
    using Receiver = std::function<void(tagCodeDisplayDataS&)>;

    LiveStream(std::shared_ptr<Session> session, int channel);
    ~LiveStream();

    /// Once for each stream.
    void start(Receiver receiver);
    /// Returns when the receiver doesn't run any more, unless the receiver itself stops the stream.
    void stop();

    const std::shared_ptr<Session> session;

private:
    void run(const Receiver& receiver);
    bool isAlive() const;
    TestPicture::Look look() const;

    const int m_channel;
    const unsigned m_seed;
    std::mutex m_mutex;
    std::condition_variable m_wake;
    bool m_stopped = false;
    std::mutex m_joining;
    std::thread m_thread;
    std::atomic<std::thread::id> m_runner{};
};
