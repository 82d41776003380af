/*
 * Turns the JSON description of a site into devices: first those listed one by one under
 * "devices", then the series under "generate". Both ways go through makeDevice(), which fills gaps
 * with defaults, many of them derived from members set just before, so the order of its
 * assignments counts. Keys that it doesn't use as members are kept as traits for other code to
 * look up by name. One SerialNumbers object is handed through a whole run, so the same JSON gives
 * the same serial numbers each time.
 */
#include "SiteFile.h"

#include "Address.h"
#include "Device.h"

#include <QJsonArray>

static QByteArray textOf(const QJsonObject& json, const char* key, const QByteArray& otherwise = {})
{
    const QJsonValue value = json.value(QLatin1String(key));
    // Only a string counts as given. A number falls back to the default, but an empty string is
    // kept as it is.
    return value.isString() ? value.toString().toUtf8() : otherwise;
}

static QByteArray macOf(quint32 address)
{
    // The address 0x0A000001 has seven hex digits, is padded to 0A000001 and gives 02000A000001.
    // Different addresses therefore get different results.
    return QByteArray("0200") + QByteArray::number(address, 16).toUpper().rightJustified(8, '0');
}

/// Gives out serial numbers; devices and the cameras behind recorders never share one.
class SerialNumbers
{
public:
    // The first is SIM00001. Padding doesn't cut, so after SIM99999 comes SIM100000.
    QByteArray next() { return "SIM" + QByteArray::number(++m_last).rightJustified(5, '0'); }

private:
    int m_last = 0;
};

static std::vector<Channel> makeChannels(const QJsonValue& json, const Device& device, SerialNumbers& serials)
{
    const QJsonArray list = json.toArray();
    // "channels" may be a list of objects, a plain number, or absent, which means one channel.
    // With a number the list is empty, so list.at(i) yields an undefined value and each channel
    // gets the defaults below.
    const int count = list.isEmpty() ? json.toInt(1) : list.size();
    // Three channels get the ids 1, 2 and 3, or 0, 1 and 2 for type 301.
    const int first = device.type == 301 ? 0 : 1;
    std::vector<Channel> channels(count);
    for (int i = 0; i < count; ++i) {
        const QJsonObject entry = list.at(i).toObject();
        Channel& channel = channels[i];
        channel.id = first + i;
        channel.status = entry.value("status").toInt(Channel::Online);
        channel.lapi = entry.value("lapi").toBool();
        channel.upgradeEnds = entry.value("upgradeEnds");
        channel.access = entry.value("access").toInt();
        // Behind a recorder stand cameras of their own; any other device is its channels itself.
        const bool camera = device.isRecorder();
        channel.name = textOf(entry, "name", "Camera " + QByteArray::number(i + 1));
        channel.model = textOf(entry, "model", camera ? "IPC-R4" : device.model);
        channel.version = textOf(entry, "version", camera ? "X.5.1.D1" : device.version);
        // The only channel of a device that is no recorder shares the device's serial number; all
        // others draw one of their own. The device must have its serial, model and version before
        // this runs.
        channel.serial = camera || count > 1 ? serials.next() : device.serial;
    }
    return channels;
}

/// What the file says of a device beyond the members that every device has.
static QJsonObject traitsOf(QJsonObject json)
{
    // A key that makeDevice() newly reads as a member belongs in this list, or it turns up among
    // the traits as well. "factoryAddress" is left out because makeDevice() reads it from the
    // traits.
    for (const char* key :
         {"address", "port", "type", "model", "version", "name", "profile", "userName", "password", "gateway",
          "subnetMask", "serial", "mac", "protocolName", "local", "channels", "timeZone", "count", "from"})
        json.remove(QLatin1String(key));
    return json;
}

static std::shared_ptr<Device> makeDevice(const QJsonObject& json, const QJsonObject& traits, quint32 address,
                                          SerialNumbers& serials)
{
    auto device = std::make_shared<Device>();
    device->address = address;
    device->port = json.value("port").toInt(80);
    device->type = json.value("type").toInt(1);
    device->model = textOf(json, "model", "IPC-R4");
    device->version = textOf(json, "version", "X.5.1.D1");
    device->profile = textOf(json, "profile", "rich");
    device->name = textOf(json, "name", device->model);
    device->userName = textOf(json, "userName", device->userName);
    device->password = textOf(json, "password", device->password);
    device->protocolName =
        textOf(json, "protocolName", device->isRecorder() ? "KRP-" + device->model : QByteArray());
    device->mac = textOf(json, "mac", macOf(address));
    device->serial = textOf(json, "serial");
    // An empty serial counts as none. Drawn before the channels are made, so a recorder that gets
    // SIM00001 has cameras from SIM00002 on.
    if (device->serial.isEmpty())
        device->serial = serials.next();
    // The first host of the same 256 addresses, unless the file names a gateway: 0xC0A8010A gives
    // 0xC0A80101.
    device->gateway = (address & ~0xFFu) | 1;
    if (json.contains("gateway"))
        device->gateway = addressNumber(textOf(json, "gateway"));
    if (json.contains("subnetMask"))
        device->subnetMask = addressNumber(textOf(json, "subnetMask"));
    device->local = json.value("local").toBool(true);
    device->clock.timeZone = json.value("timeZone").toInt(device->clock.timeZone);
    device->channels = makeChannels(json.value("channels"), *device, serials);
    device->traits = traits;
    const quint32 given = addressNumber(textOf(traits, "factoryAddress"));
    // What Site::resetSettings() goes back to, so it is taken once the members have their final
    // values. With a "factoryAddress" a full reset moves the device there, if no other device has
    // that address.
    device->factory = {
        given ? given : address, device->subnetMask, device->gateway, device->port, device->name,
        device->clock.timeZone};
    return device;
}

/// Hosts 1 to 254 of each network of 256 addresses.
static quint32 nextHost(quint32 address)
{
    // After x.x.1.254 both .255 and .0 are skipped, and the next host is x.x.2.1. The starting
    // address of a series is used as given.
    do {
        ++address;
    } while ((address & 0xFF) == 0 || (address & 0xFF) == 0xFF);
    return address;
}

std::vector<std::shared_ptr<Device>> makeDevices(const QJsonObject& site)
{
    std::vector<std::shared_ptr<Device>> devices;
    SerialNumbers serials;
    for (const QJsonValue& entry : site.value("devices").toArray()) {
        const QJsonObject json = entry.toObject();
        devices.push_back(makeDevice(json, traitsOf(json), addressNumber(textOf(json, "address")), serials));
    }
    for (const QJsonValue& entry : site.value("generate").toArray()) {
        const QJsonObject json = entry.toObject();
        const QJsonObject traits = traitsOf(json);
        const QByteArray name = textOf(json, "name", "Camera %n");
        quint32 address = addressNumber(textOf(json, "from"));
        // Without a "count" the series is empty. The address moves on after each device, so the
        // first one gets "from" itself.
        for (int n = 1, count = json.value("count").toInt(); n <= count; ++n, address = nextHost(address)) {
            devices.push_back(makeDevice(json, traits, address, serials));
            devices.back()->name = QByteArray(name).replace("%n", QByteArray::number(n));
            // makeDevice() has put the name with its placeholder into the factory settings;
            // without this a reset would bring back "Camera %n" instead of "Camera 7".
            devices.back()->factory.name = devices.back()->name;
        }
    }
    return devices;
}
