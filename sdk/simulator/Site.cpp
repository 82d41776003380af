/*
 * Keeps the simulated devices, an index of them by address and an agenda of things still to
 * happen, all under one mutex. Nothing here starts a thread for the agenda: lock() runs what has
 * fallen due, so a restart or a change of address takes effect when somebody next looks. Methods
 * that delay something add an event with later(); the event holds its device by shared pointer and
 * checks, when it runs, whether it still applies. Only lock() takes the mutex, and the methods
 * that touch this state rely on the caller holding it.
 */
#include "Site.h"

#include "Address.h"
#include "Call.h"
#include "Device.h"
#include "DeviceState.h"
#include "SiteFile.h"
#include "SiteState.h"

#include <algorithm>

Site& Site::instance()
{
    static Site* const site = new Site;
    return *site;
}

Site::Site()
{
    load(defaultSite());
}

std::unique_lock<std::mutex> Site::lock()
{
    std::unique_lock<std::mutex> lock(m_mutex);
    catchUp();
    return lock;
}

// Events run with the mutex held, so none may call lock(), which would wait for itself. Those due
// at the same moment run in the order they were added.
void Site::catchUp()
{
    while (!m_agenda.empty() && m_agenda.begin()->first <= time.now()) {
        // An event may bring in others, so it leaves the list first.
        const auto [due, event] = *m_agenda.begin();
        m_agenda.erase(m_agenda.begin());
        // Nobody may have called for long. What follows from the event counts from when it was due.
        m_eventTime = due;
        event();
        m_eventTime.reset();
    }
}

void Site::load(const QJsonObject& site)
{
    endCalls();
    sessions.clear();
    faults.clear();
    m_agenda.clear();
    calls = {};
    written.clear();
    channelUpgrades.clear();
    // endCalls() only flags the calls and leaves them in the list, so the new peak starts from
    // their number and not from zero.
    peakOfCalls = int(runningCalls.size());
    replies.clear();
    alarmOutputs.clear();
    callTimeOut = 10;
    fileTimeOut = 300;

    m_settings = site;
    m_devices = makeDevices(site);
    indexAddresses();
}

void Site::restore(const QJsonObject& kept)
{
    for (const std::shared_ptr<Device>& device : m_devices) {
        const QJsonObject state = kept.value(keyOf(*device)).toObject();
        if (!state.isEmpty()) {
            applyIdentity(*device, state.value("identity").toObject());
            applySettings(*device, state.value("settings").toObject());
        }
    }
    indexAddresses();
}

void Site::indexAddresses()
{
    m_byAddress.clear();
    m_byAddress.reserve(m_devices.size());
    for (const std::shared_ptr<Device>& device : m_devices)
        m_byAddress.emplace(device->address, device);
}

std::shared_ptr<Device> Site::find(quint32 address, int port) const
{
    const auto [begin, end] = m_byAddress.equal_range(address);
    const auto found =
        std::find_if(begin, end, [port](const auto& entry) { return entry.second->port == port; });
    return found == end ? nullptr : found->second;
}

std::shared_ptr<Device> Site::findSerial(const QByteArray& serial) const
{
    const auto found = std::find_if(m_devices.begin(), m_devices.end(),
                                    [&serial](const auto& device) { return device->serial == serial; });
    return found == m_devices.end() ? nullptr : *found;
}

bool Site::isTaken(quint32 address, const Device& device) const
{
    return std::any_of(m_devices.begin(), m_devices.end(), [address, &device](const auto& other) {
        return other.get() != &device && (other->address == address || other->nextAddress == address);
    });
}

void Site::move(Device& device, quint32 address, int port)
{
    const std::shared_ptr<Device> moved = device.shared_from_this();
    const auto [begin, end] = m_byAddress.equal_range(device.address);
    // The old entry is looked up by device.address, so it has to go before that is overwritten.
    // The device must be in the index.
    m_byAddress.erase(
        std::find_if(begin, end, [&moved](const auto& entry) { return entry.second == moved; }));
    device.address = address;
    device.port = port;
    m_byAddress.emplace(address, moved);
    changed(device);
}

int Site::readdress(Device& device, quint32 address, quint32 subnetMask, quint32 gateway)
{
    if (!address)
        return KAVRIX_ERROR_PARAMETER;
    if (address != device.address && isTaken(address, device))
        return KAVRIX_ERROR_ADDRESS_IN_USE;
    device.nextAddress = address;
    later(1, [this, moved = device.shared_from_this(), address, subnetMask, gateway] {
        // A later change has overtaken this one.
        if (moved->nextAddress != address)
            return;
        moved->nextAddress = 0;
        moved->subnetMask = subnetMask;
        moved->gateway = gateway;
        move(*moved, address, moved->port);
    });
    return KAVRIX_ERROR_NONE;
}

// An event due at 10 that calls later(1) gets a successor due at 11, even when the agenda is only
// worked off at 500; catchUp() then runs both in one go.
void Site::later(double seconds, std::function<void()> event)
{
    m_agenda.emplace(m_eventTime.value_or(time.now()) + seconds, std::move(event));
}

void Site::resetSettings(Device& device, bool everything)
{
    device.name = device.factory.name;
    device.clock = {device.factory.timeZone, 0, device.clock.shift};
    if (!everything) {
        device.records.clear({KAVRIX_GET_NETWORK_CARDS, KAVRIX_GET_DEVICE_PORT, KAVRIX_GET_DNS_CFG,
                              KAVRIX_GET_RESET_PWD_EMAIL});
        changed(device);
        return;
    }
    device.records.clear();
    device.userName = Device::FactoryUserName;
    device.password = Device::FactoryPassword;
    device.nextAddress = 0;
    // Somebody else may sit there by now.
    const quint32 address = isTaken(device.factory.address, device) ? device.address : device.factory.address;
    device.subnetMask = device.factory.subnetMask;
    device.gateway = device.factory.gateway;
    const std::shared_ptr<Device> neighbour = find(address, 80);
    // Port 80 goes to this device unless another one already has it at that address; then the
    // factory port keeps the two apart. move() also reports the change, which the shorter reset
    // has to do itself.
    move(device, address, neighbour && neighbour.get() != &device ? device.factory.port : 80);
}

void Site::restart(Device& device)
{
    ++device.starts;
    leave(device, Device::Restarting, device.traits.value("restartTakes").toDouble(8));
}

void Site::drop(Device& device, double seconds)
{
    // 1e9 simulated seconds are more than thirty years, which serves as "for good".
    leave(device, Device::Gone, seconds < 0 ? 1e9 : seconds);
}

void Site::leave(Device& device, int presence, double seconds)
{
    device.presence = Device::Presence(presence);
    // Each absence gets a number. Dropped at 0 for 5 seconds and restarted at 2 for 8, a device
    // has absence 2 when the event of absence 1 runs at 5, so it stays away until 10.
    later(seconds, [back = device.shared_from_this(), absence = ++device.absences] {
        // It may have gone again meanwhile.
        if (back->absences == absence)
            back->presence = Device::Present;
    });
}

void Site::changed(const Device& device)
{
    SiteState::instance().changed(device);
}

void Site::endCalls(void* login)
{
    for (Call* call : runningCalls) {
        if (!login || (call->session && call->session->handle == login)) {
            call->m_ended = true;
            call->m_wake.notify_all();
        }
    }
}

void Site::setTimeScale(double scale)
{
    time.setScale(scale);
    // A moment that when() gave under the old scale no longer fits, so waiting calls are woken.
    for (Call* call : runningCalls)
        call->m_wake.notify_all();
}
