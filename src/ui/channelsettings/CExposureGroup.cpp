/*
 * Shows an exposure record in a group of dependent controls and writes it back. initByCapability
 * fills the boxes and number ranges, so it has to run before setExposureCfg selects from them. A
 * change of mode, shutter or gain first passes the range checks if both ends are on show, then
 * updates which controls are usable, and ends in changed(). Slow shutter, day and night, and WDR
 * have shorter handlers without those checks. What is usable is worked out from the controls
 * themselves each time, not from the stored record.
 */
#include "CExposureGroup.h"

#include "widgets/CSlider.h"
#include "widgets/CVTLineEdit.h"
#include "widgets/FormGrid.h"
#include "widgets/Messages.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPointer>
#include <QRadioButton>
#include <QStackedWidget>

namespace
{

constexpr int ShortestSwitchTime = 3;
constexpr int LongestSwitchTime = 120;

// The values are indexes into the stack, so they follow the order in which makeEither adds its
// widgets.
enum Face { SingleValue, TwoEnds };

QStackedWidget* makeEither(QWidget* singleValue, QWidget* twoEnds)
{
    auto* field = new QStackedWidget;
    field->setFixedHeight(FormGrid::FieldHeight);
    field->addWidget(singleValue);
    field->addWidget(twoEnds);
    return field;
}

} // namespace

CExposureGroup::CExposureGroup()
    : CImageGroup("oExposureGbx", tr("Exposure"), 2),
      m_shutterField(makeEither(m_shutter, makeRange(m_minShutter, m_maxShutter))),
      m_gainField(makeEither(m_gain, makeRange(m_minGain, m_maxGain))),
      m_slowShutterField(makeSwitch(m_slowOn, m_slowOff))
{
    addField(0, 0, tr("Exposure Mode"), m_mode);
    addField(0, 1, tr("Compensation"), m_compensation);
    addField(1, 0, tr("Shutter"), m_shutterField);
    addField(1, 1, tr("Gain(dB)"), m_gainField);
    addField(2, 0, tr("Slow Shutter"), m_slowShutterField);
    addField(2, 1, tr("Slowest Shutter"), m_slowestShutter);
    addWideField(3, tr("Day&Night Mode"), m_dayNight);
    addField(4, 0, tr("Day&Night Sensitivity"), m_sensitivity);
    addField(4, 1, tr("Day&Night Switching(s)"), m_switchTime);
    addField(5, 0, tr("WDR"), m_wideDynamic);
    addField(5, 1, tr("WDR Level"), m_wideDynamicLevel);
    fill(m_sensitivity, ImageRules::sensitivities());
    m_switchTime->setNumRange(LongestSwitchTime, ShortestSwitchTime);

    for (QComboBox* combo : {m_mode, m_shutter, m_minShutter, m_maxShutter, m_slowestShutter})
        listen(combo, &CExposureGroup::onExposureChanged);
    listen(m_compensation, &CSlider::valueChanged, &CExposureGroup::onCompensationChanged);
    listen(m_gain, &QLineEdit::editingFinished, &CExposureGroup::onGainFinished);
    listen(m_minGain, &QLineEdit::editingFinished, &CExposureGroup::onMinGainFinishied);
    listen(m_maxGain, &QLineEdit::editingFinished, &CExposureGroup::onMaxGainFinished);
    // An edit that is only passed finishes nothing, even when the other end has been changed before.
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget* from) {
        // Say the user changes the minimum, goes on to the maximum and then clicks elsewhere. The
        // first step was held back by onMinGainFinishied and the untouched maximum finishes
        // nothing, so the new minimum is taken here.
        const QList<QWidget*> ends{m_minGain, m_maxGain};
        // Another program takes the focus only for a while.
        if (isListening() && ends.contains(from) && !ends.contains(window()->focusWidget()))
            onGainRangeFinished();
    });
    keepFilled(m_gain, m_strGain);
    keepFilled(m_minGain, m_strMinGain);
    keepFilled(m_maxGain, m_strMaxGain);
    keepFilled(m_switchTime, m_strSwitchTime);
    // clicked comes from the user alone, and once for each choice. toggled would also answer
    // setChecked in setExposureCfg, and would come from both buttons.
    listen(m_slowOn, &QRadioButton::clicked, &CExposureGroup::onSlowShutterChanged);
    listen(m_slowOff, &QRadioButton::clicked, &CExposureGroup::onSlowShutterChanged);
    listen(m_dayNight, &CExposureGroup::onDayNightchanged);
    listen(m_sensitivity, &CExposureGroup::onSensitivityChanged);
    listen(m_switchTime, &QLineEdit::editingFinished, &CExposureGroup::onSwitchTimeFinishied);
    listen(m_wideDynamic, &CExposureGroup::onWDRchanged);
    listen(m_wideDynamicLevel, &CSlider::valueChanged, &CExposureGroup::onWDRLevelChanged);
}

// ---- The record

