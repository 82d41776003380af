/*
 * Edits and checks one address range and shows the outcome below it. A change in a box goes
 * through slotStartChanged() or slotEndChanged(), which compare with m_stInfo, the range last set
 * or read, and report a difference by signal with the row's index. checkRange() writes its
 * findings to the caller's struct alone; they show up once that is handed to setRangeInfo().
 * setIndex() comes first, since setLimitReached() and the signals use the index.
 */
#include "IpRangeWidget.h"

#include "ElidedLabel.h"
#include "FormGrid.h"
#include "IpWidget.h"
#include "WidgetHelpers.h"
#include "base/Common.h"

#include <QGridLayout>
#include <QPushButton>
#include <QSignalBlocker>

namespace
{
// What IpWidget::text(false) returns for four empty boxes; setRangeInfo() turns it back into empty
// ones.
const QString Unset = QStringLiteral("0.0.0.0");

/// Compares number by number, so that "010" and "10", or an empty box and 0, are no change.
bool sameAddress(const QString& a, const QString& b)
{
    // A missing section reads as 0 as well, so an empty text equals 0.0.0.0.
    for (int i = 0; i < 4; ++i) {
        if (a.section('.', i, i).toInt() != b.section('.', i, i).toInt())
            return false;
    }
    return true;
}

IpWidget* makeAddress(const QString& name, QWidget* parent)
{
    auto* address = new IpWidget(parent);
    address->setObjectName(name);
    address->setFixedSize(FormGrid::FieldWidth, FormGrid::FieldHeight);
    return address;
}

QPushButton* makeButton(const QString& name, QWidget* parent)
{
    auto* button = new QPushButton(parent);
    button->setObjectName(name);
    button->setFixedSize(24, 24);
    return button;
}
} // namespace

IpRangeWidget::IpRangeWidget(QWidget* parent)
    : QWidget(parent), m_title(new QLabel(this)), m_start(makeAddress("IpRangeStart", this)),
      m_end(makeAddress("IpRangeEnd", this)), m_addButton(makeButton("oAddIPBtn", this)),
      m_deleteButton(makeButton("oDelIPBtn", this)), m_tip(new ElidedLabel(this))
{
    // Address row 30, gap 2 and tip 24 make 56, and the stretched third grid row takes the rest:
    // the height stays when the tip is hidden.
    setFixedHeight(60);
    m_title->setObjectName("labTextTitle");
    m_title->setFixedSize(FormGrid::LabelWidth, FormGrid::FieldHeight);
    m_tip->setObjectName("labErrorTip");
    m_tip->setFixedHeight(24);
    m_tip->hide();
    m_addButton->hide();
    setTabOrder(m_start, m_end);
    setTabOrder(m_end, m_deleteButton);
    setTabOrder(m_deleteButton, m_addButton);

    auto* addresses = new QHBoxLayout;
    addresses->setSpacing(4);
    addresses->addWidget(m_start);
    addresses->addWidget(new QLabel("-", this));
    addresses->addWidget(m_end);
    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(4);
    buttons->addSpacing(8);
    buttons->addWidget(m_deleteButton);
    buttons->addWidget(m_addButton);
    buttons->addStretch();
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setHorizontalSpacing(0);
    grid->setVerticalSpacing(2);
    grid->addWidget(m_title, 0, 0);
    grid->addLayout(addresses, 0, 1);
    grid->addLayout(buttons, 0, 2);
    grid->addWidget(m_tip, 1, 1, 1, 2);
    grid->setRowStretch(2, 1);
    grid->setColumnStretch(2, 1);

    connect(m_addButton, &QPushButton::clicked, this, &IpRangeWidget::sigAddIpRange);
    connect(m_deleteButton, &QPushButton::clicked, this, &IpRangeWidget::slotDelIpRangeBtnClecked);
    connect(m_start, &IpWidget::allTextChanged, this, &IpRangeWidget::slotStartChanged);
    connect(m_end, &IpWidget::textChanged, this, &IpRangeWidget::slotEndChanged);
}

void IpRangeWidget::setIndex(int index)
{
    m_nIndex = index;
    m_title->setText(tr("IP Address"));
}

void IpRangeWidget::setStartFocus()
{
    m_start->setFocus(Qt::OtherFocusReason);
}

