#pragma once

#include "widgets/CTimeSelect.h"

#include <QTimeEdit>

/// A time of day with a clock button that drops down a picker. The edit follows the picker while it scrolls.
class CCustomTimeEdt : public QTimeEdit
{
    Q_OBJECT

public:
    /// The title is the picker's.
    explicit CCustomTimeEdt(const QString& title, QWidget* parent = nullptr);

public slots:
    void slotTimeSelectShow();
    void slotTimeChange(int value, TIME_TYPE_E column);
    void slotCancel();
    void slotOk();

private:
    CTimeSelect* m_picker;
    QTime m_savedTime; ///< what Cancel goes back to
};
