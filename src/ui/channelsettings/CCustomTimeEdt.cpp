/*
 * Puts a clock button into a time edit and opens a popup picker from it. Opening remembers the
 * time shown, then each scrolled column is written straight into the edit. Cancel puts the
 * remembered time back, and OK makes the present time the remembered one.
 */
#include "CCustomTimeEdt.h"

#include "configure/SceneSchedule.h"
#include "widgets/CEmbedBtn.h"
#include "widgets/Fields.h"

#include <QScreen>
#include <QShortcut>

CCustomTimeEdt::CCustomTimeEdt(const QString& title, QWidget* parent)
    : QTimeEdit(parent), m_picker(new CTimeSelect(this))
{
    setFixedSize(86, 27);
    setDisplayFormat(SceneSchedule::TimeFormat);
    acceptTypedSeparators(this);
    setButtonSymbols(NoButtons);
    m_picker->setTitle(title);
    m_picker->setTimeType(CTimeSelect::HourMinuteSecond);
    m_picker->setWindowFlags(Qt::Popup | Qt::FramelessWindowHint);
    // A click on the clock closes the picker; played again, it would open it at once.
    m_picker->setAttribute(Qt::WA_NoMouseReplay);

    auto* clock = new CEmbedBtn(this);
    clock->setObjectName("oSceneTimeBtn");
    clock->setCursor(Qt::ArrowCursor);

    connect(clock, &QPushButton::clicked, this, &CCustomTimeEdt::slotTimeSelectShow);
    connect(m_picker, &CTimeSelect::sigTimeChange, this, &CCustomTimeEdt::slotTimeChange);
    connect(m_picker, &CTimeSelect::sigCancel, this, &CCustomTimeEdt::slotCancel);
    connect(m_picker, &CTimeSelect::sigOk, this, &CCustomTimeEdt::slotOk);
    // Escape would by itself just close a popup; this sends it through the picker's cancel
    // instead.
    connect(new QShortcut(QKeySequence::Cancel, m_picker), &QShortcut::activated, m_picker,
            &CTimeSelect::slotCancel);
}

void CCustomTimeEdt::slotTimeSelectShow()
{
    if (m_picker->isVisible()) {
        m_picker->hide();
        return;
    }
    m_savedTime = time();
    m_picker->setTime(m_savedTime.toString(SceneSchedule::TimeFormat));
    // Drops down below the edit, or above it if the screen ends too soon: from y 900 a picker 200
    // high would reach 1100, past a bottom of 1039.
    QPoint place = mapToGlobal(QPoint(0, height()));
    if (place.y() + m_picker->height() > screen()->availableGeometry().bottom())
        place = mapToGlobal(QPoint(0, -m_picker->height()));
    m_picker->move(place);
    m_picker->show();
    m_picker->raise();
}

void CCustomTimeEdt::slotTimeChange(int value, TIME_TYPE_E column)
{
    // Replaces one part and keeps the others: at 10:20:30 a minute of 45 gives 10:45:30.
    const QTime shown = time();
    setTime(QTime(column == TIME_TYPE_HOUR ? value : shown.hour(),
                  column == TIME_TYPE_MINUTE ? value : shown.minute(),
                  column == TIME_TYPE_SECOND ? value : shown.second()));
}

void CCustomTimeEdt::slotCancel()
{
    setTime(m_savedTime);
}

void CCustomTimeEdt::slotOk()
{
    m_savedTime = time();
}

#include "moc_CCustomTimeEdt.cpp"
