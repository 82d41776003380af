#pragma once

#include "KavrixSDK.h"
#include "channelsettings/CSaveQueue.h"
#include "channelsettings/ChannelSave.h"
#include "configure/ChannelRead.h"
#include "model/CChannelBean.h"
#include "widgets/DialogEx.h"

#include <QList>
#include <QMap>

#include <memory>

class CChannelPage;
class CChannelSettings;
class CCopyPlan;
class COsdPage;
struct AdvCfgForm;

/// The settings of one channel of one device, page by page. Its owner carries out the write signals, and has
/// each save replayed on the other devices of the batch.
///
/// Every write signal carries a copy of the logged-in record that the dialog was given, and is answered by
/// one result of the engine. The records behind its addresses stay valid until the signal returns.
///
/// To add a page: derive it from CChannelPage and give it to addPage() in the constructor.
class CAdvCfgDlg : public DialogEx
{
    Q_OBJECT

public:
    explicit CAdvCfgDlg(QWidget* parent = nullptr);
    /// Stops the live video. Log the device out after that, not before.
    ~CAdvCfgDlg() override;

    void setTitle(const QString& title);
    /// All devices that a save goes to, the dialog's own included.
    void SetCfgDevTotalNum(const QList<CUIDeviceBean>& devices);
    /// So many more devices were chosen but could not be logged in. A Copy To counts their channels as
    /// failed.
    void setSkippedDevices(int count) { m_skippedDevices = count; }
    /// Opens the image page on the first device, which is logged in. False when it is a recorder or display
    /// controller without an online channel. A message box may open before this returns.
    bool setDevList(const QList<CUIDeviceBean>& devices);

    /// The last save. Take it when sigStartBatchCfg() comes: it keeps its records and its channel.
    stAdvMenuInfo getAdvMenuInfo() const { return m_lastSave; }
    /// True when the last save was a Copy To, which the dialog's own device gets like the others.
    bool isCopyMode() const { return m_copyMode; }
    void setCopyMode(bool copyMode) { m_copyMode = copyMode; }
    /// Sends a logged-in device what that save has sent: one write signal, or none when nothing is for it.
    void saveBeanCfgByInfo(const stAdvMenuInfo& info, const CUIDeviceBean& dev);
    /// Every device of the batch is through, also those that could not be logged in.
    void setBatchCfgResult(bool allSucceeded);
    /// The same with the numbers of devices, which are shown after a save of the intelligent server.
    void hideWaitDlg(bool allSucceeded, int succeeded, int failed);

    /// What the field "Channel Name" holds, for the page that edits it.
    QString channelName() const;
    /// The channel on show has been saved under this name.
    void keepChannelName(const QString& name);
    /// Reads the page anew, at once or when it is shown next.
    void readAgain(CChannelPage* page);

public slots:
    void on_oImageBtn_clicked() { showPage(ADV_MENU_IMAGE); }
    void on_oEncodeBtn_clicked() { showPage(ADV_MENU_ENCODING); }
    void on_oOSDBtn_clicked() { showPage(ADV_MENU_OSD); }
    void on_oAudioBtn_clicked() { showPage(ADV_MENU_AUDIO); }
    void slotMotionBtnClicked() { showPage(ADV_MENU_MOTION); }
    void slotServerBtnClicked() { showPage(ADV_MENU_SERVER); }
    void on_oGetParBtn_clicked();
    void on_oRedefaultBtn_clicked();
    void on_oSaveBtn_clicked();
    void on_oCopyBtn_clicked();
    /// The dialog steps aside while a page's video fills the screen.
    void slotFullScreen() { hide(); }
    void slotNormalScreen() { show(); }
    void onCloseDialog();
    /// Escape and the title bar end here. Nothing closes the dialog while a save is under way.
    void done(int result) override;

    // What the engine reports besides the devices' results.
    void slotCaptureChangedResult(bool succeeded);
    void slotCopyParametersResult(ULONG succeeded, ULONG failed);
    void slotExportEndDlg(const QString& text, ULONG kind);
    void slotImportEndDlg(const QString& text, ULONG kind);
    void slotImportEndDlg(const QString& text, ULONG kind, const KAVRIX_OSD_CONTENT_STYLE_S& style,
                          const KAVRIX_OSD_CONTENT_S& content);
    /// Ends the upload of a picture. Other saves of the on-screen display end with their batch.
    void OSDResult(ULONG kind, bool succeeded);
    void slotshowWaitDlg();
    void hideWaitDlg();
    void hideWaitDlg(bool succeeded);

signals:
    // DialogEx::sigCloseWindow() comes once, however the dialog is closed, after the video has stopped.

