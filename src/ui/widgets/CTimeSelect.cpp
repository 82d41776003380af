/*
 * Builds a small panel with a title, up to three number wheels and two buttons, and turns what the
 * user does there into signals. A turned wheel is passed on at once as sigTimeChange, with a type
 * that tells which wheel it was. The panel puts no time text together itself: the receiver does
 * that from the single values. The other way round, setTime() writes straight into the wheels.
 */
#include "CTimeSelect.h"

#include "ScrollBar.h"

#include <QFrame>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

namespace
{
// The frame has no shape of its own, so the line shows only if a style sheet gives this object
// name a background.
QFrame* makeLine(QWidget* parent)
{
    auto* line = new QFrame(parent);
    line->setObjectName(QStringLiteral("TimeSelectLine"));
    line->setFixedHeight(1);
    return line;
}
} // namespace

CTimeSelect::CTimeSelect(QWidget* parent) : QWidget(parent)
{
    setObjectName(QStringLiteral("CTimeSelect"));
    // A subclass of QWidget needs this attribute for a style sheet to paint its background.
    setAttribute(Qt::WA_StyledBackground);
    setMinimumWidth(50);
    setMaximumWidth(94);
    // The height is shared out exactly: 206 less 2 for margins, 30 for the title, 2 for the lines
    // and 140 for the wheels leaves 32 for the buttons.
    setFixedHeight(206);
    resize(94, 206);

    m_title = new QLabel(this);
    m_title->setObjectName(QStringLiteral("oTipLbl"));
    m_title->setAlignment(Qt::AlignCenter);
    m_title->setFixedHeight(30);

    const auto makeWheel = [this](const char* name, int max) {
        auto* wheel = new ScrollBar(this, ScrollBar::TopToBottom);
        wheel->setObjectName(QString::fromLatin1(name));
        wheel->setMinimumSize(0, 140);
        wheel->setMaximumSize(144, 140);
        // The largest value is itself allowed, hence 23 and 59 below; setTime() clamps to the same
        // field.
        wheel->m_nMaxValue = max;
        return wheel;
    };
    m_hours = makeWheel("pWidgetHour", 23);
    m_minutes = makeWheel("pWidgetMin", 59);
    m_seconds = makeWheel("pWidgetSec", 59);
    auto* wheels = new QHBoxLayout;
    wheels->setSpacing(0);
    wheels->addWidget(m_hours);
    wheels->addWidget(m_minutes);
    wheels->addWidget(m_seconds);

    auto* cancelBtn = new QPushButton(tr("Cancel"), this);
    cancelBtn->setObjectName(QStringLiteral("oCancelBtn"));
    auto* okBtn = new QPushButton(tr("OK"), this);
    okBtn->setObjectName(QStringLiteral("oOkBtn"));
    auto* buttons = new QHBoxLayout;
    buttons->setContentsMargins(0, 0, 6, 0);
    buttons->setSpacing(8);
    buttons->addStretch();
    buttons->addWidget(cancelBtn);
    buttons->addWidget(okBtn);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(1, 1, 1, 1);
    column->setSpacing(0);
    column->addWidget(m_title);
    column->addWidget(makeLine(this));
    column->addLayout(wheels);
    column->addWidget(makeLine(this));
    column->addLayout(buttons, 1);

    connect(m_hours, &ScrollBar::sigcurrentValueChange, this, &CTimeSelect::slotPwidgetHour);
    connect(m_minutes, &ScrollBar::sigcurrentValueChange, this, &CTimeSelect::slotPwidgetMin);
    connect(m_seconds, &ScrollBar::sigcurrentValueChange, this, &CTimeSelect::slotPwidgetSec);
    connect(okBtn, &QPushButton::clicked, this, &CTimeSelect::slotOk);
    connect(cancelBtn, &QPushButton::clicked, this, &CTimeSelect::slotCancel);
}

void CTimeSelect::setTitle(const QString& title)
{
    m_title->setText(title);
    m_title->setToolTip(title);
}

// HourMinute hides the seconds, HourOnly the minutes too, and other values show all three wheels.
// A hidden wheel keeps its number, and setTime() still writes to it.
void CTimeSelect::setTimeType(int columns)
{
    m_nTimeType = columns;
    m_minutes->setVisible(columns != HourOnly);
    m_seconds->setVisible(columns != HourOnly && columns != HourMinute);
}

void CTimeSelect::setTime(const QString& time)
{
    const QStringList parts = time.split(QLatin1Char(':'));
    ScrollBar* const wheels[] = {m_hours, m_minutes, m_seconds};
    // More than three parts would run past the array of wheels, so such a text changes nothing.
    if (parts.size() > 3)
        return;
    for (int i = 0; i < parts.size(); ++i) {
        // "12:75" sets 12 hours and 59 minutes and leaves the seconds. A part that is no number
        // counts as 0. Writing the field doesn't repaint the wheel, hence the update().
        wheels[i]->m_nCurValue = qBound(0, parts.at(i).toInt(), wheels[i]->m_nMaxValue);
        wheels[i]->update();
    }
}

void CTimeSelect::slotPwidgetHour(int value)
{
    emit sigTimeChange(value, TIME_TYPE_HOUR);
}

void CTimeSelect::slotPwidgetMin(int value)
{
    emit sigTimeChange(value, TIME_TYPE_MINUTE);
}

void CTimeSelect::slotPwidgetSec(int value)
{
    emit sigTimeChange(value, TIME_TYPE_SECOND);
}

// The signal goes out before the picker closes, so directly connected receivers run while it is
// still open.
void CTimeSelect::slotOk()
{
    emit sigOk();
    close();
}

// The wheels have already reported their changes through sigTimeChange, so going back to the
// earlier time is up to the receiver.
void CTimeSelect::slotCancel()
{
    emit sigCancel();
    close();
}

#include "moc_CTimeSelect.cpp"
