/*
 * Serves a device's records by command number, through one table of commands, sizes, scopes and
 * devices. readRecord and writeRecord find the row, refuse what the device doesn't know, resolve
 * the channel and only then turn to device.records, where content is filed under the reading
 * command. Reading falls back on defaultRecord and ends in completeRecord. Writing has to pass
 * isWithinLimits and obeyRecord before anything is stored, and tells the Site afterwards.
 */
#include "Configuration.h"

#include "DefaultRecords.h"
#include "Device.h"
#include "KavrixSDK.h"
#include "RecordLimits.h"
#include "RecordRules.h"
#include "Site.h"

#include <algorithm>
#include <iterator>

using Kind = RecordKind;

// Sizes are in bytes and exact: writeRecord refuses any other, readRecord cuts or pads to them. A
// row without a fifth value holds for all devices. A command without a row is unsupported in both
// directions.
static constexpr Kind kinds[] = {
    {KAVRIX_GET_DEVICE_IDENTITY, 0, 768, Kind::WholeDevice},
    {KAVRIX_GET_NTP_CFG, KAVRIX_SET_NTP_CFG, 1576, Kind::WholeDevice},
    {KAVRIX_GET_STREAMCFG_EX, KAVRIX_SET_STREAMCFG_EX, 964, Kind::PerChannel},
    {KAVRIX_GET_CAPTURE_MODE, KAVRIX_SET_CAPTURE_MODE, 12, Kind::PerChannel},
    {KAVRIX_GET_OSD_CONTENT_CFG, KAVRIX_SET_OSD_CONTENT_CFG, 19144, Kind::PerChannel},
    {KAVRIX_GET_OSD_CONTENT_STYLE_CFG, KAVRIX_SET_OSD_CONTENT_STYLE_CFG, 56, Kind::PerChannel},
    {KAVRIX_GET_IMAGE_EXPOSURE, KAVRIX_SET_IMAGE_EXPOSURE, 1524, Kind::PerChannel},
    {KAVRIX_GET_IMAGE_LAMP, KAVRIX_SET_IMAGE_LAMP, 288, Kind::PerChannel},
    {KAVRIX_GET_WHITE_BALANCE, KAVRIX_SET_WHITE_BALANCE, 268, Kind::PerChannel},
    {0, KAVRIX_SET_IMAGE_RESET_PARAM, 4, Kind::PerChannel},
    {KAVRIX_GET_NETWORK_INFO, 0, 584, Kind::WholeDevice},
    {KAVRIX_GET_VRP_CFG, KAVRIX_SET_VRP_CFG, 864, Kind::WholeDevice},
    {KAVRIX_GET_DNS_CFG, KAVRIX_SET_DNS_CFG, 652, Kind::WholeDevice},
    {KAVRIX_GET_NETWORK_CARDS, KAVRIX_SET_NETWORK_CARDS, 29228, Kind::WholeDevice},
    {KAVRIX_GET_DEVICE_PORT, KAVRIX_SET_DEVICE_PORT, 76, Kind::WholeDevice},
    {KAVRIX_GET_IMAGE_ENHANCE, KAVRIX_SET_IMAGE_ENHANCE, 280, Kind::PerChannel},
    {KAVRIX_GET_AUDIO_CFG, KAVRIX_SET_AUDIO_CFG, 4768, Kind::PerChannel},
    {KAVRIX_GET_DST_CFG, KAVRIX_SET_DST_CFG, 168, Kind::WholeDevice},
    {KAVRIX_GET_MOTION_PLAN, KAVRIX_SET_MOTION_PLAN, 4936, Kind::PerChannel},
    {KAVRIX_GET_MOTION_MODE, KAVRIX_SET_MOTION_MODE, 132, Kind::PerChannel},
    {KAVRIX_GET_MOTION_GRID, KAVRIX_SET_MOTION_GRID, 1056, Kind::PerChannel},
    {KAVRIX_GET_MOTION_AREA, KAVRIX_SET_MOTION_AREA, 1444, Kind::PerChannel},
    {KAVRIX_GET_MOTION_INTERVAL, KAVRIX_SET_MOTION_INTERVAL, 520, Kind::PerChannel},
    {KAVRIX_GET_MOTION_LINKAGE, KAVRIX_SET_MOTION_LINKAGE, 657656, Kind::PerChannel, Kind::Recorders},
    {KAVRIX_GET_STORAGE_INFO, 0, 40064, Kind::WholeDevice},
    {KAVRIX_GET_ADD_WITHOUT_SIGNUP, KAVRIX_SET_ADD_WITHOUT_SIGNUP, 4, Kind::WholeDevice},
    {KAVRIX_GET_INTELLIGENT_SERVER, KAVRIX_SET_INTELLIGENT_SERVER, 5476, Kind::PerChannel, Kind::FrontEnds},
    {KAVRIX_GET_MANAGER_SERVER, KAVRIX_SET_MANAGER_SERVER, 2884, Kind::PerChannel, Kind::FrontEnds},
    {KAVRIX_GET_RESET_PWD_EMAIL, KAVRIX_SET_RESET_PWD_EMAIL, 768, Kind::WholeDevice},
    {KAVRIX_GET_CHL_STORAGE_STRATEGY, KAVRIX_SET_CHL_STORAGE_STRATEGY, 1320, Kind::WholeDevice},
    {KAVRIX_GET_NTP_MODE, KAVRIX_SET_NTP_MODE, 260, Kind::WholeDevice, Kind::FrontEnds},
    {KAVRIX_GET_SCENE_AUTO_SWITCH, KAVRIX_SET_SCENE_AUTO_SWITCH, 260, Kind::PerChannel, Kind::FrontEnds},
    {KAVRIX_GET_CURRENT_SCENE, KAVRIX_SET_CURRENT_SCENE, 260, Kind::PerChannel, Kind::FrontEnds},
    {KAVRIX_GET_DEFAULT_SCENE, KAVRIX_SET_DEFAULT_SCENE, 260, Kind::PerChannel, Kind::FrontEnds},
    {KAVRIX_GET_SPECIFIC_SCENE, KAVRIX_SET_SPECIFIC_SCENE, 3716, Kind::PerChannel, Kind::FrontEnds},
    {KAVRIX_GET_ALL_SCENE_TEMPLATE, KAVRIX_SET_ALL_SCENE_TEMPLATE, 18840, Kind::PerChannel, Kind::FrontEnds},
    {KAVRIX_GET_DEV_UTC_TIME, 0, 240, Kind::WholeDevice},
};

