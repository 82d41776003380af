/*
 * Makes up the content of records that were never written, from the device's own data, its traits,
 * its profile and fixed values. defaultRecord answers for the whole device itself and passes other
 * commands to channelRecord, which needs a profile. The builders start from a zeroed struct and
 * set only what differs from zero; toBytes then turns it into the stored form. A command that
 * neither switch knows gives empty bytes, which readRecord pads to zeros. Nothing made here is
 * stored, so a changed trait or address shows at the next reading.
 */
#include "DefaultRecords.h"

#include "Address.h"
#include "Configuration.h"
#include "Device.h"
#include "Profile.h"
#include "RecordFields.h"
#include "SceneImage.h"

namespace
{

/// Bytes that callers have to keep without knowing them.
template <size_t Size>
void setKept(uint8_t (&bytes)[Size])
{
    // Counts from 0xA0 to 0xAF and starts again, so byte 17 holds 0xA1. None of the values is
    // zero, so bytes that a caller has cleared can be told from kept ones.
    for (size_t i = 0; i < Size; ++i)
        bytes[i] = uint8_t(0xA0 + i % 16);
}

// The device as a whole

KAVRIX_NETWORK_CARDS_S networkCards(const Device& device)
{
    KAVRIX_NETWORK_CARDS_S record{};
    // Recorders have two cards. The loop gives both the same placeholders, and only the first then
    // gets the device's real address; the second stays at 0.0.0.0.
    record.cardNum = device.isRecorder() ? 2 : 1;
    for (uint32_t i = 0; i < record.cardNum; ++i) {
        record.cards[i].cardId = i + 1;
        record.cards[i].workingMode = uint32_t(device.traits.value("workingMode").toInt());
        setText(record.cards[i].ipAddress, "0.0.0.0");
        setText(record.cards[i].subnetMask, "255.255.255.0");
        setText(record.cards[i].gateway, "0.0.0.0");
    }
    KAVRIX_NETWORK_CARD_S& first = record.cards[0];
    // A missing trait reads as false and so means a static address.
    first.addressMode = device.traits.value("dhcp").toBool() ? KAVRIX_ADDRESS_DHCP : KAVRIX_ADDRESS_STATIC;
    setText(first.ipAddress, addressText(device.address));
    setText(first.subnetMask, addressText(device.subnetMask));
    setText(first.gateway, addressText(device.gateway));
    return record;
}

KAVRIX_DNS_CFG_S nameServers(const Device& device)
{
    KAVRIX_DNS_CFG_S record{};
    setText(record.preferredServer, addressText(device.gateway));
    setText(record.alternateServer, "0.0.0.0");
    return record;
}

KAVRIX_DEVICE_PORT_S ports(const Device& device)
{
    KAVRIX_DEVICE_PORT_S record{};
    // Follows the device's current port, while the HTTPS port is the same for all devices.
    record.httpPort = uint32_t(device.port);
    record.httpsPort = 443;
    setKept(record.reserved1);
    return record;
}

KAVRIX_VRP_CFG_S vrpService()
{
    KAVRIX_VRP_CFG_S record{};
    setText(record.userName, "admin");
    setText(record.serverAddress, "0.0.0.0");
    record.serverPort = 5196;
    return record;
}

KAVRIX_NTP_CFG_S ntp(const Device& device)
{
    KAVRIX_NTP_CFG_S record{};
    record.enabled = device.traits.value("ntp").toBool();
    // The gateway serves as the time server, but only when the trait turns NTP on. Port and
    // interval are filled in either way.
    setText(record.ipAddress, record.enabled ? addressText(device.gateway) : "0.0.0.0");
    record.port = 123;
    record.interval = 600;
    return record;
}

KAVRIX_NTP_MODE_S ntpMode(const Device& device)
{
    KAVRIX_NTP_MODE_S record{};
    // Comes from the same trait as enabled in ntp(), so the two records agree until one of them is
    // written.
    record.mode = device.traits.value("ntp").toBool() ? 3 : 0;
    return record;
}

KAVRIX_DST_CFG_S daylightSaving(const Device& device)
{
    KAVRIX_DST_CFG_S record{};
    // Only this field follows the trait. The dates of change and the bias are there even when it
    // is off.
    record.enabled = device.traits.value("daylightSaving").toBool();
    record.startMonth = 3;
    record.startWeek = 5;
    record.startHour = 2;
    record.endMonth = 10;
    record.endWeek = 5;
    record.endHour = 3;
    record.bias = 60;
    return record;
}

KAVRIX_STORAGE_INFO_S storage(const Device& device)
{
    KAVRIX_STORAGE_INFO_S record{};
    enum { NoCard = 0, Normal = 3 };
    // A missing trait means a normal card. With "card": 1 the total is 60000 MB but nothing
    // remains, since only status 3 has free space; with 0 both are zero.
    record.status = device.traits.value("card").toInt(Normal);
    record.totalMB = record.status == NoCard ? 0 : 60000;
    record.remainMB = record.status == Normal ? 42000 : 0;
    return record;
}

/// 0 manual, 1 scheduled, 2 alarm recording only. The week plan of the card follows from it.
int storagePolicy(const Device& device)
{
    return device.traits.value("storagePolicy").toInt(1);
}

KAVRIX_CHL_STORAGE_STRATEGY_S storageStrategy(const Device& device)
{
    KAVRIX_CHL_STORAGE_STRATEGY_S record{};
    // Policies 1 and 2 both count as recording here. They differ in RecordPlanRecord, which is 1
    // for policy 1 alone: policy 2 gives recordMode 1 and plan 0.
    record.recordMode = storagePolicy(device) != 0;
    setKept(record.reserved2);
    return record;
}

KAVRIX_RESET_PWD_EMAIL_S recoveryAddress()
{
    KAVRIX_RESET_PWD_EMAIL_S record{};
    setText(record.address, "service@site.example");
    return record;
}

// Encoding and audio

KAVRIX_CAPTURE_MODE_S captureMode(const Device& device, const Profile& profile, int channel)
{
    // A written mode goes before the profile's first one, so default streams follow a change of
    // the capture mode. The profile must have at least one mode.
    const QByteArray written = device.records.value(KAVRIX_GET_CAPTURE_MODE, channel);
    return written.isEmpty() ? profile.captureModes.front() : fromBytes<KAVRIX_CAPTURE_MODE_S>(written);
}

KAVRIX_STREAM_INFO_S stream(const Profile& profile, uint32_t type, const KAVRIX_CAPTURE_MODE_S& mode)
{
    const Profile::Resolutions& resolutions = profile.streams[type];
    // Takes the first resolution that is no wider than the capture mode, so the order of the
    // profile's list decides. With widths 3840, 2560 and 1280, a mode 2688 wide gives 2560. A mode
    // 1000 wide fits none and gets the last, 1280. The list must not be empty.
    const auto fitting =
        std::find_if(resolutions.begin(), resolutions.end(),
                     [&mode](const auto& resolution) { return resolution.width <= mode.width; });
    const KAVRIX_RESOLUTION_CAP_S& resolution = fitting == resolutions.end() ? resolutions.back() : *fitting;
    KAVRIX_STREAM_INFO_S record{};
    // The first two streams are on, further ones off.
    record.enabled = type < 2;
    record.streamType = type;
    record.encodeFormat = 1;
    record.width = resolution.width;
    record.height = resolution.height;
    record.bitRate = type == 0 ? 4096 : 1024;
    // Only the main stream follows the capture mode's frame rate.
    record.frameRate = type == 0 ? mode.frameRate : 25;
    record.iFrameInterval = 50;
    record.imageQuality = 5;
    record.smoothing = 5;
    return record;
}

KAVRIX_STREAM_CFG_EX_S streams(const Device& device, const Profile& profile, int channel)
{
    const KAVRIX_CAPTURE_MODE_S mode = captureMode(device, profile, channel);
    KAVRIX_STREAM_CFG_EX_S record{};
    // streamNum is the next free place and runs ahead of type on a recorder: three streams in the
    // profile make four entries, with types 0, 0, 1 and 2.
    for (uint32_t type = 0; type < profile.streams.size(); ++type) {
        record.streams[record.streamNum++] = stream(profile, type, mode);
        // Recorders have a second main stream, for events.
        if (type == 0 && device.isRecorder()) {
            // Copied after the first entry is complete, so that the two differ in mainStreamKind
            // only. streamNum moves on in the next line, once both have used it.
            record.streams[record.streamNum] = record.streams[0];
            record.streams[record.streamNum++].mainStreamKind = 1;
        }
    }
    return record;
}

KAVRIX_AUDIO_CFG_S audio(const Profile& profile)
{
    KAVRIX_AUDIO_CFG_S record{};
    // Without formats there is nothing to take the first of: the record says that audio is off and
    // is zero otherwise.
    if (profile.audioFormats.empty()) {
        record.audioOff = 1;
        return record;
    }
    record.audioFormat = uint32_t(profile.audioFormats.front().format);
    // The first format must list at least one sample rate.
    record.sampleRate = uint32_t(profile.audioFormats.front().sampleRates.front());
    record.inputGain = 128;
    setKept(record.reserved2);
    return record;
}

// On-screen display

KAVRIX_OSD_CONTENT_S osdContents(const Device& device, const Profile& profile, int channel)
{
    KAVRIX_OSD_CONTENT_S record{};
    record.areaNum = uint32_t(profile.osdAreas);
    for (uint32_t i = 0; i < record.areaNum; ++i) {
        record.areas[i].areaId = i;
        record.areas[i].contentNum = uint32_t(profile.osdContentsOfArea);
        // Only the first two areas are on; the others exist but stay off and empty.
        record.areas[i].enabled = i < 2;
    }
    const Channel* described = device.channel(channel);
    // The device's own name stands in when the channel isn't found.
    const QByteArray channelName = described ? described->name : device.name;
    // Puts one content in its place and sets the position of its area. Area 0 lies at y 200 and
    // any other at 9000, so a second content in the same area doesn't move it. A date needs no
    // text.
    const auto add = [&record](int area, int place, uint32_t type, const QByteArray& text = {}) {
        record.areas[area].x = 200;
        record.areas[area].y = area == 0 ? 200 : 9000;
        record.areas[area].contents[place].contentType = type;
        setText(record.areas[area].contents[place].text, text);
    };
    enum { Custom = 1, DateAndTime = 2, Name = 12 };
    if (device.isRecorder()) {
        add(0, 0, Name, channelName);
        add(1, 0, DateAndTime);
        add(1, 1, Custom, "Recorded");
    } else {
        add(0, 0, DateAndTime);
        // With a single area the name moves to the second place of area 0, behind the date,
        // instead of into an area that the profile doesn't have.
        if (record.areaNum > 1)
            add(1, 0, Custom, channelName);
        else
            add(0, 1, Custom, channelName);
    }
    return record;
}

KAVRIX_OSD_CONTENT_STYLE_S osdStyle()
{
    KAVRIX_OSD_CONTENT_STYLE_S record{};
    record.fontSize = 2;
    record.fontColor = 0xFFFFFF;
    record.minMargin = 1;
    return record;
}

// Motion detection

KAVRIX_MOTION_GRID_S motionGrid()
{
    KAVRIX_MOTION_GRID_S record{};
    record.enabled = 1;
    record.sensitivity = 60;
    // Fills the whole array with ones of 16 bits. Setting the bytes to 1 would give 257 in each
    // cell.
    for (auto& row : record.cells)
        std::fill(std::begin(row), std::end(row), uint16_t(1));
    setKept(record.reserved1);
    return record;
}

KAVRIX_MOTION_AREA_S motionAreas()
{
    KAVRIX_MOTION_AREA_S record{};
    record.areaNum = 4;
    for (uint32_t i = 0; i < record.areaNum; ++i) {
        KAVRIX_MOTION_AREA_ENTRY_S& area = record.areas[i];
        area.areaIndex = i;
        // Only the first area is on. Its left and top stay zero, so it reaches from 0 to 10000
        // both ways; the other three have no extent.
        area.enabled = i == 0;
        area.sensitivity = 60;
        area.objectSize = 10;
    }
    record.areas[0].right = 10000;
    record.areas[0].bottom = 10000;
    return record;
}

KAVRIX_MOTION_INTERVAL_S motionInterval()
{
    KAVRIX_MOTION_INTERVAL_S record{};
    record.suppressTime = 10;
    record.clearTime = 5;
    return record;
}

/// Armed day and night. Cameras fill unused periods, recorders leave them empty.
KAVRIX_WEEK_PLAN_S weekPlan(const Device& device)
{
    const bool recorder = device.isRecorder();
    KAVRIX_WEEK_PLAN_S record{};
    record.enabled = 1;
    // Recorders get eight days of one period each, other devices seven days of four.
    record.dayNum = recorder ? 8 : 7;
    for (uint32_t i = 0; i < record.dayNum; ++i) {
        KAVRIX_DAY_PLAN_S& day = record.days[i];
        day.day = i + 1;
        day.sectionNum = recorder ? 1 : 4;
        // Starts at 1, since period 0 is the one in use and is set below. The others begin and end
        // at 24:00:00 and so cover no time. On a recorder the loop doesn't run.
        for (uint32_t section = 1; section < day.sectionNum; ++section) {
            setText(day.sections[section].startTime, "24:00:00");
            setText(day.sections[section].endTime, "24:00:00");
        }
        setText(day.sections[0].startTime, "00:00:00");
        setText(day.sections[0].endTime, recorder ? "24:00:00" : "23:59:59");
    }
    return record;
}

/// Sounds the buzzer and records the channel itself. Only the bytes are kept: the record is too large to copy
/// around as a value.
QByteArray motionLinkage(int channel)
{
    QByteArray bytes(int(sizeof(KAVRIX_MOTION_LINKAGE_S)), '\0');
    // Points into bytes, so bytes must not be resized or reassigned while record is in use. The
    // buffer starts as zeros, which leaves the fields not set here at zero.
    auto* record = reinterpret_cast<KAVRIX_MOTION_LINKAGE_S*>(bytes.data());
    record->buzzer = 1;
    record->recordingNum = 1;
    record->recordings[0] = channel;
    setKept(record->reserved5);
    return bytes;
}

// Platforms

KAVRIX_INTELLIGENT_SERVER_S intelligentServer(const Device& device)
{
    KAVRIX_INTELLIGENT_SERVER_S record{};
    record.platformType = 51;
    setText(record.cameraNo, "0");
    setText(record.deviceNo, device.serial);
    // The gateway stands in for the server, as it does in the DNS and NTP records.
    setText(record.serverIp, addressText(device.gateway));
    record.serverPort = 5073;
    setText(record.deviceId, "34020000001190000001");
    setText(record.userName, "admin");
    // Bits 1 and 4 together, so the field holds 5.
    record.reportDataTypes = 1 | 4;
    setKept(record.reserved4);
    return record;
}

KAVRIX_MANAGER_SERVER_S managerServer(const Device& device)
{
    KAVRIX_MANAGER_SERVER_S record{};
    record.value1 = 1;
    record.protocol = 1;
    setText(record.deviceId, "34020000001320000001");
    setText(record.serverId, "34020000002000000001");
    // The ü takes two bytes in UTF-8, so this name has 10 characters but 11 bytes there.
    setText(record.deviceName, "Kamera Süd");
    setText(record.videoChannelId, "34020000001310000001");
    setText(record.audioChannelId, "34020000001370000001");
    record.expirationTime = 3600;
    setText(record.serverIp, addressText(device.gateway));
    record.serverPort = 5060;
    return record;
}

// Scenes

const char* sceneName(int type)
{
    // The index is the scene type, so the order is fixed: 3 is "License Plate". Types run from 0
    // to 15 and aren't checked here; a profile must not list others.
    static const char* const names[] = {"Custom",
                                        "Indoor",
                                        "Common",
                                        "License Plate",
                                        "Starlight",
                                        "Test",
                                        "High Photographic",
                                        "Road Highlight Compensation(HLC)",
                                        "WDR",
                                        "Standard",
                                        "Bright",
                                        "Vivid",
                                        "Park Highlight Compensation(HLC)",
                                        "Face",
                                        "Clarity",
                                        "Person And Vehicle"};
    return names[type];
}

KAVRIX_SCENE_TEMPLATES_S sceneTemplates(const Device& device, const Profile& profile, int channel)
{
    // Six times bound five spans: template 0 runs from 00:00:00 to 06:00:00, template 4 from
    // 21:00:00 to 23:59:59. More than five templates would need more times, because the loop reads
    // hours[i + 1].
    static const char* const hours[] = {"00:00:00", "06:00:00", "09:00:00",
                                        "17:00:00", "21:00:00", "23:59:59"};
    KAVRIX_SCENE_TEMPLATES_S record{};
    for (uint32_t i = 0; i < std::size(record.templates); ++i) {
        KAVRIX_SCENE_TEMPLATE_S& scene = record.templates[i];
        // Templates beyond the profile's list become type 0, "Custom", so the record is filled to
        // its end.
        const int type = i < profile.sceneTypes.size() ? profile.sceneTypes[i] : 0;
        setText(scene.name, sceneName(type));
        scene.enabled = 1;
        scene.templateIndex = i;
        scene.sceneType = uint32_t(type);
        setText(scene.startTime, hours[i]);
        setText(scene.endTime, hours[i + 1]);
        scene.illuminationEnd = 100;
        scene.elevationEnd = 90;
        // Each scene is a little brighter than the one before.
        SceneImage image = defaultSceneImage(device, channel);
        // The image is made anew in each round, which keeps the steps from adding up: the
        // templates get 0, 10, 20, 30 and 40 on top of the default brightness. One image kept
        // across the loop would reach 100.
        image.enhance.brightness += int32_t(10 * i);
        setSceneImage(scene, image);
    }
    return record;
}

QByteArray channelRecord(const Device& device, const Profile& profile, int channel, int command)
{
    switch (command) {
    case KAVRIX_GET_CAPTURE_MODE:
        // Takes the profile's first mode and not the answer of captureMode(), because a default
        // must not depend on what was written.
        return toBytes(profile.captureModes.front());
    case KAVRIX_GET_STREAMCFG_EX:
        return toBytes(streams(device, profile, channel));
    case KAVRIX_GET_AUDIO_CFG:
        return toBytes(audio(profile));
    case KAVRIX_GET_OSD_CONTENT_CFG:
        return toBytes(osdContents(device, profile, channel));
    case KAVRIX_GET_OSD_CONTENT_STYLE_CFG:
        return toBytes(osdStyle());
    case KAVRIX_GET_IMAGE_ENHANCE:
        // This record and the next three are parts of one default image, the same from which the
        // scene templates start.
        return toBytes(defaultSceneImage(device, channel).enhance);
    case KAVRIX_GET_IMAGE_EXPOSURE:
        return toBytes(defaultSceneImage(device, channel).exposure);
    case KAVRIX_GET_IMAGE_LAMP:
        return toBytes(defaultSceneImage(device, channel).lamp);
    case KAVRIX_GET_WHITE_BALANCE:
        return toBytes(defaultSceneImage(device, channel).whiteBalance);
    case KAVRIX_GET_MOTION_GRID:
        return toBytes(motionGrid());
    case KAVRIX_GET_MOTION_AREA:
        return toBytes(motionAreas());
    case KAVRIX_GET_MOTION_INTERVAL:
        return toBytes(motionInterval());
    case KAVRIX_GET_MOTION_PLAN:
        return toBytes(weekPlan(device));
    case KAVRIX_GET_MOTION_LINKAGE:
        // Already bytes, so it doesn't go through toBytes like the others.
        return motionLinkage(channel);
    case KAVRIX_GET_INTELLIGENT_SERVER:
        return toBytes(intelligentServer(device));
    case KAVRIX_GET_MANAGER_SERVER:
        return toBytes(managerServer(device));
    case KAVRIX_GET_ALL_SCENE_TEMPLATE:
        return toBytes(sceneTemplates(device, profile, channel));
    }
    return {};
}

} // namespace

