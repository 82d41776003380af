#pragma once

#include "KavrixSDK.h"

#include <QString>
#include <QVector>

/// One armed period, as "HH:MM:SS"; "24:00:00" is the end of the day. Unset when both times are 0.
struct stPlanTimeSection {
    QString start = QStringLiteral("00:00:00");
    QString end = QStringLiteral("00:00:00");
    int kind = -1; ///< above 0 when the period has been given one; the devices' records don't carry it
};

/// As many periods as the device keeps for a day, the unset ones included.
using stPlanDayInfo = QVector<stPlanTimeSection>;

/// A further day with periods of its own. The devices' records have no place for it.
struct stPlanNamedDay {
    QString name;
    stPlanDayInfo periods;
};

/// When a channel's motion detection is armed: Monday to Sunday, and on recorders a holiday after them.
struct stPlanInfo {
    QVector<stPlanDayInfo> days;
    QVector<stPlanNamedDay> namedDays = {};

    int periodsPerDay() const { return days.value(0).size(); }
    /// The rows of a plan are its days and then its named days.
    int rowCount() const { return days.size() + namedDays.size(); }
    stPlanDayInfo& row(int index);
    const stPlanDayInfo& row(int index) const;
};

struct stNamedPlan {
    int id = -1;
    QString name;
    stPlanInfo plan;
};

bool operator==(const stPlanTimeSection& a, const stPlanTimeSection& b);
bool operator==(const stPlanNamedDay& a, const stPlanNamedDay& b);
bool operator==(const stPlanInfo& a, const stPlanInfo& b);
bool operator==(const stNamedPlan& a, const stNamedPlan& b);
bool operator!=(const stPlanTimeSection& a, const stPlanTimeSection& b);
bool operator!=(const stPlanInfo& a, const stPlanInfo& b);

/// Missing fields count as 0.
int timeStrToSec(const QString& time);
QString secToTimeStr(int seconds);

/// Editing a week plan, and its way from and to the device's record. Times are seconds since midnight.
namespace WeekPlan
{

constexpr int DaySeconds = 24 * 3600;

/// Eight days of eight periods for a recorder, seven of four for any other device.
stPlanInfo emptyPlan(qint64 devType);
stPlanInfo fromRecord(const KAVRIX_WEEK_PLAN_S& record, qint64 devType);
KAVRIX_WEEK_PLAN_S toRecord(const stPlanInfo& plan, qint64 devType);

/// Without a set period and without named days.
bool isEmpty(const stPlanInfo& plan);
/// Every day is like Monday. Named days don't count.
bool isSameEveryDay(const stPlanInfo& plan);
/// Every set period has a kind, those of the named days too.
bool isWellFormed(const stPlanInfo& plan);

bool isSet(const stPlanTimeSection& period);
bool isInPeriod(const stPlanDayInfo& day, int time);
/// Arms the time between the two. False, with the day unchanged, when that takes a period too many.
bool insertPeriod(stPlanDayInfo& day, int from, int to);
/// Disarms it. False when a period stays whole because the day has no room for its second half.
bool removePeriod(stPlanDayInfo& day, int from, int to);
/// Joins periods that overlap or touch, and orders them by start, the unset ones last.
void sortPeriods(stPlanDayInfo& day);

/// A period as it is typed.
struct Row {
    int start = 0;
    int end = 0;
};
enum RowsFault { NoFault, StartNotBeforeEnd, Overlap };

/// A time field can't hold 24:00:00, so the end of the day becomes its last second.
Row loadPeriod(const stPlanTimeSection& period);
RowsFault checkPeriods(const QVector<Row>& rows);
/// The day that checked rows make, ordered by start. Periods that touch stay apart.
stPlanDayInfo savePeriods(const QVector<Row>& rows);

} // namespace WeekPlan
