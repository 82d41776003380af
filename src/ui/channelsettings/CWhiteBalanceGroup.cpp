#include "CWhiteBalanceGroup.h"

#include "widgets/CSlider.h"

CWhiteBalanceGroup::CWhiteBalanceGroup() : CImageGroup("oWhitebalanceGbx", tr("White Balance"), 2)
{
    addWideField(0, tr("White Balance"), m_mode);
    addField(1, 0, tr("Red Offset"), m_red);
    addField(1, 1, tr("Blue Offset"), m_blue);

    listen(m_mode, &CWhiteBalanceGroup::onWhiteBalancedChanged);
    listen(m_red, &CSlider::valueChanged, &CWhiteBalanceGroup::onRedOffsetChanged);
    listen(m_blue, &CSlider::valueChanged, &CWhiteBalanceGroup::onBlueOffsetChanged);
}

void CWhiteBalanceGroup::initByCapability(const KAVRIX_IMAGE_CAP_S& capability)
{
    fill(m_mode, ImageRules::whiteBalanceModes(capability));
    setVisible(capability.whiteBalanceModeNum);
}

void CWhiteBalanceGroup::setWhiteBalanceCfg(const KAVRIX_WHITE_BALANCE_S& record)
{
    select(m_mode, record.mode);
    m_red->setValue(record.redOffset);
    m_blue->setValue(record.blueOffset);
    updateOffsets();
}

void CWhiteBalanceGroup::getWhiteBalanceCfg(KAVRIX_WHITE_BALANCE_S& record) const
{
    takeValue(m_mode, record.mode);
    record.redOffset = m_red->value();
    record.blueOffset = m_blue->value();
}

void CWhiteBalanceGroup::onWhiteBalancedChanged()
{
    updateOffsets();
    emit changed();
}

void CWhiteBalanceGroup::updateOffsets()
{
    const bool tuned = ImageRules::hasColourOffsets(valueOf(m_mode));
    m_red->setEnabled(tuned);
    m_blue->setEnabled(tuned);
}
