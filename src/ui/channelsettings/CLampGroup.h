#pragma once

#include "CImageGroup.h"

#include <QCoreApplication>

/// Smart illumination: the kind of lamp, how it is controlled, and its levels where they are set by hand.
class CLampGroup : public CImageGroup
{
    Q_DECLARE_TR_FUNCTIONS(CAdvImageWgt)

public:
    CLampGroup();

    void initByCapability(const KAVRIX_IMAGE_CAP_S& capability, ImageRules::Access access);
    void setLampCfg(const KAVRIX_IMAGE_LAMP_S& record);
    void getLampCfg(KAVRIX_IMAGE_LAMP_S& record) const;

private:
    void onLampCtrlchanged();
    void onLightingTypeChanged();
    void onNearIrFinished();
    void onMidIrFinished();
    void onFarIrFinishied();

    void fillIrCtrlModes(int type);
    void updateIrLevelFrames();
    void showLevels(const std::optional<ImageRules::LampLevels>& levels);

    QRadioButton* m_on = makeRadio("oLampOpenBtn", tr("On"));
    QRadioButton* m_off = makeRadio("oLampCloseBtn", tr("Off"));
    QComboBox* m_type = makeCombo("oLightingTypeCbo");
    QComboBox* m_mode = makeCombo("oIrCtrlCombo");
    CVTLineEdit* m_nearLevel = makeEdit("oNearIrLevelEdit");
    CVTLineEdit* m_midLevel = makeEdit("oMidIrLevelEdit");
    CVTLineEdit* m_farLevel = makeEdit("oFarIrLevelEdit");

    KAVRIX_IMAGE_CAP_S m_capability{};
    ImageRules::Access m_access;
    // What the three edits last showed or sent.
    QString m_strNearLevel;
    QString m_strMidLevel;
    QString m_strFarLevel;
};