    /// The dialog's own device has been sent a save, or a Copy To is to begin.
    void sigStartBatchCfg();

    void sigSetImageCfg(ULONG kind, void* record, CUIDeviceBean& dev, void* capability);
    void sigSetSceneCfg(void* scenes, CUIDeviceBean& dev);
    void sigSetEncodeCfg(void* streams, CUIDeviceBean& dev);
    void sigSetEncodeAndMode(void* captureMode, void* streams, CUIDeviceBean& dev);
    /// For the dialog's own device alone: no sigStartBatchCfg() follows, and slotCaptureChangedResult() ends
    /// it.
    void sigSetCaptureMode(void* captureMode, CUIDeviceBean& dev);
    void sigSetOSDCfg(ULONG kind, void* record, CUIDeviceBean& dev);
    void sigSetOSDCopyCfg(void* content, void* style, CUIDeviceBean& dev);
    /// For the dialog's own device alone: no sigStartBatchCfg() follows, and OSDResult() ends it.
    void sigSetOSDPicCfg(QString file, CUIDeviceBean& dev);
    void sigSetAudioCfg(void* audio, CUIDeviceBean& dev);
    void sigSetServerCfg(void* server, CUIDeviceBean& dev);
    void sigSetIPCMotionCfg(void* mode, void* areas, void* grid, void* interval, void* schedule,
                            CUIDeviceBean& dev);
    void sigSetNVRMotionCfg(void* grid, void* schedule, void* linkage, CUIDeviceBean& dev);
    /// One request for one device: the list is never empty, and each entry is the device with another
    /// channel.
    void sigChnCopyCfg(QList<CUIDeviceBean>& channels, QMap<ULONG, void*> groups,
                       QMap<ULONG, void*> capabilities);

    // These two prepare a Copy To and get no answer.
    void sigMotionMode(void* mode);
    void sigCfgChnTotalNum(int total);

private:
    enum ChannelMode {
        Recorder = 0,
        OneChannel = 1,
        SeveralChannels = 2,
        DisplayWithOneChannel = 3,
        DisplayWithSeveralChannels = 4,
        NoDevice = 255,
    };
    /// Kind 2 is a summary: it has the sign of success whatever it says.
    enum ResultKind { ResultSucceeded = 0, ResultFailed = 1, ResultSummary = 2 };

    void addPage(CChannelPage* page);
    ChannelMode channelMode() const;
    bool iniChannelCmb();
    void takeChannel(const CChannelBean& channel);
    void onChannelCmbChanged();

    void showPage(ADV_MENU_TYPE_E type);
    void loadCurrentPage();
    void reloadCurrentPage();
    void updateChannelFrame();
    void updateButtons();
    bool offersCopy() const;

    void save(const ChannelSave& change);
    bool isSaving() const;
    /// Takes the step at once, or when the save under way has succeeded.
    void onceSaved(const std::function<void()>& step);
    void chooseCopy();
    void startCopy(const QList<ULONG>& channels, const QList<ULONG>& groups);
    void endSave(bool succeeded, const QString& text, ResultKind kind);
    void onCfgResult(const QString& text, ULONG kind);
    void tell(const QList<ReadNotice>& notices);
    void showNextNotice();

    const std::unique_ptr<AdvCfgForm> ui;
    const std::unique_ptr<CChannelSettings> m_settings;
    QMap<ADV_MENU_TYPE_E, CChannelPage*> m_pages;
    COsdPage* m_osdPage = nullptr;
    CChannelPage* m_currentPage = nullptr;
    bool m_pageChosen = false; ///< a page or a channel has been chosen since the dialog was opened

    CUIDeviceBean m_device; ///< logged in, with the channel on show
    QList<CChannelBean> m_channels;
    ChannelMode m_nChnMode = NoDevice;
    qint64 m_lChnAccessType = 0;
    QList<CUIDeviceBean> m_batch;
    int m_skippedDevices = 0;

    CSaveQueue m_saves; ///< those that go to the whole batch
    stAdvMenuInfo m_lastSave;
    bool m_copyMode = false;
    std::shared_ptr<CCopyPlan> m_copy;            ///< the Copy To under way
    QList<std::function<void(bool)>> m_afterSave; ///< of the saves under way
    QList<ReadNotice> m_notices;                  ///< the first is on show or about to be
    bool m_refused = false; ///< the page on show may hold a refused value: it is read again when shown next
    bool m_closed = false;
};
