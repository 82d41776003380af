/*
 * Gives certain records an effect or a live content. completeRecord fills in what a read reports,
 * and obeyRecord carries out a write, which it can refuse with an error, rewrite or empty. Both
 * choose a helper by command. The helpers share the device's record table, where values lie under
 * the reading commands, its clock, and the Site, through which addresses, ports and restarts go.
 */
#include "RecordRules.h"

#include "Address.h"
#include "Device.h"
#include "KavrixSDK.h"
#include "RecordFields.h"
#include "SceneImage.h"
#include "Site.h"

#include <algorithm>

/// A record with its live values, as a caller would read it.
template <class Record>
static Record readTyped(Device& device, int channel, int command)
{
    // The result of the read is not looked at: if it leaves the record empty, fromBytes makes all
    // members zero.
    QByteArray record;
    readRecord(device, channel, command, record);
    return fromBytes<Record>(record);
}

// Mode 3 is the one that counts as network time. obeyRecord tests for the same number when the
// mode is written, so the two must stay in step.
bool followsNtp(Device& device)
{
    // Cameras and stations have a mode of their own for it, beside the record that names the server.
    return device.isFrontEnd() ? readTyped<KAVRIX_NTP_MODE_S>(device, 0, KAVRIX_GET_NTP_MODE).mode == 3
                               : readTyped<KAVRIX_NTP_CFG_S>(device, 0, KAVRIX_GET_NTP_CFG).enabled != 0;
}

// ---- Network

static QByteArray identity(const Device& device)
{
    // Starts from zeros, so members that aren't set here read as zero. Texts that are too long for
    // their fields are cut.
    KAVRIX_DEVICE_IDENTITY_S record{};
    setText(record.model, device.model);
    setText(record.serial, device.serial);
    setText(record.version, device.version);
    setText(record.mac, device.macWithColons());
    setText(record.name, device.name);
    return toBytes(record);
}

// Built afresh from the device, so nothing of a stored record gets into the answer.
static QByteArray networkInfo(const Device& device)
{
    KAVRIX_NETWORK_INFO_S record{};
    setText(record.gateway, addressText(device.gateway));
    setText(record.subnetMask, addressText(device.subnetMask));
    return toBytes(record);
}

static void completeCards(const Device& device, QByteArray& record)
{
    // Only the first card's addresses are replaced. Its address mode and the other cards stay as
    // kept, and a short or empty record grows to full size with zeros.
    auto cards = fromBytes<KAVRIX_NETWORK_CARDS_S>(record);
    setText(cards.cards[0].ipAddress, addressText(device.address));
    setText(cards.cards[0].subnetMask, addressText(device.subnetMask));
    setText(cards.cards[0].gateway, addressText(device.gateway));
    record = toBytes(cards);
}

static int obeyCards(Device& device, const QByteArray& record)
{
    const auto cards = fromBytes<KAVRIX_NETWORK_CARDS_S>(record);
    const KAVRIX_NETWORK_CARD_S& first = cards.cards[0];
    // With DHCP the addresses in the record are ignored. If the trait yields no address, the
    // device stays at its present one; mask and gateway stay in both cases.
    if (first.addressMode == KAVRIX_ADDRESS_DHCP) {
        const quint32 leased = addressNumber(device.traits.value("dhcpAddress").toString().toLatin1());
        return Site::instance().readdress(device, leased ? leased : device.address, device.subnetMask,
                                          device.gateway);
    }
    // The outcome of the move is the outcome of the write, so an address that the site refuses is
    // not kept either.
    return Site::instance().readdress(device, addressNumber(textOf(first.ipAddress)),
                                      addressNumber(textOf(first.subnetMask)),
                                      addressNumber(textOf(first.gateway)));
}

// Does nothing unless the first card is on DHCP, so other devices don't get a stored record by
// this call.
void endDhcp(Device& device)
{
    auto cards = readTyped<KAVRIX_NETWORK_CARDS_S>(device, 0, KAVRIX_GET_NETWORK_CARDS);
    if (cards.cards[0].addressMode != KAVRIX_ADDRESS_DHCP)
        return;
    cards.cards[0].addressMode = KAVRIX_ADDRESS_STATIC;
    // Goes straight into the table rather than through obeyRecord, which would readdress the
    // device once more.
    device.records.set(KAVRIX_GET_NETWORK_CARDS, 0, toBytes(cards));
}

static void completePorts(const Device& device, QByteArray& record)
{
    auto ports = fromBytes<KAVRIX_DEVICE_PORT_S>(record);
    // A device with this trait reports the HTTP port that was written, while the others report the
    // port they are reached at.
    if (!device.traits.value("keepsLoginPort").toBool())
        ports.httpPort = uint32_t(device.port);
    record = toBytes(ports);
}