QByteArray defaultRecord(const Device& device, int channel, int command)
{
    // These records need no profile and are answered before it is looked up, so a device without
    // one still has them. The channel plays no part in them.
    switch (command) {
    case KAVRIX_GET_NETWORK_CARDS:
        return toBytes(networkCards(device));
    case KAVRIX_GET_DNS_CFG:
        return toBytes(nameServers(device));
    case KAVRIX_GET_DEVICE_PORT:
        return toBytes(ports(device));
    case KAVRIX_GET_VRP_CFG:
        return toBytes(vrpService());
    case KAVRIX_GET_NTP_CFG:
        return toBytes(ntp(device));
    case KAVRIX_GET_NTP_MODE:
        return toBytes(ntpMode(device));
    case KAVRIX_GET_DST_CFG:
        return toBytes(daylightSaving(device));
    case KAVRIX_GET_STORAGE_INFO:
        return toBytes(storage(device));
    case KAVRIX_GET_CHL_STORAGE_STRATEGY:
        return toBytes(storageStrategy(device));
    case KAVRIX_GET_RESET_PWD_EMAIL:
        return toBytes(recoveryAddress());
    case RecordPlanRecord:
        // True only for the scheduled policy, and stored as a 32-bit 0 or 1.
        return toBytes(int32_t(storagePolicy(device) == 1));
    }
    const Profile* profile = profileOf(device);
    // A device without a profile gets empty bytes for its channel records, the same answer as for
    // an unknown command.
    return profile ? channelRecord(device, *profile, channel, command) : QByteArray();
}
