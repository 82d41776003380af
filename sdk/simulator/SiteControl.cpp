/*
 * Lets tests look into the simulated site and change it without going through the SDK. Nearly
 * everything passes through locked(), which takes the site's lock, thereby runs the events that
 * are due, and hands back a copy of what the lambda read. A DeviceControl shares ownership of its
 * device, so it stays usable after the site is loaded anew, but then it shows the old device,
 * which is no longer part of the site. Loading and resetting first end the streams and then
 * replace the devices under the lock.
 */
#include "SiteControl.h"

#include "Address.h"
#include "Configuration.h"
#include "Device.h"
#include "RecordFields.h"
#include "Site.h"
#include "SiteFile.h"
#include "SiteState.h"
#include "Streams.h"

#include <QFile>
#include <QJsonDocument>

/// Something of a device, read with the site locked.
template <class Read>
static auto locked(Read read)
{
    Site& site = Site::instance();
    const auto lock = site.lock();
    // The result is made before the lock is released, and the plain auto return type turns
    // references into copies, so nothing guarded leaks out by reference. The lambda must not call
    // locked() again: the mutex isn't recursive, and the thread would wait for itself.
    return read(site);
}

QString DeviceControl::address() const
{
    // The address may have changed just now: after a readdress() at 5, a test that asks at 6.5
    // sees the new address, because taking the lock runs the event due at 6.
    return locked([this](Site&) { return QString::fromLatin1(addressText(m_device->address)); });
}

int DeviceControl::port() const
{
    return locked([this](Site&) { return m_device->port; });
}

QString DeviceControl::name() const
{
    return locked([this](Site&) { return QString::fromUtf8(m_device->name); });
}

QString DeviceControl::userName() const
{
    return locked([this](Site&) { return QString::fromUtf8(m_device->userName); });
}

QString DeviceControl::password() const
{
    return locked([this](Site&) { return QString::fromUtf8(m_device->password); });
}

QString DeviceControl::version() const
{
    return locked([this](Site&) { return QString::fromUtf8(m_device->version); });
}

QString DeviceControl::channelVersion(int channel) const
{
    return locked([&](Site&) {
        const Channel* const camera = m_device->channel(channel);
        // An unknown channel gives an empty string, not a failure.
        return camera ? QString::fromUtf8(camera->version) : QString();
    });
}

QString DeviceControl::serial() const
{
    return locked([this](Site&) { return QString::fromUtf8(m_device->serial); });
}

QString DeviceControl::subnetMask() const
{
    return locked([this](Site&) { return QString::fromLatin1(addressText(m_device->subnetMask)); });
}

QString DeviceControl::gateway() const
{
    return locked([this](Site&) { return QString::fromLatin1(addressText(m_device->gateway)); });
}

int DeviceControl::openSessions() const
{
    return locked([this](Site&) { return m_device->openSessions; });
}

int DeviceControl::starts() const
{
    return locked([this](Site&) { return m_device->starts; });
}

int DeviceControl::imports() const
{
    return locked([this](Site&) { return m_device->imports; });
}

int DeviceControl::calls(const char* function, int command, int channel) const
{
    return locked([=](Site&) { return m_device->calls.total(function, command, channel); });
}

QByteArray DeviceControl::record(int command, int channel) const
{
    return locked([=](Site&) {
        QByteArray record;
        // A command without a RecordKind is looked up as it stands, and the default channel of -1
        // becomes 0. For the others, kind->read stands for both commands of a pair, so asking with
        // the writing command finds the same record.
        if (!recordKind(command))
            return m_device->records.value(command, qMax(channel, 0));
        readRecord(*m_device, channel, recordKind(command)->read, record);
        return record;
    });
}

void DeviceControl::setRecord(int command, int channel, const QByteArray& record)
{
    locked([&](Site&) {
        const RecordKind* kind = recordKind(command);
        const bool perChannel = kind && kind->scope == RecordKind::PerChannel;
        // Stored under the reading command whichever of the pair was given, because that is where
        // record() looks. A kind that isn't per channel has a single place, channel 0, whatever
        // channel the test names.
        m_device->records.set(kind ? kind->read : command,
                              perChannel ? resolveChannel(*m_device, channel) : 0, record);
    });
}

KeptLocation DeviceControl::location() const
{
    return fromBytes<KeptLocation>(record(LocationRecord));
}

QList<KeptRelation> DeviceControl::relatedStations() const
{
    const QByteArray records = record(RelatedDevicesRecord);
    QList<KeptRelation> stations;
    // The records lie one behind another without a count, so the length alone tells how many there
    // are: three times sizeof(KeptRelation) gives three stations, an empty record gives none.
    for (int at = 0; at < records.size(); at += int(sizeof(KeptRelation)))
        stations.append(fromBytes<KeptRelation>(records.mid(at, int(sizeof(KeptRelation)))));
    return stations;
}

void DeviceControl::setPassword(const QString& password)
{
    // Sessions aren't touched, and Site::changed() isn't called, so this alone doesn't report
    // anything to be kept.
    locked([&](Site&) { m_device->password = password.toUtf8(); });
}

