/*
 * Limits one box to a number of up to three digits and passes the focus along the boxes linked by
 * m_pPrevPart and m_pNextPart.
 */
#include "IpPartLineEdit.h"

#include <QKeyEvent>
#include <QRegularExpressionValidator>

IpPartLineEdit::IpPartLineEdit(QWidget* parent) : QLineEdit(parent)
{
    setMaxLength(3);
    setFrame(false);
    setAlignment(Qt::AlignCenter);
    setPlaceholderText("0");
    // A QIntValidator would let 256 to 999 in, as numbers that are not finished yet.
    static const QRegularExpression octet("25[0-5]|2[0-4][0-9]|[01]?[0-9]{0,2}");
    setValidator(new QRegularExpressionValidator(octet, this));
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void IpPartLineEdit::focusInEvent(QFocusEvent* event)
{
    selectAll();
    QLineEdit::focusInEvent(event);
}

void IpPartLineEdit::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Backspace && text().isEmpty() && m_pPrevPart) {
        m_pPrevPart->setFocus(Qt::OtherFocusReason);
        // Taking the focus has selected the whole number; without this the next Backspace would
        // delete it instead of its last digit.
        m_pPrevPart->deselect();
        m_pPrevPart->end(false);
        return;
    }
    // Handled before QLineEdit sees the key. The last box needs a parent widget, whose focus chain
    // leads on.
    if (event->key() == Qt::Key_Period) {
        // After the last box the address starts over.
        QWidget* next = m_pNextPart ? m_pNextPart : parentWidget()->nextInFocusChain();
        next->setFocus(Qt::OtherFocusReason);
        return;
    }
    QLineEdit::keyPressEvent(event);
}

#include "moc_IpPartLineEdit.cpp"
