#include "IpPartLineEdit.h"

#include <QIntValidator>
#include <QKeyEvent>

IpPartLineEdit::IpPartLineEdit(QWidget* parent) : QLineEdit(parent)
{
    setMaxLength(3);
    setFrame(false);
    setAlignment(Qt::AlignCenter);
    setPlaceholderText("0");
    setValidator(new QIntValidator(0, 255, this));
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
        m_pPrevPart->deselect();
        m_pPrevPart->end(false);
        return;
    }
    if (event->key() == Qt::Key_Period) {
        // After the last box the address starts over.
        QWidget* next = m_pNextPart ? m_pNextPart : parentWidget()->nextInFocusChain();
        next->setFocus(Qt::OtherFocusReason);
        return;
    }
    QLineEdit::keyPressEvent(event);
}

#include "moc_IpPartLineEdit.cpp"
