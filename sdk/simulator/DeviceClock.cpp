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
