#pragma once

#include "CImageGroup.h"

#include <QCoreApplication>
#include <QTimer>

/// Brightness, contrast and the like, and the rotation of the picture.
class CEnhanceGroup : public CImageGroup
{
    Q_DECLARE_TR_FUNCTIONS(CAdvImageWgt)

public:
    CEnhanceGroup();

    void initByCapability(const KAVRIX_IMAGE_CAP_S& capability);
    void setEnhanceCfg(const KAVRIX_IMAGE_ENHANCE_S& record);
    void getEnhanceCfg(KAVRIX_IMAGE_ENHANCE_S& record) const;
    void hideDenoise3D();
    /// Forgets a rotation that waits to be saved.
    void dropPendingChange() { m_mirrorTimer.stop(); }

private:
    void onBrightnesChanged() { emit changed(); }
    void onSaturationChanged() { emit changed(); }
    void onContrastChanged() { emit changed(); }
    void onSharpChanged() { emit changed(); }
    void onDenoise2DChanged() { emit changed(); }
    void onDenoise3DChanged() { emit changed(); }
    void onMirrorChanged() { m_mirrorTimer.start(); }
    void onSaveMirrorTimer() { emit changed(); }

    CSlider* m_brightness = makeSlider("oBrightnessSlider", 0, 255);
    CSlider* m_saturation = makeSlider("oSaturationSlider", 0, 255);
    CSlider* m_contrast = makeSlider("oContrastSlider", 0, 255);
    CSlider* m_sharpness = makeSlider("oSharpnessSlider", 0, 255);
    CSlider* m_denoise2D = makeSlider("oDenoise2DSlider", 0, 255);
    CSlider* m_denoise3D = makeSlider("oDenoise3DSlider", 0, 255);
    QComboBox* m_rotation = makeCombo("oMirrorCombo");
    QTimer m_mirrorTimer; ///< a quick run through the rotations is saved once
};
