#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"

#include <QWidget>

#include <memory>

class CBatchRunner;
class CBuildingCommands;
class CDeviceRows;
class CDisplayCommands;
class CFileCommands;
class CPageOverlay;
class CPageWorkers;
class CRowCommands;
class CSettingsCommands;
class QTimer;

namespace Ui
{
class CDevCfgMainWgt;
}

/// The device configuration centre: the page that configures many devices of the list in one go. It keeps no
/// devices of its own: results go to the device list page, and come back with its next list.
class CDevCfgMainWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CDevCfgMainWgt(QWidget* parent = nullptr);
    ~CDevCfgMainWgt() override;

    /// The device list page's filtered list, which outlives this page. Null counts as empty. The page offers
    /// to add devices only when the project has none, not when the filter hides them.
    void setDevList(QList<CUIDeviceBean>* devices, bool projectHasDevices = false);
    void updateColumn(const CUICustomMadeBean& choice);
    CBatchRunner& batches() { return *m_batches; }
    /// True while the user waits for an operation on devices.
    bool isOperating() const;

signals:
    void sigToDevManager();
    /// An operation of the page has ended.
    void sigCfgFinish();
    void sigRelationMdfIpSuccess(CBatchEditNetAddrBean& row);
    /// A login or an operation has ended for this device.
    void sigUpdateDevState(const CUIDeviceBean& dev);
    void sigUpdateColumn(CUICustomMadeBean& choice);
    void sigUpProgress(int percent);

public slots:
    void slotClearCheckList();
    /// The listed devices are going: drops the checks and whatever still waits to open a dialog for them.
    void slotStopActivity();

    // Buttons and menus
    void slotBasicCfgBtnClicked();
    void slotAdvanceCfgBtnClicked();
    void slotModifyDevNameBtnClicked();
    void slotoModifyOSDBtnClicked();
    void slotIntegServerTriggered();
    void sloyManagServerTriggered();
    void slotDownloadTemplateTriggered();
    void slotImportTriggered();
    void slotAduBtnClicked();

    // The row that was clicked
    void onDetails();
    void onRemote();
    void onCloudServe();

    void showWaitDlg(bool showStop = false, bool showProgress = false);
    void slotDealWithLoginedEvent();
    void slotDevCfgFinished(CUIDeviceBean& dev, bool succeeded);
    void slotModifyIPResult(CBatchEditNetAddrBean& row);

protected:
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;

private:
    void initButtons();
    void initMenus();
    void connectForm();
    void connectParts();
    QList<CUIDeviceBean> listedDevices() const;

    std::unique_ptr<Ui::CDevCfgMainWgt> ui;
    // Each uses those before it.
    std::unique_ptr<CPageWorkers> m_workers;
    std::unique_ptr<CBatchRunner> m_batches;
    std::unique_ptr<CDeviceRows> m_rows;
    std::unique_ptr<CPageOverlay> m_overlay;
    std::unique_ptr<CRowCommands> m_rowCommands;
    std::unique_ptr<CSettingsCommands> m_settings;
    std::unique_ptr<CFileCommands> m_files;
    std::unique_ptr<CBuildingCommands> m_building; ///< null while the page goes
    std::unique_ptr<CDisplayCommands> m_display;

    QTimer* m_pLoginEventTimer;
    const QList<CUIDeviceBean>* m_pDevList = nullptr;
};
