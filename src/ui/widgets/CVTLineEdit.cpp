/*
 * Restricts what can be typed by input kind, and keeps numbers within a range. setInputType()
 * turns the kind and the lengths into a regular expression for a validator, or into a plain
 * maximum length, and into a tooltip. Numbers are checked in two stages: the validator limits the
 * characters while typing, and onEditEnd() clamps the value afterwards. An optional eye button
 * switches the echo mode; a short timer, started when focus arrives, decides whether it is
 * visible.
 */
#include "CVTLineEdit.h"

#include "CPswdBtn.h"

#include <QIcon>
#include <QLabel>
#include <QRegularExpressionValidator>
#include <QTimer>

namespace
{
// Both the rule and the tooltip are made from this text, so they name the same characters.
const QString ForbiddenCharacters = QStringLiteral("/\\:*?'\"<>|%&");
}

CVTLineEdit::CVTLineEdit(QWidget* parent) : QLineEdit(parent), m_eyeTimer(new QTimer(this))
{
    setFixedHeight(25);
    m_eyeTimer->setSingleShot(true);
    m_eyeTimer->setInterval(100);
    connect(this, &QLineEdit::editingFinished, this, &CVTLineEdit::onEditEnd);
    connect(m_eyeTimer, &QTimer::timeout, this, &CVTLineEdit::slotTimerOut);
}

// Kinds without a branch of their own keep the echo mode and input method setting of an earlier
// call. For number kinds the range must be set first, as the placeholder and the tooltip read it;
// setNumRange() does so.
void CVTLineEdit::setInputType(int kind, int maxLength, int minLength)
{
    m_kind = kind;
    switch (kind) {
    case Password:
    case RecorderPassword:
    case RestrictedPassword:
    case NewPassword:
        setAttribute(Qt::WA_InputMethodEnabled, false);
        setInputMethodHints(inputMethodHints() | Qt::ImhHiddenText);
        setEchoMode(QLineEdit::Password);
        break;
    case ReadablePassword:
        setAttribute(Qt::WA_InputMethodEnabled, false);
        setEchoMode(QLineEdit::Normal);
        break;
    case PlainText:
        setEchoMode(QLineEdit::Normal);
        break;
    case FreeText:
        setAttribute(Qt::WA_InputMethodEnabled, false);
        break;
    case Number:
    case DigitsAndHyphen:
        setPlaceholderText(QString::number(m_min));
        break;
    default:
        break;
    }

    const QString rule = inputRule(maxLength, minLength);
    if (!rule.isEmpty()) {
        // The edit doesn't delete a validator that is replaced, so the old one goes here, once the
        // new one is in place. A validator shared with another widget must therefore not be
        // installed on this edit.
        const QValidator* previous = validator();
        setValidator(new QRegularExpressionValidator(QRegularExpression(rule), this));
        delete previous;
    } else if (kind != AnyText && kind != AnyText12) {
        // With a rule, the expression itself limits the length. Without one the edit has to,
        // except for the two kinds that leave the length alone.
        setMaxLength(maxLength);
    }
    setToolTip(inputTip(maxLength, minLength));
}

void CVTLineEdit::setNumRange(qint64 max, qint64 min, int kind, QLabel* label)
{
    m_max = max;
    m_min = min;
    // The length comes from the digits of max: 1 to 60 allows one or two digits, so 75 can still
    // be typed and is only clamped later. The bounds must be stored before this call, and the
    // tooltip is replaced after it.
    setInputType(kind, QString::number(qAbs(max)).size(), 1);
    const QString range = QStringLiteral("[%1 ~ %2]").arg(min).arg(max);
    setToolTip(range);
    if (label)
        label->setText(range);
}

void CVTLineEdit::setPwdEyeEnabled(bool enabled)
{
    if (!enabled) {
        delete m_eye;
        m_eye = nullptr;
    } else if (!m_eye) {
        // A second call with true keeps the existing eye. It starts hidden and disabled until
        // slotTimerOut() finds text.
        m_eye = new CPswdBtn(this, this);
        m_eye->setIconSize({24, 24});
        m_eye->setCursor(Qt::ArrowCursor);
        m_eye->setEnabled(false);
        m_eye->hide();
        connect(m_eye, &CPswdBtn::sigMouseLeftBtnPress, this, &CVTLineEdit::slotShowPassword);
    }
}

void CVTLineEdit::onEditEnd()
{
    if (!isNumber())
        return;
    // With a range of 1 to 60, "75" becomes 60 and "007" becomes 7. Text that is no number, such
    // as "1-2", reads as 0 and is then clamped. min must not exceed max, and without setNumRange()
    // both are 0.
    const QString clamped = QString::number(qBound(m_min, text().toLongLong(), m_max));
    if (clamped != text())
        setText(clamped);
}

void CVTLineEdit::slotShowPassword(bool show)
{
    m_passwordShown = show;
    if (m_eye)
        m_eye->setIcon(QIcon(show ? ":/images/basic_mdfPwd_OpenEye" : ":/images/basic_mdfPwd_CloseEye"));
    setEchoMode(show ? QLineEdit::Normal : QLineEdit::Password);
}

