#pragma once

#include "KavrixSDK.h"

#include <QWidget>

#include <array>

class CStreamGroup;
class QComboBox;

/// The encoding page of the channel settings: the capture mode, and the three streams side by side.
class CAdvCodingWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CAdvCodingWgt(QWidget* parent = nullptr);

    void setPageEnabled(bool enabled) { setEnabled(enabled); }
    /// Asks nothing and raises no signal. Always true.
    bool setEncodeCfg(qint64 devType, const KAVRIX_CAPTURE_MODE_S& captureMode,
                      const KAVRIX_VIDEO_ENCODE_CAP_S& capability, const KAVRIX_STREAM_CFG_EX_S& streams);
    /// Overwrites the streams that the page shows. Only cameras of the first type have them switched on and
    /// off.
    void getEncodeCfg(KAVRIX_STREAM_CFG_EX_S& streams, qint64 devType);
    /// The types as they were saved; -1 for a stream that the channel doesn't have.
    void setBitRateTypes(qint64 main, qint64 sub, qint64 third);

    /// Leaves the record alone while no mode is chosen.
    void getCaptureMode(KAVRIX_CAPTURE_MODE_S& captureMode) const;
    /// Shows a mode without asking.
    void selectCaptureMode(const KAVRIX_CAPTURE_MODE_S& captureMode);

signals:
    /// The user has confirmed another capture mode.
    void sigCaptureModeChanged();

private:
    void selectCaptureIndex(int index);
    void slotCaptureModeChanged();
    void onMainCompressChanged();
    void onSubCompressChanaged();
    void onThirdCompressChanged();
    void onSubStateChanged(bool on);

    QComboBox* m_captureBox;
    QList<KAVRIX_CAPTURE_MODE_S> m_captureModes;
    int m_lastCaptureIndex = -1;           ///< where "No" leads back to
    std::array<CStreamGroup*, 3> m_groups; ///< by STREAM_TYPE_E
};