static int obeyPorts(Device& device, const QByteArray& record)
{
    const auto ports = fromBytes<KAVRIX_DEVICE_PORT_S>(record);
    // Tested while the number is still unsigned, before the casts to int below.
    if (!ports.httpPort || ports.httpPort > 65535)
        return KAVRIX_ERROR_PARAMETER;
    Site& site = Site::instance();
    // Must come before the search: a device that keeps its port would otherwise find itself at
    // that address and be refused.
    if (device.traits.value("keepsLoginPort").toBool() || int(ports.httpPort) == device.port)
        return KAVRIX_ERROR_NONE;
    // Devices may share an address as long as their ports differ, so the search takes both.
    if (site.find(device.address, int(ports.httpPort)))
        return KAVRIX_ERROR_ADDRESS_IN_USE;
    site.move(device, device.address, int(ports.httpPort));
    return KAVRIX_ERROR_NONE;
}

// ---- Encoding

/// A write holds one stream or two: each takes the place of the one of its kind, the others stay.
static void mergeStreams(Device& device, int channel, QByteArray& record)
{
    const auto written = fromBytes<KAVRIX_STREAM_CFG_EX_S>(record);
    // The result is built on the held streams. If main and sub are held and only sub is written,
    // main stays, sub is replaced and streamNum doesn't change.
    auto kept = readTyped<KAVRIX_STREAM_CFG_EX_S>(device, channel, KAVRIX_GET_STREAMCFG_EX);
    for (uint32_t i = 0; i < std::min(written.streamNum, 16u); ++i) {
        const KAVRIX_STREAM_INFO_S& stream = written.streams[i];
        // Both counts are cut to 16, so neither the loop nor the search leaves its array.
        KAVRIX_STREAM_INFO_S* const end = kept.streams + std::min(kept.streamNum, 16u);
        KAVRIX_STREAM_INFO_S* const same =
            std::find_if(kept.streams, end, [&](const KAVRIX_STREAM_INFO_S& other) {
                return other.streamType == stream.streamType && other.mainStreamKind == stream.mainStreamKind;
            });
        // A written stream that has no held counterpart is dropped, not appended.
        if (same != end)
            *same = stream;
    }
    // The caller's record becomes the full set, because what is kept replaces the whole stored
    // record.
    record = toBytes(kept);
}

static void obeyCaptureMode(Device& device, int channel, const QByteArray& record)
{
    QByteArray present;
    readRecord(device, channel, KAVRIX_GET_CAPTURE_MODE, present);
    // Writing the present mode again must not reset the streams or restart the device.
    if (record == present)
        return;
    // Stream settings chosen for the old mode are forgotten, so the next read takes the profile's.
    device.records.remove(KAVRIX_GET_STREAMCFG_EX, channel);
    if (device.traits.value("captureModeRestarts").toBool())
        Site::instance().restart(device);
}

// ---- Scenes: five templates, of which one is in force

static KAVRIX_SCENE_TEMPLATES_S scenes(Device& device, int channel)
{
    return readTyped<KAVRIX_SCENE_TEMPLATES_S>(device, channel, KAVRIX_GET_ALL_SCENE_TEMPLATE);
}

static int obeyScene(Device& device, int channel, QByteArray& record)
{
    const auto scene = fromBytes<KAVRIX_SCENE_TEMPLATE_S>(record);
    // Guards the index into the five templates below.
    if (scene.templateIndex > 4)
        return KAVRIX_ERROR_PARAMETER;
    // All templates live in one record, so changing one means reading all five, replacing it and
    // storing them together.
    KAVRIX_SCENE_TEMPLATES_S all = scenes(device, channel);
    all.templates[scene.templateIndex] = scene;
    device.records.set(KAVRIX_GET_ALL_SCENE_TEMPLATE, channel, toBytes(all));
    // The template is stored already. Left empty, the record isn't kept a second time under its
    // own command.
    record.clear();
    return KAVRIX_ERROR_NONE;
}