void CExposureGroup::initByCapability(const KAVRIX_IMAGE_CAP_S& capability, ImageRules::Access access)
{
    m_access = access;
    setVisible(capability.exposureModeNum);
    showField(m_compensation, capability.compensationSupported);
    showField(m_shutterField, capability.shutterSupported);
    // Either limit being other than 0 is enough for the gain to be offered.
    showField(m_gainField, capability.gainMin || capability.gainMax);
    // An unsupported slow shutter is hidden in any case. A supported one that the access doesn't
    // show leaves the two rows as they are.
    if (!capability.slowShutterSupported || access.showsLampAndSlowShutter())
        showSlowShutter(capability.slowShutterSupported);
    showField(m_dayNight, capability.dayNightSupported);
    showField(m_sensitivity, capability.dayNightSensitivitySupported);
    showField(m_switchTime, capability.dayNightTimeSupported);
    showField(m_wideDynamic, capability.wdrSupported);
    showField(m_wideDynamicLevel, capability.wdrSupported);

    fill(m_mode, ImageRules::exposureModes(capability));
    // The three boxes get the same list, so an index means the same shutter in each;
    // CheckShutterValue relies on that.
    for (QComboBox* combo : {m_shutter, m_minShutter, m_maxShutter})
        fill(combo, ImageRules::shutters(capability));
    fill(m_slowestShutter, ImageRules::slowestShutters(capability));
    fill(m_dayNight, ImageRules::dayNightModes(capability));
    fill(m_wideDynamic, ImageRules::wideDynamicModes(capability));
    // The upper end comes first, and is raised to the lower one if the capability gives less: 10
    // and 0 become a range from 10 to 10.
    for (CVTLineEdit* edit : {m_gain, m_minGain, m_maxGain})
        edit->setNumRange(qMax(capability.gainMin, capability.gainMax), capability.gainMin);
}

void CExposureGroup::setExposureCfg(const KAVRIX_IMAGE_EXPOSURE_S& record)
{
    // Kept whole as the base on which shownRecord lays the values of the controls.
    m_record = record;
    select(m_mode, record.mode);
    m_compensation->setValue(record.compensationLevel);
    select(m_shutter, record.shutter);
    select(m_minShutter, record.minShutter);
    select(m_maxShutter, record.maxShutter);
    // Edit and remembered text are set together, so that a loaded gain isn't taken for a typed one
    // when the user leaves the edit.
    m_gain->setText(m_strGain = QString::number(uint32_t(record.gain)));
    m_minGain->setText(m_strMinGain = QString::number(uint32_t(record.minGain)));
    m_maxGain->setText(m_strMaxGain = QString::number(uint32_t(record.maxGain)));
    (record.isEnableSlowShutter ? m_slowOn : m_slowOff)->setChecked(true);
    select(m_slowestShutter, record.slowestShutter);
    select(m_dayNight, record.dayNightMode);
    select(m_sensitivity, ImageRules::sensitivityStep(record.dayNightSensitivity));
    m_switchTime->setText(m_strSwitchTime = QString::number(record.dayNightTime));
    select(m_wideDynamic, record.wideDynamicMode);
    m_wideDynamicLevel->setValue(record.wideDynamicLevel);
    // Comes after the selections, because the states are read from the mode, WDR, slow shutter and
    // day and night controls.
    updateModeStates();
    updateDayNightState();
}

void CExposureGroup::getExposureCfg(KAVRIX_IMAGE_EXPOSURE_S& record) const
{
    takeValue(m_mode, record.mode);
    record.compensationLevel = m_compensation->value();
    takeValue(m_shutter, record.shutter);
    takeValue(m_minShutter, record.minShutter);
    takeValue(m_maxShutter, record.maxShutter);
    // Gains pass through unsigned numbers both ways, so a stored -1 is shown as 4294967295 and
    // comes back as -1. An empty edit gives 0.
    record.gain = int32_t(m_gain->text().toUInt());
    record.minGain = int32_t(m_minGain->text().toUInt());
    record.maxGain = int32_t(m_maxGain->text().toUInt());
    // Otherwise the two values stay as the caller's record has them.
    if (m_access.writesSlowShutter()) {
        record.isEnableSlowShutter = m_slowOn->isChecked();
        takeValue(m_slowestShutter, record.slowestShutter);
    }
    takeValue(m_dayNight, record.dayNightMode);
    takeValue(m_sensitivity, record.dayNightSensitivity);
    // An empty edit or a number still too small is raised: 2 becomes 3.
    record.dayNightTime = qMax(m_switchTime->text().toInt(), ShortestSwitchTime);
    takeValue(m_wideDynamic, record.wideDynamicMode);
    record.wideDynamicLevel = m_wideDynamicLevel->value();
}

KAVRIX_IMAGE_EXPOSURE_S CExposureGroup::shownRecord() const
{
    KAVRIX_IMAGE_EXPOSURE_S record = m_record;
    getExposureCfg(record);
    return record;
}

// ---- Changes

void CExposureGroup::keyPressEvent(QKeyEvent* event)
{
    // Return takes the entries at once, without the focus leaving the edit. It stays accepted, so
    // it doesn't travel on to the parent as the other keys do.
    if (event->key() != Qt::Key_Return) {
        event->ignore();
    } else if (isListening()) {
        refillEmptyEdits();
        onExposureChanged();
    }
}

