/*
 * Answers the calls for system time, SNMP, authentication mode and cloud registration. Each call
 * hands onDevice a function that checks its input, works on the device and returns an error code.
 * Settings lie in the device's record table under channel 0, and writes go through keep, which
 * also tells the site. Reads work out defaults or live values where the stored bytes aren't the
 * answer.
 */
#include "Call.h"
#include "Configuration.h"
#include "Device.h"
#include "RecordFields.h"
#include "RecordRules.h"

#include <QDateTime>

template <class Record>
static void keep(Call& call, int command, const Record& record)
{
    call.device->records.set(command, 0, toBytes(record));
    // Told after the record is set, so that the site finds the new value.
    call.site.changed(*call.device);
}

// ---- Time

static KAVRIX_DST_CFG_S daylightRule(Device& device)
{
    // Stays all zeros if the read yields nothing.
    QByteArray record;
    readRecord(device, 0, KAVRIX_GET_DST_CFG, record);
    return fromBytes<KAVRIX_DST_CFG_S>(record);
}

int32_t KAVRIX_GetSystemTimeCfg(void* login, ORMIX_MW_SYSTEM_TIME_INFO* time)
{
    return onDevice(login, answerIn("KAVRIX_GetSystemTimeCfg", time), [time](Call& call) {
        // The stored record only supplies the members that aren't overwritten below; zone, date
        // and time come from the clock.
        Device& device = *call.device;
        *time = fromBytes<ORMIX_MW_SYSTEM_TIME_INFO>(device.records.value(SystemTimeRecord, 0));
        // Standard time is UTC plus the zone, and daylight saving is worked out from it. With a
        // zone of 3600 seconds and 3600 of daylight saving, 10:00 UTC becomes 11:00 standard and
        // 12:00 on the wall.
        const qint64 standard =
            device.clock.utc(followsNtp(device)) + DeviceClock::zoneOffset(device.clock.timeZone);
        // The sum is local time already. Qt::UTC keeps Qt from adding the zone of the computer
        // that runs the simulator.
        const QDateTime wall =
            QDateTime::fromSecsSinceEpoch(standard + daylightSaving(daylightRule(device), standard), Qt::UTC);
        time->timeZone = device.clock.timeZone;
        time->year = wall.date().year();
        time->month = wall.date().month();
        time->day = wall.date().day();
        time->hour = wall.time().hour();
        time->minute = wall.time().minute();
        time->second = wall.time().second();
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_SetSystemTimeCfg(void* login, const ORMIX_MW_SYSTEM_TIME_INFO* time)
{
    return onDevice(login, {"KAVRIX_SetSystemTimeCfg"}, [time](Call& call) {
        if (!time || time->timeZone < 0 || time->timeZone > 33)
            return KAVRIX_ERROR_PARAMETER;
        // The given time counts as standard time in the given zone. It is marked as UTC only to
        // get plain seconds, and the zone is taken off below.
        const QDateTime standard(QDate(time->year, time->month, time->day),
                                 QTime(time->hour, time->minute, time->second), Qt::UTC);
        // Catches dates and times that don't exist, such as 30 February or hour 24, before the
        // clock is touched.
        if (!standard.isValid())
            return KAVRIX_ERROR_PARAMETER;
        DeviceClock& clock = call.device->clock;
        // Set before the clock, because the next line uses the new zone to get back to UTC: 11:00
        // in a zone of 3600 seconds is 10:00.
        clock.timeZone = time->timeZone;
        clock.set(standard.toSecsSinceEpoch() - DeviceClock::zoneOffset(clock.timeZone));
        keep(call, SystemTimeRecord, *time);
        return KAVRIX_ERROR_NONE;
    });
}

// ---- SNMP and ONVIF: cameras and stations only

static KAVRIX_SNMP_INFO_S snmpInfo(const Device& device)
{
    // A written record replaces the defaults as a whole; they are not mixed.
    const QByteArray kept = device.records.value(SnmpRecord, 0);
    if (!kept.isEmpty())
        return fromBytes<KAVRIX_SNMP_INFO_S>(kept);
    KAVRIX_SNMP_INFO_S info{};
    info.version = 1;
    setText(info.readCommunity, "public");
    setText(info.userName, "admin");
    setText(info.authenticationMode, "MD5");
    setText(info.encryptionMode, "DES");
    return info;
}

int32_t KAVRIX_GetSNMPInfo(void* login, KAVRIX_SNMP_INFO_S* info)
{
    return onDevice(login, answerIn("KAVRIX_GetSNMPInfo", info), [info](Call& call) {
        if (!call.device->isFrontEnd())
            return KAVRIX_ERROR_NOT_SUPPORTED;
        *info = snmpInfo(*call.device);
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_SetSNMPInfo(void* login, const KAVRIX_SNMP_INFO_S* info)
{
    return onDevice(login, {"KAVRIX_SetSNMPInfo"}, [info](Call& call) {
        if (!call.device->isFrontEnd())
            return KAVRIX_ERROR_NOT_SUPPORTED;
        // Checked after the kind of device, so one without SNMP answers that it isn't supported
        // even for a null pointer.
        if (!info || info->version < 0 || info->version > 1)
            return KAVRIX_ERROR_PARAMETER;
        keep(call, SnmpRecord, *info);
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_GetAuthModeInfo(void* login, int32_t channel, int32_t* mode)
{
    // The channel only goes along with the call. There is one mode for the device, and it reads as
    // 0 until one is written.
    return onDevice(login, answerIn("KAVRIX_GetAuthModeInfo", mode, 0, channel), [mode](Call& call) {
        if (!call.device->isFrontEnd())
            return KAVRIX_ERROR_NOT_SUPPORTED;
        *mode = fromBytes<int32_t>(call.device->records.value(AuthModeRecord, 0));
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_SetAuthModeInfo(void* login, int32_t channel, int32_t mode)
{
    return onDevice(login, {"KAVRIX_SetAuthModeInfo", 0, channel}, [mode](Call& call) {
        if (!call.device->isFrontEnd())
            return KAVRIX_ERROR_NOT_SUPPORTED;
        if (mode != 0 && mode != 1)
            return KAVRIX_ERROR_PARAMETER;
        keep(call, AuthModeRecord, mode);
        return KAVRIX_ERROR_NONE;
    });
}

// ---- Cloud

static KAVRIX_CLOUD_INFO_S cloudInfo(const Device& device)
{
    // A device without the trait counts as online.
    const QString trait = device.traits.value("cloud").toString("online");
    const QByteArray kept = device.records.value(CloudRecord, 0);
    KAVRIX_CLOUD_INFO_S info = fromBytes<KAVRIX_CLOUD_INFO_S>(kept);
    // Defaults apply only while nothing is stored. The record that KAVRIX_UnRegCloud leaves isn't
    // empty, so the default user doesn't come back after it.
    if (kept.isEmpty() && trait != "none") {
        info.enabled = 1;
        setText(info.server, "cloud.nimbral.example");
        setText(info.userName, "installer");
        setText(info.registerCode, "R" + device.mac);
    }
    // Worked out at each read, so a state in the stored record has no effect. It takes an enabled
    // cloud, a user name and the "online" trait together.
    info.state = info.enabled && info.userName[0] && trait == "online";
    return info;
}

int32_t KAVRIX_GetNetWorkCloudInfo(void* login, KAVRIX_CLOUD_INFO_S* info)
{
    return onDevice(login, answerIn("KAVRIX_GetNetWorkCloudInfo", info), [info](Call& call) {
        *info = cloudInfo(*call.device);
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_SetNetWorkCloudInfo(void* login, const KAVRIX_CLOUD_INFO_S* info)
{
    return onDevice(login, {"KAVRIX_SetNetWorkCloudInfo"}, [info](Call& call) {
        if (!info)
            return KAVRIX_ERROR_PARAMETER;
        // An empty register code marks a device that has no cloud to set up.
        if (!cloudInfo(*call.device).registerCode[0])
            return KAVRIX_ERROR_NOT_SUPPORTED;
        keep(call, CloudRecord, *info);
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_UnRegCloud(void* login, const char* userName)
{
    // A null name becomes an empty array, which equals the name of a device that no user is
    // registered on.
    const QByteArray user = userName;
    return onDevice(login, {"KAVRIX_UnRegCloud"}, [&user](Call& call) {
        KAVRIX_CLOUD_INFO_S info = cloudInfo(*call.device);
        if (!info.registerCode[0])
            return KAVRIX_ERROR_NOT_SUPPORTED;
        if (user != textOf(info.userName))
            return KAVRIX_ERROR_CREDENTIALS;
        // Only the user goes: server and register code stay, and the state reads 0 from now on.
        setText(info.userName, {});
        keep(call, CloudRecord, info);
        return KAVRIX_ERROR_NONE;
    });
}
