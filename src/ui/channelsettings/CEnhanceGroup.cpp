/*
 * Shows the image enhancement record in sliders and a rotation box, and writes their values back
 * into a record. The slider handlers emit changed() directly, whereas a new rotation starts a
 * short timer that does so when it ends. The capability has to be applied before a record is
 * shown, because it supplies the rotations to select from.
 */
#include "CEnhanceGroup.h"

#include "widgets/CSlider.h"

CEnhanceGroup::CEnhanceGroup() : CImageGroup("oEnhanceGbx", tr("Image Enhancement"), 1)
{
    addField(0, 0, tr("Brightness  "), m_brightness);
    addField(1, 0, tr("Saturation"), m_saturation);
    addField(2, 0, tr("Contrast    "), m_contrast);
    addField(3, 0, tr("Sharpness    "), m_sharpness);
    addField(4, 0, tr("2D NR"), m_denoise2D);
    addField(5, 0, tr("3D NR"), m_denoise3D);
    addField(6, 0, tr("Image Rotation"), m_rotation);
    // Each new rotation starts the wait again: choices at 0, 30 and 60 ms lead to one change at
    // about 110 ms.
    m_mirrorTimer.setSingleShot(true);
    m_mirrorTimer.setInterval(50);

    listen(m_brightness, &CSlider::valueChanged, &CEnhanceGroup::onBrightnesChanged);
    listen(m_saturation, &CSlider::valueChanged, &CEnhanceGroup::onSaturationChanged);
    listen(m_contrast, &CSlider::valueChanged, &CEnhanceGroup::onContrastChanged);
    listen(m_sharpness, &CSlider::valueChanged, &CEnhanceGroup::onSharpChanged);
    listen(m_denoise2D, &CSlider::valueChanged, &CEnhanceGroup::onDenoise2DChanged);
    listen(m_denoise3D, &CSlider::valueChanged, &CEnhanceGroup::onDenoise3DChanged);
    listen(m_rotation, &CEnhanceGroup::onMirrorChanged);
    listen(&m_mirrorTimer, &QTimer::timeout, &CEnhanceGroup::onSaveMirrorTimer);
}

void CEnhanceGroup::initByCapability(const KAVRIX_IMAGE_CAP_S& capability)
{
    fill(m_rotation, ImageRules::rotations(capability));
    showField(m_rotation, capability.rotationNum);
    showField(m_sharpness, capability.sharpnessSupported);
    showField(m_denoise2D, capability.nr2DSupported);
}

void CEnhanceGroup::setEnhanceCfg(const KAVRIX_IMAGE_ENHANCE_S& record)
{
    // A rotation still waiting belongs to the former record; its timer would otherwise announce a
    // change right after the new one is shown.
    dropPendingChange();
    m_brightness->setValue(record.brightness);
    m_saturation->setValue(record.saturation);
    m_contrast->setValue(record.contrast);
    m_sharpness->setValue(record.sharpness);
    m_denoise2D->setValue(record.noiseReduce2D);
    m_denoise3D->setValue(record.noiseReduce3D);
    select(m_rotation, record.imageRotation);
}

void CEnhanceGroup::getEnhanceCfg(KAVRIX_IMAGE_ENHANCE_S& record) const
{
    // Only the values with a control here are written, so the caller passes a record that already
    // holds the rest.
    record.brightness = m_brightness->value();
    record.saturation = m_saturation->value();
    record.contrast = m_contrast->value();
    record.sharpness = m_sharpness->value();
    record.noiseReduce2D = m_denoise2D->value();
    record.noiseReduce3D = m_denoise3D->value();
    takeValue(m_rotation, record.imageRotation);
}

void CEnhanceGroup::hideDenoise3D()
{
    // initByCapability doesn't touch this row, so it stays hidden when another capability is
    // applied. Its value is still written to the record.
    showField(m_denoise3D, false);
}
