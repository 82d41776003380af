#include "configure/WeekPlan.h"

#include "base/CVTLogThread.h"
#include "device/RecordText.h"
#include "model/Codes.h"

#include <QMap>

#include <algorithm>
#include <cstdio>

stPlanDayInfo& stPlanInfo::row(int index)
{
    return index < days.size() ? days[index] : namedDays[index - days.size()].periods;
}

const stPlanDayInfo& stPlanInfo::row(int index) const
{
    return index < days.size() ? days[index] : namedDays[index - days.size()].periods;
}

bool operator==(const stPlanTimeSection& a, const stPlanTimeSection& b)
{
    return a.start == b.start && a.end == b.end && a.kind == b.kind;
}

bool operator==(const stPlanNamedDay& a, const stPlanNamedDay& b)
{
    return a.name == b.name && a.periods == b.periods;
}

bool operator==(const stPlanInfo& a, const stPlanInfo& b)
{
    return a.days == b.days && a.namedDays == b.namedDays;
}

bool operator==(const stNamedPlan& a, const stNamedPlan& b)
{
    return a.id == b.id && a.name == b.name && a.plan == b.plan;
}

bool operator!=(const stPlanTimeSection& a, const stPlanTimeSection& b)
{
    return !(a == b);
}

bool operator!=(const stPlanInfo& a, const stPlanInfo& b)
{
    return !(a == b);
}

int timeStrToSec(const QString& time)
{
    int hours = 0;
    int minutes = 0;
    int seconds = 0;
    // Five digits each keep the sum within an int, whatever a device sends.
    std::sscanf(qPrintable(time), "%5d:%5d:%5d", &hours, &minutes, &seconds);
    const int value = hours * 3600 + minutes * 60 + seconds;
    if (value == -1)
        LOG_ERROR(QStringLiteral("Time string [%1] to Sec failed").arg(time));
    return value;
}

QString secToTimeStr(int seconds)
{
    return QString::asprintf("%02d:%02d:%02d", seconds / 3600, seconds % 3600 / 60, seconds % 60);
}

