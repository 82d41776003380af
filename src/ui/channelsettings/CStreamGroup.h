#pragma once

#include "configure/StreamRules.h"

#include <QCoreApplication>
#include <QWidget>

class CGroupHeading;
class CSlider;
class CVTLineEdit;
class QCheckBox;
class QComboBox;
class QGridLayout;
class QLabel;
class QSlider;

/// The controls of one stream on the encoding page. Keeps them consistent with each other, and proposes a bit
/// rate after every change that bears on it.
class CStreamGroup : public QWidget
{
    Q_DECLARE_TR_FUNCTIONS(CAdvCodingWgt)

public:
    /// The object names of the controls begin with the prefix.
    CStreamGroup(const QString& prefix, const QString& title, QWidget* parent = nullptr);

    /// Shows the device's own values, also its bit rate. A null stream leaves the group without one.
    void fill(const KAVRIX_STREAM_INFO_S* stream, const StreamRules::Offer& offer);
    bool hasStream() const { return m_hasStream; }
    /// Writes all members but `enabled`. Empty numbers get their least values, in the fields too.
    void collect(KAVRIX_STREAM_INFO_S& stream);
    /// The type that comes back when neither MJPEG nor smart encoding fixes it at VBR; -1 for none.
    void setBitRateType(qint64 type) { m_bitRateType = type; }

    QComboBox* codecBox() const { return m_codec; }
    /// Fits smart modes, frame rates and bit rate to the codec that the user has chosen.
    void followCodec();

    /// Whether the user can switch the stream on and off.
    void setSwitchable(bool switchable);
    QCheckBox* onSwitch() const;
    bool isOn() const;
    void setOn(bool on);

private:
    void layOut(const QString& prefix);
    QList<QWidget*> addRow(const QString& caption, QWidget* field);

    /// The stream as the controls describe it now.
    KAVRIX_STREAM_INFO_S shown() const;
    void readControls(KAVRIX_STREAM_INFO_S& stream) const;
    void fillResolutions();
    void fillSmartModes(uint32_t codec);
    void fillFrameRates(uint32_t codec);
    void settleBitRateType();
    void updateControls();

    void onKcodeChanged();
    void onBitEdtChanged();
    void resetByteByOtherParameter();

    CGroupHeading* m_heading;
    QWidget* m_body;
    QGridLayout* m_grid;
    int m_rows = 0;
    QComboBox* m_codec;
    QComboBox* m_resolution;
    QComboBox* m_frameRate;
    CVTLineEdit* m_bitRate;
    QLabel* m_bitRateRange;
    QComboBox* m_bitType;
    CSlider* m_quality;
    CVTLineEdit* m_iFrame;
    QLabel* m_iFrameRange;
    QComboBox* m_gop;
    QSlider* m_smoothing;
    QComboBox* m_smartMode;
    QList<QWidget*> m_smartRows;    ///< what smart encoding chooses by itself
    QList<QWidget*> m_smartModeRow; ///< caption and box of smart encoding

    bool m_hasStream = false;
    KAVRIX_STREAM_INFO_S m_loaded{};
    StreamRules::Offer m_offer;
    qint64 m_bitRateType = -1;
    bool m_changing = false; ///< the group sets its controls itself
};