void CVTLineEdit::slotTimerOut()
{
    // A password that is being shown stays as it is; if the text has gone, the edit falls back to
    // hidden echo and the eye disappears.
    if (!m_eye || (m_passwordShown && !text().isEmpty()))
        return;
    const bool hasText = !text().isEmpty();
    if (!hasText) {
        m_passwordShown = false;
        setEchoMode(QLineEdit::Password);
    }
    m_eye->setIcon(hasText ? QIcon(":/images/basic_mdfPwd_CloseEye") : QIcon());
    m_eye->setEnabled(hasText);
    m_eye->setVisible(hasText);
}

// Sets the text only if it is too long, so a call on the shortened text does nothing.
void CVTLineEdit::onCheckInputNum()
{
    if (text().size() > 20)
        setText(text().left(20));
}

void CVTLineEdit::focusInEvent(QFocusEvent* event)
{
    // The flag makes sigFocusInOut alternate between true and false, even if Qt sends two focus
    // events of one kind in a row.
    if (!m_focused) {
        m_focused = true;
        emit sigFocusInOut(true);
        if (m_eye)
            m_eyeTimer->start();
    }
    QLineEdit::focusInEvent(event);
}

void CVTLineEdit::focusOutEvent(QFocusEvent* event)
{
    // An empty field fails the one-digit minimum, so QLineEdit wouldn't emit editingFinished and
    // nothing would be clamped. Here it becomes the number nearest to 0 in the range, before the
    // base class sees the loss of focus.
    if (m_kind == StrictNumber)
        onEditEnd();
    if (m_focused) {
        m_focused = false;
        emit sigFocusInOut(false);
        m_eyeTimer->stop();
    }
    QLineEdit::focusOutEvent(event);
}

bool CVTLineEdit::isNumber() const
{
    return m_kind == Number || m_kind == DigitsAndHyphen || m_kind == StrictNumber;
}

QString CVTLineEdit::inputRule(int maxLength, int minLength) const
{
    const auto characters = [](const QString& allowed, int min, int max) {
        // A minimum below 0, as Identifier passes for a minLength of 0, would break the quantifier
        // and is raised to 0.
        return QStringLiteral("%1{%2,%3}").arg(allowed).arg(qMax(min, 0)).arg(max);
    };
    switch (m_kind) {
    case Number:
    case StrictNumber:
        return characters("[0-9]", minLength, maxLength);
    case NoSpecialCharacters:
        // The escaping keeps the backslash and other special characters literal inside the
        // brackets; the "^" stays outside it because it has to negate the set.
        return characters('[' + QStringLiteral("^") + QRegularExpression::escape(ForbiddenCharacters) + ']',
                          minLength, maxLength);
    case UserName:
        return characters("[0-9a-zA-Z_+.-]", minLength, maxLength);
    case Identifier:
        // The leading letter uses up one character: lengths 1 to 20 give
        // "[a-zA-Z][0-9a-zA-Z_-]{0,19}".
        return "[a-zA-Z]" + characters("[0-9a-zA-Z_-]", minLength - 1, maxLength - 1);
    case ShortIdentifier:
        return characters("[0-9a-zA-Z_-]", minLength, maxLength);
    case RestrictedPassword:
        return characters("[0-9a-zA-Z_@-]", minLength, maxLength);
    case DigitsAndHyphen:
        return characters("[0-9-]", minLength, maxLength);
    default:
        return {};
    }
}

// An empty result, as for PlainText and AnyText, removes the tooltip of an earlier kind.
QString CVTLineEdit::inputTip(int maxLength, int minLength) const
{
    const QString min = QString::number(minLength);
    const QString max = QString::number(maxLength);
    switch (m_kind) {
    case Number:
    case DigitsAndHyphen:
    case StrictNumber:
        return QStringLiteral("%1~%2").arg(m_min).arg(m_max);
    case Name:
    case Password:
    case FreeText:
    case NewPassword:
        return tr("%1~%2 characters.").arg(min, max);
    case NoSpecialCharacters:
        return tr("%1~%2 characters, cannot contain %3.").arg(min, max, ForbiddenCharacters);
    case UserName:
        return tr("%1~%2 characters, including letters(a-b, A-Z), digits(0-9), underscore(_), hyphen(-), "
                  "plus "
                  "sign(+) and dot(.).")
            .arg(min, max);
    case RecorderPassword:
    case ReadablePassword:
        return tr("%1~%2 characters; cannot include ` and spaces for NVR.").arg(min, max);
    case Identifier:
        return tr("%1~%2 characters, including letters(a-b, A-Z), digits(0-9), underscores(_) and "
                  "hyphens(-), "
                  "and must start with a letter.")
            .arg(min, max);
    case ShortIdentifier:
        return tr("%1~%2 characters, including letters(a-b, A-Z), digits(0-9), underscores(_) and "
                  "hyphens(-).")
            .arg(min, max);
    case RestrictedPassword:
        return tr("%1~%2 characters, including letters(a-b, A-Z), digits(0-9), underscore(_), hyphen(-), and "
                  "sign(@).")
            .arg(min, max);
    default:
        return {};
    }
}

#include "moc_CVTLineEdit.cpp"