const RecordKind* recordKind(int command)
{
    const auto found = std::find_if(std::begin(kinds), std::end(kinds), [command](const Kind& kind) {
        // Command 0 must not match, since 0 marks the missing half of a pair. Without this test it
        // would find the first row, which has no writing command.
        return command && (kind.read == command || kind.write == command);
    });
    return found == std::end(kinds) ? nullptr : found;
}

// A device that is neither front end nor recorder knows just the rows marked All. The trait asked
// for first counts as true when it is missing.
static bool knows(const Device& device, const Kind& kind)
{
    if (kind.read == KAVRIX_GET_ADD_WITHOUT_SIGNUP && !device.traits.value("addWithoutSignup").toBool(true))
        return false;
    return kind.devices == Kind::All || (kind.devices == Kind::FrontEnds && device.isFrontEnd()) ||
           (kind.devices == Kind::Recorders && device.isRecorder());
}

int resolveChannel(const Device& device, int channel)
{
    // Unless there is exactly one channel, -1 stays -1, and readRecord and writeRecord turn it
    // into a channel error.
    if (channel == -1 && device.channels.size() == 1)
        return device.channels.front().id;
    return device.channel(channel) ? channel : -1;
}

int readRecord(Device& device, int channel, int command, QByteArray& record)
{
    const Kind* kind = recordKind(command);
    if (!kind || !kind->read || !knows(device, *kind))
        return KAVRIX_ERROR_NOT_SUPPORTED;
    // A record of the whole device is filed under place 0, whatever channel the caller gave.
    const int place = kind->scope == Kind::PerChannel ? resolveChannel(device, channel) : 0;
    if (place < 0)
        return KAVRIX_ERROR_CHANNEL;
    QByteArray kept = device.records.value(kind->read, place);
    if (kept.isEmpty())
        kept = defaultRecord(device, place, kind->read);
    // Saved before record is overwritten, because completeRecord gets both: what the caller sent
    // in and the content found for it.
    const QByteArray question = record;
    // Empty content becomes kind->size zeros here, shorter content is filled up with zeros, and
    // longer content is cut.
    record = kept.leftJustified(kind->size, '\0', true);
    return completeRecord(device, place, kind->read, question, record);
}

int writeRecord(Device& device, int channel, int command, const QByteArray& record)
{
    const Kind* kind = recordKind(command);
    if (!kind || !kind->write || !knows(device, *kind))
        return KAVRIX_ERROR_NOT_SUPPORTED;
    const int place = kind->scope == Kind::PerChannel ? resolveChannel(device, channel) : 0;
    if (place < 0)
        return KAVRIX_ERROR_CHANNEL;
    // A channel that isn't online can still be read, but not written. The pointer can't be null
    // here, since resolveChannel has found the channel.
    if (kind->scope == Kind::PerChannel && device.channel(place)->status != Channel::Online)
        return KAVRIX_ERROR_CHANNEL;
    if (record.size() != kind->size || !isWithinLimits(device, place, kind->write, record))
        return KAVRIX_ERROR_PARAMETER;
    // A copy that obeyRecord can change or empty. If it comes back empty, the stored record stays
    // as it was; on an error nothing is stored and the Site isn't told.
    QByteArray kept = record;
    const int error = obeyRecord(device, place, kind->write, kept);
    if (error)
        return error;
    // Filed where readRecord looks: what KAVRIX_SET_NTP_CFG brings is found again by
    // KAVRIX_GET_NTP_CFG.
    if (!kept.isEmpty())
        device.records.set(kind->read, place, kept);
    Site::instance().changed(device);
    return KAVRIX_ERROR_NONE;
}
