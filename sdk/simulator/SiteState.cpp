/*
 * Queues changed devices under a mutex and lets one background thread turn them into JSON records
 * and save them. changed() only adds to the queue and wakes the thread; run() takes the whole
 * queue, copies each device under the site's lock and has write() replace the file. changed()
 * comes with the site's lock and then takes m_mutex, so run() gives up m_mutex before it asks for
 * the site's lock. close() lets the queue drain and joins the thread, and open() begins with it.
 */
#include "SiteState.h"

#include "Device.h"
#include "DeviceState.h"
#include "Site.h"

#include <QDir>
#include <QFileInfo>
#include <QJsonDocument>
#include <QSaveFile>

SiteState& SiteState::instance()
{
    static SiteState* const state = new SiteState;
    return *state;
}

QJsonObject SiteState::open(const QString& file)
{
    close();
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_file = file;
    QFile reader(file);
    // A file that cannot be read or holds no JSON object gives an empty object. The name is kept,
    // so the first change creates the file.
    m_devices =
        reader.open(QIODevice::ReadOnly) ? QJsonDocument::fromJson(reader.readAll()).object() : QJsonObject();
    return m_devices;
}

void SiteState::changed(const Device& device)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    if (m_file.isEmpty() || m_closing)
        return;
    m_changed.insert(device.shared_from_this());
    if (!m_thread.joinable())
        m_thread = std::thread([this] { run(); });
    m_wake.notify_one();
}

void SiteState::close()
{
    std::thread thread;
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_closing = true;
        m_wake.notify_one();
        // Taken out under the mutex but joined without it, because run() needs the mutex to
        // finish.
        thread.swap(m_thread);
    }
    if (thread.joinable())
        thread.join();
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_closing = false;
    m_file.clear();
}

void SiteState::run()
{
    std::unique_lock<std::mutex> lock(m_mutex);
    while (!m_closing || !m_changed.empty()) {
        m_wake.wait(lock, [this] { return m_closing || !m_changed.empty(); });
        // Changes come in bunches: one file for all of them.
        m_wake.wait_for(lock, std::chrono::milliseconds(300), [this] { return m_closing; });
        std::set<std::shared_ptr<const Device>> changed;
        changed.swap(m_changed);
        if (changed.empty())
            continue;

        // The site goes on while its records are packed and written.
        lock.unlock();
        for (const std::shared_ptr<const Device>& device : changed) {
            const Device copy = [&device] {
                const auto siteLock = Site::instance().lock();
                return *device;
            }();
            m_devices.insert(keyOf(copy),
                             QJsonObject{{"identity", identityOf(copy)}, {"settings", settingsOf(copy)}});
        }
        write();
        lock.lock();
    }
}

void SiteState::write()
{
    QDir().mkpath(QFileInfo(m_file).path());
    // The old file stays until commit() replaces it, so a failed write does not leave half a file.
    QSaveFile file(m_file);
    if (!file.open(QIODevice::WriteOnly))
        return;
    // It holds the devices' passwords.
    file.setPermissions(QFile::ReadOwner | QFile::WriteOwner);
    file.write(QJsonDocument(m_devices).toJson());
    file.commit();
}
