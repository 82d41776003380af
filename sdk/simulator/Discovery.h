#pragma once

#include "Fault.h"
#include "KavrixSDK.h"

#include <chrono>
#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

struct Device;

/// Answers to discoveries, one at a time on a thread of the layer's own, as fast as the callback takes them.
class Discovery
{
public:
    using Callback = void (*)(const KAVRIX_DISCOVERY_S*, void*);

    static Discovery& instance();

    /// Returns when the callback that was registered before doesn't run any more.
    void setCallback(Callback callback, void* user);
    /// Every device of the local network for 0 and 0, otherwise all from the first to the last address.
    void ask(quint32 first, quint32 last);
    /// Drops the answers still to come and ends the thread.
    void stop();

private:
    struct Answer {
        std::shared_ptr<Device> device;
        std::vector<Fault> faults;
    };

    Discovery() = default;
    void run();
    void deliver(const Answer& answer);
    void call(const KAVRIX_DISCOVERY_S& record);

    std::mutex m_mutex;
    std::condition_variable m_wake;
    std::condition_variable m_returned;
    std::thread m_thread;
    std::multimap<std::chrono::steady_clock::time_point, Answer> m_answers;
    Callback m_callback = nullptr;
    void* m_user = nullptr;
    int m_calls = 0;
    bool m_calling = false;
    bool m_stopping = false;
};