void IpRangeWidget::setRangeInfo(const stIpRangeInfo& info)
{
    // Stored before the boxes are filled, as the change slots that this sets off compare with it.
    m_stInfo = info;
    for (QString* address : {&m_stInfo.m_strStartIp, &m_stInfo.m_strEndIp}) {
        if (*address == Unset)
            address->clear();
    }
    // The start goes first: its slot copies three numbers to the end address, which the next call
    // then puts right.
    m_start->setText(m_stInfo.m_strStartIp);
    m_end->setText(m_stInfo.m_strEndIp);

    const bool error = info.m_bInvalid || info.m_bOverLimit;
    m_start->setErrorStyle(error);
    m_end->setErrorStyle(error);
    setTipHidden(!info.m_bShowTip);
    if (info.m_bInvalid) {
        showTip(info.m_strTip, true);
    } else if (info.m_bOverLimit) {
        showTip(tr("The number of devices discovered has exceeded the limit %1.").arg(MaxAddresses), true);
    } else {
        const quint32 start = info.m_strStartIp.isEmpty() ? 0 : ipQStrToUint(info.m_strStartIp);
        const int count = start == 0 ? 0 : int(ipQStrToUint(info.m_strEndIp) - start + 1);
        showTip(tr("Discovered device(s): %1").arg(count), false);
    }
}

void IpRangeWidget::getRangeInfo(stIpRangeInfo& info)
{
    // Makes the present addresses the ones that later changes are compared with.
    m_stInfo.m_strStartIp = m_start->text(false);
    m_stInfo.m_strEndIp = m_end->text(false);
    m_stInfo.m_strTip = m_tip->text();
    info = m_stInfo;
}

bool IpRangeWidget::checkRange(stIpRangeInfo& info)
{
    info.m_strStartIp = m_start->text(false);
    info.m_strEndIp = m_end->text(false);
    // findError() sets this but doesn't clear it.
    info.m_bRangeTooLarge = false;
    info.m_bShowTip = true;
    info.m_strTip = findError(info);
    info.m_bInvalid = !info.m_strTip.isEmpty();
    return !info.m_bInvalid;
}

void IpRangeWidget::setLimitReached(bool reached)
{
    // With 40 rows, rows 0 and 39 show one button: add or, once the limit is reached, delete. Rows
    // 1 to 38 keep delete throughout and lose add at the limit.
    const bool inBetween = m_nIndex != 0 && m_nIndex != MaxRows - 1;
    m_deleteButton->setVisible(reached || inBetween);
    m_addButton->setVisible(!reached);
}

void IpRangeWidget::setEditable(bool editable)
{
    // With true, both buttons show whatever setLimitReached() chose, so that has to be called
    // afterwards to count.
    m_addButton->setVisible(editable);
    m_deleteButton->setVisible(editable);
    for (IpWidget* address : {m_start, m_end}) {
        address->setEnabled(editable);
        address->setEditableStyle(editable);
    }
}

void IpRangeWidget::refreshText()
{
    // Unblocked, slotStartChanged() could overwrite the end address before it is read below.
    const QSignalBlocker startBlocker(m_start);
    const QSignalBlocker endBlocker(m_end);
    m_start->setText(m_start->text(false));
    m_end->setText(m_end->text(false));
}

void IpRangeWidget::setTipHidden(bool hidden)
{
    m_tip->setHidden(hidden);
}

void IpRangeWidget::slotDelIpRangeBtnClecked()
{
    emit sigDelIpRange(m_nIndex);
}

void IpRangeWidget::slotStartChanged(const QString& a, const QString& b, const QString& c, const QString& d)
{
    // Both addresses belong to one network: only the last number is left to type.
    m_end->setPartText(a, 0);
    m_end->setPartText(b, 1);
    m_end->setPartText(c, 2);
    // Copying to the end address can run slotEndChanged() too, so one keystroke may be reported
    // more than once.
    if (!sameAddress(QStringList{a, b, c, d}.join('.'), m_stInfo.m_strStartIp))
        emit sigIPRangeChanged(m_nIndex);
}

void IpRangeWidget::slotEndChanged(const QString& text)
{
    if (!sameAddress(text, m_stInfo.m_strEndIp))
        emit sigIPRangeChanged(m_nIndex);
}

QString IpRangeWidget::findError(stIpRangeInfo& info) const
{
    if (info.m_strStartIp == Unset && info.m_strEndIp == Unset)
        return {};
    if (!isValidIPv4(m_start->text(true)) || !isValidIPv4(m_end->text(true)))
        return tr("Please enter valid IP addresses.");

    const quint32 start = ipQStrToUint(info.m_strStartIp);
    const quint32 end = ipQStrToUint(info.m_strEndIp);
    // Comes before the subtraction below, which is unsigned and would wrap around. Equal addresses
    // pass as a range of one.
    if (end < start)
        return tr("The end IP address must be greater than the start IP address.");
    if (start >> 16 != end >> 16)
        return tr("The first two segments of the IP address should be the same.");
    // A difference of 9999 means 10000 addresses, the most that pass.
    if (end - start >= MaxAddresses) {
        info.m_bRangeTooLarge = true;
        return tr("The number of devices to be searched cannot exceed %1.").arg(MaxAddresses);
    }
    return {};
}

void IpRangeWidget::showTip(const QString& text, bool error)
{
    m_tip->setText(text);
    setStyleProperty(m_tip, "error", error);
}

#include "moc_IpRangeWidget.cpp"
