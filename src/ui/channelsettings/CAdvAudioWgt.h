#pragma once

#include "KavrixSDK.h"

#include <QWidget>

class CVTLineEdit;
class QComboBox;
class QRadioButton;

/// The audio page of the channel settings: the input's switch and gain, its format and its sampling rate.
class CAdvAudioWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CAdvAudioWgt(QWidget* parent = nullptr);

    void setPageEnabled(bool enabled) { setEnabled(enabled); }
    /// Always true.
    bool setAudioCfg(const KAVRIX_AUDIO_CAP_S& capability, const KAVRIX_AUDIO_CFG_S& audio);
    /// Takes the record as it was read and overwrites the members that the page shows. Always true.
    bool getAudioCfg(KAVRIX_AUDIO_CFG_S* audio);

private:
    /// Offers the rates of the chosen format, and chooses the first.
    void onEncodeFormatChanged();

    QRadioButton* m_on;
    QRadioButton* m_off;
    CVTLineEdit* m_gain;
    QComboBox* m_format;
    QComboBox* m_sampleRate;
    QList<KAVRIX_AUDIO_FORMAT_CAP_S> m_formats;
};