void DeviceControl::setTrait(const QString& name, const QJsonValue& value)
{
    // Site::restart() reads its trait afresh each time, so setting "restartTakes" to 2 makes the
    // next restart last 2 seconds instead of the default 8, while an absence already under way
    // keeps its length.
    locked([&](Site&) { m_device->traits.insert(name, value); });
}

void DeviceControl::shiftClock(qint64 seconds)
{
    // Shifts add up: 60 and then -60 leave the calendar as it was. Site::resetSettings() carries
    // the shift over, so it also survives a factory reset.
    locked([&](Site&) { m_device->clock.shift += seconds; });
}

void DeviceControl::drop(double seconds)
{
    locked([&](Site& site) { site.drop(*m_device, seconds); });
}

// Text that starts with a brace, after any blanks, is taken as JSON, anything else as a file name.
// A file that can't be opened returns false before the running site is touched. Text that doesn't
// parse becomes an empty object instead: the old site is replaced by one without devices, and the
// result is false as well.
bool SiteControl::load(const QString& site)
{
    QJsonObject json = defaultSite();
    if (!site.isEmpty()) {
        QByteArray text = site.toUtf8();
        if (!site.trimmed().startsWith('{')) {
            QFile file(site);
            if (!file.open(QIODevice::ReadOnly))
                return false;
            text = file.readAll();
        }
        json = QJsonDocument::fromJson(text).object();
    }
    SiteState::instance().close();
    endStreams();
    return locked([&](Site& loaded) {
        // Site::load() leaves the time scale alone, so a scale from an earlier test has to be
        // undone here.
        loaded.setTimeScale(1);
        loaded.load(json);
        loaded.forTests = true;
        loaded.closed = false;
        return !loaded.devices().empty();
    });
}

void SiteControl::reset()
{
    endStreams();
    // The copy matters: settings() returns a reference to the very member that load() assigns to
    // while it still reads its argument.
    locked([](Site& site) { site.load(QJsonObject(site.settings())); });
}

void SiteControl::setTimeScale(double scale)
{
    locked([=](Site& site) { site.setTimeScale(scale); });
}

int SiteControl::deviceCount()
{
    return locked([](Site& site) { return int(site.devices().size()); });
}

DeviceControl SiteControl::device(const QString& address, int port)
{
    // When nothing is found the DeviceControl is empty. Test it with its bool operator first,
    // since its other methods use the device without checking.
    return locked(
        [&](Site& site) { return DeviceControl(site.find(addressNumber(address.toLatin1()), port)); });
}

DeviceControl SiteControl::deviceWithSerial(const QString& serial)
{
    return locked([&](Site& site) { return DeviceControl(site.findSerial(serial.toUtf8())); });
}

int SiteControl::inject(const Fault& fault)
{
    return locked([&](Site& site) { return site.faults.add(fault); });
}

void SiteControl::removeFault(int id)
{
    locked([=](Site& site) { site.faults.remove(id); });
}

void SiteControl::removeFaults()
{
    locked([](Site& site) { site.faults.clear(); });
}

int SiteControl::openSessions()
{
    return locked([](Site& site) { return site.sessions.count(); });
}

int SiteControl::openStreams()
{
    return locked([](Site& site) { return site.openStreams; });
}

int SiteControl::openReplies()
{
    return locked([](Site& site) { return int(site.replies.size()); });
}

int SiteControl::openEnumerations()
{
    return locked([](Site& site) { return int(site.alarmOutputs.size()); });
}

int SiteControl::runningCalls()
{
    // Calls that were ended still count until they are taken off the list; endCalls() doesn't do
    // that.
    return locked([](Site& site) { return int(site.runningCalls.size()); });
}

int SiteControl::peakOfCalls()
{
    return locked([](Site& site) { return site.peakOfCalls; });
}

int SiteControl::calls(const char* function, int command, int channel)
{
    return locked([=](Site& site) { return site.calls.total(function, command, channel); });
}

QList<SiteControl::WrittenRecord> SiteControl::writtenRecords()
{
    return locked([](Site& site) {
        QList<WrittenRecord> records;
        for (const Site::WrittenRecord& written : site.written)
            records.append(
                {QString::fromUtf8(written.serial), written.command, written.channel, written.record});
        return records;
    });
}

QList<KAVRIX_UPGRADE_CHANNELS_S> SiteControl::channelUpgrades()
{
    return locked([](Site& site) {
        QList<KAVRIX_UPGRADE_CHANNELS_S> upgrades;
        for (const QByteArray& bytes : site.channelUpgrades) {
            KAVRIX_UPGRADE_CHANNELS_S upgrade;
            // Each entry must hold at least a whole structure, as the copy doesn't look at its
            // length. Copying also avoids reading the structure in place from a byte buffer that
            // may not be aligned for it.
            std::memcpy(&upgrade, bytes.constData(), sizeof upgrade);
            upgrades.append(upgrade);
        }
        return upgrades;
    });
}
