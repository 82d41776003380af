#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/DialogEx.h"

#include <memory>

class CResultBanner;
class QButtonGroup;
class QPushButton;
class QStackedWidget;
class WaitWidget;

/// The pages of the basic settings, in the order of their menu.
enum BASIC_MENU_E {
    BASIC_MENU_NONE = -1,
    BASIC_MENU_NAME,
    BASIC_MENU_TIME,
    BASIC_MENU_DST,
    BASIC_MENU_NETWORK,
    BASIC_MENU_DNS,
    BASIC_MENU_PORT,
    BASIC_MENU_VRP,
    BASIC_MENU_SNMP,
    BASIC_MENU_ONVIF,
    BASIC_MENU_STORAGE,
};

/// Which page was saved last.
struct stBasicMenuInfo {
    qint32 enBasicMenuType = BASIC_MENU_NONE;
    qint32 unused = -1;
};

/// Edits the basic settings of one logged-in device, and repeats the last save on the further devices of a
/// batch when its owner asks.
///
/// A save emits one write signal and then sigStartBatchCfg(), and covers the dialog until
/// setBatchCfgResult(). A void* names a record of the dialog, which stays as it is for that time. Only the
/// name is written by the dialog itself. However the user closes the dialog, sigCloseWindow() follows once.
class CBasicCfgDlg : public DialogEx
{
    Q_OBJECT
public:
    explicit CBasicCfgDlg(QWidget* parent = nullptr);
    ~CBasicCfgDlg() override;

    /// Reads the settings of the first device; the list must not be empty.
    void setDevList(const QList<CUIDeviceBean>& devices);
    /// All devices of the batch, for the storage status. Given again after a save, which may have moved them;
    /// the dialog follows its own device to the address and port that it has in this list.
    void setBatchDevList(const QList<CUIDeviceBean>& devices);
    /// A batch has neither a name nor an address, so those pages are not offered.
    void setBatchMode(bool isBatch);

    stBasicMenuInfo getBasicMenuInfo() const { return m_menuInfo; }
    /// Sends the records of the last save to one more device, without asking or checking again.
    void saveBeanCfgByInfo(const stBasicMenuInfo& menu, CUIDeviceBean& dev);
    void setBatchCfgResult(bool succeeded);

public slots:
    /// Does nothing while a save runs.
    void reject() override;
    void showWaitDlg();
    void hideWaitDlg();
    /// Ends a save and shows how it went.
    void hideWaitDlg(bool succeeded);
    void slotDstCfgFinished(bool succeeded);
    /// Gives up the save that runs, and the devices.
    void slotCloseDlg();

signals:
    /// The device was renamed, or refused its name.
    void sigBasicMdf(CUIDeviceBean& dev, bool succeeded);
    void sigSetTimeCfg(ULONG kind, void* record, CUIDeviceBean& dev);
    void sigSetNetCfg(ULONG kind, void* record, CUIDeviceBean& dev);
    void sigSetIPCfg(void* networkCards, CUIDeviceBean& dev);
    void sigSetSNMPCfg(void* snmp, CUIDeviceBean& dev);
    void sigSetOnvifCfg(int authMode, CUIDeviceBean& dev);
    void sigSDStorageFormat(CUIDeviceBean& dev);
    void sigSetStorageCfg(void* policy, CUIDeviceBean& dev);
    /// The dialog's own device has been sent a change; the others are to follow.
    void sigStartBatchCfg();
    void sigRemoveDev(QList<CUIDeviceBean>& devices);

private:
    struct Pages;
    struct Records;

    QWidget* buildMenu();
    QWidget* buildButtonBar();
    void selectPage(int page);
    void slotMenuClicked(int page);

    void on_oSaveBtn_clicked();
    void slotStorageFormat();
    /// Fills the page's record. False when the user was warned, or has declined.
    bool collect(int page);
    bool collectTime();
    bool collectNetwork();
    void handOver();
    void send(int page, CUIDeviceBean& dev);
    void rename(CUIDeviceBean& dev);
    void showSaveResult(bool succeeded);
    QList<CUIDeviceBean> storageDevices() const;

    const std::unique_ptr<Pages> m_pages;
    const std::unique_ptr<Records> m_records;
    QButtonGroup* m_menu;
    QStackedWidget* m_stack;
    CResultBanner* m_banner;
    QPushButton* m_saveBtn;
    WaitWidget* m_wait;

    CUIDeviceBean m_dev;
    QList<CUIDeviceBean> m_batch;
    stBasicMenuInfo m_menuInfo;
};
