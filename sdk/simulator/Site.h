#pragma once

#include "CallCounts.h"
#include "Faults.h"
#include "Sessions.h"
#include "SimulatedTime.h"

#include <QByteArray>
#include <QJsonObject>

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

struct Device;
class Call;

/// All devices behind the SDK's calls, and what happens among them.
///
/// One lock guards everything reachable from here: calls hold it for the microseconds of their work and give
/// it back while they wait, call out or touch files. The site is made once and never destroyed, because the
/// layer is ended from an exit handler, after main().
class Site
{
public:
    static Site& instance();

    /// The site locked, with everything done that was due by now.
    [[nodiscard]] std::unique_lock<std::mutex> lock();
    void catchUp();

    // Devices
    /// Replaces all devices, and with them sessions, faults, counts and what was to happen.
    void load(const QJsonObject& site);
    /// What the devices were like when the program last ended, by keyOf().
    void restore(const QJsonObject& kept);
    const std::vector<std::shared_ptr<Device>>& devices() const { return m_devices; }
    std::shared_ptr<Device> find(quint32 address, int port) const;
    std::shared_ptr<Device> findSerial(const QByteArray& serial) const;
    bool isSimulated(quint32 address) const { return m_byAddress.count(address) > 0; }
    /// Another device than this one has the address, or is about to.
    bool isTaken(quint32 address, const Device& device) const;
    void move(Device& device, quint32 address, int port);
    const QJsonObject& settings() const { return m_settings; }

    // What happens to them
    void later(double seconds, std::function<void()> event);
    /// Settings as when the device was new; network and users only for a factory reset.
    void resetSettings(Device& device, bool everything);
    /// Sessions and streams are lost; for a few seconds nobody answers.
    void restart(Device& device);
    /// Away without a word, for good when the seconds are negative.
    void drop(Device& device, double seconds);
    /// Gives no answers for so many seconds, in the way of a Device::Presence; logins outlast it.
    void leave(Device& device, int presence, double seconds);
    /// After a second the device answers at its new address alone. Returns a KAVRIX_ERROR_E.
    int readdress(Device& device, quint32 address, quint32 subnetMask, quint32 gateway);
    /// What the device keeps has changed and is to outlive the program.
    void changed(const Device& device);

    // Calls under way
    /// Ends the calls that run on a login, or all of them; each returns failure at once.
    void endCalls(void* login = nullptr);
    void setTimeScale(double scale);

    SimulatedTime time;
    Sessions sessions;
    Faults faults;
    bool forTests = false;  ///< loaded by SiteControl: no files, no matter what the program calls
    bool isLasting = false; ///< what devices keep outlives the program
    bool closed = false;    ///< since KAVRIX_Cleanup() every call fails
    double callTimeOut = 10;
    double fileTimeOut = 300;

    // What tests ask for
    struct WrittenRecord {
        QByteArray serial;
        int command;
        int channel;
        QByteArray record;
    };
    CallCounts calls;
    std::deque<WrittenRecord> written; ///< the last hundred
    std::vector<QByteArray> channelUpgrades;
    std::vector<Call*> runningCalls;
    int peakOfCalls = 0;
    int openStreams = 0;

    // What callers have to give back
    std::unordered_set<char*> replies;                       ///< of LAPI requests
    std::unordered_map<void*, std::deque<int>> alarmOutputs; ///< enumerations, with the ids still to come

private:
    Site();
    void indexAddresses();

    std::mutex m_mutex;
    QJsonObject m_settings;
    std::vector<std::shared_ptr<Device>> m_devices;
    std::unordered_multimap<quint32, std::shared_ptr<Device>> m_byAddress;
    std::multimap<double, std::function<void()>> m_agenda;
    std::optional<double> m_eventTime; ///< while an event runs: when it was due
};
