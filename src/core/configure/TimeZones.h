#pragma once

#include "KavrixSDK.h"

#include <QDateTime>
#include <QString>

#include <functional>
#include <optional>

// The time zones that devices know, and daylight saving by a device's rule.

/// Devices name a zone by its place in a table of this length.
constexpr int TimeZoneCount = 34;
QString timeZoneName(int zone);
/// Seconds that the zone's standard time is ahead of UTC; 0 for a zone that doesn't exist.
int timeZoneOffset(int zone);
/// The zone of that standard offset, compared in tenths of an hour. UTC+08:00 stands in where there is none.
int timeZoneOfOffset(int seconds);

/// When clocks change, such as on the second Sunday of March at 2 o'clock.
struct stDstTime {
    int month = 1;
    int week = 1;    ///< 1 to 5; 5 is the last of the month
    int weekday = 0; ///< 1 Monday to 7 Sunday
    int hour = 0;

    bool isValid() const;
    bool operator==(const stDstTime& other) const;
};

/// A daylight-saving rule.
struct CDevTimeCfg {
    static constexpr int NoOffset = 255;

    stDstTime start; ///< in standard time
    stDstTime end;   ///< by the clock that is still moved forward
    bool enabled = false;
    int offset = NoOffset; ///< minutes

    static CDevTimeCfg fromRecord(const KAVRIX_DST_CFG_S& record);
    bool isValid() const;
};

/// Asks the device for its seconds since 1970; nothing when it doesn't tell.
using DeviceUtcClock = std::function<std::optional<qint64>()>;

/// The instant of a change of clocks in the year and zone of the reference; 0 for a month that doesn't exist.
qint64 getDSTTimeStamp(const QDateTime& reference, const stDstTime& point, int offset, bool isEnd);

/// Whether a time on the wall clock, given as the instant that it would be in standard time, is daylight
/// time. The period is that of the year and zone of `now`. The device's clock is asked only for the hour that
/// occurs twice.
bool IsDayLightTime(const CDevTimeCfg& rule, qint64 instant, const QDateTime& now,
                    const DeviceUtcClock& deviceClock);

/// The standard time that a device has to be given so that it shows this date and time in that zone.
QDateTime getStandardDateTime(const QDateTime& wallClock, int zone, const CDevTimeCfg& rule,
                              const QDateTime& now, const DeviceUtcClock& deviceClock);

/// What a device in that zone shows at this moment when its clock is right.
QDateTime getWallClock(int zone, const CDevTimeCfg& rule, const QDateTime& now);
