#pragma once

#include "KavrixSDK.h"

#include <QtGlobal>

/// A device's calendar: it runs beside the computer's clock, so many seconds ahead or behind.
struct DeviceClock {
    int timeZone = 14; ///< index of the devices' own table of 34 zones
    qint64 ahead = 0;  ///< of the computer, as last set by hand; without effect while NTP is on
    qint64 shift = 0;  ///< put on top by tests, whatever keeps the time

    qint64 utc(bool ntp) const;
    void set(qint64 utc);
    /// Seconds that the zone's standard time is ahead of UTC.
    static int zoneOffset(int timeZone);
};

/// How far a zone's clocks are moved forward at an instant, given in its standard time; 0 outside the rule's
/// months and for a rule that names no real days.
qint64 daylightSaving(const KAVRIX_DST_CFG_S& rule, qint64 standardTime);
