#pragma once

#include "CImageGroup.h"

#include <QCoreApplication>

class QStackedWidget;

/// Exposure: its mode, shutter and gain, the switch between day and night, and the wide dynamic range.
class CExposureGroup : public CImageGroup
{
    Q_DECLARE_TR_FUNCTIONS(CAdvImageWgt)

public:
    CExposureGroup();

    void initByCapability(const KAVRIX_IMAGE_CAP_S& capability, ImageRules::Access access);
    void setExposureCfg(const KAVRIX_IMAGE_EXPOSURE_S& record);
    void getExposureCfg(KAVRIX_IMAGE_EXPOSURE_S& record) const;
    void showSlowShutter(bool shown);
    /// Shows the two ends of shutter and gain, or their single values.
    void showRanges(bool shown);

protected:
    /// Return sends the record as the controls stand, when the ranges pass their checks.
    void keyPressEvent(QKeyEvent* event) override;

private:
    void onExposureChanged();
    void onGainFinished();
    void onMinGainFinishied();
    void onMaxGainFinished();
    void onGainRangeFinished();
    void onSwitchTimeFinishied();
    void onSlowShutterChanged();
    void onCompensationChanged() { emit changed(); }
    void onSensitivityChanged() { emit changed(); }
    void onWDRLevelChanged() { emit changed(); }
    void onWDRchanged();
    void onDayNightchanged();

    // A range whose ends are crossed is refused with a message. Its lower end takes the upper one, which is a
    // change of its own, and is sent.
    bool CheckShutterValue();
    bool CheckGainValue();

    KAVRIX_IMAGE_EXPOSURE_S shownRecord() const;
    ImageRules::ExposureControls controls() const;
    void updateModeStates();
    void updateSlowShutterState();
    void updateWDRLevelState();
    void updateDayNightState();

    QComboBox* m_mode = makeCombo("oExpomodeCbo");
    CSlider* m_compensation = makeSlider("oExpoCompensSlider", -100, 100);
    QComboBox* m_shutter = makeCombo("oShuttertimeCbo");
    QComboBox* m_minShutter = makeCombo("oMinShutterCbo");
    QComboBox* m_maxShutter = makeCombo("oMaxShutterCbo");
    CVTLineEdit* m_gain = makeEdit("oGainEdit");
    CVTLineEdit* m_minGain = makeEdit("oMinGainEdit");
    CVTLineEdit* m_maxGain = makeEdit("oMaxGainEdit");
    QRadioButton* m_slowOn = makeRadio("oSlowshterOnBtn", tr("On"));
    QRadioButton* m_slowOff = makeRadio("oSlowshterOffBtn", tr("Off"));
    QComboBox* m_slowestShutter = makeCombo("oSlowestshutterCbo");
    QComboBox* m_dayNight = makeCombo("oDandNmodeCbo");
    QComboBox* m_sensitivity = makeCombo("oSensitivityCbo");
    CVTLineEdit* m_switchTime = makeEdit("oSwitchtimeEdit");
    QComboBox* m_wideDynamic = makeCombo("oWidedynamicCbo");
    CSlider* m_wideDynamicLevel = makeSlider("oWidedynamicSlider", 1, 9);
    QStackedWidget* m_shutterField;
    QStackedWidget* m_gainField;
    QWidget* m_slowShutterField;

    KAVRIX_IMAGE_EXPOSURE_S m_record{}; ///< as it was read
    ImageRules::Access m_access;
    // What the four edits last showed or accepted.
    QString m_strGain;
    QString m_strMinGain;
    QString m_strMaxGain;
    QString m_strSwitchTime;
};