namespace WeekPlan
{

namespace
{

const QLatin1String Midnight("00:00:00");
const QLatin1String EndOfDay("24:00:00");

Row secondsOf(const stPlanTimeSection& period)
{
    return {timeStrToSec(period.start), timeStrToSec(period.end)};
}

stPlanTimeSection makePeriod(int start, int end)
{
    return {secToTimeStr(start), secToTimeStr(end)};
}

/// Puts the period in the place of an unset one, if the day has any.
bool addPeriod(stPlanDayInfo& day, int start, int end)
{
    const auto unset = std::find_if_not(day.begin(), day.end(), isSet);
    if (unset == day.end())
        return false;
    *unset = makePeriod(start, end);
    return true;
}

/// Devices are sent an empty text for a time that is not set. Midnight is set only as the start of a period.
stPlanTimeSection forSending(stPlanTimeSection period)
{
    if (period.end == Midnight)
        period.end.clear();
    if (period.start == Midnight || period.start.isEmpty())
        period.start = period.end.isEmpty() ? QString() : QString(Midnight);
    return period;
}

/// To a camera "24:00:00" means an unset period, so its day ends a second earlier.
stPlanTimeSection forCamera(const stPlanTimeSection& period)
{
    if (period.end == EndOfDay && period.start != EndOfDay)
        return {period.start, secToTimeStr(DaySeconds - 1)};
    if (period.start.isEmpty() && period.end.isEmpty())
        return {EndOfDay, EndOfDay};
    return period;
}

} // namespace

stPlanInfo emptyPlan(qint64 devType)
{
    const bool recorder = isRecorder(devType);
    return {QVector<stPlanDayInfo>(recorder ? 8 : 7, stPlanDayInfo(recorder ? 8 : 4))};
}

stPlanInfo fromRecord(const KAVRIX_WEEK_PLAN_S& record, qint64 devType)
{
    stPlanInfo plan = emptyPlan(devType);
    for (int day = 0; day < plan.days.size(); ++day) {
        for (int place = 0; place < plan.periodsPerDay(); ++place) {
            const KAVRIX_TIME_SECTION_S& section = record.days[day].sections[place];
            const stPlanTimeSection period{recordText(section.startTime), recordText(section.endTime)};
            if (period.start != period.end)
                plan.days[day][place] = period;
        }
    }
    return plan;
}

KAVRIX_WEEK_PLAN_S toRecord(const stPlanInfo& plan, qint64 devType)
{
    KAVRIX_WEEK_PLAN_S record{};
    record.enabled = 1;
    record.dayNum = uint32_t(plan.days.size());
    for (int day = 0; day < plan.days.size(); ++day) {
        KAVRIX_DAY_PLAN_S& block = record.days[day];
        block.day = uint32_t(day + 1);
        for (int place = 0; place < plan.periodsPerDay(); ++place) {
            stPlanTimeSection period = forSending(plan.days[day][place]);
            if (isCamera(devType) || !period.end.isEmpty())
                ++block.sectionNum;
            if (isCamera(devType))
                period = forCamera(period);
            setRecordText(block.sections[place].startTime, period.start);
            setRecordText(block.sections[place].endTime, period.end);
        }
    }
    return record;
}

bool isEmpty(const stPlanInfo& plan)
{
    const auto isFree = [](const stPlanDayInfo& day) { return std::none_of(day.begin(), day.end(), isSet); };
    return plan.namedDays.isEmpty() && std::all_of(plan.days.begin(), plan.days.end(), isFree);
}

bool isSameEveryDay(const stPlanInfo& plan)
{
    return plan.days.count(plan.days.value(0)) == plan.days.size();
}

bool isWellFormed(const stPlanInfo& plan)
{
    for (int row = 0; row < plan.rowCount(); ++row) {
        for (const stPlanTimeSection& period : plan.row(row)) {
            if (isSet(period) && period.kind <= 0)
                return false;
        }
    }
    return true;
}

bool isSet(const stPlanTimeSection& period)
{
    const auto [start, end] = secondsOf(period);
    return start != 0 || end != 0;
}

bool isInPeriod(const stPlanDayInfo& day, int time)
{
    return std::any_of(day.begin(), day.end(), [time](const stPlanTimeSection& period) {
        const auto [start, end] = secondsOf(period);
        return start <= time && time < end;
    });
}

bool insertPeriod(stPlanDayInfo& day, int from, int to)
{
    for (stPlanTimeSection& period : day) {
        const auto [start, end] = secondsOf(period);
        if (start <= from && end >= to)
            return true;
        if (isSet(period) && start <= to && end >= from) {
            period = makePeriod(std::min(start, from), std::max(end, to));
            sortPeriods(day);
            return true;
        }
    }
    if (!addPeriod(day, from, to))
        return false;
    sortPeriods(day);
    return true;
}

bool removePeriod(stPlanDayInfo& day, int from, int to)
{
    bool removed = true;
    for (stPlanTimeSection& period : day) {
        const auto [start, end] = secondsOf(period);
        if (start >= from && end <= to)
            period = {};
        else if (start >= from && start <= to)
            period.start = secToTimeStr(to);
        else if (end >= from && end <= to)
            period.end = secToTimeStr(from);
        else if (start >= from || end <= to)
            continue;
        else if (addPeriod(day, to, end))
            period.end = secToTimeStr(from);
        else
            removed = false;
    }
    sortPeriods(day);
    return removed;
}

void sortPeriods(stPlanDayInfo& day)
{
    QVector<Row> rows;
    for (const stPlanTimeSection& period : qAsConst(day)) {
        if (isSet(period))
            rows.append(secondsOf(period));
    }
    std::sort(rows.begin(), rows.end(), [](const Row& a, const Row& b) { return a.start < b.start; });

    day.fill({});
    for (int next = 0, place = 0; next < rows.size(); ++place) {
        Row joined = rows[next++];
        while (next < rows.size() && rows[next].start <= joined.end)
            joined.end = std::max(joined.end, rows[next++].end);
        day[place] = makePeriod(joined.start, joined.end);
    }
}

Row loadPeriod(const stPlanTimeSection& period)
{
    if (period.start >= period.end)
        return {};
    const auto [start, end] = secondsOf(period);
    return {qBound(0, start, DaySeconds - 1), qBound(0, end, DaySeconds - 1)};
}

RowsFault checkPeriods(const QVector<Row>& rows)
{
    for (const Row& row : rows) {
        if (row.start != 0 && row.start >= row.end)
            return StartNotBeforeEnd;
    }
    for (int first = 0; first < rows.size(); ++first) {
        for (int second = first + 1; second < rows.size(); ++second) {
            if (rows[second].start < rows[first].end && rows[first].start < rows[second].end)
                return Overlap;
        }
    }
    return NoFault;
}

stPlanDayInfo savePeriods(const QVector<Row>& rows)
{
    QMap<int, stPlanTimeSection> byStart;
    for (const Row& row : rows) {
        if (row.end != 0)
            byStart.insert(row.start, makePeriod(row.start, row.end));
    }
    stPlanDayInfo day = byStart.values().toVector();
    day.resize(rows.size());
    return day;
}

} // namespace WeekPlan
