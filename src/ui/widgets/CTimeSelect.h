/*
 * Declares a picker that reports each wheel change as it happens, so sigOk and sigCancel carry no
 * time and only tell how the choice ended.
 */
#pragma once

#include <QWidget>

class QLabel;
class ScrollBar;

enum TIME_TYPE_E { TIME_TYPE_HOUR = 1, TIME_TYPE_MINUTE = 2, TIME_TYPE_SECOND = 3 };
// Lets the type be stored in a QVariant, for example as a signal argument.
Q_DECLARE_METATYPE(TIME_TYPE_E)

/// Drop-down time picker of a time edit.
class CTimeSelect : public QWidget
{
    Q_OBJECT

public:
    // The values that setTimeType() takes as a plain int.
    enum Columns { HourMinuteSecond = 0, HourMinute = 1, HourOnly = 2 };

    explicit CTimeSelect(QWidget* parent = nullptr);

    void setTitle(const QString& title);
    void setTimeType(int columns);
    /// "hh:mm:ss", "hh:mm" or "hh"; missing parts keep their number.
    void setTime(const QString& time);

signals:
    void sigTimeChange(int value, TIME_TYPE_E type);
    void sigOk();
    void sigCancel();

public slots:
    void slotPwidgetHour(int value);
    void slotPwidgetMin(int value);
    void slotPwidgetSec(int value);
    void slotOk();
    void slotCancel();

private:
    QLabel* m_title;
    ScrollBar* m_hours;
    ScrollBar* m_minutes;
    ScrollBar* m_seconds;
    int m_nTimeType = HourMinuteSecond;
};