// The shutters are checked first, and the gains only if those are in order. A failed check ends
// this call without a signal; the correction it makes starts a new call, which reports the change.
void CExposureGroup::onExposureChanged()
{
    // The ranges are also checked when the user leaves their mode: they are still on show then.
    if (m_gainField->currentIndex() == TwoEnds && !(CheckShutterValue() && CheckGainValue()))
        return;
    updateModeStates();
    emit changed();
}

void CExposureGroup::onGainFinished()
{
    if (takeNewText(m_gain, m_strGain))
        onExposureChanged();
}

void CExposureGroup::onMinGainFinishied()
{
    // When the user goes straight to the maximum, that edit already has the focus here, and the
    // range waits until both ends are done. Pressing Enter in the minimum passes.
    if (!m_maxGain->hasFocus())
        onGainRangeFinished();
}

void CExposureGroup::onMaxGainFinished()
{
    if (!m_minGain->hasFocus())
        onGainRangeFinished();
}

/// Not called while the user goes from one end of the range to the other.
void CExposureGroup::onGainRangeFinished()
{
    // Both edits are asked before the test, since an || between the calls would skip the maximum
    // whenever the minimum is new.
    const bool newMin = takeNewText(m_minGain, m_strMinGain);
    const bool newMax = takeNewText(m_maxGain, m_strMaxGain);
    if (newMin || newMax)
        onExposureChanged();
}

void CExposureGroup::onSwitchTimeFinishied()
{
    if (takeNewText(m_switchTime, m_strSwitchTime))
        onExposureChanged();
}

void CExposureGroup::onSlowShutterChanged()
{
    updateSlowShutterState();
    emit changed();
}

void CExposureGroup::onWDRchanged()
{
    updateWDRLevelState();
    emit changed();
}

void CExposureGroup::onDayNightchanged()
{
    updateDayNightState();
    emit changed();
}

bool CExposureGroup::CheckShutterValue()
{
    if (ImageRules::isShutterRangeValid(shownRecord()))
        return true;
    // The message box runs its own event loop, in which this group can be deleted.
    const QPointer<QObject> alive(this);
    showWarning(this, tr("Slowest shutter must be slower than fastest shutter."));
    // Brings the one end to the other's entry. The box reports its new item, and that leads back
    // to onExposureChanged.
    if (alive)
        m_minShutter->setCurrentIndex(m_maxShutter->currentIndex());
    return false;
}

bool CExposureGroup::CheckGainValue()
{
    // Taken before the message, so the correction uses the maximum that was found wanting: 40 to
    // 20 becomes 20 to 20.
    const KAVRIX_IMAGE_EXPOSURE_S record = shownRecord();
    if (ImageRules::isGainRangeValid(record))
        return true;
    const QPointer<QObject> alive(this);
    showWarning(this, tr("Min. gain must be less than Max. gain."));
    if (alive) {
        m_minGain->setText(m_strMinGain = QString::number(uint32_t(record.maxGain)));
        // setText doesn't make an edit report that it is finished, so the corrected range has to
        // be passed on by hand.
        onExposureChanged();
    }
    // False even after the correction, because the call just made has already dealt with the
    // change.
    return false;
}

// ---- What depends on what

void CExposureGroup::showSlowShutter(bool shown)
{
    showField(m_slowShutterField, shown);
    showField(m_slowestShutter, shown);
}

void CExposureGroup::showRanges(bool shown)
{
    // Both fields turn together; onExposureChanged looks at the gain's alone to know whether
    // ranges are on show.
    m_shutterField->setCurrentIndex(shown ? TwoEnds : SingleValue);
    m_gainField->setCurrentIndex(shown ? TwoEnds : SingleValue);
}

ImageRules::ExposureControls CExposureGroup::controls() const
{
    return ImageRules::exposureControls(valueOf(m_mode), valueOf(m_wideDynamic));
}

void CExposureGroup::updateModeStates()
{
    // The mode and the WDR decide together, which is why a change of either comes through
    // controls().
    const ImageRules::ExposureControls usable = controls();
    showRanges(usable.ranges);
    m_shutter->setEnabled(usable.shutter);
    m_gain->setEnabled(usable.gain);
    m_compensation->setEnabled(usable.compensation);
    updateSlowShutterState();
    updateWDRLevelState();
}

void CExposureGroup::updateSlowShutterState()
{
    m_slowShutterField->setEnabled(controls().slowShutter);
    // Follows the switch itself, so it has to be brought up to date after each click on it.
    m_slowestShutter->setEnabled(m_slowOn->isChecked());
}

void CExposureGroup::updateWDRLevelState()
{
    m_wideDynamicLevel->setEnabled(controls().wideDynamicLevel);
}

void CExposureGroup::updateDayNightState()
{
    // Sensitivity and switching time can be set only in a mode that changes between day and night
    // by itself. Disabled, they keep their values, and getExposureCfg still writes the time.
    const bool automatic = ImageRules::switchesByItself(valueOf(m_dayNight));
    m_sensitivity->setEnabled(automatic);
    m_switchTime->setEnabled(automatic);
}
