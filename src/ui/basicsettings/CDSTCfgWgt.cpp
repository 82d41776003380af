/*
 * Shows a daylight-saving rule in boxes whose item data are the numbers of the device's record, so
 * that showing a rule and reading it back are lookups by value. Loading clears m_read and asks the
 * device; the first read that succeeds fills the controls and sets the flag, which entry to the
 * page then checks. A later readDevDstCfg returns the device's rule without touching what the user
 * has chosen since, unless no rule was shown before.
 */
#include "CDSTCfgWgt.h"

#include "configure/CDeviceReads.h"
#include "widgets/TextRoom.h"

#include <QComboBox>
#include <QLabel>
#include <QRadioButton>

static constexpr uint BiasStep = 30;

static void select(QComboBox* combo, uint value)
{
    // A value that no entry carries makes findData give -1, which leaves the box without a choice.
    combo->setCurrentIndex(combo->findData(value));
}

static uint valueOf(const QComboBox* combo)
{
    return combo->currentData().toUInt();
}

CDSTCfgWgt::CDSTCfgWgt(QWidget* parent)
    : CBasicPage("CDSTCfgWgt", parent), m_on(makeRadio("oOpenRbtn", tr("On"))),
      m_off(makeRadio("oCloseRbtn", tr("Off"))), m_bias(makeCombo("oBiasCmb"))
{
    // The data are minutes, worked out from the entries already there: the first gets (0 + 1) * 30
    // = 30 and the fourth (3 + 1) * 30 = 120. Reordering the texts would therefore give them wrong
    // values.
    for (const QString& bias : {tr("30 min"), tr("60 min"), tr("90 min"), tr("120 min")})
        m_bias->addItem(bias, (m_bias->count() + 1) * BiasStep);
    addRow(tr("DST"), {m_on, m_off});
    m_start = addChange(tr("Start Time"), "oStart");
    m_end = addChange(tr("End Time"), "oEnd");
    addRow(tr("Bias"), m_bias);
}

CDSTCfgWgt::Change CDSTCfgWgt::addChange(const QString& label, const QByteArray& name)
{
    const auto make = [&name](const char* ending, uint firstValue, const QStringList& entries) {
        QComboBox* combo = makeCombo(QByteArray(name + ending).constData());
        combo->setFixedWidth(84);
        // The data count up from firstValue: Mar joins a box of two months and gets 1 + 2 = 3,
        // while Sun joins an empty box and gets 0.
        for (const QString& entry : entries)
            combo->addItem(entry, firstValue + uint(combo->count()));
        widenForEntries(combo);
        return combo;
    };
    QStringList hours;
    for (int hour = 0; hour < 24; ++hour)
        hours.append(QString::number(hour).rightJustified(2, '0'));
    const Change change{
        make("MonCmb", 1,
             {tr("Jan"), tr("Feb"), tr("Mar"), tr("Apr"), tr("May"), tr("Jun"), tr("Jul"), tr("Aug"),
              tr("Sep"), tr("Oct"), tr("Nov"), tr("Dec")}),
        make("WekNumCmb", 1, {tr("First"), tr("Second"), tr("Third"), tr("Fourth"), tr("Last")}),
        make("DayCmb", 0, {tr("Sun"), tr("Mon"), tr("Tue"), tr("Wed"), tr("Thu"), tr("Fri"), tr("Sat")}),
        make("HourCmb", 0, hours)};
    addRow(label, {change.month, change.week, change.weekday, change.hour, new QLabel(tr("o'clock "))});
    return change;
}

void CDSTCfgWgt::load(CDeviceReads& reads)
{
    m_read = false;
    readDstCfg(reads);
}

std::optional<KAVRIX_DST_CFG_S> CDSTCfgWgt::readDstCfg(CDeviceReads& reads)
{
    KAVRIX_DST_CFG_S rule;
    if (!reads.config(KAVRIX_GET_DST_CFG, rule, "%1 KAVRIX_GetDevConfig failed,ErrorCode:%2"))
        return std::nullopt;
    // Only the first rule is shown: by the next one the user may have changed the page.
    if (!std::exchange(m_read, true))
        showDstCfg(rule);
    return rule;
}

std::optional<KAVRIX_DST_CFG_S> CDSTCfgWgt::readDevDstCfg()
{
    CDeviceReads reads(m_dev);
    return readDstCfg(reads);
}

void CDSTCfgWgt::showDstCfg(const KAVRIX_DST_CFG_S& rule)
{
    (rule.enabled ? m_on : m_off)->setChecked(true);
    select(m_start.month, rule.startMonth);
    select(m_start.week, rule.startWeek);
    select(m_start.weekday, rule.startWeekday);
    select(m_start.hour, rule.startHour);
    select(m_end.month, rule.endMonth);
    select(m_end.week, rule.endWeek);
    select(m_end.weekday, rule.endWeekday);
    select(m_end.hour, rule.endHour);
    // Integer division rounds down to a step of the box: 45 / 30 * 30 is 30. A bias below 30
    // becomes 0, which selects nothing.
    select(m_bias, rule.bias / BiasStep * BiasStep);
}

bool CDSTCfgWgt::enterPage()
{
    return enableIfRead(m_read, tr("Failed to get DST configurations."));
}

KAVRIX_DST_CFG_S CDSTCfgWgt::getPageCfg() const
{
    KAVRIX_DST_CFG_S rule{};
    rule.enabled = m_on->isChecked();
    rule.startMonth = valueOf(m_start.month);
    rule.startWeek = valueOf(m_start.week);
    rule.startWeekday = valueOf(m_start.weekday);
    rule.startHour = valueOf(m_start.hour);
    rule.endMonth = valueOf(m_end.month);
    rule.endWeek = valueOf(m_end.week);
    rule.endWeekday = valueOf(m_end.weekday);
    rule.endHour = valueOf(m_end.hour);
    rule.bias = valueOf(m_bias);
    return rule;
}

#include "moc_CDSTCfgWgt.cpp"
