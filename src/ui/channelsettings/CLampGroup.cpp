#include "CLampGroup.h"

#include "widgets/CVTLineEdit.h"

#include <QRadioButton>

CLampGroup::CLampGroup() : CImageGroup("oSmartlightGbx", tr("Smart Illumination"), 2)
{
    addField(0, 0, tr("Smart Illumination"), makeSwitch(m_on, m_off));
    addField(0, 1, tr("Lighting Type"), m_type);
    addWideField(1, tr("Control Mode"), m_mode);
    addField(2, 0, tr("Near-illumination Level"), m_nearLevel);
    addField(2, 1, tr("Mid-illumination Level"), m_midLevel);
    addField(3, 0, tr("Far-illumination Level"), m_farLevel);

    listen(m_on, &QRadioButton::clicked, &CLampGroup::onLampCtrlchanged);
    listen(m_off, &QRadioButton::clicked, &CLampGroup::onLampCtrlchanged);
    listen(m_type, &CLampGroup::onLightingTypeChanged);
    listen(m_mode, &CLampGroup::onLampCtrlchanged);
    listen(m_nearLevel, &QLineEdit::editingFinished, &CLampGroup::onNearIrFinished);
    listen(m_midLevel, &QLineEdit::editingFinished, &CLampGroup::onMidIrFinished);
    listen(m_farLevel, &QLineEdit::editingFinished, &CLampGroup::onFarIrFinishied);
    keepFilled(m_nearLevel, m_strNearLevel);
    keepFilled(m_midLevel, m_strMidLevel);
    keepFilled(m_farLevel, m_strFarLevel);
}

void CLampGroup::initByCapability(const KAVRIX_IMAGE_CAP_S& capability, ImageRules::Access access)
{
    m_capability = capability;
    m_access = access;
    fill(m_type, ImageRules::lampTypes(capability));
    if (!capability.lampTypeNum)
        hide();
    else if (access.showsLampAndSlowShutter())
        show();
    for (CVTLineEdit* edit : {m_nearLevel, m_midLevel, m_farLevel})
        edit->setNumRange(access.highestLampLevel(), 0);
}

void CLampGroup::setLampCfg(const KAVRIX_IMAGE_LAMP_S& record)
{
    (record.enabled ? m_on : m_off)->setChecked(true);
    select(m_type, record.type);
    fillIrCtrlModes(record.type);
    select(m_mode, record.mode);
    showLevels(ImageRules::lampLevelsAsRead(m_capability, record.type, record.mode, m_access.lapi));
    m_nearLevel->setText(m_strNearLevel = QString::number(record.nearLevel));
    m_midLevel->setText(m_strMidLevel = QString::number(record.middleLevel));
    m_farLevel->setText(m_strFarLevel = QString::number(record.farLevel));
}

void CLampGroup::getLampCfg(KAVRIX_IMAGE_LAMP_S& record) const
{
    record.enabled = m_on->isChecked();
    takeValue(m_type, record.type);
    takeValue(m_mode, record.mode);
    record.nearLevel = m_nearLevel->text().toInt();
    record.middleLevel = m_midLevel->text().toInt();
    record.farLevel = m_farLevel->text().toInt();
}

void CLampGroup::onLampCtrlchanged()
{
    // On a LAPI channel the level fields follow the lighting type alone.
    if (!m_access.lapi)
        updateIrLevelFrames();
    emit changed();
}

void CLampGroup::onLightingTypeChanged()
{
    fillIrCtrlModes(valueOf(m_type));
    updateIrLevelFrames();
    emit changed();
}

void CLampGroup::onNearIrFinished()
{
    if (takeNewText(m_nearLevel, m_strNearLevel))
        emit changed();
}

void CLampGroup::onMidIrFinished()
{
    if (takeNewText(m_midLevel, m_strMidLevel))
        emit changed();
}

void CLampGroup::onFarIrFinishied()
{
    if (takeNewText(m_farLevel, m_strFarLevel))
        emit changed();
}

void CLampGroup::fillIrCtrlModes(int type)
{
    const QSignalBlocker partOfTheSameChange(m_mode);
    fill(m_mode, ImageRules::lampModes(m_capability, type));
    showField(m_mode, type != ImageRules::NoIllumination);
}

void CLampGroup::updateIrLevelFrames()
{
    showLevels(
        ImageRules::lampLevelsAfterChange(m_capability, valueOf(m_type), valueOf(m_mode), m_access.lapi));
}

void CLampGroup::showLevels(const std::optional<ImageRules::LampLevels>& levels)
{
    if (!levels)
        return;
    showField(m_nearLevel, levels->nearLevel);
    showField(m_midLevel, levels->midLevel);
    showField(m_farLevel, levels->farLevel);
}
