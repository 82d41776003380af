#include "configure/TimeZones.h"

#include "base/CVTLogThread.h"

#include <QCoreApplication>

namespace
{

struct Zone {
    int offset;
    const char* name;
};

const Zone Zones[TimeZoneCount] = {
    {-43200, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC-12:00)International Date Line West")},
    {-39600, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC-11:00)Samoa Islands")},
    {-36000, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC-10:00)Hawaii, Papeete")},
    {-32400, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC-09:00)Alaska")},
    {-28800,
     QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC-08:00)Pacific Standard Time(Los Angeles, Vancouver, Tijuana)")},
    {-25200,
     QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC-07:00)Mountain Standard Time(Phoenix, Denver, Calgary, Juarez)")},
    {-21600, QT_TRANSLATE_NOOP("CTimeCfgWgt",
                               "(UTC-06:00)Central Standard Time(Chicago, Guatemala, Mexico, San Jose)")},
    {-18000, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC-05:00)Eastern Standard Time(New York, Toronto, Bogota)")},
    {-16200, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC-04:30)Caracas")},
    {-14400, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC-04:00)Atlantic Standard Time(Santiago, Santo Domingo)")},
    {-12600, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC-03:30)Newfoundland")},
    {-10800, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC-03:00)San Paulo, Buenos Aires")},
    {-7200, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC-02:00)Atlantic Ocean")},
    {-3600, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC-01:00)Praia, Azores Islands")},
    {0, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+00:00)London, Dublin, Lisbon")},
    {3600, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+01:00)Berlin, Rome, Paris, Madrid, Warsaw")},
    {7200, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+02:00)Cairo, Jerusalem, Athens")},
    {10800, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+03:00)Moscow, Istanbul, Baghdad, Doha")},
    {12600, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+03:30)Tehran")},
    {14400, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+04:00)Abu Dhabi, Baku")},
    {16200, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+04:30)Kabul")},
    {18000, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+05:00)Islamabad, Karachi, Tashkent, Yekaterinburg")},
    {19800, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+05:30)Mumbai, New Delhi, Colombo")},
    {20700, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+05:45)Kathmandu")},
    {21600, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+06:00)Dhaka, Almaty, Omsk")},
    {23400, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+06:30)Yangon")},
    {25200, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+07:00)Jakarta, Bangkok, Ho Chi Minh City, Hanoi")},
    {28800,
     QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+08:00)Beijing, Hong Kong,Urumqi,Singapore, Taipei, Perth")},
    {32400, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+09:00)Tokyo, Osaka, Seoul, Yakutsk")},
    {34200, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+09:30)Adelaide, Darwin")},
    {36000, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+10:00)Melbourne, Sydney, Vladivostok")},
    {39600, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+11:00)Solomon Islands, Magadan")},
    {43200, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+12:00)Wellington, Auckland, Suva")},
    {46800, QT_TRANSLATE_NOOP("CTimeCfgWgt", "(UTC+13:00)Phoenix Islands, Tokelau")},
};
constexpr int FallbackZone = 27;

bool exists(int zone)
{
    return zone >= 0 && zone < TimeZoneCount;
}

stDstTime pointOf(uint32_t month, uint32_t week, uint32_t weekday, uint32_t hour)
{
    return {int(month), int(week), weekday == 0 ? int(Qt::Sunday) : int(weekday), int(hour)};
}

} // namespace

QString timeZoneName(int zone)
{
    return exists(zone) ? QCoreApplication::translate("CTimeCfgWgt", Zones[zone].name) : QString();
}

int timeZoneOffset(int zone)
{
    return exists(zone) ? Zones[zone].offset : 0;
}

int timeZoneOfOffset(int seconds)
{
    constexpr int TenthOfHour = 360;
    for (int zone = 0; zone < TimeZoneCount; ++zone) {
        if (Zones[zone].offset / TenthOfHour == seconds / TenthOfHour)
            return zone;
    }
    return FallbackZone;
}

bool stDstTime::isValid() const
{
    return month >= 1 && month <= 12 && week >= 1 && week <= 5 && weekday >= 1 && weekday <= 7 && hour >= 0 &&
           hour <= 23;
}

bool stDstTime::operator==(const stDstTime& other) const
{
    return month == other.month && week == other.week && weekday == other.weekday && hour == other.hour;
}

CDevTimeCfg CDevTimeCfg::fromRecord(const KAVRIX_DST_CFG_S& record)
{
    return {pointOf(record.startMonth, record.startWeek, record.startWeekday, record.startHour),
            pointOf(record.endMonth, record.endWeek, record.endWeekday, record.endHour), record.enabled != 0,
            int(record.bias)};
}

bool CDevTimeCfg::isValid() const
{
    return !enabled || (start.isValid() && end.isValid() && offset != NoOffset);
}

qint64 getDSTTimeStamp(const QDateTime& reference, const stDstTime& point, int offset, bool isEnd)
{
    const QDate first(reference.date().year(), point.month, 1);
    if (!first.isValid()) {
        LOG_ERROR("getDSTTimeStamp Failed, Invalid oDstTime.");
        return 0;
    }
    int day = 1 + (point.weekday - first.dayOfWeek() + 7) % 7 + 7 * (point.week - 1);
    while (day > first.daysInMonth())
        day -= 7;
    const QDateTime change(first.addDays(day - 1), QTime(point.hour, 0), Qt::OffsetFromUTC,
                           reference.offsetFromUtc());
    return change.toSecsSinceEpoch() - (isEnd ? offset * qint64(60) : 0);
}

bool IsDayLightTime(const CDevTimeCfg& rule, qint64 instant, const QDateTime& now,
                    const DeviceUtcClock& deviceClock)
{
    if (!rule.isValid()) {
        LOG_ERROR("IsDayLightTime Failed, Invalid CDevTimeCfg!");
        return false;
    }
    const qint64 start = getDSTTimeStamp(now, rule.start, rule.offset, false);
    const qint64 end = getDSTTimeStamp(now, rule.end, rule.offset, true);
    if (start == end) {
        LOG_ERROR("Invalid DSTTimeCfg:DayLightTime StartTime =  DayLightTime EndTime!");
        return false;
    }
    if (end < instant && instant < end + rule.offset * qint64(60)) {
        const std::optional<qint64> deviceTime = deviceClock();
        return deviceTime && *deviceTime < end;
    }
    return start < end ? start <= instant && instant < end : instant >= start || instant < end;
}

QDateTime getStandardDateTime(const QDateTime& wallClock, int zone, const CDevTimeCfg& rule,
                              const QDateTime& now, const DeviceUtcClock& deviceClock)
{
    const int ahead = timeZoneOffset(zone);
    const QDateTime shown(wallClock.date(), wallClock.time(), Qt::OffsetFromUTC, ahead);
    if (rule.enabled &&
        IsDayLightTime(rule, shown.toSecsSinceEpoch(), now.toOffsetFromUtc(ahead), deviceClock))
        return shown.addSecs(rule.offset * qint64(-60));
    return shown;
}

QDateTime getWallClock(int zone, const CDevTimeCfg& rule, const QDateTime& now)
{
    const QDateTime standard = now.toOffsetFromUtc(timeZoneOffset(zone));
    const qint64 instant = now.toSecsSinceEpoch();
    if (rule.enabled && IsDayLightTime(rule, instant, standard, [instant] { return instant; }))
        return standard.addSecs(rule.offset * qint64(60));
    return standard;
}
