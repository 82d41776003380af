#pragma once

#include <QJsonObject>
#include <QString>

#include <condition_variable>
#include <memory>
#include <mutex>
#include <set>
#include <thread>

struct Device;

/// Keeps what changed on the site in a file, so that passwords and addresses outlive the program.
/// Without a file everything stays in memory. The file is written a moment after a change, on a thread that
/// starts with the first one.
class SiteState
{
public:
    static SiteState& instance();

    /// Names the file and returns what it says of the devices, by keyOf().
    QJsonObject open(const QString& file);
    /// Called with the site locked.
    void changed(const Device& device);
    /// Writes what is left and ends the thread; changes stay in memory from then on.
    void close();

private:
    SiteState() = default;
    void run();
    void write();

    // The thread's own while it runs
    QString m_file;
    QJsonObject m_devices;

    std::mutex m_mutex; ///< guards all below
    std::condition_variable m_wake;
    std::thread m_thread;
    std::set<std::shared_ptr<const Device>> m_changed;
    bool m_closing = false;
};
