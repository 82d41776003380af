/*
 * Answers discoveries from a queue ordered by due time. Asking picks the devices and their faults
 * under the site's lock, then queues the answers and starts the thread if none is running. That
 * thread waits for the earliest answer, fills the record from the device as it is by then, and
 * hands it to the callback. The site's lock and the queue's mutex are never held together here,
 * and neither is held while the callback runs, so the callback may itself ask or register another
 * one.
 */
#include "Discovery.h"

#include "Address.h"
#include "Device.h"
#include "RecordFields.h"
#include "Site.h"

Discovery& Discovery::instance()
{
    // Never deleted, so the thread can't lose its mutex to the destruction of statics at the exit.
    static Discovery* const discovery = new Discovery;
    return *discovery;
}

void Discovery::setCallback(Callback callback, void* user)
{
    std::unique_lock<std::mutex> lock(m_mutex);
    m_callback = callback;
    m_user = user;
    // Called from within the callback, waiting for that callback to return would never end.
    if (m_thread.get_id() == std::this_thread::get_id())
        return;
    // A changed count also ends the wait: the next call has begun by then, and it took the new
    // callback.
    m_returned.wait(lock, [this, call = m_calls] { return !m_calling || m_calls != call; });
}

void Discovery::ask(quint32 first, quint32 last)
{
    constexpr double usualDelay = 0.03;
    std::multimap<std::chrono::steady_clock::time_point, Answer> answers;
    {
        Site& site = Site::instance();
        const auto lock = site.lock();
        if (site.closed)
            return;
        site.calls.add("KAVRIX_Discovery", 0, -1);
        const auto usual = site.time.when(site.time.now() + usualDelay);
        for (const std::shared_ptr<Device>& device : site.devices()) {
            const bool asked =
                !first && !last ? device->local : device->address >= first && device->address <= last;
            if (!asked)
                continue;
            std::vector<Fault> faults = site.faults.meet(device.get(), {"KAVRIX_Discovery"});
            double delay = 0;
            for (const Fault& fault : faults)
                delay += fault.delay;
            // Undelayed answers share one time, and a multimap keeps equal keys in order of
            // insertion, so they arrive in the site's order.
            answers.emplace(delay > 0 ? site.time.when(site.time.now() + usualDelay + delay) : usual,
                            Answer{device, std::move(faults)});
        }
    }
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_answers.merge(answers);
    if (!m_thread.joinable())
        m_thread = std::thread([this] { run(); });
    m_wake.notify_one();
}

// Must not be called from the callback, which runs on the very thread that is joined here.
void Discovery::stop()
{
    std::thread thread;
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_stopping = true;
        m_answers.clear();
        m_wake.notify_one();
        // Joining has to happen without the mutex, since the thread needs it to finish.
        thread.swap(m_thread);
    }
    if (thread.joinable())
        thread.join();
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_stopping = false;
}

void Discovery::run()
{
    std::unique_lock<std::mutex> lock(m_mutex);
    while (!m_stopping) {
        if (m_answers.empty()) {
            m_wake.wait(lock);
            continue;
        }
        const auto due = m_answers.begin()->first;
        if (std::chrono::steady_clock::now() < due) {
            m_wake.wait_until(lock, due);
            continue;
        }
        const Answer answer = std::move(m_answers.begin()->second);
        m_answers.erase(m_answers.begin());
        lock.unlock();
        deliver(answer);
        lock.lock();
    }
}

void Discovery::deliver(const Answer& answer)
{
    KAVRIX_DISCOVERY_S record{};
    {
        const auto lock = Site::instance().lock();
        const Device& device = *answer.device;
        // A device that has left since it was asked stays silent.
        if (device.presence != Device::Present)
            return;
        setText(record.address, addressText(device.address));
        setText(record.model, QByteArray(device.model).replace(' ', "%20"));
        setText(record.serial, device.serial);
        setText(record.mac, device.mac);
        setText(record.name, QByteArray(device.name).replace(' ', "%20"));
        setText(record.version, device.version);
        record.type = uint32_t(device.type);
        record.port = device.port;
    }
    int repetitions = 1;
    for (const Fault& fault : answer.faults) {
        if (fault.code || fault.silent)
            return;
        if (fault.alter)
            fault.alter(&record, sizeof record);
        // Several faults don't add up: 2 and 3 repetitions give 3 answers.
        repetitions = std::max(repetitions, fault.repetitions);
    }
    while (repetitions--)
        call(record);
}

void Discovery::call(const KAVRIX_DISCOVERY_S& record)
{
    std::unique_lock<std::mutex> lock(m_mutex);
    if (!m_callback || m_stopping)
        return;
    const Callback callback = m_callback;
    void* const user = m_user;
    m_calling = true;
    ++m_calls;
    lock.unlock();
    callback(&record, user);
    lock.lock();
    m_calling = false;
    m_returned.notify_all();
}
