#pragma once

#include "CImageGroup.h"

#include <QCoreApplication>

/// The mode of the white balance, and the colour offsets of the modes that are tuned by hand.
class CWhiteBalanceGroup : public CImageGroup
{
    Q_DECLARE_TR_FUNCTIONS(CAdvImageWgt)

public:
    CWhiteBalanceGroup();

    void initByCapability(const KAVRIX_IMAGE_CAP_S& capability);
    void setWhiteBalanceCfg(const KAVRIX_WHITE_BALANCE_S& record);
    void getWhiteBalanceCfg(KAVRIX_WHITE_BALANCE_S& record) const;

private:
    void onWhiteBalancedChanged();
    void onRedOffsetChanged() { emit changed(); }
    void onBlueOffsetChanged() { emit changed(); }
    void updateOffsets();

    QComboBox* m_mode = makeCombo("oWhiteModeCombo");
    CSlider* m_red = makeSlider("oRedOffsetSlider", -127, 127);
    CSlider* m_blue = makeSlider("oBlueOffsetSlider", -127, 127);
};
