/*
 * Turns a device into JSON and back in two halves that can be used apart: the settings it keeps
 * and the identity by which it is reached. Each apply function reads the keys that its counterpart
 * writes, so both have to change together. Addresses travel as text and are numbers only in the
 * device.
 */
#include "DeviceState.h"

#include "Address.h"
#include "Device.h"

#include <QJsonArray>

static QString textOf(quint32 address)
{
    return QString::fromLatin1(addressText(address));
}

QString keyOf(const Device& device)
{
    return QString::fromUtf8(device.serial + ' ' + device.mac);
}

QJsonObject settingsOf(const Device& device)
{
    return {
        {"name", QString::fromUtf8(device.name)},
        {"records", device.records.toJson()},
        {"timeZone", device.clock.timeZone},
        {"ahead", device.clock.ahead},
    };
}

// Replaces rather than merges: a missing name becomes empty, and a missing time zone becomes 0,
// not the 14 of a new device.
void applySettings(Device& device, const QJsonObject& settings)
{
    device.name = settings.value("name").toString().toUtf8();
    device.records.fromJson(settings.value("records").toObject());
    device.clock.timeZone = settings.value("timeZone").toInt();
    // JSON numbers are doubles, exact for whole seconds up to 2^53; toInt() would give 0 for
    // anything beyond 32 bits.
    device.clock.ahead = qint64(settings.value("ahead").toDouble());
}

QJsonObject identityOf(const Device& device)
{
    QJsonArray versions;
    for (const Channel& channel : device.channels)
        versions.append(QString::fromUtf8(channel.version));
    return {
        {"address", textOf(device.address)},
        {"port", device.port},
        {"subnetMask", textOf(device.subnetMask)},
        {"gateway", textOf(device.gateway)},
        {"userName", QString::fromUtf8(device.userName)},
        {"password", QString::fromUtf8(device.password)},
        {"version", QString::fromUtf8(device.version)},
        {"channelVersions", versions},
    };
}

void applyIdentity(Device& device, const QJsonObject& identity)
{
    device.address = addressNumber(identity.value("address").toString().toLatin1());
    device.port = identity.value("port").toInt();
    device.subnetMask = addressNumber(identity.value("subnetMask").toString().toLatin1());
    device.gateway = addressNumber(identity.value("gateway").toString().toLatin1());
    device.userName = identity.value("userName").toString().toUtf8();
    device.password = identity.value("password").toString().toUtf8();
    device.version = identity.value("version").toString().toUtf8();
    const QJsonArray versions = identity.value("channelVersions").toArray();
    // Versions go by position, not by channel number. With three saved and two channels the third
    // is ignored; channels beyond the list keep what they have.
    for (int i = 0; i < versions.size() && i < int(device.channels.size()); ++i)
        device.channels[i].version = versions.at(i).toString().toUtf8();
}
