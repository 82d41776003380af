/*
 * Joins four boxes into one address entry and converts between their texts, a dotted address and a
 * number. The constructor links the boxes for the focus moves of IpPartLineEdit and ties their
 * changes to onTextChanged(), which sends the raw texts in both signals. setText() fills box by
 * box, so listeners also see the addresses in between. Reading by text() or toIpv4() takes empty
 * boxes as 0.
 */
#include "IpWidget.h"

#include "IpPartLineEdit.h"
#include "WidgetHelpers.h"
#include "base/Common.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QRegularExpression>

#include <algorithm>

IpWidget::IpWidget(QWidget* parent) : QWidget(parent), m_frame(new QFrame(this))
{
    resize(282, 25);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    m_frame->setObjectName("oIPWgt");
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_frame);

    auto* row = new QHBoxLayout(m_frame);
    row->setContentsMargins(1, 1, 1, 1);
    row->setSpacing(2);
    const char* names[] = {"oPartA", "oPartB", "oPartC", "oPartD"};
    for (int i = 0; i < 4; ++i) {
        if (i > 0)
            row->addWidget(new QLabel(".", m_frame));
        auto* part = new IpPartLineEdit(m_frame);
        part->setObjectName(names[i]);
        row->addWidget(part);
        // The first box keeps no previous and the last no next one; the boxes test for that.
        if (i > 0) {
            part->m_pPrevPart = m_parts[i - 1];
            m_parts[i - 1]->m_pNextPart = part;
            setTabOrder(m_parts[i - 1], part);
        }
        m_parts[i] = part;
        connect(part, &QLineEdit::textChanged, this, &IpWidget::onTextChanged);
    }
    // With both, a form can name the whole address in its tab order.
    setFocusPolicy(Qt::TabFocus);
    setFocusProxy(m_parts[0]);
}

void IpWidget::setText(const QString& address)
{
    static const QRegularExpression dotted(
        R"(\A((2[0-4]\d|25[0-5]|[01]?\d\d?)\.){3}(2[0-4]\d|25[0-5]|[01]?\d\d?)\z)");
    // Without a match the list is empty and value(i) gives empty texts, which clears the boxes.
    const QStringList texts = dotted.match(address).hasMatch() ? address.split('.') : QStringList();
    for (int i = 0; i < 4; ++i) {
        // A box that stays as it is keeps its cursor and selection: the user may be typing.
        if (m_parts[i]->text() != texts.value(i))
            m_parts[i]->setText(texts.value(i));
    }
}

QString IpWidget::text(bool emptyWhenUnset) const
{
    // The way through int drops leading zeros: 192, 010, an empty box and 5 give 192.10.0.5.
    QStringList numbers;
    for (const IpPartLineEdit* part : m_parts)
        numbers.append(QString::number(part->text().toInt()));
    return emptyWhenUnset && numbers.first() == "0" ? QString() : numbers.join('.');
}

quint32 IpWidget::toIpv4() const
{
    return ipQStrToUint(text(false));
}

bool IpWidget::isValidFirstOctet() const
{
    const int first = m_parts[0]->text().toInt();
    // Leaves out 0, the loopback network 127, and multicast and reserved addresses from 224 on.
    return first >= 1 && first < 224 && first != 127;
}

bool IpWidget::isValidMask() const
{
    const quint32 mask = toIpv4();
    return (~mask & (~mask + 1)) == 0;
}

void IpWidget::setPartText(const QString& text, int index)
{
    if (index >= 0 && index < 4)
        m_parts[index]->setText(text);
}

QString IpWidget::partText(int index) const
{
    return index >= 0 && index < 4 ? m_parts[index]->text() : QString();
}

void IpWidget::setAllPartsText(const QString& text)
{
    for (IpPartLineEdit* part : m_parts)
        part->setText(text);
}

void IpWidget::clear()
{
    setAllPartsText({});
}

void IpWidget::setReadOnly(bool readOnly)
{
    for (IpPartLineEdit* part : m_parts)
        part->setReadOnly(readOnly);
    setStyleProperty(m_frame, "readOnly", readOnly);
}

void IpWidget::setNoFocus()
{
    for (IpPartLineEdit* part : m_parts)
        part->setFocusPolicy(Qt::NoFocus);
}

void IpWidget::setPartsEnabled(bool enabled)
{
    m_frame->setEnabled(enabled);
}

void IpWidget::setPartsStyleSheet(const QString& styleSheet)
{
    for (IpPartLineEdit* part : m_parts)
        part->setStyleSheet(styleSheet);
}

void IpWidget::setErrorStyle(bool error)
{
    setStyleProperty(m_frame, "error", error);
}

void IpWidget::setEditableStyle(bool editable)
{
    // The same property as in setReadOnly(), so the later call decides the look; the boxes
    // themselves stay as they are.
    setStyleProperty(m_frame, "readOnly", !editable);
}

void IpWidget::onTextChanged(const QString&)
{
    const QString a = partText(0), b = partText(1), c = partText(2), d = partText(3);
    emit textChanged(QStringList{a, b, c, d}.join('.'));
    emit allTextChanged(a, b, c, d);
}

void IpWidget::mousePressEvent(QMouseEvent* event)
{
    // The boxes take their clicks themselves. One on a dot, or on the border, goes to the next box.
    const auto next = std::find_if(m_parts.begin(), m_parts.end() - 1, [event](const IpPartLineEdit* part) {
        // The frame fills the widget without margins, so both x values count from the same edge.
        // The search covers the first three boxes; a click beyond them falls to the last.
        return event->x() <= part->geometry().right();
    });
    // setFocus() ignores the policy, so setNoFocus() has to be heeded here.
    if ((*next)->focusPolicy() != Qt::NoFocus)
        (*next)->setFocus(Qt::MouseFocusReason);
}

#include "moc_IpWidget.cpp"
