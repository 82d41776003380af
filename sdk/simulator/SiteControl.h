#pragma once

#include "Fault.h"
#include "Intercom.h"
#include "KavrixSDK.h"

#include <QByteArray>
#include <QJsonValue>
#include <QList>
#include <QString>

#include <cstring>
#include <memory>

struct Device;

/// One simulated device as a test sees it, past the SDK's calls.
class DeviceControl
{
public:
    enum { Any = CallCounts::Any };

    DeviceControl() = default;
    explicit DeviceControl(const std::shared_ptr<Device>& device) : m_device(device) {}
    /// False when there is no such device.
    explicit operator bool() const { return m_device != nullptr; }

    QString address() const;
    int port() const;
    QString name() const;
    QString userName() const;
    QString password() const;
    QString version() const;
    /// Of the camera behind a channel.
    QString channelVersion(int channel) const;
    QString serial() const;
    QString subnetMask() const;
    QString gateway() const;

    int openSessions() const;
    int starts() const; ///< 1 for a device that was never restarted
    int imports() const;
    int calls(const char* function, int command = Any, int channel = Any) const;

    /// A record as the device would report it; empty when it has none. Takes either command of a pair.
    QByteArray record(int command, int channel = -1) const;
    void setRecord(int command, int channel, const QByteArray& record);
    template <class Record>
    Record record(int command, int channel = -1) const
    {
        Record typed{};
        const QByteArray bytes = record(command, channel);
        std::memcpy(&typed, bytes.constData(), qMin(size_t(bytes.size()), sizeof typed));
        return typed;
    }
    template <class Record>
    void setRecord(int command, int channel, const Record& typed)
    {
        setRecord(command, channel, QByteArray(reinterpret_cast<const char*>(&typed), sizeof typed));
    }

    /// Where an intercom station stands, and the stations it belongs with.
    KeptLocation location() const;
    QList<KeptRelation> relatedStations() const;

    void setPassword(const QString& password);
    /// A trait of the site file, such as "upgradeEnds".
    void setTrait(const QString& name, const QJsonValue& value);
    /// Moves the device's calendar, also while it follows NTP.
    void shiftClock(qint64 seconds);
    /// No answer from now on; back after so many seconds, or never.
    void drop(double seconds = -1);

private:
    std::shared_ptr<Device> m_device;
};

/// The simulated site behind the SDK, for tests: which devices there are, what goes wrong, what was asked.
class SiteControl
{
public:
    enum { Any = CallCounts::Any };

    /// JSON text or the name of a site file; nothing for the default site. Changes stay in memory.
    /// Ends all sessions and forgets faults, counts and the time scale.
    static bool load(const QString& site = {});
    /// The same site as if just loaded.
    static void reset();
    /// Lets devices restart, write firmware and time out so many times faster.
    static void setTimeScale(double scale);

    static int deviceCount();
    static DeviceControl device(const QString& address, int port = 80);
    static DeviceControl deviceWithSerial(const QString& serial);

    static int inject(const Fault& fault);
    static void removeFault(int id);
    static void removeFaults();

    static int openSessions();
    static int openStreams();
    static int openReplies();
    static int openEnumerations();
    static int runningCalls();
    static int peakOfCalls();
    static int calls(const char* function, int command = Any, int channel = Any);

    struct WrittenRecord {
        QString serial;
        int command;
        int channel;
        QByteArray record;
    };
    /// The last hundred, oldest first.
    static QList<WrittenRecord> writtenRecords();
    static QList<KAVRIX_UPGRADE_CHANNELS_S> channelUpgrades();
};
