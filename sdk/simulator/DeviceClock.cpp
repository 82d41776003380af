#include "DeviceClock.h"

#include <QDateTime>

#include <iterator>

// In minutes. Devices know a time zone by its place in this table.
static constexpr int zones[] = {-720, -660, -600, -540, -480, -420, -360, -300, -270, -240, -210, -180,
                                -120, -60,  0,    60,   120,  180,  210,  240,  270,  300,  330,  345,
                                360,  390,  420,  480,  540,  570,  600,  660,  720,  780};

qint64 DeviceClock::utc(bool ntp) const
{
    return QDateTime::currentSecsSinceEpoch() + (ntp ? 0 : ahead) + shift;
}

void DeviceClock::set(qint64 utc)
{
    ahead = utc - QDateTime::currentSecsSinceEpoch() - shift;
}

int DeviceClock::zoneOffset(int timeZone)
{
    return timeZone >= 0 && timeZone < int(std::size(zones)) ? zones[timeZone] * 60 : 0;
}

/// The instant at the hour of, say, the second Sunday of March; week 5 is the last. -1 for no real day.
static qint64 instantOf(int year, uint32_t month, uint32_t week, uint32_t weekday, uint32_t hour)
{
    const QDate first(year, int(month), 1);
    if (!first.isValid() || week < 1 || week > 5 || weekday > 6 || hour > 23)
        return -1;
    int day = 1 + (int(weekday) + 7 - first.dayOfWeek() % 7) % 7 + 7 * (int(week) - 1);
    while (day > first.daysInMonth())
        day -= 7;
    return QDateTime(QDate(year, int(month), day), QTime(int(hour), 0), Qt::UTC).toSecsSinceEpoch();
}

qint64 daylightSaving(const KAVRIX_DST_CFG_S& rule, qint64 standardTime)
{
    const qint64 forward = rule.bias * qint64(60);
    const int year = QDateTime::fromSecsSinceEpoch(standardTime, Qt::UTC).date().year();
    const qint64 start = instantOf(year, rule.startMonth, rule.startWeek, rule.startWeekday, rule.startHour);
    const qint64 end = instantOf(year, rule.endMonth, rule.endWeek, rule.endWeekday, rule.endHour);
    if (!rule.enabled || start < 0 || end < 0)
        return 0;
    // The rule names the end by the clock that is still moved forward.
    const qint64 standardEnd = end - forward;
    const bool moved = start < standardEnd ? standardTime >= start && standardTime < standardEnd
                                           : standardTime >= start || standardTime < standardEnd;
    return moved ? forward : 0;
}