static int obeyCurrentScene(Device& device, int channel, const QByteArray& record)
{
    const int32_t wanted = fromBytes<KAVRIX_SCENE_VALUE_S>(record).value;
    if (wanted < 0 || wanted > 4)
        return KAVRIX_ERROR_PARAMETER;
    // Choosing the scene already in force changes nothing, so picture settings adjusted since then
    // survive.
    if (wanted == readTyped<KAVRIX_SCENE_VALUE_S>(device, channel, KAVRIX_GET_CURRENT_SCENE).value)
        return KAVRIX_ERROR_NONE;
    // The choice overwrites the four picture records of the channel with those packed in the
    // template. The record itself isn't cleared, so the number of the scene is kept as well.
    const SceneImage image = sceneImage(scenes(device, channel).templates[wanted]);
    device.records.set(KAVRIX_GET_IMAGE_ENHANCE, channel, toBytes(image.enhance));
    device.records.set(KAVRIX_GET_IMAGE_EXPOSURE, channel, toBytes(image.exposure));
    device.records.set(KAVRIX_GET_IMAGE_LAMP, channel, toBytes(image.lamp));
    device.records.set(KAVRIX_GET_WHITE_BALANCE, channel, toBytes(image.whiteBalance));
    return KAVRIX_ERROR_NONE;
}

// Only the range is checked: naming the default scene leaves the present picture alone.
static int checkScene(const QByteArray& record)
{
    const int32_t wanted = fromBytes<KAVRIX_SCENE_VALUE_S>(record).value;
    return wanted < 0 || wanted > 4 ? KAVRIX_ERROR_PARAMETER : KAVRIX_ERROR_NONE;
}

// ----

int completeRecord(Device& device, int channel, int command, const QByteArray& question, QByteArray& record)
{
    // Commands without a case keep the record as it came in.
    switch (command) {
    case KAVRIX_GET_DEVICE_IDENTITY:
        record = identity(device);
        break;
    case KAVRIX_GET_NETWORK_INFO:
        record = networkInfo(device);
        break;
    case KAVRIX_GET_NETWORK_CARDS:
        completeCards(device, record);
        break;
    case KAVRIX_GET_DEVICE_PORT:
        completePorts(device, record);
        break;
    case KAVRIX_GET_DEV_UTC_TIME: {
        KAVRIX_DEV_UTC_TIME_S time{};
        time.seconds = device.clock.utc(followsNtp(device));
        record = toBytes(time);
        break;
    }
    case KAVRIX_GET_SPECIFIC_SCENE: {
        // The caller names the template in the buffer it passes. An empty buffer reads as zeros
        // and so asks for template 0.
        const uint32_t index = fromBytes<KAVRIX_SCENE_TEMPLATE_S>(question).templateIndex;
        if (index > 4)
            return KAVRIX_ERROR_PARAMETER;
        record = toBytes(scenes(device, channel).templates[index]);
        break;
    }
    case KAVRIX_GET_INTELLIGENT_SERVER: {
        // Devices take an access code, but never tell it.
        auto server = fromBytes<KAVRIX_INTELLIGENT_SERVER_S>(record);
        setText(server.accessCode, {});
        record = toBytes(server);
        break;
    }
    }
    return KAVRIX_ERROR_NONE;
}

int obeyRecord(Device& device, int channel, int command, QByteArray& record)
{
    switch (command) {
    case KAVRIX_SET_NTP_CFG:
        // Front-end devices go by their NTP mode instead. Switching NTP off leaves the clock's
        // lead as it is.
        if (!device.isFrontEnd() && fromBytes<KAVRIX_NTP_CFG_S>(record).enabled)
            device.clock.ahead = 0;
        break;
    case KAVRIX_SET_NTP_MODE:
        if (fromBytes<KAVRIX_NTP_MODE_S>(record).mode == 3)
            device.clock.ahead = 0;
        break;
    case KAVRIX_SET_NETWORK_CARDS:
        return obeyCards(device, record);
    case KAVRIX_SET_DEVICE_PORT:
        return obeyPorts(device, record);
    case KAVRIX_SET_STREAMCFG_EX:
        mergeStreams(device, channel, record);
        break;
    case KAVRIX_SET_CAPTURE_MODE:
        obeyCaptureMode(device, channel, record);
        break;
    case KAVRIX_SET_IMAGE_RESET_PARAM:
        // With the written records gone, reads fall back to the profile's picture settings. This
        // affects the one channel only.
        for (int command : {KAVRIX_GET_IMAGE_ENHANCE, KAVRIX_GET_IMAGE_EXPOSURE, KAVRIX_GET_IMAGE_LAMP,
                            KAVRIX_GET_WHITE_BALANCE})
            device.records.remove(command, channel);
        // A reset is an act, not a value, so nothing is left to keep.
        record.clear();
        break;
    case KAVRIX_SET_CURRENT_SCENE:
        return obeyCurrentScene(device, channel, record);
    case KAVRIX_SET_DEFAULT_SCENE:
        return checkScene(record);
    case KAVRIX_SET_SPECIFIC_SCENE:
        return obeyScene(device, channel, record);
    }
    return KAVRIX_ERROR_NONE;
}
