#pragma once

#include "configure/ImageConfig.h"

#include <QWidget>

class CEnhanceGroup;
class CExposureGroup;
class CLampGroup;
class CSceneGroup;
class CVideoWidget;
class CWhiteBalanceGroup;
class QScrollArea;

/// The image page of the channel settings: the live picture and the five groups of settings that shape it.
/// It has no Save: every accepted change raises the signal of its record. Filling the page raises none, and
/// neither does a disabled group. The page brings its own margins and scrolls its groups itself.
class CAdvImageWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CAdvImageWgt(QWidget* parent = nullptr);
    ~CAdvImageWgt() override;

    void setCameraLayout();
    /// Leaves the scenes out.
    void setRecorderLayout();
    void hideDenoise3D();
    /// More than one device makes a change of scene write what the others need to follow it.
    void setDevList(const QList<CUIDeviceBean>& devices);

    /// Both describe the channel that is loaded next. The LAPI flag comes first.
    void setLapi(bool lapi);
    void setChnAccessType(qint64 type);
    /// Whether the scene records were read.
    void setSceneSupported(bool supported);
    void setPageEnabled(bool enabled);
    /// Shows the settings of a channel. A group whose record was not read is disabled. Always true.
    bool setImageConfig(const ImageConfig& config);

    /// Tells the user when the stream can't be opened.
    bool startPlay(const CUIDeviceBean& dev);
    /// The channel is left: a rotation that still waits to be saved is dropped as well.
    bool stopPlay();

    // Each takes the record as it was read and overwrites the members that the page shows.
    void getEnhanceCfg(KAVRIX_IMAGE_ENHANCE_S& record) const;
    void getExposureCfg(KAVRIX_IMAGE_EXPOSURE_S& record) const;
    void getLampCfg(KAVRIX_IMAGE_LAMP_S& record) const;
    void getWhiteBalanceCfg(KAVRIX_WHITE_BALANCE_S& record) const;
    /// Fills the whole block, with the writes that the last change of scenes asks for. Once for each change.
    void getSceneCfg(stSceneCfg& scenes);

signals:
    void sigCfgChanged(); ///< the enhancement
    void sigExposCfgChanged();
    void sigWhiteCfgChanged();
    void sigSmartLightCfgChanged();
    void sigEventTypeChange(ulong type); ///< raised by the dialog, for the picture
    void sigSceneChanged();
    void sigFullScreen();
    void sigNormalScreen();

public slots:
    /// Between these two the controls change nothing.
    void slotDisConnectAll();
    void slotConnectAll();

    // False folds the group to its heading.
    void scenceGroupSlot(bool open);
    void exposureGroupSlot(bool open);
    void smartIPGroupSlot(bool open);
    void whiteGroupSlot(bool open);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void layOut();
    void setListening(bool listening);
    void updateEnabled();

    CVideoWidget* m_video;
    CEnhanceGroup* m_enhancement;
    QScrollArea* m_scrollArea;
    CSceneGroup* m_scenes;
    CExposureGroup* m_exposure;
    CLampGroup* m_lamp;
    CWhiteBalanceGroup* m_whiteBalance;

    qint64 m_lChnAccessType = 0;
    bool m_bLapi = false;
    bool m_pageEnabled = true;
    bool m_exposureRead = true;
    bool m_whiteBalanceRead = true;
};
